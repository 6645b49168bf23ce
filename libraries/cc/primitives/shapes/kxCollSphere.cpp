/*
 * Sets up a ball and answers exact contact queries from its centre and radius, at rest; touching
 * counts as contact.
 */
#include "cc/primitives/shapes/kxCollSphere.h"

#include "cc/prof/shapes/Kugel.h"

#include <algorithm>

namespace cc
{

// The kernel ball keeps a radius of at least 1e-9, while m_radius may be 0 and then only the
// centre is contained.
kxCollSphere::kxCollSphere(double axialPosition, double radius, const kxTolerance& tolerance)
    : kxCollKind(
          axialPosition, axialPosition + 2.0 * radius, tolerance,
          TranslateKernelFailures([&] { return std::make_shared<prof::Kugel>(std::max(radius, 1e-9), axialPosition); }),
          axialPosition + radius),
      m_radius(std::max(radius, 0.0))
{
}

bool kxCollSphere::ContainsPoint(const Point& point) const
{
    return (point - GetCenter()).SquaredLength() <= m_radius * m_radius;
}

/// By the distance of the centre from the triangle.
bool kxCollSphere::TouchesTriangle(const collTri& triangle) const
{
    const Point center = GetCenter();
    const double squaredRadius = m_radius * m_radius;
    const Point fromCenter[] = {triangle.GetVertex(0) - center, triangle.GetVertex(1) - center,
                                triangle.GetVertex(2) - center};
    const Point& normal = triangle.GetNormal();
    bool isOverTriangle = true;
    for (int i = 0; i < 3; ++i)
    {
        const Point& from = fromCenter[i];
        const Point edge = fromCenter[i < 2 ? i + 1 : 0] - from;
        const Point across = CrossProduct(from, edge);
        const double linear = DotProduct(from, edge);
        const double squaredLength = edge.SquaredLength();
        // The nearest point is a corner, or lies inside an edge when linear is between
        // -squaredLength and 0. With radius 5, from (3, -6, 0) and edge (0, 12, 0), linear is -72
        // and 1296 <= 25 * 144, so they touch. An edge without length leaves only its corner.
        if (from.SquaredLength() <= squaredRadius ||
            (linear < 0.0 && linear > -squaredLength && across.SquaredLength() <= squaredRadius * squaredLength))
            return true;
        // Positive for all three edges only if the centre projects inside the triangle.
        isOverTriangle = isOverTriangle && DotProduct(across, normal) > 0.0;
    }
    // The normal of a needle may be nothing but rounding, so it comes last.
    const double height = DotProduct(fromCenter[0], normal);
    return isOverTriangle && height * height <= squaredRadius;
}

} // namespace cc
