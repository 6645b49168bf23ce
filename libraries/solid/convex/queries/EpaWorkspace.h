#pragma once

#include "solid/convex/shapes/DT_Convex.h"

#include <array>
#include <cstdint>

namespace convex
{

/// How far one of two overlapping convexes has to move before they part, by the expanding polytope algorithm (EPA).
///
/// That way is the shortest one from the origin to the surface of their Minkowski difference (see GjkSimplex), which
/// holds the origin. A polytope inside the difference grows where it is closest to the origin, by the support point
/// beyond that facet, until its nearest facet lies on the surface. One computation's storage; it lives on the stack.
class EpaWorkspace
{
public:
    /// The common point of the two cores is seen from a's centre.
    EpaWorkspace(const DT_Convex& a, const DT_Convex& b, const Vector& commonPoint);

    /// Finds the nearest point of the surface.
    void Expand();

    /// The unit vector along which b leaves a by the shortest way, and how far the cores overlap there.
    const Vector& Direction() const { return m_direction; }
    double Depth() const { return m_depth; }
    /// The point of a's core, seen from a's centre, that is deepest inside b, and the way to it from its
    /// partner on b.
    const Vector& PointOfA() const { return m_pointOfA; }
    const Vector& FromPointOfB() const { return m_fromPointOfB; }

private:
    using Index = std::uint16_t;
    static constexpr int vertexLimit = 160;
    static constexpr int facetLimit = 1000;

    struct EpaFacet
    {
        Vector normal; ///< outward, of unit length
        double offset; ///< of its plane from the origin along the normal
        Index vertex[3];
        Index neighbour[3]; ///< beyond the edge from vertex i to the next one
        bool obsolete;
    };

    int AddVertex(const Vector& direction);
    bool MakeTetrahedron();
    bool AddFacet(int a, int b, int c);
    void AddCandidate(int facet);
    bool ReplaceVisible(int facet, int vertex);
    /// False when it has to stop early.
    bool ExpandPolytope();
    void Refine();
    double DepthAlong(const Vector& direction);
    bool FinishAt(const EpaFacet& facet);
    void FinishFlat(const Vector& normal);

    const DT_Convex& m_a;
    const DT_Convex& m_b;
    Vector m_betweenCentres;
    double m_noise;
    std::uint32_t m_hintA = 0;
    std::uint32_t m_hintB = 0;

    int m_vertexCount = 0;
    int m_facetCount = 0;
    int m_candidateCount = 0;
    std::array<Vector, vertexLimit> m_vertices;
    std::array<Vector, vertexLimit> m_pointsOfA;
    std::array<EpaFacet, facetLimit> m_facets;
    /// A heap, the facet nearest to the origin first.
    std::array<Index, facetLimit> m_candidates;

    Vector m_direction;
    double m_depth = 0;
    Vector m_pointOfA;
    Vector m_fromPointOfB;
};

} // namespace convex
