#pragma once

#include "misc/streams/kxBinStream.h"
#include "misc/text/kxstring.h"

#include <iosfwd>
#include <string>
#include <type_traits>

namespace misc
{

class kxFile;
class kxTempFile;

/// Reads basic values from a binary stream: raw little-endian bytes without tags or padding. Input
/// that ends too early throws kxmiscException 2018 and leaves the target as it was. Every read
/// returns the stream.
class kxBIBasicTypes
{
public:
    /// The stream must outlive the reader. What kxBOBasicTypes wrote is read with its short layout
    /// and the other two switches set.
    kxBIBasicTypes(kxBinInputStream& stream, bool shortLayout, bool wideCharacters, bool longSizes);

    /// For bool, characters, integers (long is 64 bits wide), float, double and long double.
    template <class T>
    requires std::is_arithmetic_v<T> kxBinInputStream& operator>>(T& value);
    kxBinInputStream& operator>>(kxstring& text);
    kxBinInputStream& operator>>(std::u16string& text);

    /// A count or length, whose width depends on longSizes.
    std::uint64_t ReadSize();
    std::uint64_t ReadUInt64();

    /// Copies an embedded block: its size and that many bytes.
    kxBinInputStream& ReadBlock(kxBinOutputStream& target);
    kxBinInputStream& ReadBlock(std::ostream& target);
    /// Each byte becomes one character.
    kxBinInputStream& ReadBlock(std::wostream& target);
    /// Replaces the file's content by an embedded one.
    kxBinInputStream& ReadFile(const kxFile& file);
    /// Into a new temporary file.
    kxBinInputStream& operator>>(kxTempFile& file);

    bool shortLayout;    ///< int and unsigned int take 16 bits, double is a float
    bool longSizes;      ///< sizes take 64 bits instead of those of an unsigned int
    bool wideCharacters; ///< the characters of a kxstring take 16 bits instead of 8

private:
    kxBinInputStream* m_stream;
};

} // namespace misc
