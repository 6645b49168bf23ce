#pragma once

#include "misc/memory/kxAutoPointer.h"
#include "misc/memory/kxMemoryHeap.h"

#include <cstdint>
#include <span>

namespace cadcam
{

/// The values of a machine's axes: an array that lies in a heap, or without one in ordinary memory.
class AxisValues
{
public:
    AxisValues() = default;
    explicit AxisValues(const misc::kxAutoPointer<misc::kxMemoryHeap>& heap) : m_heap(heap) {}
    /// A copy lies in ordinary memory; an assigned array stays in its own heap.
    AxisValues(const AxisValues& other) { *this = other; }
    AxisValues& operator=(const AxisValues& other);
    ~AxisValues() { Free(); }

    /// The values are undefined afterwards.
    void Resize(std::uint16_t count);

    std::span<float> Get() { return {m_values, m_count}; }
    std::span<const float> Get() const { return {m_values, m_count}; }

private:
    void Free();

    misc::kxAutoPointer<misc::kxMemoryHeap> m_heap;
    float* m_values = nullptr;
    std::uint16_t m_count = 0;
};

} // namespace cadcam
