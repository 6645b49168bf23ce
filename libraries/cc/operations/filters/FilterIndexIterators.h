#pragma once

#include "cc/operations/mesh/CellGrid.h"

/// The orders in which a filter walks a range of cells. Init starts a walk; Next gives one cell after the other, and
/// false when there is none left.

namespace misc
{

/// Walks the integers of an interval from its middle outwards, below and above in turn: 2, 1, 3, 0, 4.
class kxMid2SidesIntervalTraverser
{
public:
    /// Throws kxException when the interval is reversed.
    void Init(std::int32_t minVal, std::int32_t maxVal);
    void Reset() { Init(m_minVal, m_maxVal); }

    std::int32_t GetCurrent() const { return m_current; }
    /// False when all have been visited.
    bool Next();

private:
    std::int32_t m_minVal = 0;
    std::int32_t m_maxVal = 0;
    std::int32_t m_current = 0;
    std::int32_t m_stepSign = -1;
    std::int32_t m_stepCount = 1;
};

} // namespace misc

namespace cc
{

/// From the middle outwards on each axis, z fastest. The middle of a primitive's box is where it most likely collides.
class kxFilterIndexSpiralIterator
{
public:
    void Init(const CellRange& range);
    bool Next(CellIndex& cell);

private:
    bool Advance();

    std::array<misc::kxMid2SidesIntervalTraverser, 3> m_axes;
    bool m_isFirst = true;
};

/// Ascending, z fastest: the order of the cells in memory.
class kxFilterIndexSpiralOptIterator
{
public:
    void Init(const CellRange& range);
    bool Next(CellIndex& cell);

private:
    bool Advance();

    CellRange m_range{};
    CellIndex m_current{};
    bool m_isFirst = true;
};

} // namespace cc
