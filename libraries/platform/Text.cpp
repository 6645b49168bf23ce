#include "platform/Text.h"

#include <cstdint>

namespace platform
{

std::optional<std::string> ToUtf8(std::wstring_view text)
{
    std::string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        auto point = static_cast<std::uint32_t>(text[i]);
        if (point > 0xFFFF || (point >= 0xDC00 && point <= 0xDFFF))
            return std::nullopt;
        if (point >= 0xD800 && point <= 0xDBFF)
        {
            const auto low = i + 1 < text.size() ? static_cast<std::uint32_t>(text[i + 1]) : 0;
            if (low < 0xDC00 || low > 0xDFFF)
                return std::nullopt;
            point = 0x10000 + ((point - 0xD800) << 10) + (low - 0xDC00);
            ++i;
        }

        if (point < 0x80)
        {
            result += static_cast<char>(point);
            continue;
        }
        const int followers = point < 0x800 ? 1 : point < 0x10000 ? 2 : 3;
        const std::uint32_t lead[] = {0, 0xC0, 0xE0, 0xF0};
        result += static_cast<char>(lead[followers] | (point >> (6 * followers)));
        for (int shift = 6 * (followers - 1); shift >= 0; shift -= 6)
            result += static_cast<char>(0x80 | ((point >> shift) & 0x3F));
    }
    return result;
}

std::optional<std::wstring> FromUtf8(std::string_view text)
{
    std::wstring result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size();)
    {
        const auto lead = static_cast<unsigned char>(text[i++]);
        if (lead < 0x80)
        {
            result += static_cast<wchar_t>(lead);
            continue;
        }
        const int followers = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
        if (lead < 0xC2 || lead > 0xF4 || text.size() - i < static_cast<std::size_t>(followers))
            return std::nullopt;
        std::uint32_t point = lead & (0x3F >> followers);
        for (int k = 0; k < followers; ++k)
        {
            const auto byte = static_cast<unsigned char>(text[i++]);
            if ((byte & 0xC0) != 0x80)
                return std::nullopt;
            point = (point << 6) | (byte & 0x3F);
        }
        const std::uint32_t smallest[] = {0, 0x80, 0x800, 0x10000};
        if (point < smallest[followers] || point > 0x10FFFF || (point >= 0xD800 && point <= 0xDFFF))
            return std::nullopt;

        if (point < 0x10000)
        {
            result += static_cast<wchar_t>(point);
            continue;
        }
        result += static_cast<wchar_t>(0xD800 + ((point - 0x10000) >> 10));
        result += static_cast<wchar_t>(0xDC00 + ((point - 0x10000) & 0x3FF));
    }
    return result;
}

} // namespace platform
