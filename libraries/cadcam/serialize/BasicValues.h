/*
 * Builds the reading and writing of records from one overload per type of field. ReadFields and
 * WriteFields pass each argument to its ReadField or WriteField, and the overloads for points,
 * arrays and lists call back into them for their parts, so a list of points resolves itself down
 * to plain numbers. Both sides must change together, or what follows in the stream is read from
 * the wrong place.
 */
#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"
#include "misc/streams/kxBIBasicTypes.h"
#include "misc/streams/kxBOBasicTypes.h"

#include <array>
#include <type_traits>
#include <vector>

/// The fields that records are made of: numbers, texts, enumerations (as int), points and arrays
/// (their bare values) and lists (a count, then the elements).
namespace cadcam
{

template <class T>
void ReadField(misc::kxBIBasicTypes& in, T& value)
{
    if constexpr (std::is_enum_v<T>)
    {
        // Stored as int whatever the underlying type, so a change of that type leaves the format
        // alone.
        int stored;
        in >> stored;
        value = static_cast<T>(stored);
    }
    else
        in >> value;
}

template <class T>
void WriteField(misc::kxBOBasicTypes& out, const T& value)
{
    if constexpr (std::is_enum_v<T>)
        out << static_cast<int>(value);
    else
        out << value;
}

// Defined after the overloads, so that ordinary lookup there finds those for std::array and
// std::vector, too.
template <class... T>
void ReadFields(misc::kxBIBasicTypes& in, T&... values);
template <class... T>
void WriteFields(misc::kxBOBasicTypes& out, const T&... values);

template <class T>
T ReadValue(misc::kxBIBasicTypes& in)
{
    T value{};
    ReadFields(in, value);
    return value;
}

template <class T>
void ReadField(misc::kxBIBasicTypes& in, kxTPoint2d<T>& point)
{
    ReadFields(in, point.x, point.y);
}

template <class T>
void WriteField(misc::kxBOBasicTypes& out, const kxTPoint2d<T>& point)
{
    WriteFields(out, point.x, point.y);
}

template <class T>
void ReadField(misc::kxBIBasicTypes& in, kxTPoint3d<T>& point)
{
    ReadFields(in, point.x, point.y, point.z);
}

template <class T>
void WriteField(misc::kxBOBasicTypes& out, const kxTPoint3d<T>& point)
{
    WriteFields(out, point.x, point.y, point.z);
}

template <class T, std::size_t size>
void ReadField(misc::kxBIBasicTypes& in, std::array<T, size>& values)
{
    // No count is stored: the size of the array is part of the format.
    for (T& value : values)
        ReadFields(in, value);
}

template <class T, std::size_t size>
void WriteField(misc::kxBOBasicTypes& out, const std::array<T, size>& values)
{
    for (const T& value : values)
        WriteFields(out, value);
}

// The parameter type makes every count use the same stream operator, whatever integer the caller
// has.
inline void WriteCount(misc::kxBOBasicTypes& out, std::uint64_t count)
{
    out << count;
}

/// The list grows with what really arrives: a stored count is no reason to allocate.
template <class T>
std::vector<T> ReadValues(misc::kxBIBasicTypes& in, std::uint64_t count)
{
    std::vector<T> values;
    for (; count > 0; --count)
        values.push_back(ReadValue<T>(in));
    return values;
}

template <class T>
void ReadField(misc::kxBIBasicTypes& in, std::vector<T>& list)
{
    // Replaces the old elements, and only once the whole list has been read.
    list = ReadValues<T>(in, in.ReadSize());
}

template <class T>
void WriteField(misc::kxBOBasicTypes& out, const std::vector<T>& list)
{
    WriteCount(out, list.size());
    for (const T& element : list)
        WriteFields(out, element);
}

/// In the order of the arguments.
template <class... T>
void ReadFields(misc::kxBIBasicTypes& in, T&... values)
{
    (ReadField(in, values), ...);
}

template <class... T>
void WriteFields(misc::kxBOBasicTypes& out, const T&... values)
{
    (WriteField(out, values), ...);
}

} // namespace cadcam
