/*
 * Copies the settings below older roots to the current one without overwriting or removing
 * anything. It first looks at a snapshot, to leave early when there is nothing to take over, and
 * then changes the settings in one call. As the old roots stay, a value deleted from the current
 * root can come back with the next run.
 */
#include "misc/settings/LegacyRegistryMigration.h"

#include "platform/SettingsStore.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>
#include <system_error>

namespace misc
{

namespace
{

constexpr wchar_t currentRoot[] = L"Software\\KX";

bool IsInTree(const std::wstring& path, const std::wstring& root)
{
    // The added backslashes keep a sibling such as Software\KX2 out of Software\KX, but let the
    // root itself in.
    return platform::HasPrefix(path + L"\\", root + L"\\");
}

bool HasTree(const platform::Settings& settings, const std::wstring& root)
{
    return std::ranges::any_of(settings, [&](const auto& key) { return IsInTree(key.first, root); });
}

/// Values that the destination has already stay as they are.
void CopyRegistryTree(platform::Settings& settings, const std::wstring& source, const std::wstring& destination)
{
    // Gathered first, so that settings doesn't grow while the loop walks it.
    platform::Settings copies;
    for (const auto& [path, values] : settings)
        if (IsInTree(path, source))
            copies[destination + path.substr(source.size())] = values;
    for (const auto& [path, values] : copies)
        settings[path].insert(values.begin(), values.end());
}

} // namespace

std::vector<std::wstring> GetLegacyRegistryRoots()
{
    return {L"Software\\Quillark", L"Software\\Gantrix"};
}

void MigrateLegacyRegistryRoots()
{
    const std::vector<std::wstring> roots = GetLegacyRegistryRoots();
    try
    {
        const platform::Settings settings = platform::ReadSettings();
        // Only the presence of the variable counts; a value of 0 works like 1.
        if (std::getenv("KX_KEEP_OLD_KX_REGISTRY") && HasTree(settings, currentRoot))
            return;
        if (std::ranges::none_of(roots, [&](const std::wstring& root) { return HasTree(settings, root); }))
            return;
        platform::ChangeSettings(
            [&](platform::Settings& current)
            {
                // Insertion keeps what is there, so the root copied first wins, and that has to be
                // the last of the list.
                for (const std::wstring& root : roots | std::views::reverse)
                    CopyRegistryTree(current, root, currentRoot);
            });
    }
    catch (const std::system_error&)
    {
        // Whoever needs the settings themselves will hear of it.
    }
}

} // namespace misc
