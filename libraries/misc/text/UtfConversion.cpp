#include "misc/text/UtfConversion.h"

#include "misc/errors/kxException.h"
#include "platform/Text.h"

#include <algorithm>
#include <string_view>
#include <type_traits>

namespace misc
{

namespace
{

using platform::Character;

constexpr char32_t replacement = 0xFFFD;
constexpr char32_t lastPoint = 0x10FFFF;

Character Decode(std::string_view text)
{
    return platform::DecodeUtf8(text);
}
Character Decode(std::wstring_view text)
{
    return platform::DecodeUtf16(text);
}
Character Decode(std::u32string_view text)
{
    const char32_t point = text.front();
    return {platform::IsSurrogate(point) ? Character::State::Illegal : Character::State::Complete, point, 1};
}

void Append(std::string& text, char32_t point)
{
    platform::AppendUtf8(text, point);
}
void Append(std::wstring& text, char32_t point)
{
    platform::AppendUtf16(text, platform::IsSurrogate(point) ? replacement : point);
}
void Append(std::u32string& text, char32_t point)
{
    text += point;
}

template <class Source, class Target>
UtfResult Convert(const Source*& source, const Source* sourceEnd, Target*& target, Target* targetEnd, UtfMode mode)
{
    const bool strict = mode == UtfMode::Strict;
    auto result = UtfResult::Ok;
    std::basic_string<Target> encoded;
    while (source != sourceEnd)
    {
        const Character character = Decode(std::basic_string_view<Source>(source, sourceEnd));
        if (character.state == Character::State::Cut)
            return UtfResult::IncompleteSource;
        // Broken UTF-8 has no code point that could pass.
        if (character.state == Character::State::Illegal && (strict || character.units == 0))
            return UtfResult::IllegalSource;

        encoded.clear();
        if (character.point <= lastPoint)
            Append(encoded, character.point);
        else
        {
            constexpr bool toUtf16 = std::is_same_v<Target, wchar_t>;
            if (strict || !toUtf16)
                result = UtfResult::IllegalSource;
            if (!strict || !toUtf16)
                Append(encoded, replacement);
        }

        if (static_cast<std::size_t>(targetEnd - target) < encoded.size())
            return UtfResult::TargetFull;
        target = std::copy(encoded.begin(), encoded.end(), target);
        source += character.units;
    }
    return result;
}

template <class Source, class Target>
bool ConvertText(std::basic_string_view<Source> source, std::basic_string<Target>& target)
{
    constexpr std::size_t longestCharacter = std::is_same_v<Target, char> ? 4 : 2;
    target.resize(source.size() * longestCharacter);
    const Source* from = source.data();
    Target* to = target.data();
    const UtfResult result = Convert(from, from + source.size(), to, target.data() + target.size(), UtfMode::Lenient);
    target.resize(static_cast<std::size_t>(to - target.data()));
    return result == UtfResult::Ok;
}

template <class Source>
bool ConvertCharacter(std::basic_string_view<Source> source, char32_t& point)
{
    const Source* from = source.data();
    char32_t* to = &point;
    return Convert(from, from + source.size(), to, &point + 1, UtfMode::Lenient) == UtfResult::Ok && to != &point;
}

} // namespace

kxstring from_utf8(const std::string& utf8, bool throwOnError)
{
    std::wstring text;
    if (!Utf8ToWide(utf8, text) && throwOnError)
        throw kxException(0, L"misc::from_utf8: UTF8 -> kxstring conversioned failed (most likely cause: invalid "
                             L"UTF8 sequence)");
    return text.c_str();
}

std::string to_utf8(const kxstring& text)
{
    std::string utf8;
    WideToUtf8(text.c_str(), utf8);
    return utf8;
}

bool Utf8ToWide(const std::string& source, std::wstring& target)
{
    return ConvertText<char>(source, target);
}
bool WideToUtf8(const std::wstring& source, std::string& target)
{
    return ConvertText<wchar_t>(source, target);
}
bool Utf8ToUtf32String(const std::string& source, std::u32string& target)
{
    return ConvertText<char>(source, target);
}
bool Utf32StringToUtf8(const std::u32string& source, std::string& target)
{
    return ConvertText<char32_t>(source, target);
}
bool WideToUtf32String(const std::wstring& source, std::u32string& target)
{
    return ConvertText<wchar_t>(source, target);
}
bool Utf32StringToWide(const std::u32string& source, std::wstring& target)
{
    return ConvertText<char32_t>(source, target);
}

bool Utf8BytesToUtf32String(const char* bytes, std::size_t count, std::u32string& target)
{
    const bool converted = ConvertText(std::string_view(bytes, count), target);
    if (!converted)
        target.clear();
    return converted;
}

bool CodePointToWide(char32_t point, std::wstring& target)
{
    return ConvertText(std::u32string_view(&point, 1), target);
}
bool CodePointToUtf8(char32_t point, std::string& target)
{
    return ConvertText(std::u32string_view(&point, 1), target);
}
bool WideCharToCodePoint(wchar_t unit, char32_t& point)
{
    return ConvertCharacter(std::wstring_view(&unit, 1), point);
}
bool WideCharToUtf8(wchar_t unit, std::string& target)
{
    return ConvertText(std::wstring_view(&unit, 1), target);
}
bool WidePairToCodePoint(const wchar_t* units, char32_t& point)
{
    return ConvertCharacter(std::wstring_view(units, 2), point);
}
bool WidePairToUtf8(const wchar_t* units, std::string& target)
{
    return ConvertText(std::wstring_view(units, 2), target);
}
bool Utf8ToCodePoint(const char* bytes, std::size_t count, char32_t& point)
{
    point = 0xFFFFFFFF;
    return ConvertCharacter(std::string_view(bytes, count), point);
}

#define KX_RANGE(NAME, SOURCE, TARGET)                                                                                 \
    UtfResult NAME(const SOURCE*& source, const SOURCE* sourceEnd, TARGET*& target, TARGET* targetEnd, UtfMode mode)   \
    {                                                                                                                  \
        return Convert(source, sourceEnd, target, targetEnd, mode);                                                    \
    }
KX_RANGE(Utf16ToUtf32, wchar_t, char32_t)
KX_RANGE(Utf16ToUtf8, wchar_t, char)
KX_RANGE(Utf32ToUtf16, char32_t, wchar_t)
KX_RANGE(Utf32ToUtf8, char32_t, char)
KX_RANGE(Utf8ToUtf16, char, wchar_t)
KX_RANGE(Utf8ToUtf32, char, char32_t)
#undef KX_RANGE

} // namespace misc
