/*
 * Takes over the program's operator new and delete, so that a chosen allocation of a thread can be
 * made to fail. The forms of new here count the same thread-local number down, and their memory
 * comes from malloc or aligned_alloc, so that each delete can hand it to free.
 */
#include "support/FailingAllocation.h"

#include <cstdlib>
#include <new>

thread_local long failingAllocation = -1;

void* operator new(std::size_t size, const std::nothrow_t&) noexcept
{
    // With 2, two allocations succeed and the third fails, which leaves -1, so that later ones
    // succeed again.
    if (failingAllocation >= 0 && failingAllocation-- == 0)
        return nullptr;
    return std::malloc(size == 0 ? 1 : size);
}
void* operator new(std::size_t size)
{
    void* memory = operator new(size, std::nothrow);
    if (memory == nullptr)
        throw std::bad_alloc();
    return memory;
}
void* operator new(std::size_t size, std::align_val_t alignment)
{
    if (failingAllocation >= 0 && failingAllocation-- == 0)
        throw std::bad_alloc();
    const auto boundary = static_cast<std::size_t>(alignment);
    // aligned_alloc wants a multiple of the boundary: 40 bytes at 32 become 64.
    void* memory = std::aligned_alloc(boundary, (size + boundary - 1) / boundary * boundary);
    if (memory == nullptr)
        throw std::bad_alloc();
    return memory;
}
void operator delete(void* memory) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, std::align_val_t) noexcept
{
    std::free(memory);
}
void operator delete(void* memory, std::size_t, std::align_val_t) noexcept
{
    std::free(memory);
}
