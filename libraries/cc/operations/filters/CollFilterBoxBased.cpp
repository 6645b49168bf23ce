/*
 * Finds the triangles near a tool's primitives step by step, while the caller iterates. A Set call
 * loads one of the distance approximations, and BeginQuery turns the primitives' box into a range
 * of grid cells. After Start, IsDone does the searching: it opens marked cells first, then splits
 * coarse blocks down to single cells, and stops at the next triangle that may be near. m_found
 * keeps the results, so another Start replays them before the search goes on.
 */
#include "cc/operations/filters/CollFilterBoxBased.h"

#include <algorithm>
#include <bit>
#include <numeric>

namespace cc
{

namespace
{

/// The blocks of a level that hold the cells of a range.
CellRange GetBlocks(CellRange range, unsigned level)
{
    for (int axis = 0; axis < 3; ++axis)
    {
        range.first[axis] >>= level;
        range.last[axis] >>= level;
    }
    return range;
}

/// The lowest level on which a range is so few blocks wide that it pays to look at each.
unsigned ChooseLevel(const CellRange& range)
{
    constexpr std::uint32_t mostBlocks = 4;
    std::uint32_t width = 0;
    for (int axis = 0; axis < 3; ++axis)
        width = std::max(width, range.last[axis] - range.first[axis]);
    // The width counts steps between cells. Cells 0 to 20 give 20; 20 / 4 = 5 has three bits, and
    // on level 3 the blocks 0 to 2 remain. Up to 3 steps stay on level 0.
    return unsigned(std::bit_width(width / mostBlocks));
}

} // namespace

template <class CellIterator>
CollFilterBoxBased<CellIterator>::CollFilterBoxBased(const CollOptMesh& mesh)
    : m_triangles(mesh.GetTriangles()), m_grid(mesh.GetGrid()), m_isTried(m_triangles.size())
{
    constexpr std::size_t mostLevels = 32;
    // MarkCollision inserts before it drops the last mark, hence the extra place. The stack needs
    // at most eight places a level, as only its top block is split, and a triangle enters m_found
    // and m_tried once a query.
    m_marks.reserve(mostMarks + 1);
    m_pending.reserve(8 * mostLevels);
    m_found.reserve(m_triangles.size());
    m_tried.reserve(m_triangles.size());
}

template <class CellIterator>
template <class Primitives>
void CollFilterBoxBased<CellIterator>::SetMoving(const Primitives& primitives, const kxFrameMove& move)
{
    m_dynamicApprox.SetPrimitives(primitives);
    m_dynamicApprox.PrepareMotion(move);
    BeginQuery(m_dynamicApprox, GetMovingBox(primitives, move));
}

template <class CellIterator>
template <class Primitives>
void CollFilterBoxBased<CellIterator>::SetStatic(const Primitives& primitives, const kxFrame& frame)
{
    m_staticApprox.SetPrimitives(primitives);
    m_staticApprox.SetFrame(frame);
    BeginQuery(m_staticApprox, GetStaticBox(primitives, frame));
}

template <class CellIterator>
void CollFilterBoxBased<CellIterator>::SetMovingPrimitive(const kxCollPrimitiveGeo& primitive, const kxFrameMove& move)
{
    SetMoving(primitive, move);
}

template <class CellIterator>
void CollFilterBoxBased<CellIterator>::SetMovingPrimitives(const kxPrimitiveVector& primitives, const kxFrameMove& move)
{
    SetMoving(primitives, move);
}

template <class CellIterator>
void CollFilterBoxBased<CellIterator>::SetStaticPrimitive(const kxCollPrimitiveGeo& primitive, const kxFrame& frame)
{
    SetStatic(primitive, frame);
}

template <class CellIterator>
void CollFilterBoxBased<CellIterator>::SetStaticPrimitives(const kxPrimitiveVector& primitives, const kxFrame& frame)
{
    SetStatic(primitives, frame);
}

template <class CellIterator>
void CollFilterBoxBased<CellIterator>::BeginQuery(const CollDistApproxIf& approx, CellGrid::Box box)
{
    // Resetting only the flags that were set ties the cost to the last query, not to the size of
    // the mesh. The marks stay for the new query.
    for (const std::uint32_t triangle : m_tried)
        m_isTried[triangle] = false;
    m_tried.clear();
    m_found.clear();
    m_restOfCell = {};
    m_pending.clear();
    m_approx = nullptr;

    // What touches the box may lie a rounding beyond it, in the next cell.
    constexpr double allowance = 1e-6;
    if (!box.IsInitialized() || !m_grid.FindCells(box.Inflate(allowance, allowance, allowance), m_range))
        return;
    m_iteratorLevel = ChooseLevel(m_range);
    m_iterator.Init(GetBlocks(m_range, m_iteratorLevel));
    m_approx = &approx;
}

template <class CellIterator>
void CollFilterBoxBased<CellIterator>::Start()
{
    // Needed after a Set call, as BeginQuery leaves the cursor alone. The marks are gone through
    // again, but m_isTried keeps their triangles from being found twice.
    m_cursor = 0;
    m_nextMark = 0;
}

template <class CellIterator>
bool CollFilterBoxBased<CellIterator>::IsDone()
{
    return m_cursor >= m_found.size() && !(m_approx && FindTriangle());
}

template <class CellIterator>
std::uint32_t CollFilterBoxBased<CellIterator>::GetCurrent()
{
    if (CollFilterBoxBased::IsDone())
        throw misc::kxException(0, L"Index out of bounds, CollFilterBoxBased::GetCurrent()");
    return m_found[m_cursor];
}

template <class CellIterator>
void CollFilterBoxBased<CellIterator>::MoveNext()
{
    if (CollFilterBoxBased::IsDone())
        throw misc::kxException(0, L"Index out of bounds, CollFilterBoxBased::MoveNext() ");
    ++m_cursor;
}

template <class CellIterator>
void CollFilterBoxBased<CellIterator>::MarkCollision()
{
    // m_cell is the cell opened last, so a collision must be marked before the search moves on.
    if (std::ranges::find(m_marks, m_cell) != m_marks.end())
        return;
    m_marks.insert(m_marks.begin(), m_cell);
    if (m_marks.size() > mostMarks)
        m_marks.pop_back();
    // The insertion at the front shifts the other marks by one, so this still points to the same
    // next mark.
    ++m_nextMark;
}

template <class CellIterator>
void CollFilterBoxBased<CellIterator>::ClearMarks()
{
    m_marks.clear();
    m_cursor = 0;
}

template <class CellIterator>
bool CollFilterBoxBased<CellIterator>::FindTriangle()
{
    while (true)
    {
        while (!m_restOfCell.empty())
        {
            const std::uint32_t index = m_restOfCell.front();
            m_restOfCell = m_restOfCell.subspan(1);
            if (m_isTried[index])
                continue;
            // A triangle may turn up in several cells. The flag is set before the test, so a
            // refused one isn't tested again either.
            m_isTried[index] = true;
            m_tried.push_back(index);
            if (m_approx->IsNear(m_triangles[index].GetSphereCenter(), m_triangles[index].GetSphereRadius()))
            {
                m_found.push_back(index);
                return true;
            }
        }
        if (!FindCell(m_cell))
            return false;
        m_restOfCell = m_grid.GetTriangles(m_cell);
    }
}

template <class CellIterator>
bool CollFilterBoxBased<CellIterator>::FindCell(CellIndex& cell)
{
    // A mark may stem from an earlier query elsewhere, so it must lie in the present range.
    while (m_nextMark < m_marks.size())
        if (const CellIndex& mark = m_marks[m_nextMark++]; m_range.Contains(mark) && IsNear({0, mark}))
        {
            cell = mark;
            return true;
        }

    while (true)
    {
        Block block{m_iteratorLevel, {}};
        if (!m_pending.empty())
        {
            block = m_pending.back();
            m_pending.pop_back();
        }
        else if (!m_iterator.Next(block.index))
            return false;
        else if (!m_grid.IsOccupied(block.level, block.index))
            continue;

        if (!IsNear(block))
            continue;
        if (block.level == 0)
        {
            cell = block.index;
            return true;
        }
        PushChildren(block);
    }
}

template <class CellIterator>
bool CollFilterBoxBased<CellIterator>::IsNear(const Block& block) const
{
    return m_approx->IsNear(m_grid.GetCenter(block.level, block.index), m_grid.GetRadius(block.level));
}

template <class CellIterator>
void CollFilterBoxBased<CellIterator>::PushChildren(const Block& block)
{
    const CellRange wanted = GetBlocks(m_range, block.level - 1);
    const unsigned occupied = m_grid.GetOccupiedChildren(block.level, block.index);
    // The child that lies towards the middle of the query goes on top.
    unsigned inner = 0;
    // Axis 0 gives bit 4, axis 1 bit 2 and axis 2 bit 1. With cells 4 to 10 the middle is 7; for
    // block 1 of level 2 that is child 7 >> 1 = 3, above 2 * 1, so the upper half is the inner
    // one.
    for (int axis = 0; axis < 3; ++axis)
        inner = 2 * inner +
                (std::midpoint(m_range.first[axis], m_range.last[axis]) >> (block.level - 1) > 2 * block.index[axis]);
    // What is pushed last is popped first: 7 puts the opposite corner at the bottom, 0 the inner
    // child on top.
    for (unsigned outwards = 8; outwards-- > 0;)
        if (occupied >> (inner ^ outwards) & 1)
            if (const CellIndex child = CellGrid::GetChild(block.index, inner ^ outwards); wanted.Contains(child))
                m_pending.push_back({block.level - 1, child});
}

// The template's bodies stand in this source, so another iterator needs its own line here to link.
template class CollFilterBoxBased<kxFilterIndexSpiralIterator>;
template class CollFilterBoxBased<kxFilterIndexSpiralOptIterator>;

} // namespace cc
