/*
 * Words a failed allocation or deallocation: the argument's type picks the constructor, a pointer
 * for an address and a std::size_t for a size, and the number that doesn't apply stays 0.
 */
#include "misc/errors/kxMemoryException.h"

#include "misc/text/NumberText.h"

namespace misc
{

kxMemoryException::kxMemoryException(void* address)
    : kxTypedException(0, L"Deallocation of memory at address " + ToString(reinterpret_cast<std::uint64_t>(address)) +
                              L" failed."),
      m_kind(Kind::Deallocation), m_address(reinterpret_cast<std::uint64_t>(address))
{
}

kxMemoryException::kxMemoryException(std::size_t size)
    : kxTypedException(0, L"Allocation of " + ToString(size) + L" bytes failed."), m_kind(Kind::Allocation),
      m_size(size)
{
}

} // namespace misc
