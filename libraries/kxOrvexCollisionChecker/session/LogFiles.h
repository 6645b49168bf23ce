#pragma once

#include "misc/text/kxstring.h"

#include <optional>
#include <string>

/// Which file a checker records to. The settings file, kxOrvexCollisionChecker.ini beside the host's executable, lets
/// a user decide that without a change to the host.
namespace session
{

/// The setting "logFile", else the default. Empty unless that names a folder that exists.
misc::kxstring ChooseLogFile(const misc::kxstring& defaultLogFile);

/// The first value of the key among lines "key = value", which are UTF-8, or UTF-16 behind its byte-order mark.
std::optional<misc::kxstring> ReadSetting(const misc::kxstring& settingsFile, const misc::kxstring& key);

/// Whether both paths lead to one file, by whatever links.
bool IsSameFile(const misc::kxstring& first, const misc::kxstring& second);

/// misc::kxException for a file that can't be read.
std::string ReadWholeFile(const misc::kxstring& path);

} // namespace session
