/*
 * Finds embedded data by building the names of its start and end symbols and looking both up in
 * the module.
 */
#include "platform/Resources.h"

#include <string>

namespace platform
{

namespace
{

// Each unit other than an ASCII letter or digit becomes one underscore: menu-1.txt gives
// menu_1_txt. Names that differ only in such units therefore share a symbol.
std::string ToSymbol(std::wstring_view text)
{
    std::string symbol;
    for (const wchar_t unit : text)
    {
        const bool isKept =
            (unit >= '0' && unit <= '9') || (unit >= 'A' && unit <= 'Z') || (unit >= 'a' && unit <= 'z');
        symbol += isKept ? static_cast<char>(unit) : '_';
    }
    return symbol;
}

} // namespace

std::span<const std::uint8_t> FindResource(Module module, std::wstring_view type, std::wstring_view name)
{
    const std::string stem = "_binary_" + ToSymbol(type) + "_" + ToSymbol(name);
    const auto* start = static_cast<const std::uint8_t*>(FindSymbol(module, (stem + "_start").c_str()));
    const auto* end = static_cast<const std::uint8_t*>(FindSymbol(module, (stem + "_end").c_str()));
    if (!start || !end || end < start)
        return {};
    return {start, end};
}

} // namespace platform
