#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include <cstddef>

namespace cc
{

/// A triangle of a collision mesh, with what every check begins with. The mesh owns the vertices; they must stay as
/// they are.
class collTri
{
public:
    using Point = cadcam::kxTPoint3d<double>;

    /// Throws CollCoreException for coordinates that aren't finite.
    collTri(const Point* vertex0, const Point* vertex1, const Point* vertex2);
    /// The same triangle with its vertices in a copy of the mesh's points.
    collTri(const collTri& source, const Point* vertex0, const Point* vertex1, const Point* vertex2);

    /// Throws misc::kxException for an index above 2.
    const Point& GetVertex(std::size_t index) const
    {
        if (index > 2)
            ThrowIndexOutOfRange();
        return *m_vertices[index];
    }

    /// The unit normal that sees the vertices in anticlockwise order; zero when they lie on one line.
    const Point& GetNormal() const { return m_normal; }
    /// A ball that holds the triangle. One without a normal has none: radius 0 and the centre at the origin.
    Point GetSphereCenter() const { return Point(m_sphereCenter); }
    double GetSphereRadius() const { return m_sphereRadius; }

private:
    [[noreturn]] static void ThrowIndexOutOfRange();
    void ComputeBoundingSphere();

    const Point* m_vertices[3];
    Point m_normal;
    // Half the memory for millions of triangles. The radius makes up for what the centre loses.
    cadcam::kxTPoint3d<float> m_sphereCenter;
    float m_sphereRadius = 0.0f;
};

/// Whether a point lies over the triangle: in the prism that the triangle sweeps along its normal. Points on its edges
/// do.
bool PointInCollTriangle(const collTri& triangle, const collTri::Point& point);

} // namespace cc
