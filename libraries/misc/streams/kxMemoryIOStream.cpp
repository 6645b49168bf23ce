#include "misc/streams/kxMemoryIOStream.h"

#include "misc/errors/kxMemoryException.h"
#include "misc/errors/kxRangeException.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <new>
#include <utility>

namespace misc
{

namespace
{

constexpr std::uint64_t largestBuffer = std::numeric_limits<std::ptrdiff_t>::max();

std::unique_ptr<std::uint8_t[]> Allocate(std::uint64_t size)
{
    std::unique_ptr<std::uint8_t[]> buffer;
    if (size <= largestBuffer)
        buffer.reset(new (std::nothrow) std::uint8_t[size]);
    if (!buffer)
        throw kxMemoryException(size);
    return buffer;
}

std::uint64_t CheckedStep(std::uint64_t increaseStep)
{
    if (increaseStep == 0)
        throw kxException(0, L"mIncreaseStep should be greater than zero");
    return increaseStep;
}

} // namespace

kxMemoryIOStream::kxMemoryIOStream(std::uint64_t increaseStep)
    : m_own(Allocate(CheckedStep(increaseStep))), m_data(m_own.get()), m_capacity(increaseStep),
      m_increaseStep(increaseStep)
{
}

kxMemoryIOStream::kxMemoryIOStream(const kxMemoryIOStream& other)
    : kxBinStream(other), kxPresetIOStream(other), m_size(other.m_size), m_capacity(other.m_size),
      m_increaseStep(other.m_increaseStep)
{
    if (m_size == 0)
        return;
    m_own = Allocate(m_size);
    m_data = m_own.get();
    std::memcpy(m_data, other.m_data, m_size);
}

kxMemoryIOStream& kxMemoryIOStream::operator=(const kxMemoryIOStream& other)
{
    if (this != &other)
    {
        kxMemoryIOStream copy(other);
        Swap(copy);
    }
    return *this;
}

void kxMemoryIOStream::Swap(kxMemoryIOStream& other) noexcept
{
    std::swap(m_own, other.m_own);
    std::swap(m_data, other.m_data);
    std::swap(m_size, other.m_size);
    std::swap(m_capacity, other.m_capacity);
    std::swap(m_position, other.m_position);
    std::swap(m_increaseStep, other.m_increaseStep);
}

std::uint64_t kxMemoryIOStream::Read(void* buffer, std::uint64_t count)
{
    count = std::min(count, m_size - m_position);
    if (count == 0)
        return 0;
    std::memcpy(buffer, m_data + m_position, count);
    m_position += count;
    return count;
}

void kxMemoryIOStream::Write(const void* data, std::uint64_t count)
{
    if (count == 0)
        return;
    const std::uint64_t room = m_capacity - m_position;
    // The data may lie in the buffer that growing replaces.
    const auto oldBuffer = room < count ? Grow(count - room) : nullptr;
    std::memmove(m_data + m_position, data, count);
    m_position += count;
    m_size = std::max(m_size, m_position);
}

std::unique_ptr<std::uint8_t[]> kxMemoryIOStream::Grow(std::uint64_t missing)
{
    if (IsAttached())
        throw kxException(0, L"kxMemoryIOStream::Write -> Attempt to write beyond attached memory!");

    // Doubling keeps many small writes linear, whatever the step is.
    const std::uint64_t steps = std::max(missing / m_increaseStep + 1, m_capacity / m_increaseStep);
    if (missing > largestBuffer || steps > (largestBuffer - m_capacity) / m_increaseStep)
        throw kxMemoryException(missing);
    const std::uint64_t capacity = m_capacity + steps * m_increaseStep;

    auto grown = Allocate(capacity);
    if (m_size != 0)
        std::memcpy(grown.get(), m_data, m_size);
    m_data = grown.get();
    m_capacity = capacity;
    return std::exchange(m_own, std::move(grown));
}

std::uint64_t kxMemoryIOStream::SetPosition(std::uint64_t offset)
{
    if (offset > m_size)
        throw kxIdxRangeException<std::uint64_t>(m_size - 1, offset);
    m_position = offset;
    return m_size;
}

void kxMemoryIOStream::SetIncreaseStep(std::uint64_t increaseStep)
{
    m_increaseStep = CheckedStep(increaseStep);
}

std::uint64_t kxMemoryIOStream::AttachMemory(void* buffer, std::uint64_t length)
{
    if (!buffer)
        throw kxMemoryException(length);
    m_own.reset();
    m_data = static_cast<std::uint8_t*>(buffer);
    m_size = m_capacity = length;
    m_position = 0;
    m_increaseStep = std::max<std::uint64_t>(length, 1);
    return length;
}

void kxMemoryIOStream::DetachMemory()
{
    if (!IsAttached())
        return;
    m_data = nullptr;
    m_size = m_capacity = m_position = 0;
}

} // namespace misc
