#pragma once

#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cc/primitives/contact/collTri.h"
#include "platform/LargeMemory.h"

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

namespace cc
{

/// Column, row and layer: along x, y and z.
using CellIndex = std::array<std::uint32_t, 3>;

/// The cells from one to another, with both.
struct CellRange
{
    CellIndex first;
    CellIndex last;

    bool Contains(const CellIndex& cell) const
    {
        return cell[0] >= first[0] && cell[0] <= last[0] && cell[1] >= first[1] && cell[1] <= last[1] &&
               cell[2] >= first[2] && cell[2] <= last[2];
    }
};

/// A uniform grid of cubes, each of which lists the triangles that touch it.
///
/// An octree above the cells lets a search pass over empty or distant space in large steps. Its blocks of level n are
/// 2^n cells wide and indexed like cells; level 0 is the cells themselves.
class CellGrid
{
public:
    using Point = collTri::Point;
    using Box = cadcam::kx3dBoundingBox<double>;

    CellGrid() = default;
    /// Covers a box that holds the triangles with at most so many cells, and with fewer where most triangles would
    /// touch scores of them; the callback hears how many triangles are done. Throws kxcollControlException 4001 and
    /// 4002 where the sizes don't allow it.
    CellGrid(const Box& box, std::uint64_t cellLimit, std::span<const collTri> triangles,
             const std::function<void(std::size_t)>& onProgress);

    /// The cells begin at its minimum and reach somewhat beyond its maximum.
    const Box& GetBox() const { return m_box; }
    double GetCellSize() const { return m_cellSize; }
    const CellIndex& GetCellCounts() const { return m_counts; }

    /// The cells that a box reaches into; false when there are none.
    bool FindCells(const Box& box, CellRange& range) const;

    /// By their indices, ascending.
    std::span<const std::uint32_t> GetTriangles(const CellIndex& cell) const
    {
        const std::size_t index = GetTableIndex(m_counts, cell);
        return {m_triangles.data() + m_starts[index], m_triangles.data() + m_starts[index + 1]};
    }

    /// Which of the eight halves of a block above level 0 hold triangles, as bits. See GetChild.
    unsigned GetOccupiedChildren(unsigned level, const CellIndex& block) const
    {
        const Level& blocks = m_levels[level - 1];
        return blocks.occupiedChildren[GetTableIndex(blocks.counts, block)];
    }
    static CellIndex GetChild(const CellIndex& block, unsigned child)
    {
        return {2 * block[0] + (child >> 2), 2 * block[1] + (child >> 1 & 1), 2 * block[2] + (child & 1)};
    }
    bool IsOccupied(unsigned level, const CellIndex& block) const
    {
        return level == 0 ? !GetTriangles(block).empty() : GetOccupiedChildren(level, block) != 0;
    }

    /// The ball round a block.
    Point GetCenter(unsigned level, const CellIndex& block) const
    {
        return m_box.min + GetBlockSize(level) * Point(block[0] + 0.5, block[1] + 0.5, block[2] + 0.5);
    }
    double GetRadius(unsigned level) const { return halfDiagonal * GetBlockSize(level); }

private:
    class TriangleLister;

    static constexpr double halfDiagonal = 0.86602541; ///< of the unit cube, and a little more for rounding

    struct Level
    {
        CellIndex counts;
        std::vector<std::uint8_t> occupiedChildren;
    };
    struct Entry
    {
        std::uint32_t cell;
        std::uint32_t triangle;
    };
    using Entries = platform::LargeVector<Entry>;

    static std::size_t GetTableIndex(const CellIndex& counts, const CellIndex& cell)
    {
        return (std::size_t(cell[0]) * counts[1] + cell[1]) * counts[2] + cell[2];
    }
    double GetBlockSize(unsigned level) const { return m_cellSize * double(std::uint64_t(1) << level); }

    /// The one that holds a point, or the nearest. The point is seen from the box's minimum; what isn't a number counts
    /// as 0.
    CellIndex FindCell(const Point& point) const;

    void ChooseCells(double cellLimit);
    bool Fill(std::span<const collTri> triangles, const std::function<void(std::size_t)>& onProgress,
              Entries& entries) const;
    void SortIntoCells(const Entries& entries);
    void BuildLevels();

    Box m_box;
    double m_cellSize = 0.0;
    double m_inverseCellSize = 0.0;
    double m_allowance = 0.0; ///< by which a triangle may miss a cell that lists it
    CellIndex m_counts{};
    /// The lists of all cells in a row, and where each begins. The last start is the end of the last list.
    platform::LargeVector<std::uint32_t> m_triangles;
    platform::LargeVector<std::uint32_t> m_starts;
    std::vector<Level> m_levels; ///< from level 1 up to a single block
};

cadcam::kx3dBoundingBox<double> GetTriangleBox(const collTri& triangle);

} // namespace cc
