/*
 * Decodes values from a binary stream under three switches that set the width of numbers, sizes
 * and characters. Numbers pass through ReadRaw, texts through ReadUnits and embedded blocks
 * through ReadBlock, and all of these rely on ReadExactly to turn short input into an exception.
 * Nothing in the input tells the types apart, so calls must follow the order and the switches with
 * which the data was written.
 */
#include "misc/streams/kxBIBasicTypes.h"

#include "misc/errors/kxmiscException.h"
#include "misc/files/kxOFStream.h"
#include "misc/files/kxTempFile.h"
#include "misc/math/Rounding.h"
#include "misc/streams/kxStdOutputStream.h"

#include <algorithm>
#include <array>
#include <bit>
#include <vector>

namespace misc
{

static_assert(std::endian::native == std::endian::little, "values are stored as they lie in memory");

namespace
{

void ReadExactly(kxBinInputStream& stream, void* buffer, std::uint64_t count)
{
    // The bytes that did arrive are used up; the stream isn't set back.
    if (stream.Read(buffer, count) != count)
        throw kxmiscException(2018);
}

template <class T>
T ReadRaw(kxBinInputStream& stream)
{
    T value;
    ReadExactly(stream, &value, sizeof value);
    return value;
}

/// Reads in pieces, because the length in the input is no reason to allocate.
template <class Unit, class Text>
void ReadUnits(kxBinInputStream& stream, std::uint64_t length, Text& text)
{
    // Collected apart and swapped in at the end, so that input ending halfway leaves the caller's
    // text alone.
    Text read;
    std::array<Unit, 1024> units;
    while (length > 0)
    {
        // A length of 2500 is read as 1024, 1024 and 452 units, so the text grows only as far as
        // the input really goes.
        const std::uint64_t count = std::min<std::uint64_t>(length, units.size());
        ReadExactly(stream, units.data(), count * sizeof(Unit));
        // Appending units of another type would make a text of them first.
        const std::size_t start = read.size();
        read.resize(start + count);
        std::copy_n(units.begin(), count, read.begin() + static_cast<std::ptrdiff_t>(start));
        length -= count;
    }
    text.swap(read);
}

} // namespace

kxBIBasicTypes::kxBIBasicTypes(kxBinInputStream& stream, bool shortLayout, bool wideCharacters, bool longSizes)
    : shortLayout(shortLayout), longSizes(longSizes), wideCharacters(wideCharacters), m_stream(&stream)
{
}

template <class T>
requires std::is_arithmetic_v<T> kxBinInputStream& kxBIBasicTypes::operator>>(T& value)
{
    // The short layout keeps the sign of an int: the bytes FF FF give -1 as int and 65535 as
    // unsigned int. A short double is a float rounded to 6 decimals, which drops the digits that
    // widening adds: 0.1f is about 0.1000000015 as a double and becomes 0.1.
    if constexpr (std::is_same_v<T, bool>)
        value = ReadRaw<std::uint8_t>(*m_stream) != 0;
    else if constexpr (std::is_same_v<T, wchar_t>)
        value = ReadRaw<std::uint16_t>(*m_stream);
    else if constexpr (std::is_same_v<T, int>)
        value = shortLayout ? ReadRaw<std::int16_t>(*m_stream) : ReadRaw<int>(*m_stream);
    else if constexpr (std::is_same_v<T, unsigned int>)
        value = shortLayout ? ReadRaw<std::uint16_t>(*m_stream) : ReadRaw<unsigned int>(*m_stream);
    else if constexpr (std::is_same_v<T, double> || std::is_same_v<T, long double>)
        value = shortLayout ? RoundToDecimals(ReadRaw<float>(*m_stream), 6) : ReadRaw<double>(*m_stream);
    else
        value = ReadRaw<T>(*m_stream);
    return *m_stream;
}

// The template's body is visible only here, so a type missing from this list compiles elsewhere
// but doesn't link.
#define KX_READ(T) template kxBinInputStream& kxBIBasicTypes::operator>>(T&);
KX_READ(bool)
KX_READ(char)
KX_READ(signed char)
KX_READ(unsigned char)
KX_READ(wchar_t)
KX_READ(short)
KX_READ(unsigned short)
KX_READ(int)
KX_READ(unsigned int)
KX_READ(std::int64_t)
KX_READ(std::uint64_t)
KX_READ(long long)
KX_READ(unsigned long long)
KX_READ(float)
KX_READ(double)
KX_READ(long double)
#undef KX_READ

kxBinInputStream& kxBIBasicTypes::operator>>(kxstring& text)
{
    // Counts characters, not bytes.
    const std::uint64_t length = ReadSize();
    if (wideCharacters)
        ReadUnits<std::uint16_t>(*m_stream, length, text);
    else
        ReadUnits<std::uint8_t>(*m_stream, length, text);
    return *m_stream;
}

kxBinInputStream& kxBIBasicTypes::operator>>(std::u16string& text)
{
    // The units take 16 bits whatever wideCharacters says.
    ReadUnits<std::uint16_t>(*m_stream, ReadSize(), text);
    return *m_stream;
}

std::uint64_t kxBIBasicTypes::ReadSize()
{
    // Without longSizes the size is read as an unsigned int and so depends on shortLayout too: 8
    // bytes with longSizes, otherwise 2 in the short layout and 4 in the long one.
    if (longSizes)
        return ReadUInt64();
    unsigned int size;
    *this >> size;
    return size;
}

std::uint64_t kxBIBasicTypes::ReadUInt64()
{
    return ReadRaw<std::uint64_t>(*m_stream);
}

kxBinInputStream& kxBIBasicTypes::ReadBlock(kxBinOutputStream& target)
{
    std::uint64_t remaining = ReadSize();
    // At most 65536 bytes at a time: a block of 150000 goes as 65536, 65536 and 18928. For a size
    // of 0 the buffer is empty and the loop doesn't run.
    std::vector<std::uint8_t> buffer(std::min<std::uint64_t>(remaining, 1 << 16));
    while (remaining > 0)
    {
        const std::uint64_t count = std::min<std::uint64_t>(remaining, buffer.size());
        ReadExactly(*m_stream, buffer.data(), count);
        target.Write(buffer.data(), count);
        remaining -= count;
    }
    return *m_stream;
}

kxBinInputStream& kxBIBasicTypes::ReadBlock(std::ostream& target)
{
    kxStdBinaryStream stream(target);
    return ReadBlock(stream);
}

kxBinInputStream& kxBIBasicTypes::ReadBlock(std::wostream& target)
{
    kxStdOutputStream stream(target);
    return ReadBlock(stream);
}

kxBinInputStream& kxBIBasicTypes::ReadFile(const kxFile& file)
{
    kxOFStream target(file.GetPath(), std::ios::binary);
    if (!target.is_open())
        throw kxException(0, L"File " + file.GetPath() + L" can not be open ");
    ReadBlock(target);
    // Closing writes out what is still buffered, so the state is checked only afterwards.
    target.close();
    if (!target.good())
        throw kxmiscException(2149);
    return *m_stream;
}

kxBinInputStream& kxBIBasicTypes::operator>>(kxTempFile& file)
{
    // The caller's file is replaced only once the whole block has arrived; a failure before that
    // leaves it as it was.
    const kxTempFile target;
    ReadFile(*target.GetFile());
    file = target;
    return *m_stream;
}

} // namespace misc
