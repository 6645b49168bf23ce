#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>

/// The user's settings, shared by all processes of the user. They stand in one text file below
/// $XDG_CONFIG_HOME, or ~/.config without that variable, which tests point elsewhere.
namespace platform
{

struct Setting
{
    /// The only kind that the library itself writes.
    static constexpr std::uint32_t binary = 3;

    std::uint32_t kind = binary;
    std::string bytes;
};

/// Names keep their spelling, but ASCII letters of either case are the same.
struct SettingNameOrder
{
    bool operator()(const std::wstring& a, const std::wstring& b) const;
};

/// Whether the path begins with the prefix, in either case.
bool HasPrefix(const std::wstring& path, const std::wstring& prefix);

using SettingsKey = std::map<std::wstring, Setting, SettingNameOrder>;
/// Named values by the path of their key, whose parts are divided by backslashes.
using Settings = std::map<std::wstring, SettingsKey, SettingNameOrder>;

/// Lines that are no settings are passed over, so a file spoilt by hand loses only those. Throws
/// std::system_error when there is a file that can't be read.
Settings ReadSettings();

/// Gives the change the settings as they are and stores what it makes of them. Other threads and
/// processes wait, so the change must not call this function again. Whatever happens on the way,
/// the file holds either the old or the new settings. Throws std::system_error when they can't be
/// stored, and passes on what the change throws.
void ChangeSettings(const std::function<void(Settings&)>& change);

} // namespace platform
