#pragma once

#include <OpenMesh/Core/Geometry/VectorT.hh>

#include <algorithm>
#include <limits>

namespace OpenMeshUtils
{

/// A triangle that is ready to have many points measured against it.
class kxTrianglePrecomputation
{
public:
    using Point = OpenMesh::Vec3f;

    kxTrianglePrecomputation(const Point& a, const Point& b, const Point& c)
        : m_a(a), m_ab(b - a), m_ac(c - a), m_normal(cross(m_ab, m_ac)), m_perNormal(1.0f / m_normal.sqrnorm()),
          m_perAb(1.0f / m_ab.sqrnorm()), m_perAc(1.0f / m_ac.sqrnorm()), m_perBc(1.0f / (c - b).sqrnorm())
    {
    }

    /// Not a number, or infinite, for a triangle without area.
    float SquaredDistanceToTriangle(const Point& point) const
    {
        // The barycentric weights of b and c tell beyond which edges the point lies.
        const Point fromA = point - m_a;
        const Point across = cross(fromA, m_normal);
        const float ofB = -dot(across, m_ac) * m_perNormal;
        const float ofC = dot(across, m_ab) * m_perNormal;
        if (ofB >= 0.0f && ofC >= 0.0f && ofB + ofC <= 1.0f)
        {
            const float height = dot(fromA, m_normal);
            return height * height * m_perNormal;
        }
        float nearest = std::numeric_limits<float>::infinity();
        if (ofC < 0.0f)
            nearest = SquaredDistanceToEdge(fromA, m_ab, m_perAb);
        if (ofB < 0.0f)
            nearest = std::min(nearest, SquaredDistanceToEdge(fromA, m_ac, m_perAc));
        if (ofB + ofC > 1.0f)
            nearest = std::min(nearest, SquaredDistanceToEdge(fromA - m_ab, m_ac - m_ab, m_perBc));
        return nearest;
    }

private:
    static float SquaredDistanceToEdge(const Point& fromStart, const Point& edge, float perSquaredLength)
    {
        return (fromStart - std::clamp(dot(fromStart, edge) * perSquaredLength, 0.0f, 1.0f) * edge).sqrnorm();
    }

    Point m_a;
    Point m_ab;
    Point m_ac;
    Point m_normal;
    // One over the squared lengths.
    float m_perNormal;
    float m_perAb;
    float m_perAc;
    float m_perBc;
};

} // namespace OpenMeshUtils
