/*
 * Enumerates the cells of a range one at a time, without storing a list. Both cell iterators count
 * like an odometer: the last axis steps first, and when it runs out, the next slower axis takes a
 * step and the faster ones start again.
 */
#include "cc/operations/filters/FilterIndexIterators.h"

#include "misc/errors/kxException.h"

#include <utility>

namespace misc
{

void kxMid2SidesIntervalTraverser::Init(std::int32_t minVal, std::int32_t maxVal)
{
    if (maxVal < minVal)
        throw kxException(0, L"misc::kxMid2SidesIntervalTraverser -> maxVal must be greater or equal minVal, ");
    m_minVal = minVal;
    m_maxVal = maxVal;
    // Rounded up because the first step goes down: 0 to 3 starts at 2 and goes on to 1, 3, 0. A
    // start at 1 would leave the interval on the third step.
    m_current = minVal + (maxVal - minVal + 1) / 2;
    m_stepSign = -1;
    m_stepCount = 1;
}

bool kxMid2SidesIntervalTraverser::Next()
{
    if (m_stepCount > m_maxVal - m_minVal)
        return false;
    // Steps grow by one and change sign, so each lands just beyond what has been visited on that
    // side.
    m_current += m_stepSign * m_stepCount++;
    m_stepSign = -m_stepSign;
    return true;
}

} // namespace misc

namespace cc
{

void kxFilterIndexSpiralIterator::Init(const CellRange& range)
{
    for (int axis = 0; axis < 3; ++axis)
        m_axes[axis].Init(std::int32_t(range.first[axis]), std::int32_t(range.last[axis]));
    m_isFirst = true;
}

bool kxFilterIndexSpiralIterator::Advance()
{
    for (int axis = 2; axis >= 0; --axis)
        if (m_axes[axis].Next())
        {
            while (++axis < 3)
                m_axes[axis].Reset();
            return true;
        }
    return false;
}

bool kxFilterIndexSpiralIterator::Next(CellIndex& cell)
{
    // Init already stands on the first cell, so the first call must not advance.
    if (!std::exchange(m_isFirst, false) && !Advance())
        return false;
    for (int axis = 0; axis < 3; ++axis)
        cell[axis] = std::uint32_t(m_axes[axis].GetCurrent());
    return true;
}

void kxFilterIndexSpiralOptIterator::Init(const CellRange& range)
{
    m_range = range;
    m_current = range.first;
    m_isFirst = true;
}

bool kxFilterIndexSpiralOptIterator::Advance()
{
    for (int axis = 2; axis >= 0; --axis)
        if (m_current[axis] < m_range.last[axis])
        {
            ++m_current[axis];
            while (++axis < 3)
                m_current[axis] = m_range.first[axis];
            return true;
        }
    return false;
}

bool kxFilterIndexSpiralOptIterator::Next(CellIndex& cell)
{
    if (!std::exchange(m_isFirst, false) && !Advance())
        return false;
    cell = m_current;
    return true;
}

} // namespace cc
