#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

/// Text at the system's border. Inside the library a wide text holds one UTF-16 unit per
/// wchar_t; files, paths and the terminal hold UTF-8.
namespace platform
{

/// Nothing when a surrogate stands without its partner or a value is no UTF-16 unit.
std::optional<std::string> ToUtf8(std::wstring_view text);

/// Nothing when the bytes are not valid UTF-8.
std::optional<std::wstring> FromUtf8(std::string_view text);

/// The character at the front of a text.
struct Character
{
    enum class State
    {
        Complete,
        Cut, ///< the text ends inside the character
        Illegal
    };

    State state;
    char32_t point = 0;    ///< of an illegal UTF-16 unit its value
    std::size_t units = 0; ///< what the character takes in the text; 0 unless it has a code point
};

/// Both need a text that isn't empty.
Character DecodeUtf8(std::string_view text);
Character DecodeUtf16(std::wstring_view text);

/// Both append one character, at most four bytes or two units. The code point must be below
/// 0x110000; a surrogate passes as it is.
void AppendUtf8(std::string& text, char32_t point);
void AppendUtf16(std::wstring& text, char32_t point);

constexpr bool IsSurrogate(char32_t point)
{
    return point >= 0xD800 && point <= 0xDFFF;
}

} // namespace platform
