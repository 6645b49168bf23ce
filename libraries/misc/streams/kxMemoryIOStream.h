#pragma once

#include "misc/streams/kxBinStream.h"

#include <memory>

namespace misc
{

/// Bytes in memory: in a buffer of its own that grows, or in one of the caller's that doesn't.
class kxMemoryIOStream final : public kxPresetIOStream
{
public:
    kxMemoryIOStream() = default;
    /// The buffer starts with this size and grows by multiples of it.
    explicit kxMemoryIOStream(std::uint64_t increaseStep);
    /// A copy owns its bytes, also those of an attached stream, and stands at the start.
    kxMemoryIOStream(const kxMemoryIOStream& other);
    kxMemoryIOStream& operator=(const kxMemoryIOStream& other);

    std::uint64_t Read(void* buffer, std::uint64_t count) override;
    /// Overwrites at the position and appends behind the end. Attached memory refuses what doesn't fit.
    void Write(const void* data, std::uint64_t count) override;

    std::uint64_t SetPosition(std::uint64_t offset) override;
    std::uint64_t GetPosition() const { return m_position; }
    void SetIncreaseStep(std::uint64_t increaseStep);

    /// Lays the stream over memory that stays the caller's and must outlive the stream.
    std::uint64_t AttachMemory(void* buffer, std::uint64_t length);
    /// Leaves attached memory alone and goes on empty.
    void DetachMemory();

    const std::uint8_t* GetBuffer() const { return m_data; }
    std::uint64_t GetSize() override { return m_size; }

private:
    bool IsAttached() const { return m_data != m_own.get(); }
    /// Returns the old buffer.
    std::unique_ptr<std::uint8_t[]> Grow(std::uint64_t missing);
    void Swap(kxMemoryIOStream& other) noexcept;

    std::unique_ptr<std::uint8_t[]> m_own;
    std::uint8_t* m_data = nullptr; ///< the own buffer or the attached one
    std::uint64_t m_size = 0;
    std::uint64_t m_capacity = 0;
    std::uint64_t m_position = 0;
    std::uint64_t m_increaseStep = 1;
};

} // namespace misc
