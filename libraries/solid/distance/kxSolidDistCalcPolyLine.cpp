/*
 * Checks the query point and the whole polyline at each call, then lets the plain cadcam
 * calculator find the closest segment. No result of a check is kept for the next call, as the
 * polyline may have changed by then.
 */
#include "solid/distance/kxSolidDistCalcPolyLine.h"

#include "solid/adapters/ConvexValues.h"
#include "solid/adapters/SolidShape.h"
#include "solid/adapters/kxSolidAdaptersException.h"

#include <algorithm>

namespace solid
{

namespace
{

template <class P>
void RefuseUnlessFinite(const P& point)
{
    if (!convex::IsCoordinate(ToVector(Point(point))))
        throw kxSolidAdaptersException(kxSolidAdaptersException::invalidObject);
}

} // namespace

template <class P>
double kxSolidDistCalcPolyLine<P>::Calculate(const cadcam::PointOf<P>& point, cadcam::PointOf<P>& closest, double& t,
                                             std::size_t& segment) const
{
    RefuseEmpty(this->GetPolyLine());
    RefuseUnlessFinite(point);
    std::ranges::for_each(this->GetPolyLine().GetPoints(), RefuseUnlessFinite<cadcam::PointOf<P>>);
    return cadcam::kxDistCalcPolyLine<P>(this->GetPolyLine()).Calculate(point, closest, t, segment);
}

// The definition above is seen only here, so these two are the kinds that can be linked.
template class kxSolidDistCalcPolyLine<cadcam::kx2dPolyLine<double>>;
template class kxSolidDistCalcPolyLine<cadcam::kx3dPolyLine<double>>;

} // namespace solid
