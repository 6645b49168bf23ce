#pragma once

#include <string>
#include <string_view>

/// The library's paths separate with '\', the system's with '/'.
namespace platform
{

/// Accepts both separators. A path with a zero in it, where the system would stop reading, leads nowhere.
std::string ToNativePath(std::wstring_view path);

/// Gives a path that leads back to the same file, whatever bytes its name has: those that a path
/// text can't say (broken UTF-8, and '\' inside a name) become unpaired surrogates.
std::wstring FromNativePath(std::string_view path);

} // namespace platform
