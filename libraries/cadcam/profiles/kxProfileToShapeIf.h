#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

namespace cadcam
{

/// Hears of the cylinders and cones that a profile of radius x and height y sweeps, one for each segment
/// that isn't horizontal. The height step is negative where the profile falls.
template <class T>
class kxProfileToShapeIf
{
public:
    virtual ~kxProfileToShapeIf() = default;

    virtual void Convert(const kx2dPolyLine<T>& profile);

    virtual void OnCylinder(const T& radius, const T& heightStep, const T& startHeight) = 0;
    virtual void OnCone(const T& startRadius, const T& endRadius, const T& heightStep, const T& startHeight) = 0;
};

extern template class kxProfileToShapeIf<float>;
extern template class kxProfileToShapeIf<double>;

} // namespace cadcam
