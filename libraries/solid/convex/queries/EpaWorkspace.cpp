#include "solid/convex/queries/EpaWorkspace.h"

#include "solid/convex/DT_Settings.h"
#include "solid/convex/queries/GjkSimplex.h"

#include <algorithm>
#include <limits>

namespace convex
{

EpaWorkspace::EpaWorkspace(const DT_Convex& a, const DT_Convex& b, const Vector& commonPoint)
    : m_a(a), m_b(b), m_betweenCentres(a.centre - b.centre),
      m_noise(64 * std::numeric_limits<double>::epsilon() * (a.size + b.size)), m_pointOfA(commonPoint)
{
}

/// The farthest point of the difference in a direction.
int EpaWorkspace::AddVertex(const Vector& direction)
{
    const Vector pointOfA = CoreSupport(m_a, direction, m_hintA);
    m_pointsOfA[m_vertexCount] = pointOfA;
    m_vertices[m_vertexCount] = pointOfA - (CoreSupport(m_b, -direction, m_hintB) - m_betweenCentres);
    return m_vertexCount++;
}

/// The first four corners, as far apart as a few tries find them. A difference without volume ends
/// the computation: the cores part across it without moving.
bool EpaWorkspace::MakeTetrahedron()
{
    int from = 0;
    int to = 0;
    double longest2 = 0;
    for (const Vector& axis : Matrix().column)
    {
        const int low = AddVertex(-axis);
        const int high = AddVertex(axis);
        const Vector span = m_vertices[high] - m_vertices[low];
        if (Dot(span, span) > longest2)
        {
            longest2 = Dot(span, span);
            from = low;
            to = high;
        }
    }
    if (longest2 <= m_noise * m_noise)
    {
        FinishFlat({0, 0, 1});
        return false;
    }

    const Vector line = Normalised(m_vertices[to] - m_vertices[from]);
    Vector across = Normalised(AnyPerpendicular(line));
    int third = from;
    double widest = m_noise;
    for (const Vector& direction : {across, -across, Cross(line, across), Cross(across, line)})
    {
        const int vertex = AddVertex(direction);
        const double width = Length(Cross(line, m_vertices[vertex] - m_vertices[from]));
        if (width > widest)
        {
            widest = width;
            third = vertex;
        }
    }
    if (third == from)
    {
        FinishFlat(across);
        return false;
    }

    const Vector normal = Normalised(Cross(m_vertices[to] - m_vertices[from], m_vertices[third] - m_vertices[from]));
    const int above = AddVertex(normal);
    const int below = AddVertex(-normal);
    const double height = Dot(normal, m_vertices[above] - m_vertices[from]);
    const double depth = Dot(normal, m_vertices[from] - m_vertices[below]);
    if (std::max(height, depth) <= m_noise)
    {
        FinishFlat(normal);
        return false;
    }
    const int base[3] = {from, height > depth ? to : third, height > depth ? third : to};
    const int apex = height > depth ? above : below;
    // Facet i lies opposite to corner i of the base, the last one opposite to the apex.
    if (!AddFacet(base[1], base[2], apex) || !AddFacet(base[2], base[0], apex) || !AddFacet(base[0], base[1], apex) ||
        !AddFacet(base[0], base[2], base[1]))
        return false;
    const Index neighbours[4][3] = {{3, 1, 2}, {3, 2, 0}, {3, 0, 1}, {1, 0, 2}};
    for (int i = 0; i < 4; ++i)
    {
        std::copy(neighbours[i], neighbours[i] + 3, m_facets[i].neighbour);
        AddCandidate(i);
    }
    return true;
}

bool EpaWorkspace::AddFacet(int a, int b, int c)
{
    if (m_facetCount == facetLimit)
        return false;
    const Vector normal = Cross(m_vertices[b] - m_vertices[a], m_vertices[c] - m_vertices[a]);
    const double length = Length(normal);
    if (!(length > 0))
        return false;
    EpaFacet& facet = m_facets[m_facetCount++];
    facet.normal = normal * (1 / length);
    facet.offset = Dot(facet.normal, m_vertices[a]);
    facet.vertex[0] = static_cast<Index>(a);
    facet.vertex[1] = static_cast<Index>(b);
    facet.vertex[2] = static_cast<Index>(c);
    facet.obsolete = false;
    return true;
}

void EpaWorkspace::AddCandidate(int facet)
{
    m_candidates[m_candidateCount++] = static_cast<Index>(facet);
    std::push_heap(m_candidates.begin(), m_candidates.begin() + m_candidateCount,
                   [this](Index a, Index b) { return m_facets[a].offset > m_facets[b].offset; });
}

/// Removes the facets that the vertex lies in front of and closes the hole with a fan around it.
bool EpaWorkspace::ReplaceVisible(int facet, int vertex)
{
    const Vector& point = m_vertices[vertex];
    std::array<Index, facetLimit> visible;
    int visibleCount = 1;
    visible[0] = static_cast<Index>(facet);
    m_facets[facet].obsolete = true;
    for (int i = 0; i < visibleCount; ++i)
    {
        for (const Index neighbour : m_facets[visible[i]].neighbour)
        {
            EpaFacet& other = m_facets[neighbour];
            if (!other.obsolete && Dot(other.normal, point) > other.offset + m_noise)
            {
                other.obsolete = true;
                visible[visibleCount++] = neighbour;
            }
        }
    }

    // The new facets by the corner at which their edge of the hole begins.
    std::array<Index, vertexLimit> startingAt;
    constexpr Index none = facetLimit;
    std::fill(startingAt.begin(), startingAt.begin() + m_vertexCount, none);
    const int firstNew = m_facetCount;
    for (int i = 0; i < visibleCount; ++i)
    {
        const EpaFacet& removed = m_facets[visible[i]];
        for (int edge = 0; edge < 3; ++edge)
        {
            EpaFacet& kept = m_facets[removed.neighbour[edge]];
            if (kept.obsolete)
                continue;
            const Index start = removed.vertex[edge];
            const Index end = removed.vertex[(edge + 1) % 3];
            if (startingAt[start] != none || !AddFacet(start, end, vertex))
                return false;
            const auto added = static_cast<Index>(m_facetCount - 1);
            startingAt[start] = added;
            m_facets[added].neighbour[0] = removed.neighbour[edge];
            for (int k = 0; k < 3; ++k)
            {
                if (kept.vertex[k] == end && kept.vertex[(k + 1) % 3] == start)
                    kept.neighbour[k] = added;
            }
        }
    }
    for (int i = firstNew; i < m_facetCount; ++i)
    {
        const Index next = startingAt[m_facets[i].vertex[1]];
        if (next == none)
            return false;
        m_facets[i].neighbour[1] = next;
        m_facets[next].neighbour[2] = static_cast<Index>(i);
        AddCandidate(i);
    }
    return m_facetCount > firstNew;
}

void EpaWorkspace::Expand()
{
    if (MakeTetrahedron() && !ExpandPolytope())
        Refine();
}

bool EpaWorkspace::ExpandPolytope()
{
    const double precision = RelativeError2.load(std::memory_order_relaxed);
    const double margin = m_a.radius + m_b.radius;
    // Facets that follow a curved surface closer than this are so small that rounding turns them.
    const double finest = 1e-8 * (m_a.size + m_b.size);
    // Facets in one plane are equally near; the one that holds the foot of the origin has the witnesses.
    bool onSurface = false;
    while (m_candidateCount > 0)
    {
        std::pop_heap(m_candidates.begin(), m_candidates.begin() + m_candidateCount,
                      [this](Index a, Index b) { return m_facets[a].offset > m_facets[b].offset; });
        const int nearest = m_candidates[--m_candidateCount];
        const EpaFacet facet = m_facets[nearest];
        if (facet.obsolete)
            continue;
        const double tolerance = std::max(precision * (facet.offset + margin), finest);
        if (m_vertexCount == vertexLimit || (onSurface && facet.offset > m_depth + tolerance))
            return false;
        const int vertex = AddVertex(facet.normal);
        const double reach = Dot(facet.normal, m_vertices[vertex]);
        if (reach - facet.offset <= tolerance)
        {
            m_depth = std::max(reach, 0.0);
            if (FinishAt(facet))
                return true;
            onSurface = true;
            continue;
        }
        if (!onSurface)
        {
            m_depth = std::max(reach, 0.0);
            FinishAt(facet);
        }
        if (!ReplaceVisible(nearest, vertex))
            return false;
    }
    return false;
}

/// A polytope follows some curved surfaces too slowly. With b moved out a little too far, the closest
/// points of the two lie on a surface that is as near or nearer than the one found. A few such steps,
/// each taken farther as long as that helps, end where the surface is nearest.
void EpaWorkspace::Refine()
{
    constexpr int stepLimit = 30;
    const double beyond = 1e-3 * (m_a.size + m_b.size);
    const GjkGoal closest{std::numeric_limits<double>::max(), 0, RelativeError2.load(std::memory_order_relaxed)};
    DT_Convex moved = m_b;
    for (int i = 0; i < stepLimit; ++i)
    {
        const double out = m_depth + beyond;
        moved.centre = m_b.centre + m_direction * out;
        GjkSimplex simplex;
        Vector guess = -m_direction;
        if (simplex.Search(m_a, moved, closest, guess) == GjkSimplex::Outcome::Together)
            return;
        const Vector from = m_direction;
        const double before = m_depth;
        m_pointOfA = simplex.PointOfA();
        m_fromPointOfB = simplex.Closest() + m_direction * out;
        m_direction = simplex.Closest() * (-1 / simplex.Distance());
        m_depth = DepthAlong(m_direction);

        const Vector turn = m_direction - from;
        for (double length = 2; length < 1000; length *= 2)
        {
            const Vector farther = Normalised(from + turn * length);
            const double depth = DepthAlong(farther);
            if (!(depth < m_depth))
                break;
            m_direction = farther;
            m_depth = depth;
        }
        if (!(m_depth < before * (1 - 1e-6) - m_noise))
            return;
    }
}

double EpaWorkspace::DepthAlong(const Vector& direction)
{
    const Vector reach = CoreSupport(m_a, direction, m_hintA) - CoreSupport(m_b, -direction, m_hintB);
    return std::max(Dot(direction, reach + m_betweenCentres), 0.0);
}

/// Takes the facet's point nearest to the foot of the origin, and tells whether it is the foot.
bool EpaWorkspace::FinishAt(const EpaFacet& facet)
{
    constexpr double rounding = 1e-9;
    const Vector& corner = m_vertices[facet.vertex[0]];
    const Vector edge1 = m_vertices[facet.vertex[1]] - corner;
    const Vector edge2 = m_vertices[facet.vertex[2]] - corner;
    const Vector normal = Cross(edge1, edge2);
    const Vector inPlane = Cross(corner, normal);
    const double normal2 = Dot(normal, normal);
    const double foot1 = Dot(edge2, inPlane) / normal2;
    const double foot2 = -Dot(edge1, inPlane) / normal2;
    const double weight1 = std::clamp(foot1, 0.0, 1.0);
    const double weight2 = std::clamp(foot2, 0.0, 1.0 - weight1);
    const auto at = [&](const std::array<Vector, vertexLimit>& points)
    {
        const Vector& first = points[facet.vertex[0]];
        return first + (points[facet.vertex[1]] - first) * weight1 + (points[facet.vertex[2]] - first) * weight2;
    };
    m_pointOfA = at(m_pointsOfA);
    m_fromPointOfB = at(m_vertices);
    m_direction = facet.normal;
    return foot1 >= -rounding && foot2 >= -rounding && foot1 + foot2 <= 1 + rounding;
}

/// Both ways along the normal are equally short: b goes where its centre already is.
void EpaWorkspace::FinishFlat(const Vector& normal)
{
    m_direction = Dot(normal, m_betweenCentres) > 0 ? -normal : normal;
    m_depth = 0;
}

} // namespace convex
