/*
 * Prepares a triangle for collision checks: the constructor derives the unit normal and then a
 * bounding ball, and the point test relies on both. The vertices are kept as pointers, so normal
 * and ball hold only while the coordinates stay unchanged.
 */
#include "cc/primitives/contact/collTri.h"

#include "cc/primitives/kxcollCoreException.h"
#include "cc/prof/obstacles/Dreieck.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace cc
{

collTri::collTri(const Point* vertex0, const Point* vertex1, const Point* vertex2)
    : m_vertices{vertex0, vertex1, vertex2}
{
    const double doubledArea = prof::FindTriangleNormal(vertex0->GetCoordinates(), vertex1->GetCoordinates(),
                                                        vertex2->GetCoordinates(), m_normal.GetCoordinates());
    if (!std::isfinite(doubledArea))
        throw CollCoreException(0, L"Invalid triangle");
    // Returning here leaves the ball at radius 0, and dividing by a zero area is avoided.
    if (doubledArea == 0.0)
    {
        m_normal = Point();
        return;
    }
    m_normal /= doubledArea;
    ComputeBoundingSphere();
}

// Normal and ball are taken over without a new calculation, so the new vertices must have the same
// coordinates as the old.
collTri::collTri(const collTri& source, const Point* vertex0, const Point* vertex1, const Point* vertex2)
    : collTri(source)
{
    m_vertices[0] = vertex0;
    m_vertices[1] = vertex1;
    m_vertices[2] = vertex2;
}

/// Around the middle of the longest edge when that holds the third vertex, otherwise around the centroid: not always
/// the smallest ball, but a cheap one.
void collTri::ComputeBoundingSphere()
{
    const auto& [a, b, c] = m_vertices;
    const double edges2[] = {(*b - *a).SquaredLength(), (*c - *b).SquaredLength(), (*a - *c).SquaredLength()};
    const std::size_t longest = std::ranges::max_element(edges2) - edges2;
    // Thales: the angle across from the longest edge is no less than a right one.
    const bool isWide = 2.0 * edges2[longest] >= edges2[0] + edges2[1] + edges2[2];
    // Edge i runs from vertex i to vertex (i + 1) % 3. Sides 3, 4 and 5 give 50 >= 50, so the
    // centre is the middle of the longest side and the radius 2.5.
    const Point center = isWide ? 0.5 * (*m_vertices[longest] + *m_vertices[(longest + 1) % 3]) : (*a + *b + *c) / 3.0;

    m_sphereCenter = cadcam::kxTPoint3d<float>(center);
    const Point exact = GetSphereCenter();
    const double radius =
        std::sqrt(std::max({(*a - exact).SquaredLength(), (*b - exact).SquaredLength(), (*c - exact).SquaredLength()}));
    // The radius is measured from the centre already rounded to float; the step up to the next
    // float covers a cast that rounded down.
    m_sphereRadius = std::nextafter(static_cast<float>(radius), std::numeric_limits<float>::infinity());
}

void collTri::ThrowIndexOutOfRange()
{
    throw misc::kxException(0, L"collTri - index out of range");
}

bool PointInCollTriangle(const collTri& triangle, const collTri::Point& point)
{
    const double tolerance = 1e-12 * triangle.GetSphereRadius();
    const auto isInside = [&](std::size_t from, std::size_t to)
    {
        const collTri::Point& start = triangle.GetVertex(from);
        // This vector is perpendicular to the normal, so the point's height above the plane drops
        // out of the product.
        const collTri::Point inward = CrossProduct(triangle.GetNormal(), triangle.GetVertex(to) - start);
        return DotProduct(point - start, inward) >= -tolerance;
    };
    return isInside(0, 1) && isInside(1, 2) && isInside(2, 0);
}

} // namespace cc
