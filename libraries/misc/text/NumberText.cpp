#include "misc/text/NumberText.h"

#include "misc/errors/kxmiscException.h"

#include <cerrno>
#include <cinttypes>
#include <cmath>
#include <cstdio>
#include <cwchar>
#include <limits>
#include <locale>
#include <sstream>

namespace misc
{

namespace
{

constexpr std::size_t longestNumber = 1023;

/// Precision 0 prints six decimals. The decimal point is that of the process's locale.
kxstring Print(long double value, unsigned short precision, std::size_t limit)
{
    const int decimals = precision == 0 ? 6 : precision;
    // There are never more characters than bytes.
    const int bytes = std::snprintf(nullptr, 0, "%.*Lf", decimals, value);
    std::wstring text(static_cast<std::size_t>(bytes + 1), L'\0');
    const int length = std::swprintf(text.data(), text.size(), L"%.*Lf", decimals, value);
    if (length < 0 || static_cast<std::size_t>(length) > limit)
        throw kxmiscException(2576);
    text.resize(static_cast<std::size_t>(length));
    return text;
}

kxstring PrintTrimmed(double value, unsigned short precision, bool trimZeros)
{
    kxstring text = Print(value, precision, std::numeric_limits<std::size_t>::max());
    if (trimZeros)
        TrimTrailingZeros(text);
    return text;
}

/// Runs one of the wcsto functions and refuses a text without a number.
template <class Parse>
auto ParseNumber(const kxstring& text, Parse parse)
{
    wchar_t* end = nullptr;
    errno = 0;
    const auto number = parse(text.c_str(), &end);
    if (end == text.c_str())
        throw kxmiscException(2579);
    return number;
}

template <class T>
void CheckRange(bool inRange)
{
    if (!inRange || errno == ERANGE)
        throw kxmiscException(8006);
}

std::locale NamedLocale(const kxstring& name)
{
    return std::locale(name.WideToMultiByte());
}

} // namespace

kxstring ToString(char value)
{
    return ToString(static_cast<int>(static_cast<signed char>(value)));
}
kxstring ToString(short value)
{
    return std::to_wstring(value);
}
kxstring ToString(unsigned short value)
{
    return std::to_wstring(value);
}
kxstring ToString(int value)
{
    return std::to_wstring(value);
}
kxstring ToString(unsigned int value)
{
    return std::to_wstring(value);
}
kxstring ToString(std::int64_t value)
{
    return std::to_wstring(value);
}
kxstring ToString(std::uint64_t value)
{
    return std::to_wstring(value);
}
kxstring ToString(long long value)
{
    return std::to_wstring(value);
}
kxstring ToString(unsigned long long value)
{
    return std::to_wstring(value);
}

kxstring ToString(float value, unsigned short precision)
{
    return ToString(static_cast<double>(value), precision);
}

kxstring ToString(double value, unsigned short precision)
{
    return Print(value, precision, longestNumber);
}

kxstring ToString(long double value, unsigned short precision)
{
    kxstring text = Print(value, precision, longestNumber);
    if (precision != 0)
        text.resize(TrimTrailingZeros(text.data(), text.size()));
    return text;
}

kxstring ToString(float value, unsigned short precision, bool trimZeros)
{
    return PrintTrimmed(static_cast<double>(value), precision, trimZeros);
}

kxstring ToString(double value, unsigned short precision, bool trimZeros)
{
    return PrintTrimmed(value, precision, trimZeros);
}

kxstring ToHexString(unsigned int value)
{
    char text[16];
    std::snprintf(text, sizeof text, "%#010x", value);
    return kxstring(text);
}

kxstring ToZeroPaddedString(unsigned int value, std::size_t width)
{
    kxstring text = ToString(value);
    if (text.size() < width)
        text.insert(0, width - text.size(), L'0');
    return text;
}

kxstring FormatByteSize(std::uint64_t bytes)
{
    static constexpr const wchar_t* suffixes[] = {L" Bytes", L" KB", L" MB", L" GB"};
    auto number = static_cast<double>(bytes);
    std::size_t unit = 0;
    for (; number >= 1024 && unit < 3; ++unit)
        number /= 1024;
    return ToString(number, 2) + suffixes[unit];
}

template <class T>
void FromString(const kxstring& text, T& value)
{
    if constexpr (std::is_floating_point_v<T>)
    {
        const T number = ParseNumber(text,
                                     [](const wchar_t* from, wchar_t** end)
                                     {
                                         if constexpr (std::is_same_v<T, float>)
                                             return std::wcstof(from, end);
                                         else
                                             return std::wcstod(from, end);
                                     });
        // An underflow is reported as out of range, too, but gives the nearest value.
        if (errno == ERANGE && std::isinf(number))
            throw kxmiscException(8006);
        value = number;
    }
    else if constexpr (std::is_unsigned_v<T> && sizeof(T) == sizeof(std::uint64_t))
    {
        const auto number =
            ParseNumber(text, [](const wchar_t* from, wchar_t** end) { return std::wcstoull(from, end, 10); });
        CheckRange<T>(number == 0 || text.find(L'-') > text.find_first_of(L"0123456789"));
        value = number;
    }
    else
    {
        const std::int64_t number =
            ParseNumber(text, [](const wchar_t* from, wchar_t** end) { return std::wcstoll(from, end, 10); });
        CheckRange<T>(std::in_range<T>(number));
        value = static_cast<T>(number);
    }
}

template <>
void FromString(const kxstring& text, char& value)
{
    const std::string narrow = text.WideToMultiByte();
    if (narrow.empty())
        throw kxmiscException(2579);
    value = narrow.front();
}

template void FromString(const kxstring&, short&);
template void FromString(const kxstring&, unsigned short&);
template void FromString(const kxstring&, int&);
template void FromString(const kxstring&, unsigned int&);
template void FromString(const kxstring&, std::int64_t&);
template void FromString(const kxstring&, std::uint64_t&);
template void FromString(const kxstring&, long long&);
template void FromString(const kxstring&, unsigned long long&);
template void FromString(const kxstring&, float&);
template void FromString(const kxstring&, double&);

void FromHexString(const kxstring& text, unsigned int& value)
{
    const auto number =
        ParseNumber(text, [](const wchar_t* from, wchar_t** end) { return std::wcstoll(from, end, 16); });
    CheckRange<unsigned int>(std::in_range<unsigned int>(number));
    value = static_cast<unsigned int>(number);
}

template <class T>
kxstring ToString(T value, const kxstring& localeName, std::ios_base::fmtflags flags, std::ios_base::fmtflags mask)
{
    std::wostringstream stream;
    stream.setf(flags, mask);
    stream.imbue(NamedLocale(localeName));
    stream << value;
    return stream.str();
}

template <class T>
void FromString(const kxstring& text, T& value, const kxstring& localeName)
{
    std::wistringstream stream(text);
    stream.imbue(NamedLocale(localeName));
    if (!(stream >> value))
        throw kxmiscException(2579);
}

#define KX_LOCALE_FORMS(T)                                                                                             \
    template kxstring ToString(T, const kxstring&, std::ios_base::fmtflags, std::ios_base::fmtflags);                  \
    template void FromString(const kxstring&, T&, const kxstring&);
KX_LOCALE_FORMS(std::int64_t)
KX_LOCALE_FORMS(std::uint64_t)
KX_LOCALE_FORMS(long long)
KX_LOCALE_FORMS(unsigned long long)
KX_LOCALE_FORMS(double)
KX_LOCALE_FORMS(long double)
KX_LOCALE_FORMS(bool)
#undef KX_LOCALE_FORMS

void TrimTrailingZeros(kxstring& text)
{
    text.resize(TrimTrailingZeros(text.data(), text.size()));
}

std::size_t TrimTrailingZeros(wchar_t* buffer, std::size_t length)
{
    const std::wstring_view text(buffer, length);
    if (text.find(L'.') == std::wstring_view::npos)
        return length;
    const std::size_t last = text.find_last_not_of(L'0');
    return text[last] == L'.' ? last : last + 1;
}

unsigned short GetDifferingDigitPrecision(double a, double b)
{
    // More digits than this a double doesn't have.
    constexpr unsigned short bound = 2 + std::numeric_limits<double>::max_digits10;
    double x = std::abs(a);
    double y = std::abs(b);
    unsigned short precision = 2;
    while (precision < bound && std::trunc(x) == std::trunc(y))
    {
        ++precision;
        x = std::fmod(x, 10.0) * 10;
        y = std::fmod(y, 10.0) * 10;
    }
    return precision;
}

} // namespace misc
