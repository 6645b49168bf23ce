#pragma once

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

} // namespace platform
