#include "solid/distance/kxSolidDistCalcPolyLine.h"

#include "solid/adapters/SolidShape.h"

namespace solid
{

template <class P>
double kxSolidDistCalcPolyLine<P>::Calculate(const cadcam::PointOf<P>& point, cadcam::PointOf<P>& closest, double& t,
                                             std::size_t& segment) const
{
    RefuseEmpty(this->GetPolyLine());
    return cadcam::kxDistCalcPolyLine<P>(this->GetPolyLine()).Calculate(point, closest, t, segment);
}

template class kxSolidDistCalcPolyLine<cadcam::kx2dPolyLine<double>>;
template class kxSolidDistCalcPolyLine<cadcam::kx3dPolyLine<double>>;

} // namespace solid
