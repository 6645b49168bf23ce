#include "misc/text/kxstring.h"

#include "platform/Text.h"

#include <algorithm>
#include <cstdint>
#include <cwctype>

namespace misc
{

namespace
{

bool NeedsTwoUnits(wchar_t character)
{
    return character > 0xFFFF && character <= 0x10FFFF;
}

} // namespace

void kxstring::SplitIntoUnits(size_type from)
{
    for (size_type i = from; i < size(); ++i)
        if (NeedsTwoUnits(at(i)))
        {
            const wchar_t bits = at(i) - 0x10000;
            std::wstring::replace(i, 1, {wchar_t(0xD800 + (bits >> 10)), wchar_t(0xDC00 + (bits & 0x3FF))});
        }
}

kxstring::kxstring(std::wstring&& text) : std::wstring(std::move(text))
{
    SplitIntoUnits(0);
}

kxstring::kxstring(const std::wstring& text) : kxstring(std::wstring(text)) {}

kxstring::kxstring(const wchar_t* text) : kxstring(std::wstring(text)) {}

kxstring::kxstring(const wchar_t* text, int length) : kxstring(std::wstring(text, std::size_t(length))) {}

kxstring::kxstring(wchar_t unit) : kxstring(std::wstring(1, unit)) {}

kxstring::kxstring(char unit)
    : std::wstring(1, static_cast<wchar_t>(static_cast<std::uint16_t>(static_cast<signed char>(unit))))
{
}

kxstring::kxstring(const char* text) : std::wstring(MultiByteToWide(text, -1)) {}

kxstring::kxstring(const std::string& text) : std::wstring(MultiByteToWide(text.c_str(), -1)) {}

kxstring& kxstring::replace(size_type place, size_type count, const wchar_t* text, size_type length)
{
    // std::wstring refuses an impossible length without reading anything.
    if (length <= max_size() && std::any_of(text, text + length, NeedsTwoUnits))
        std::wstring::replace(place, count, kxstring(std::wstring(text, length)));
    else
        std::wstring::replace(place, count, text, length);
    return *this;
}

kxstring kxstring::ToLowerCopy() const
{
    kxstring lower(*this);
    std::ranges::transform(lower, lower.begin(),
                           [](wchar_t unit)
                           { return static_cast<wchar_t>(std::towlower(static_cast<std::wint_t>(unit))); });
    return lower;
}

std::string kxstring::WideToMultiByte() const
{
    return platform::ToUtf8(*this).value_or(std::string());
}

std::wstring kxstring::MultiByteToWide(const char* text, int length)
{
    if (!text)
        return {};
    const std::string_view bytes = length < 0 ? std::string_view(text) : std::string_view(text, std::size_t(length));
    if (auto wide = platform::FromUtf8(bytes))
        return *std::move(wide);
    std::wstring latin1;
    for (const char byte : bytes)
        latin1 += static_cast<unsigned char>(byte);
    return latin1;
}

std::size_t hash_value(const kxstring& text)
{
    std::uint64_t seed = 0;
    for (const wchar_t unit : text)
        seed ^= static_cast<std::uint64_t>(unit) + 0x9e3779b9 + (seed << 6) + (seed >> 2);
    return seed;
}

std::string ToStdString(const kxstring& text)
{
    return text.WideToMultiByte();
}

std::string ToStdString(const wchar_t* text, int length)
{
    return kxstring(text, length).WideToMultiByte();
}

std::string ToStdString(wchar_t unit)
{
    return kxstring(unit).WideToMultiByte();
}

std::wstring ToStdWString(const kxstring& text)
{
    return text;
}

std::wstring ToStdWString(const char* text, int length)
{
    return kxstring::MultiByteToWide(text, length);
}

std::wstring ToStdWString(const wchar_t* text, int length)
{
    return std::wstring(text, std::size_t(length));
}

} // namespace misc
