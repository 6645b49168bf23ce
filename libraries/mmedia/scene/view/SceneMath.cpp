/*
 * Rotates points, transforms boxes by way of all eight corners, since a rotation can make any of
 * them the outermost, and compares matrices with the identity.
 */
#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>

namespace mmedia
{

Point3d RotateAboutAxis(const Point3d& point, Point3d& axis, float angle)
{
    // Copied first, because point may be the very object that Normalize changes.
    const Point3d before = point;
    axis.Normalize();
    const float cosine = std::cos(angle);
    // Rodrigues' formula with the cross product subtracted, which gives the negative turn: (1, 0,
    // 0) about z by pi/2 becomes (0, -1, 0).
    return before * cosine + axis * ((1 - cosine) * DotProduct(axis, before)) -
           CrossProduct(axis, before) * std::sin(angle);
}

std::array<Point3d, 8> GetCorners(const BoundingBox& box)
{
    const Point3d &a = box.min, &b = box.max;
    return {
        {a, b, {a.x, a.y, b.z}, {a.x, b.y, a.z}, {b.x, a.y, a.z}, {a.x, b.y, b.z}, {b.x, a.y, b.z}, {b.x, b.y, a.z}}};
}

BoundingBox TransformBox(const BoundingBox& box, const Matrix& matrix)
{
    box.CheckInitialized();
    BoundingBox result;
    for (const Point3d& corner : GetCorners(box))
        result.Extend(Transformed(corner, matrix));
    return result;
}

bool IsIdentity(const DoubleMatrix& matrix, double tolerance)
{
    return std::ranges::equal(matrix.values, DoubleMatrix().values,
                              [=](double a, double b) { return std::abs(a - b) <= tolerance; });
}

} // namespace mmedia
