#pragma once

#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/space/kx3dLine.h"

#include <cstdint>
#include <vector>

/// Intersections in space that Wild Magic computes. A line is infinite unless something else is
/// said; one without direction throws kxcadcamException 2189.
namespace WMAdapter
{

template <class T>
struct IntersectionResult3d
{
    std::int32_t kind = 0; ///< the number of points, or 3 for the whole line
    std::vector<cadcam::kxTPoint3d<T>> points;
};

/// Where a line enters and leaves the box. As a segment between its end points, it also meets the
/// box where it starts or ends inside.
template <class T>
IntersectionResult3d<T> IntersectLineWithBox(const cadcam::kx3dLine<T>& line, const cadcam::kx3dBoundingBox<T>& box,
                                             bool isSegment);
/// The infinite cylinder has no discs.
template <class T>
IntersectionResult3d<T> IntersectLineWithCylinderShape(const cadcam::kx3dLine<T>& line,
                                                       const cadcam::kxCylinder<T>& cylinder, bool isInfinite);
template <class T>
IntersectionResult3d<T> IntersectLineWithSphereShape(const cadcam::kx3dLine<T>& line,
                                                     const cadcam::kxSphere<T>& sphere);
/// The plane holds the points whose dot product with the unit normal is the constant. A line in the
/// plane gives its start point.
template <class T>
IntersectionResult3d<T> IntersectLineWithPlane(const cadcam::kx3dLine<T>& line, const cadcam::kxTPoint3d<T>& normal,
                                               T constant);

/// These add their points to the caller's and tell whether there are any.

/// All points within the radius of the axis, which ends.
template <class T>
bool IntersectLineWithCapsule(const cadcam::kx3dLine<T>& line, const cadcam::kx3dLine<T>& axis, T radius,
                              std::vector<cadcam::kxTPoint3d<T>>& points);
/// The middle of the cylinder is the start of the axis.
template <class T>
bool IntersectLineWithCylinder(const cadcam::kx3dLine<T>& line, const cadcam::kx3dLine<T>& axis, T radius, T height,
                               std::vector<cadcam::kxTPoint3d<T>>& points);
template <class T>
bool IntersectLineWithSphere(const cadcam::kx3dLine<T>& line, const cadcam::kxTPoint3d<T>& center, T radius,
                             std::vector<cadcam::kxTPoint3d<T>>& points);
/// About the z axis, with its centre in the origin. The inner radius is the tube's.
template <class T>
bool IntersectLineWithTorus(const cadcam::kx3dLine<T>& line, T outerRadius, T innerRadius,
                            std::vector<cadcam::kxTPoint3d<T>>& points);

} // namespace WMAdapter
