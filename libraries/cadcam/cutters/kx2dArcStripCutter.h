#pragma once

#include "cadcam/cutters/kx2dGeometryInflatedCutter.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"

namespace intersect
{

/// Moves the arc to its left; to its right by a negative distance. Beyond the centre it goes on on the
/// other side.
template <class T>
void OffsetArc(cadcam::kx2dArc<T>& arc, std::type_identity_t<T> distance);

/// The band around an arc, with its border. It ends straight at the ends of the arc, and reaches the
/// centre when it is as wide as the radius.
template <class T>
class kx2dArcStripCutter : public kx2dGeometryInflatedCutter<T>
{
public:
    /// The half-width is the distance from the arc to either side.
    kx2dArcStripCutter(const cadcam::kx2dArc<T>& arc, T halfWidth);

    const cadcam::kx2dBoundingBox<T>& GetBoundingBox() const override { return m_box; }
    bool IsOnBoundary(const cadcam::kx2dArc<T>& arc) const override;
    bool IsOnBoundary(const cadcam::kx2dLine<T>& line) const override;
    std::vector<T> GetIntersectionParameters(const cadcam::kx2dGeometry<T>& geometry) const override;
    bool IsPointInside(const cadcam::kxTPoint2d<T>& point) const override;

private:
    // The border, counter-clockwise along the inner arc and back along the outer one.
    cadcam::kx2dArc<T> m_inner;
    cadcam::kx2dLine<T> m_endCap;
    cadcam::kx2dArc<T> m_outer;
    cadcam::kx2dLine<T> m_startCap;
    cadcam::kx2dBoundingBox<T> m_box;
};

extern template class kx2dArcStripCutter<float>;
extern template class kx2dArcStripCutter<double>;

} // namespace intersect
