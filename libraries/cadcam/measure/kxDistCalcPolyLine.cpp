/*
 * Measures from a point or a segment to the polyline that the base class holds, by handing the
 * search to kxMinSquaredDistance and taking the root of the squared result. Calculate also says
 * where the nearest point lies, and unlike the other two it throws for a polyline without
 * segments.
 */
#include "cadcam/measure/kxDistCalcPolyLine.h"

#include "cadcam/measure/kxMinSquaredDistance.h"

#include <cmath>

namespace cadcam
{

namespace
{

template <class P>
bool HasSegments(const P& polyLine)
{
    return polyLine.GetPoints().size() > 1;
}

} // namespace

template <class P>
ScalarOf<P> kxDistCalcPolyLine<P>::Calculate(const PointOf<P>& point, PointOf<P>& closest, ScalarOf<P>& t,
                                             std::size_t& segment) const
{
    const P& polyLine = this->GetPolyLine();
    if (!HasSegments(polyLine))
        *polyLine.LinesBegin(); // throws
    auto first = polyLine.GetPoints().begin();
    // Leaves first at the start of the nearest segment; its distance from begin is the segment's
    // index, and the point after it is the segment's end.
    kxMinSquaredDistance::CalculateToGeometry(point, polyLine, first, t);
    segment = static_cast<std::size_t>(first - polyLine.GetPoints().begin());
    return std::sqrt(kxMinSquaredDistance::CalculatePointToSegment(point, *first, *(first + 1), t, closest));
}

template <class P>
ScalarOf<P> kxDistCalcPolyLine<P>::CalculateToSegment(const PointOf<P>& start, const PointOf<P>& end) const
{
    const P& polyLine = this->GetPolyLine();
    // The marker for no distance is returned as it is, without taking a root.
    if (!HasSegments(polyLine))
        return GeometryConstants<ScalarOf<P>>::noDistance;
    const typename SpaceOf<P>::Line line(start, end);
    return std::sqrt(kxMinSquaredDistance::CalculateToGeometry(line, polyLine));
}

template <class P>
ScalarOf<P> kxDistCalcPolyLine<P>::CalculateToPoint(const PointOf<P>& point) const
{
    const P& polyLine = this->GetPolyLine();
    return HasSegments(polyLine) ? std::sqrt(kxMinSquaredDistance::CalculateToGeometry(point, polyLine))
                                 : GeometryConstants<ScalarOf<P>>::noDistance;
}

template class kxDistCalcPolyLine<kx2dPolyLine<float>>;
template class kxDistCalcPolyLine<kx2dPolyLine<double>>;
template class kxDistCalcPolyLine<kx3dPolyLine<float>>;
template class kxDistCalcPolyLine<kx3dPolyLine<double>>;

} // namespace cadcam
