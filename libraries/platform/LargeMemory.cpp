/*
 * Allocates and frees memory through the aligned operators new and delete, and asks for large
 * pages from leastLargeSize on.
 */
#include "platform/LargeMemory.h"

#include <sys/mman.h>

#include <algorithm>

namespace platform
{

namespace
{

constexpr std::size_t cacheLine = 64;
constexpr std::size_t largePage = std::size_t(2) << 20;

std::align_val_t GetAlignment(std::size_t size, std::size_t alignment)
{
    // Derived from the size, so FreeLarge must get the same size and alignment as AllocateLarge;
    // otherwise delete would be told another alignment than new.
    return std::align_val_t(std::max(alignment, size < leastLargeSize ? cacheLine : largePage));
}

} // namespace

void* AllocateLarge(std::size_t size, std::size_t alignment)
{
    // Throws std::bad_alloc rather than returning null. The advice below covers whole large pages
    // only: of 5 MiB the first 4.
    void* const memory = operator new(size, GetAlignment(size, alignment));
    // A refusal only means that the usual pages serve.
    if (size >= leastLargeSize)
        madvise(memory, size / largePage * largePage, MADV_HUGEPAGE);
    return memory;
}

void FreeLarge(void* memory, std::size_t size, std::size_t alignment) noexcept
{
    operator delete(memory, GetAlignment(size, alignment));
}

} // namespace platform
