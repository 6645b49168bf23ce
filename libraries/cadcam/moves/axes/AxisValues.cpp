/*
 * Keeps an axis array at the wanted length, returning its memory to where it came from: the heap
 * if there is one, else ordinary memory.
 */
#include "cadcam/moves/axes/AxisValues.h"

#include <algorithm>

namespace cadcam
{

AxisValues& AxisValues::operator=(const AxisValues& other)
{
    if (this != &other)
    {
        Resize(other.m_count);
        std::ranges::copy(other.Get(), m_values);
    }
    return *this;
}

void AxisValues::Resize(std::uint16_t count)
{
    if (count == m_count)
        return;
    float* values = nullptr;
    if (count > 0)
        values = m_heap ? static_cast<float*>(m_heap->Alloc(count * sizeof(float))) : new float[count];
    // Comes after the allocation, so that an exception from there leaves the old array in place.
    Free();
    m_values = values;
    m_count = count;
}

void AxisValues::Free()
{
    if (m_heap)
        m_heap->Free(m_values);
    else
        delete[] m_values;
}

} // namespace cadcam
