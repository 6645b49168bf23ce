/*
 * Makes the convex hull of a point cloud and finds its farthest corner in a direction.
 * MakePolytope moves the points around the centre of their box, thins them out and makes a
 * triangle or a DT_Polyhedron of them. The polyhedron keeps a neighbour graph only when the hull
 * has many corners; Support climbs along it, and tries every corner where there is none. A missing
 * graph therefore costs time, not correctness.
 */
#include "solid/convex/shapes/DT_Polyhedron.h"

#include "solid/convex/shapes/HullNeighbours.h"

#include <algorithm>

namespace convex
{

namespace
{

/// Up to here trying all corners is faster than climbing.
constexpr std::size_t fewCorners = 32;

// Reads corners[0] first, so there must be one. Of equally far corners the first wins.
std::uint32_t Farthest(const std::vector<Vector>& corners, const Vector& direction)
{
    std::uint32_t farthest = 0;
    double best = Dot(corners[0], direction);
    for (std::uint32_t i = 1; i < corners.size(); ++i)
    {
        const double value = Dot(corners[i], direction);
        farthest = value > best ? i : farthest;
        best = std::max(best, value);
    }
    return farthest;
}

/// Drops what all but coincides with another point, as computed corners do: it adds nothing, and the search for the
/// hull can lose corners or itself over it.
void DropCoinciding(std::vector<Vector>& points, double size)
{
    constexpr double nearby = 1e-10;
    // Slanted, so that few points of a regular shape lie side by side.
    constexpr Vector along{0.53, 0.31, 0.78};
    // The slanted direction is slightly shorter than 1, so two points are at least as far apart as
    // their positions along it. The backward scan can therefore stop at the first kept point that
    // lies too far back.
    std::ranges::sort(points, {}, [&](const Vector& point) { return Dot(point, along); });
    std::size_t count = 0;
    // Taken by value, because the kept points are packed into the front of the same vector.
    for (const Vector point : points)
    {
        bool isNew = true;
        for (std::size_t i = count; i > 0 && isNew && Dot(point - points[i - 1], along) <= nearby * size; --i)
            isNew = Length(point - points[i - 1]) > nearby * size;
        if (isNew)
            points[count++] = point;
    }
    points.resize(count);
}

} // namespace

DT_Polyhedron::DT_Polyhedron(const std::vector<Vector>& points)
{
    const std::vector<std::vector<std::uint32_t>> neighbours =
        points.size() > fewCorners ? HullNeighbourLists(points) : std::vector<std::vector<std::uint32_t>>();
    if (neighbours.empty())
    {
        m_corners = points;
        return;
    }

    // A point without neighbours is no corner and is dropped. Its number stays 0 but is never
    // read, since neighbours are listed both ways.
    std::vector<std::uint32_t> number(points.size());
    for (std::size_t i = 0; i < points.size(); ++i)
    {
        if (neighbours[i].empty())
            continue;
        number[i] = static_cast<std::uint32_t>(m_corners.size());
        m_corners.push_back(points[i]);
    }
    // Many points can leave few corners: 1000 points in a cube may keep 8. Without m_neighbours
    // Support tries them all.
    if (m_corners.size() <= fewCorners)
        return;

    for (const std::vector<std::uint32_t>& list : neighbours)
    {
        if (list.empty())
            continue;
        m_firstNeighbour.push_back(static_cast<std::uint32_t>(m_neighbours.size()));
        for (const std::uint32_t neighbour : list)
            m_neighbours.push_back(number[neighbour]);
    }
    // The end of the last list, which Climb reads like the start of a next one: lists of 3 and 4
    // neighbours give 0, 3, 7.
    m_firstNeighbour.push_back(static_cast<std::uint32_t>(m_neighbours.size()));

    for (int x = -1; x <= 1; ++x)
    {
        for (int y = -1; y <= 1; ++y)
        {
            for (int z = -1; z <= 1; ++z)
                m_starts.push_back(Farthest(m_corners, {double(x), double(y), double(z)}));
        }
    }
    std::sort(m_starts.begin(), m_starts.end());
    m_starts.erase(std::unique(m_starts.begin(), m_starts.end()), m_starts.end());
}

Vector DT_Polyhedron::Support(const Vector& direction, std::uint32_t& hint) const
{
    if (m_neighbours.empty())
        return m_corners[Farthest(m_corners, direction)];
    std::uint32_t corner = hint;
    // 0 stands for no hint as well as for corner 0; a search that ended there just picks a start
    // again.
    if (corner == 0)
    {
        double best = Dot(m_corners[0], direction);
        for (const std::uint32_t start : m_starts)
        {
            const double value = Dot(m_corners[start], direction);
            corner = value > best ? start : corner;
            best = std::max(best, value);
        }
    }
    hint = Climb(direction, corner);
    return m_corners[hint];
}

std::uint32_t DT_Polyhedron::Climb(const Vector& direction, std::uint32_t corner) const
{
    double best = Dot(m_corners[corner], direction);
    // The first value is no corner's number, so the loop runs at least once. Each round moves to
    // the best neighbour, and only a strictly higher value counts, so the climb can't circle among
    // equals.
    for (std::uint32_t from = m_firstNeighbour.size(); from != corner;)
    {
        from = corner;
        for (std::uint32_t i = m_firstNeighbour[from]; i < m_firstNeighbour[from + 1]; ++i)
        {
            const double value = Dot(m_corners[m_neighbours[i]], direction);
            if (value > best)
            {
                best = value;
                corner = m_neighbours[i];
            }
        }
    }
    return corner;
}

OwnedConvex MakePolytope(std::vector<Vector> points)
{
    AxisBox box;
    for (const Vector& point : points)
        box.Add(point);
    const Vector centre = (box.low + box.high) * 0.5;
    double size = 0;
    for (Vector& point : points)
    {
        point = point - centre;
        size = std::max(size, Length(point));
    }
    DropCoinciding(points, size);
    if (points.size() > 3)
        return {std::make_shared<DT_Polyhedron>(points), centre, size};

    OwnedConvex polytope;
    polytope.convex.kind = DT_Convex::Kind::Triangle;
    polytope.convex.centre = centre;
    polytope.convex.size = size;
    // One or two points repeat the last: a, b becomes the triangle a, b, b.
    for (std::size_t i = 0; i < 3; ++i)
        polytope.convex.axis[i] = points[std::min(i, points.size() - 1)];
    return polytope;
}

} // namespace convex
