/*
 * Allocates the bytes of a LargeBuffer, from 2 MiB on aligned to large pages, which it then asks
 * the system to use.
 */
#include "platform/LargeBuffer.h"

#include <new>

#include <sys/mman.h>

namespace platform
{

LargeBuffer::LargeBuffer(std::size_t size) : m_size(size)
{
    constexpr std::size_t largePage = 1 << 21;
    const std::size_t alignment = size < largePage ? alignof(std::max_align_t) : largePage;
    // Rounds up to a multiple of the alignment, as aligned_alloc wants it: 3 MiB take 4 MiB. The
    // added unit keeps the room above zero for an empty buffer.
    const std::size_t room = (size / alignment + 1) * alignment;
    m_data.reset(static_cast<char*>(std::aligned_alloc(alignment, room)));
    if (!m_data)
        throw std::bad_alloc();
    if (alignment == largePage)
        madvise(m_data.get(), room, MADV_HUGEPAGE); // A wish, which may be refused.
}

} // namespace platform
