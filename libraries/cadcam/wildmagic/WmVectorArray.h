#pragma once

#include "misc/errors/kxRangeException.h"

#include <cstddef>
#include <cstdint>
#include <memory>

namespace WMAdapter
{

/// An array as Wild Magic takes it: a pointer and a count. Writes are checked.
template <class Element>
class WmVectorArray
{
public:
    /// Drops the old elements.
    void Resize(std::size_t count)
    {
        m_elements = std::make_unique<Element[]>(count);
        m_count = count;
    }
    void Set(std::size_t index, const Element& element)
    {
        if (index >= m_count)
            throw misc::kxIdxRangeException<std::uint64_t>(m_count == 0 ? 0 : m_count - 1, index);
        m_elements[index] = element;
    }

    std::size_t GetCount() const { return m_count; }
    const Element* GetElements() const { return m_elements.get(); }

private:
    std::unique_ptr<Element[]> m_elements;
    std::size_t m_count = 0;
};

} // namespace WMAdapter
