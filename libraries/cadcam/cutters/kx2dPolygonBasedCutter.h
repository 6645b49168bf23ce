#pragma once

#include "cadcam/cutters/kx2dGeometryInflatedCutter.h"
#include "cadcam/geometry/plane/kx2dLine.h"

#include <type_traits>

namespace intersect
{

/// Moves the start and the end of the line to its left by these distances. Polygons are offset by it,
/// too, so the offset of a segment is, bit for bit, a side of the cutter around that segment.
/// kxcadcamException 2189 for a line without length.
template <class T>
void OffsetLine(cadcam::kx2dLine<T>& line, std::type_identity_t<T> startDistance, std::type_identity_t<T> endDistance);

/// The region between two straight sides, one on either side of an axis. Their distance from it may change
/// along the way.
///
/// An axis without length has a box, but visits throw kxcadcamException 2189.
template <class T>
class kx2dPolygonBasedCutter : public kx2dGeometryInflatedCutter<T>
{
public:
    const cadcam::kx2dBoundingBox<T>& GetBoundingBox() const override { return m_box; }
    bool IsOnBoundary(const cadcam::kx2dArc<T>&) const override { return false; }
    /// Only a whole side counts.
    bool IsOnBoundary(const cadcam::kx2dLine<T>& line) const override;
    std::vector<T> GetIntersectionParameters(const cadcam::kx2dGeometry<T>& geometry) const override;

    /// Both run as the axis does.
    cadcam::kx2dLine<T> GetLeftSide() const { return GetSide(1); }
    cadcam::kx2dLine<T> GetRightSide() const { return GetSide(-1); }

protected:
    kx2dPolygonBasedCutter(const cadcam::kx2dLine<T>& axis, T startHalfWidth, T endHalfWidth);

    cadcam::kx2dLine<T> m_axis;
    T m_startHalfWidth;
    T m_endHalfWidth;

private:
    cadcam::kx2dLine<T> GetSide(T sign) const;

    cadcam::kx2dBoundingBox<T> m_box;
};

extern template class kx2dPolygonBasedCutter<float>;
extern template class kx2dPolygonBasedCutter<double>;

} // namespace intersect
