#pragma once

#include "misc/text/kxstring.h"

#include <string>

/// Text between UTF-8, UTF-16 (one unit per wchar_t) and UTF-32.
namespace misc
{

enum class UtfResult
{
    Ok = 0,
    IncompleteSource = 1, ///< the source ends inside a character
    TargetFull = 2,       ///< the next character doesn't fit
    IllegalSource = 3
};

enum class UtfMode
{
    Strict = 0,
    Lenient = 1 ///< lets unpaired surrogates of UTF-16 and UTF-32 pass, or replaces them by U+FFFD
};

/// Throws kxException for broken input when told to, else returns what stands before the fault.
/// Either way the text ends at its first zero.
kxstring from_utf8(const std::string& utf8, bool throwOnError);
/// The text up to its first zero. A high surrogate at its end is dropped.
std::string to_utf8(const kxstring& text);

/// Whole texts, lenient. False when the source is broken; the target then holds what stands before.
bool Utf8ToWide(const std::string& source, std::wstring& target);
bool WideToUtf8(const std::wstring& source, std::string& target);
bool Utf8ToUtf32String(const std::string& source, std::u32string& target);
bool Utf32StringToUtf8(const std::u32string& source, std::string& target);
bool WideToUtf32String(const std::wstring& source, std::u32string& target);
bool Utf32StringToWide(const std::u32string& source, std::wstring& target);
/// The target is empty when the source is broken.
bool Utf8BytesToUtf32String(const char* bytes, std::size_t count, std::u32string& target);

/// Single characters, lenient. False for what isn't exactly one character.
bool CodePointToWide(char32_t point, std::wstring& target);
bool CodePointToUtf8(char32_t point, std::string& target);
bool WideCharToCodePoint(wchar_t unit, char32_t& point);
bool WideCharToUtf8(wchar_t unit, std::string& target);
/// Both take two units.
bool WidePairToCodePoint(const wchar_t* units, char32_t& point);
bool WidePairToUtf8(const wchar_t* units, std::string& target);
/// The point starts as 0xFFFFFFFF and holds the first character even when more follow.
bool Utf8ToCodePoint(const char* bytes, std::size_t count, char32_t& point);

/// Ranges. Source and target move past what was converted; the source stops at the first unit of
/// a character that wasn't. UTF-8 has to be legal in both modes.
UtfResult Utf16ToUtf32(const wchar_t*& source, const wchar_t* sourceEnd, char32_t*& target, char32_t* targetEnd,
                       UtfMode mode);
UtfResult Utf16ToUtf8(const wchar_t*& source, const wchar_t* sourceEnd, char*& target, char* targetEnd, UtfMode mode);
UtfResult Utf32ToUtf16(const char32_t*& source, const char32_t* sourceEnd, wchar_t*& target, wchar_t* targetEnd,
                       UtfMode mode);
UtfResult Utf32ToUtf8(const char32_t*& source, const char32_t* sourceEnd, char*& target, char* targetEnd, UtfMode mode);
UtfResult Utf8ToUtf16(const char*& source, const char* sourceEnd, wchar_t*& target, wchar_t* targetEnd, UtfMode mode);
UtfResult Utf8ToUtf32(const char*& source, const char* sourceEnd, char32_t*& target, char32_t* targetEnd, UtfMode mode);

} // namespace misc
