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

/// Writes basic values to a binary stream in the layout that kxBIBasicTypes reads. Sizes take
/// 64 bits and the characters of a text 16. Every write returns the stream.
class kxBOBasicTypes
{
public:
    /// The stream must outlive the writer. In the short layout int and unsigned int keep their low
    /// 16 bits and double becomes a float.
    kxBOBasicTypes(kxBinOutputStream& stream, bool shortLayout);

    /// For bool, characters, integers (long is 64 bits wide), float, double and long double.
    template <class T>
    requires std::is_arithmetic_v<T> kxBinOutputStream& operator<<(T value);
    kxBinOutputStream& operator<<(const kxstring& text);
    kxBinOutputStream& operator<<(const std::u16string& text);

    /// Embeds the whole content of a stream as a block: its size and its bytes.
    kxBinOutputStream& operator<<(std::istream& source);
    /// Each character takes two bytes.
    kxBinOutputStream& operator<<(std::wistream& source);
    kxBinOutputStream& WriteFile(const kxFile& file);
    kxBinOutputStream& operator<<(const kxTempFile& file);

private:
    template <class T>
    kxBinOutputStream& WriteRaw(T value);

    kxBinOutputStream* m_stream;
    bool m_shortLayout;
};

} // namespace misc
