#pragma once

#include <string>
#include <vector>

namespace misc
{

/// Where earlier versions kept their settings. Those of a later root count more.
std::vector<std::wstring> GetLegacyRegistryRoots();

/// Copies what Software\KX lacks from the earlier roots, which stay. Does nothing when the
/// environment variable KX_KEEP_OLD_KX_REGISTRY is set and Software\KX exists. Settings that can't
/// be read or written are no error here.
void MigrateLegacyRegistryRoots();

} // namespace misc
