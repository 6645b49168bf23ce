#include "platform/Paths.h"

#include "platform/Text.h"

namespace platform
{

namespace
{

/// A byte that a path text can't say stands in it as this surrogate plus the byte.
constexpr char32_t byteMark = 0xDC00;

/// Nothing can lie below a device, so every system call fails on this path.
constexpr char nowhere[] = "/dev/null/nowhere";

/// No other byte may come out of a mark: a separator or a zero would make it another path.
constexpr bool IsMarkedByte(char32_t point)
{
    return point == byteMark + '\\' || (point >= byteMark + 0x80 && point <= byteMark + 0xFF);
}

} // namespace

std::string ToNativePath(std::wstring_view path)
{
    if (path.find(L'\0') != path.npos)
        return nowhere;
    std::string native;
    native.reserve(path.size());
    while (!path.empty())
    {
        const Character character = DecodeUtf16(path);
        const char32_t point = character.units > 0 ? character.point : static_cast<char32_t>(path.front());
        if (point == L'\\')
            native += '/';
        else if (IsMarkedByte(point))
            native += static_cast<char>(point - byteMark);
        else
            AppendUtf8(native, point);
        path.remove_prefix(character.units > 0 ? character.units : 1);
    }
    return native;
}

std::wstring FromNativePath(std::string_view path)
{
    std::wstring text;
    text.reserve(path.size());
    while (!path.empty())
    {
        const Character character = DecodeUtf8(path);
        if (path.front() == '/')
            text += L'\\';
        else if (path.front() == '\\' || character.state != Character::State::Complete)
            text += static_cast<wchar_t>(byteMark + static_cast<unsigned char>(path.front()));
        else
            AppendUtf16(text, character.point);
        path.remove_prefix(character.state == Character::State::Complete ? character.units : 1);
    }
    return text;
}

} // namespace platform
