#pragma once

#include "cadcam/cutters/kx2dCutter.h"
#include "cadcam/geometry/kx2dContour.h"

namespace intersect
{

/// Moves the arc to its left, about the same centre.
template <class T>
void OffsetArc(cadcam::kx2dArc<T>& arc, T distance);

/// The band around an arc, as wide to both sides. It ends in straight lines towards the centre, and when it
/// reaches that it is a sector. Its border belongs to it.
template <class T>
class kx2dArcStripCutter : public kx2dGeometryInflatedCutter<T>
{
public:
    kx2dArcStripCutter(const cadcam::kx2dArc<T>& arc, T halfWidth);

    bool IsOnBoundary(const cadcam::kx2dArc<T>& arc) const override;
    bool IsOnBoundary(const cadcam::kx2dLine<T>& line) const override;
    std::vector<T> GetIntersectionParameters(const cadcam::kx2dArc<T>& arc) const override;
    std::vector<T> GetIntersectionParameters(const cadcam::kx2dLine<T>& line) const override;
    bool IsPointInside(const cadcam::kxTPoint2d<T>& point) const override;

protected:
    cadcam::kx2dBoundingBox<T> CalculateBoundingBox() const override { return m_boundary.GetBoundingBox(); }

private:
    cadcam::kx2dArc<T> m_arc;
    cadcam::kx2dArc<T> m_innerArc; ///< of no radius in a sector
    cadcam::kx2dArc<T> m_outerArc;
    cadcam::kx2dContour<T> m_boundary; ///< both arcs and the lines between their ends, not as a chain
};

extern template class kx2dArcStripCutter<float>;
extern template class kx2dArcStripCutter<double>;

} // namespace intersect
