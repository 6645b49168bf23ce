#pragma once

#include "misc/streams/kxMemoryIOStream.h"

#include <cstdint>
#include <string_view>
#include <type_traits>
#include <vector>

/// Stored records put together by hand, without the library's writers: every number takes the bytes
/// of its type, a u"text" its count and its units.
struct Bytes : std::vector<std::uint8_t>
{
    template <class... Values>
    static Bytes Of(const Values&... values)
    {
        Bytes bytes;
        (bytes.Add(values), ...);
        return bytes;
    }

    static Bytes In(misc::kxMemoryIOStream& stream)
    {
        Bytes bytes;
        bytes.assign(stream.GetBuffer(), stream.GetBuffer() + stream.GetSize());
        return bytes;
    }

    /// For the fields that only some versions have.
    template <class... Values>
    static Bytes If(bool present, const Values&... values)
    {
        return present ? Of(values...) : Bytes();
    }

    /// Stands at the first byte.
    misc::kxMemoryIOStream ToStream(std::size_t length = SIZE_MAX) const
    {
        misc::kxMemoryIOStream stream;
        stream.Write(data(), std::min(length, size()));
        stream.SetPosition(0);
        return stream;
    }

    template <class T>
    requires std::is_arithmetic_v<T>
    void Add(T value)
    {
        for (std::size_t i = 0; i < sizeof value; ++i)
            push_back(reinterpret_cast<const std::uint8_t*>(&value)[i]);
    }
    void Add(const Bytes& more)
    {
        for (const std::uint8_t byte : more)
            push_back(byte);
    }
    void Add(std::u16string_view text)
    {
        Add(std::uint64_t(text.size()));
        for (const char16_t unit : text)
            Add(unit);
    }
};

/// A stored count.
using Count = std::uint64_t;

inline bool IsAtEnd(misc::kxMemoryIOStream& stream)
{
    return stream.GetPosition() == stream.GetSize();
}
