/*
 * Encodes values as raw bytes for kxBIBasicTypes to read back. The short layout narrows int,
 * unsigned int and floating-point numbers above float, but sizes always take 64 bits and the
 * characters of a kxstring 16. Streams and files go through WriteContent, which needs a source
 * that can seek, because it reads it twice: once to count and once to copy.
 */
#include "misc/streams/kxBOBasicTypes.h"

#include "misc/errors/kxmiscException.h"
#include "misc/files/kxFileSystem.h"
#include "misc/files/kxTempFile.h"
#include "platform/Paths.h"

#include <algorithm>
#include <fstream>
#include <istream>
#include <limits>
#include <vector>

namespace misc
{

namespace
{

void CheckInput(bool good)
{
    if (!good)
        throw kxmiscException(10012);
}

/// A size, then the characters of the source, each stored as a Unit.
template <class Unit, class Char>
void WriteContent(kxBinOutputStream& stream, std::basic_istream<Char>& source)
{
    // Counted by reading: the position in a text file counts bytes, not characters.
    source.clear();
    // Starts at the beginning wherever the caller had left the source.
    CheckInput(source.seekg(0).good());
    // Runs to the end of the source, after which gcount holds the number of characters passed. The
    // end-of-file state this leaves is cleared before going back.
    source.ignore(std::numeric_limits<std::streamsize>::max());
    auto remaining = static_cast<std::uint64_t>(source.gcount());
    source.clear();
    CheckInput(source.seekg(0).good());

    // The size counts bytes, as ReadBlock expects: 3 characters stored as 16-bit units give 6.
    const std::uint64_t size = remaining * sizeof(Unit);
    stream.Write(&size, sizeof size);

    std::vector<Char> characters(std::min<std::uint64_t>(remaining, 1 << 16));
    std::vector<Unit> units(characters.size());
    while (remaining > 0)
    {
        const std::uint64_t count = std::min<std::uint64_t>(remaining, characters.size());
        // Asks for no more than was counted, so reading the last piece doesn't hit the end. A
        // source that has become shorter fails here, after the size has been written.
        CheckInput(source.read(characters.data(), static_cast<std::streamsize>(count)).good());
        std::copy_n(characters.begin(), count, units.begin());
        stream.Write(units.data(), count * sizeof(Unit));
        remaining -= count;
    }
}

} // namespace

kxBOBasicTypes::kxBOBasicTypes(kxBinOutputStream& stream, bool shortLayout)
    : m_stream(&stream), m_shortLayout(shortLayout)
{
}

template <class T>
kxBinOutputStream& kxBOBasicTypes::WriteRaw(T value)
{
    m_stream->Write(&value, sizeof value);
    return *m_stream;
}

template <class T>
requires std::is_arithmetic_v<T> kxBinOutputStream& kxBOBasicTypes::operator<<(T value)
{
    // The cast to an unsigned type keeps the low 16 bits, so an int of -1 is stored as FF FF and
    // read back as -1 in the short layout. A long double is cut to a double in the long layout,
    // because its own size differs between platforms.
    if constexpr (std::is_same_v<T, wchar_t>)
        return WriteRaw(static_cast<std::uint16_t>(value));
    else if constexpr (std::is_same_v<T, int> || std::is_same_v<T, unsigned int>)
        return m_shortLayout ? WriteRaw(static_cast<std::uint16_t>(value)) : WriteRaw(value);
    else if constexpr (std::is_same_v<T, double> || std::is_same_v<T, long double>)
        return m_shortLayout ? WriteRaw(static_cast<float>(value)) : WriteRaw(static_cast<double>(value));
    else
        return WriteRaw(value);
}

// Instantiates the operator for the types other files may use, since its body isn't in the header.
#define KX_WRITE(T) template kxBinOutputStream& kxBOBasicTypes::operator<<(T);
KX_WRITE(bool)
KX_WRITE(char)
KX_WRITE(signed char)
KX_WRITE(unsigned char)
KX_WRITE(wchar_t)
KX_WRITE(short)
KX_WRITE(unsigned short)
KX_WRITE(int)
KX_WRITE(unsigned int)
KX_WRITE(std::int64_t)
KX_WRITE(std::uint64_t)
KX_WRITE(long long)
KX_WRITE(unsigned long long)
KX_WRITE(float)
KX_WRITE(double)
KX_WRITE(long double)
#undef KX_WRITE

kxBinOutputStream& kxBOBasicTypes::operator<<(const kxstring& text)
{
    // Takes the same path as a UTF-16 text, so the two are stored alike.
    return *this << std::u16string(text.begin(), text.end());
}

kxBinOutputStream& kxBOBasicTypes::operator<<(const std::u16string& text)
{
    // The type is spelled out so that the short layout can't narrow the length. "ab" gives 8 bytes
    // holding 2, then 4 bytes of text.
    WriteRaw<std::uint64_t>(text.size());
    m_stream->Write(text.data(), text.size() * sizeof(char16_t));
    return *m_stream;
}

kxBinOutputStream& kxBOBasicTypes::operator<<(std::istream& source)
{
    WriteContent<char>(*m_stream, source);
    return *m_stream;
}

kxBinOutputStream& kxBOBasicTypes::operator<<(std::wistream& source)
{
    // Each character takes 2 bytes in the stream, whatever the width of wchar_t.
    WriteContent<std::uint16_t>(*m_stream, source);
    return *m_stream;
}

kxBinOutputStream& kxBOBasicTypes::WriteFile(const kxFile& file)
{
    // Opened as binary so that line ends are stored unchanged.
    std::ifstream source(platform::ToNativePath(file.GetPath()), std::ios::binary);
    if (!source.good() || !kxFileSystem::FileExists(file.GetPath()))
        throw kxException(0, L"File " + file.GetPath() + L" can not be open ");
    return *this << source;
}

kxBinOutputStream& kxBOBasicTypes::operator<<(const kxTempFile& file)
{
    return WriteFile(*file.GetFile());
}

} // namespace misc
