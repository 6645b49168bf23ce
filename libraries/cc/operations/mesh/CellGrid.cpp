#include "cc/operations/mesh/CellGrid.h"

#include "cc/operations/kxcollControlException.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace cc
{

namespace
{

constexpr std::size_t largestIndex = std::numeric_limits<std::uint32_t>::max();

/// Such cells are all touched by a triangle whose box reaches from the first to the last.
bool AreInOneRow(const CellRange& range)
{
    return (range.first[0] != range.last[0]) + (range.first[1] != range.last[1]) + (range.first[2] != range.last[2]) <=
           1;
}

} // namespace

cadcam::kx3dBoundingBox<double> GetTriangleBox(const collTri& triangle)
{
    cadcam::kx3dBoundingBox<double> box(triangle.GetVertex(0), triangle.GetVertex(1));
    box.Extend(triangle.GetVertex(2));
    return box;
}

CellGrid::CellGrid(const Box& box, std::uint64_t cellLimit, std::span<const collTri> triangles,
                   const std::function<void(std::size_t)>& onProgress)
    : m_box(box)
{
    // Where triangles lie on top of each other, or all across the box, fine cells list them over and over.
    constexpr double coarsening = 8.0;
    Entries entries;
    ChooseCells(double(cellLimit));
    for (double limit = double(cellLimit); !Fill(triangles, onProgress, entries);)
        ChooseCells(limit /= coarsening);
    SortIntoCells(entries);
    BuildLevels();
}

/// Lists a triangle in the cells that it touches. That is the separating axis test, with what the cells have in common
/// done once: the triangle's shadow on every line that can part the two. The grid's own axes are left out, for only
/// cells within the triangle's box are asked about.
class CellGrid::TriangleLister
{
public:
    TriangleLister(const CellGrid& grid, const collTri& triangle, std::uint32_t index, Entries& entries)
        : m_grid(grid), m_index(index), m_entries(entries)
    {
        // Seen from the grid, so that a mesh far from the origin loses no digits.
        const Point& origin = grid.m_box.min;
        const Point corners[] = {triangle.GetVertex(0) - origin, triangle.GetVertex(1) - origin,
                                 triangle.GetVertex(2) - origin};
        for (int i = 0; i < 3; ++i)
            m_cellsOfCorners[i] = grid.FindCell(corners[i]);
        const Point edges[] = {corners[1] - corners[0], corners[2] - corners[0], corners[2] - corners[1]};
        Shadow* shadow = m_shadows;
        const auto cast = [&](const Point& direction)
        {
            const auto [low, high] = std::minmax({DotProduct(direction, corners[0]), DotProduct(direction, corners[1]),
                                                  DotProduct(direction, corners[2])});
            *shadow++ = {direction, {std::abs(direction.x), std::abs(direction.y), std::abs(direction.z)}, low, high};
        };
        cast(CrossProduct(edges[0], edges[1]));
        for (const Point& edge : edges)
        {
            cast({0.0, edge.z, -edge.y});
            cast({-edge.z, 0.0, edge.x});
            cast({edge.y, -edge.x, 0.0});
        }
    }

    /// Takes the cells that the triangle's box reaches into. Since it reaches from the first to the last, the triangle
    /// touches both halves.
    void List(const CellRange& box)
    {
        for (const CellRange& half : Halve(box))
            ListTouched(half);
    }

private:
    /// Halving a range costs as much as the cells that are touched, whereas a large triangle that lies aslant has
    /// nearly the whole grid in its box.
    void ListTouched(const CellRange& range)
    {
        if (range.first == range.last)
        {
            m_entries.push_back({std::uint32_t(GetTableIndex(m_grid.m_counts, range.first)), m_index});
            return;
        }
        for (const CellRange& half : Halve(range))
            if (HoldsCorner(half) || Touches(half))
                ListTouched(half);
    }

    /// Across the longest side.
    static std::array<CellRange, 2> Halve(const CellRange& range)
    {
        int longest = 0;
        for (int axis = 1; axis < 3; ++axis)
            if (range.last[axis] - range.first[axis] > range.last[longest] - range.first[longest])
                longest = axis;
        CellRange lower = range;
        CellRange upper = range;
        lower.last[longest] = std::midpoint(range.first[longest], range.last[longest]);
        upper.first[longest] = lower.last[longest] + 1;
        return {lower, upper};
    }

    /// Then it is touched, which is quickly told.
    bool HoldsCorner(const CellRange& range) const
    {
        return range.Contains(m_cellsOfCorners[0]) || range.Contains(m_cellsOfCorners[1]) ||
               range.Contains(m_cellsOfCorners[2]);
    }

    struct Shadow
    {
        Point direction;
        Point size; ///< of its coordinates
        double low;
        double high;
    };

    bool Touches(const CellRange& range) const
    {
        Point center;
        Point halfExtents;
        for (int axis = 0; axis < 3; ++axis)
        {
            const double half = 0.5 * (range.last[axis] - range.first[axis] + 1.0);
            center[axis] = (range.first[axis] + half) * m_grid.m_cellSize;
            halfExtents[axis] = half * m_grid.m_cellSize + m_grid.m_allowance;
        }
        return std::ranges::all_of(m_shadows,
                                   [&](const Shadow& shadow)
                                   {
                                       const double middle = DotProduct(shadow.direction, center);
                                       const double reach = DotProduct(shadow.size, halfExtents);
                                       return shadow.low <= middle + reach && middle - reach <= shadow.high;
                                   });
    }

    const CellGrid& m_grid;
    std::uint32_t m_index;
    Entries& m_entries;
    CellIndex m_cellsOfCorners[3];
    Shadow m_shadows[10];
};

/// False when the cells list the triangles too often. With few cells they never do.
bool CellGrid::Fill(std::span<const collTri> triangles, const std::function<void(std::size_t)>& onProgress,
                    Entries& entries) const
{
    constexpr std::size_t mostListings = 64; // of a triangle, on average
    constexpr std::size_t fewCells = 10000;  // of which a small mesh may fill all
    constexpr std::size_t reportStep = 16;
    entries.clear();
    entries.reserve(2 * triangles.size());
    for (std::size_t i = 0; i < triangles.size(); ++i)
    {
        if (CellRange range; FindCells(GetTriangleBox(triangles[i]), range))
        {
            if (AreInOneRow(range))
            {
                const std::size_t last = GetTableIndex(m_counts, range.last);
                const std::size_t step = range.first[0] != range.last[0]   ? std::size_t(m_counts[1]) * m_counts[2]
                                         : range.first[1] != range.last[1] ? m_counts[2]
                                                                           : 1;
                for (std::size_t cell = GetTableIndex(m_counts, range.first); cell <= last; cell += step)
                    entries.push_back({std::uint32_t(cell), std::uint32_t(i)});
            }
            else
                TriangleLister(*this, triangles[i], std::uint32_t(i), entries).List(range);
        }
        if (entries.size() > mostListings * triangles.size() + fewCells)
            return false;
        if (entries.size() > largestIndex)
            throw kxcollControlException(kxcollControlException::meshAllocationFailed);
        if ((i + 1) % reportStep == 0 || i + 1 == triangles.size())
            onProgress(i + 1);
    }
    return true;
}

/// Cubes of equal share in the volume, which then grow until whole numbers of them cover the box.
void CellGrid::ChooseCells(double cellLimit)
{
    constexpr double flat = 1e-12;
    const Point extent = m_box.max - m_box.min;
    const int flatAxis = extent.x < flat ? 0 : extent.y < flat ? 1 : extent.z < flat ? 2 : -1;
    double size = flatAxis < 0 ? std::cbrt(extent.x * extent.y * extent.z / cellLimit)
                               : std::sqrt(extent[(flatAxis + 1) % 3] * extent[(flatAxis + 2) % 3] / cellLimit);

    std::array<double, 3> counts;
    for (int axis = 0; axis < 3; ++axis)
        counts[axis] = axis == flatAxis ? 1.0 : std::floor(extent[axis] / size);
    if (const auto thin = std::ranges::find(counts, 0.0); thin != counts.end())
    {
        counts.fill(std::floor(std::sqrt(cellLimit)));
        *thin = 1.0;
    }
    if (!(counts[0] * counts[1] * counts[2] <= std::min(cellLimit, double(largestIndex))))
        throw kxcollControlException(kxcollControlException::tooManyCells);

    for (int axis = 0; axis < 3; ++axis)
        if (counts[axis] * size <= extent[axis])
            size = (size + extent[axis]) / counts[axis];
    for (int axis = 0; axis < 3; ++axis)
    {
        if (!(counts[axis] * size >= extent[axis] && std::isfinite(size)))
            throw kxcollControlException(kxcollControlException::cellsDontCover);
        m_counts[axis] = std::uint32_t(counts[axis]);
    }
    m_cellSize = size;
    m_inverseCellSize = 1.0 / size;

    double farthest = 0.0;
    for (int axis = 0; axis < 3; ++axis)
        farthest = std::max({farthest, std::abs(m_box.min[axis]), std::abs(m_box.max[axis])});
    constexpr double rounding = 1e-14;
    m_allowance = 5e-6 + rounding * farthest;
}

CellIndex CellGrid::FindCell(const Point& point) const
{
    CellIndex cell;
    for (int axis = 0; axis < 3; ++axis)
    {
        const double position = point[axis] * m_inverseCellSize;
        cell[axis] = std::uint32_t(position > 0.0 ? std::min(position, m_counts[axis] - 1.0) : 0.0);
    }
    return cell;
}

bool CellGrid::FindCells(const Box& box, CellRange& range) const
{
    if (!m_box.Overlaps(box))
        return false;
    // Written so that what isn't a number takes in all cells.
    range.first = FindCell(box.min - m_box.min);
    const Point last = (box.max - m_box.min) * m_inverseCellSize;
    for (int axis = 0; axis < 3; ++axis)
    {
        const double highest = m_counts[axis] - 1.0;
        range.last[axis] = std::uint32_t(last[axis] < highest ? std::max(last[axis], 0.0) : highest);
    }
    return true;
}

/// A counting sort, which keeps the order of the triangles.
void CellGrid::SortIntoCells(const Entries& entries)
{
    m_starts.assign(std::size_t(m_counts[0]) * m_counts[1] * m_counts[2] + 1, 0);
    for (const Entry& entry : entries)
        ++m_starts[entry.cell];
    std::partial_sum(m_starts.begin(), m_starts.end(), m_starts.begin());
    m_triangles.resize(entries.size());
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
        m_triangles[--m_starts[entry->cell]] = entry->triangle;
}

void CellGrid::BuildLevels()
{
    for (CellIndex counts = m_counts; counts != CellIndex{1, 1, 1}; counts = m_levels.back().counts)
    {
        Level parents;
        for (int axis = 0; axis < 3; ++axis)
            parents.counts[axis] = counts[axis] - counts[axis] / 2;
        parents.occupiedChildren.resize(std::size_t(parents.counts[0]) * parents.counts[1] * parents.counts[2]);

        const auto level = unsigned(m_levels.size());
        for (std::uint32_t i = 0; i < counts[0]; ++i)
            for (std::uint32_t j = 0; j < counts[1]; ++j)
                for (std::uint32_t k = 0; k < counts[2]; ++k)
                    if (IsOccupied(level, {i, j, k}))
                        parents.occupiedChildren[GetTableIndex(parents.counts, {i / 2, j / 2, k / 2})] |=
                            1 << (4 * (i % 2) + 2 * (j % 2) + k % 2);
        m_levels.push_back(std::move(parents));
    }
}

} // namespace cc
