#pragma once

#include "mmedia/scene/SceneTypes.h"

/// The arithmetic of views, which needs no context.
namespace mmedia
{

/// By the NEGATIVE angle, in radians. Normalises the caller's axis; kxcadcamException 2189 for zero.
Point3d RotateAboutAxis(const Point3d& point, Point3d& axis, float angle);

/// Neither empty nor around a point that isn't finite. What isn't measurable counts for no view.
inline bool IsMeasurable(const BoundingBox& box)
{
    return box.IsInitialized() && std::isfinite(box.GetDiagonal());
}

std::array<Point3d, 8> GetCorners(const BoundingBox& box);
/// The box around the transformed corners. An empty box throws.
BoundingBox TransformBox(const BoundingBox& box, const Matrix& matrix);

bool IsIdentity(const DoubleMatrix& matrix, double tolerance);

inline Point3d Transformed(Point3d point, const Matrix& matrix)
{
    point.Transform(matrix);
    return point;
}

} // namespace mmedia
