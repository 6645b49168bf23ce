#pragma once

#include <cstdint>

/// The base of every binary stream.
class kxBinStream
{
public:
    virtual ~kxBinStream() = default;

    /// The content's size in bytes; 0 when the stream can't tell.
    virtual std::uint64_t GetSize() { return 0; }
};

namespace misc
{

class kxBinInputStream : public virtual kxBinStream
{
public:
    /// Returns how many bytes it delivered; fewer than asked for only at the end of the content.
    virtual std::uint64_t Read(void* buffer, std::uint64_t count) = 0;
};

class kxBinOutputStream : public virtual kxBinStream
{
public:
    /// Writes all bytes or throws.
    virtual void Write(const void* data, std::uint64_t count) = 0;
    virtual void Flush() {}
};

class kxBinIOStream : public kxBinInputStream, public kxBinOutputStream
{
};

/// A stream whose next byte can be chosen.
class kxPresetIOStream : public kxBinIOStream
{
public:
    /// Returns the size. The offset may be the size itself, but not lie beyond it.
    virtual std::uint64_t SetPosition(std::uint64_t offset) = 0;
};

} // namespace misc
