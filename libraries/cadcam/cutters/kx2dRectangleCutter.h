#pragma once

#include "cadcam/cutters/kx2dPolygonBasedCutter.h"

namespace intersect
{

/// All points as near to a segment as the half-width, measured across it; its border belongs to it.
template <class T>
class kx2dRectangleCutter : public kx2dPolygonBasedCutter<T>
{
public:
    kx2dRectangleCutter(const cadcam::kx2dLine<T>& axis, T halfWidth)
        : kx2dPolygonBasedCutter<T>(axis, halfWidth, halfWidth)
    {
    }
    /// The axis follows.
    explicit kx2dRectangleCutter(T halfWidth) : kx2dRectangleCutter(cadcam::kx2dLine<T>(), halfWidth) {}
    void SetLine(const cadcam::kx2dLine<T>& axis) { *this = kx2dRectangleCutter(axis, this->m_startHalfWidth); }

    bool IsPointInside(const cadcam::kxTPoint2d<T>& point) const override;
};

extern template class kx2dRectangleCutter<float>;
extern template class kx2dRectangleCutter<double>;

} // namespace intersect
