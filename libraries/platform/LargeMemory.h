#pragma once

#include <cstddef>
#include <limits>
#include <memory>
#include <new>
#include <vector>

/// Memory for arrays of many megabytes. The system hands out fresh memory page by page as it is touched, which takes
/// longer than most of what is then done with it; large pages, where the system has them, spare nearly all of that.
namespace platform
{

/// From here on large pages are asked for.
constexpr std::size_t leastLargeSize = std::size_t(4) << 20;

/// Both as the operators new and delete. The alignment is that of what is to be stored.
void* AllocateLarge(std::size_t size, std::size_t alignment);
void FreeLarge(void* memory, std::size_t size, std::size_t alignment) noexcept;

template <class T>
struct LargeAllocator
{
    using value_type = T;

    LargeAllocator() = default;
    template <class U>
    LargeAllocator(const LargeAllocator<U>&)
    {
    }

    T* allocate(std::size_t count)
    {
        if (count > std::numeric_limits<std::size_t>::max() / 2 / sizeof(T))
            throw std::bad_array_new_length();
        return static_cast<T*>(AllocateLarge(count * sizeof(T), alignof(T)));
    }
    void deallocate(T* memory, std::size_t count) noexcept { FreeLarge(memory, count * sizeof(T), alignof(T)); }

    bool operator==(const LargeAllocator&) const = default;
};

template <class T>
using LargeVector = std::vector<T, LargeAllocator<T>>;

/// Bytes without first values, for the content of large files.
class LargeBuffer
{
public:
    explicit LargeBuffer(std::size_t size) : m_data(static_cast<char*>(AllocateLarge(size, alignment)), Release{size})
    {
    }

    char* GetData() const { return m_data.get(); }
    std::size_t GetSize() const { return m_data.get_deleter().size; }

private:
    static constexpr std::size_t alignment = alignof(std::max_align_t);

    struct Release
    {
        std::size_t size;

        void operator()(char* data) const { FreeLarge(data, size, alignment); }
    };

    std::unique_ptr<char, Release> m_data;
};

} // namespace platform
