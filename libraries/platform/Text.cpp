/*
 * Converts whole texts between UTF-8 and UTF-16 by way of code points. Both directions share one
 * loop, which is given a decoder and an appender. A decoder looks only at the front of its text
 * and reports a state, the code point and the units it took; the loop drops these units and goes
 * on. An empty text gives an empty result.
 */
#include "platform/Text.h"

#include <algorithm>
#include <bit>

namespace platform
{

namespace
{

/// Converts character by character and gives up at the first one that isn't complete.
template <class Target, class Source, class Decode, class Append>
std::optional<Target> Convert(Source text, Decode decode, Append append)
{
    Target result;
    result.reserve(text.size());
    while (!text.empty())
    {
        const Character character = decode(text);
        if (character.state != Character::State::Complete)
            return std::nullopt;
        append(result, character.point);
        text.remove_prefix(character.units);
    }
    return result;
}

} // namespace

std::optional<std::string> ToUtf8(std::wstring_view text)
{
    return Convert<std::string>(text, DecodeUtf16, AppendUtf8);
}

std::optional<std::wstring> FromUtf8(std::string_view text)
{
    return Convert<std::wstring>(text, DecodeUtf8, AppendUtf16);
}

Character DecodeUtf8(std::string_view text)
{
    const auto lead = static_cast<unsigned char>(text.front());
    // Counts the leading ones of the first byte: 0xE2 has three and so two followers. ASCII and a
    // stray continuation byte both give 0; the comparisons below tell them apart.
    const int followers = std::clamp(std::countl_one(lead) - 1, 0, 5);
    if (text.size() <= static_cast<std::size_t>(followers))
        return {Character::State::Cut};
    if (lead < 0x80)
        return {Character::State::Complete, lead, 1};
    if (followers == 0 || followers > 3)
        return {Character::State::Illegal};

    // The mask keeps the payload of the first byte. E2 82 AC gives 2, then 0x82, then 0x20AC.
    char32_t point = lead & (0x3F >> followers);
    for (int i = 1; i <= followers; ++i)
    {
        const auto byte = static_cast<unsigned char>(text[static_cast<std::size_t>(i)]);
        if ((byte & 0xC0) != 0x80)
            return {Character::State::Illegal};
        point = (point << 6) | (byte & 0x3F);
    }
    // Refuses forms longer than needed: C0 80 would give 0, which is below the 0x80 for one
    // follower.
    constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
    if (point < smallest[followers] || point > 0x10FFFF || IsSurrogate(point))
        return {Character::State::Illegal};
    return {Character::State::Complete, point, static_cast<std::size_t>(followers) + 1};
}

Character DecodeUtf16(std::wstring_view text)
{
    const auto unit = static_cast<char32_t>(text.front());
    if (unit < 0xD800 || (unit > 0xDFFF && unit <= 0xFFFF))
        return {Character::State::Complete, unit, 1};
    if (unit <= 0xDBFF)
    {
        if (text.size() == 1)
            return {Character::State::Cut};
        // D83D DE00 gives 0x10000 + (0x3D << 10) + 0x200, which is 0x1F600.
        const auto low = static_cast<char32_t>(text[1]);
        if (low >= 0xDC00 && low <= 0xDFFF)
            return {Character::State::Complete, 0x10000 + ((unit - 0xD800) << 10) + (low - 0xDC00), 2};
    }
    // Also reached by a high surrogate with a wrong partner and by values above 0xFFFF. Taking one
    // unit leaves the next one to be decoded by itself.
    return {Character::State::Illegal, unit, 1};
}

void AppendUtf8(std::string& text, char32_t point)
{
    if (point < 0x80)
    {
        text += static_cast<char>(point);
        return;
    }
    const int followers = point < 0x800 ? 1 : point < 0x10000 ? 2 : 3;
    constexpr char32_t marks[] = {0, 0xC0, 0xE0, 0xF0};
    // 0x20AC has two followers, so the first byte is 0xE0 | 2, and the loop adds 82 and AC.
    text += static_cast<char>(marks[followers] | (point >> (6 * followers)));
    for (int shift = 6 * (followers - 1); shift >= 0; shift -= 6)
        text += static_cast<char>(0x80 | ((point >> shift) & 0x3F));
}

void AppendUtf16(std::wstring& text, char32_t point)
{
    if (point < 0x10000)
    {
        text += static_cast<wchar_t>(point);
        return;
    }
    text += static_cast<wchar_t>(0xD800 + ((point - 0x10000) >> 10));
    // 0x10000 has its lower ten bits clear, so they needn't be subtracted here.
    text += static_cast<wchar_t>(0xDC00 + (point & 0x3FF));
}

} // namespace platform
