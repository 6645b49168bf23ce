#pragma once

#include "misc/errors/kxException.h"

#include <cstddef>

namespace misc
{

/// A failed allocation, with its size, or a failed deallocation, with its address.
class kxMemoryException : public kxTypedException<kxMemoryException>
{
public:
    enum class Kind
    {
        Allocation = 0,
        Deallocation = 1
    };

    explicit kxMemoryException(void* address);
    explicit kxMemoryException(std::size_t size);

    Kind GetKind() const { return m_kind; }
    std::uint64_t GetAddress() const { return m_address; }
    std::uint64_t GetSize() const { return m_size; }

private:
    Kind m_kind;
    std::uint64_t m_address = 0;
    std::uint64_t m_size = 0;
};

} // namespace misc
