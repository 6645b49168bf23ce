#pragma once

#include "cadcam/geometry/plane/Visitors2d.h"

namespace cadcam
{

/// The largest coordinate, regardless of sign, that the extent of a geometry reaches. Algorithms
/// multiply it by a relative precision to get a tolerance that suits the size of the data.
template <class T>
struct kxScaleCalculator
{
    /// Takes an arc for its full circle. 0 for an empty polyline or contour.
    static T GetScale(const kx2dGeometry<T>& geometry);
};

extern template struct kxScaleCalculator<float>;
extern template struct kxScaleCalculator<double>;

} // namespace cadcam
