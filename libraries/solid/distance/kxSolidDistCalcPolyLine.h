#pragma once

#include "cadcam/measure/kxDistCalcPolyLine.h"

namespace cadcam
{
template <class T>
using kx2dIDistCalcPolyLine = kxIDistCalcPolyLine<kx2dPolyLine<T>>;
template <class T>
using kx2dDistCalcPolyLineBase = kxDistCalcPolyLineBase<kx2dPolyLine<T>>;
} // namespace cadcam

namespace distcalc
{
template <class T>
using kx3dIDistCalcPolyLine = cadcam::kxIDistCalcPolyLine<cadcam::kx3dPolyLine<T>>;
template <class T>
using kx3dDistCalcPolyLineBase = cadcam::kxDistCalcPolyLineBase<cadcam::kx3dPolyLine<T>>;
} // namespace distcalc

namespace solid
{

/// The distance from a point to a polyline that may change between calls. A polyline without points, or with one that
/// isn't finite, is refused as when it is made a solid. None is made, though: a tree that serves one query costs far
/// more than a look at every segment.
template <class P>
class kxSolidDistCalcPolyLine : public cadcam::kxDistCalcPolyLineBase<P>
{
public:
    using cadcam::kxDistCalcPolyLineBase<P>::kxDistCalcPolyLineBase;

    double Calculate(const cadcam::PointOf<P>& point, cadcam::PointOf<P>& closest, double& t,
                     std::size_t& segment) const override;
};

extern template class kxSolidDistCalcPolyLine<cadcam::kx2dPolyLine<double>>;
extern template class kxSolidDistCalcPolyLine<cadcam::kx3dPolyLine<double>>;

using kx2dSolidDistCalcPolyLine = kxSolidDistCalcPolyLine<cadcam::kx2dPolyLine<double>>;
using kx3dSolidDistCalcPolyLine = kxSolidDistCalcPolyLine<cadcam::kx3dPolyLine<double>>;

} // namespace solid
