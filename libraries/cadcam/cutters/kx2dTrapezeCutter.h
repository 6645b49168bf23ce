#pragma once

#include "cadcam/cutters/kx2dPolygonBasedCutter.h"

namespace intersect
{

/// The points near a segment, measured across it, where the distance changes evenly from one end to the
/// other. The border doesn't belong to the region.
template <class T>
class kx2dTrapezeCutter : public kx2dPolygonBasedCutter<T>
{
public:
    kx2dTrapezeCutter(const cadcam::kx2dLine<T>& axis, T startHalfWidth, T endHalfWidth)
        : kx2dPolygonBasedCutter<T>(axis, startHalfWidth, endHalfWidth)
    {
    }

    bool IsPointInside(const cadcam::kxTPoint2d<T>& point) const override;
};

extern template class kx2dTrapezeCutter<float>;
extern template class kx2dTrapezeCutter<double>;

} // namespace intersect
