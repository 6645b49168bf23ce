/*
 * Describes a round cutter by one full-circle arc, which supplies its box, its border and its
 * crossings with a geometry.
 */
#pragma once

#include "cadcam/cutters/kx2dGeometryInflatedCutter.h"
#include "cadcam/geometry/plane/kx2dArc.h"

namespace intersect
{

/// A disc without its border.
template <class T>
class kx2dCircleCutter : public kx2dGeometryInflatedCutter<T>
{
public:
    /// misc::kxRangeException for a negative radius.
    kx2dCircleCutter(const cadcam::kxTPoint2d<T>& center, T radius) : m_circle(center, radius, 0, 360) {}

    const cadcam::kx2dBoundingBox<T>& GetBoundingBox() const override { return m_circle.GetBoundingBox(); }
    bool IsOnBoundary(const cadcam::kx2dArc<T>& arc) const override;
    // A straight line can cross a circle but not run along it.
    bool IsOnBoundary(const cadcam::kx2dLine<T>&) const override { return false; }
    std::vector<T> GetIntersectionParameters(const cadcam::kx2dGeometry<T>& geometry) const override
    {
        return this->GetParametersOnPieces(geometry, {&m_circle});
    }
    bool IsPointInside(const cadcam::kxTPoint2d<T>& point) const override;

private:
    // A full turn, so the border is a single piece without caps.
    cadcam::kx2dArc<T> m_circle;
};

// The members defined in the .cpp are instantiated there, for these two types.
extern template class kx2dCircleCutter<float>;
extern template class kx2dCircleCutter<double>;

} // namespace intersect
