#pragma once

#include "misc/text/kxstring.h"
#include "platform/LargeMemory.h"

#include <optional>

/// Which file a checker records to. The settings file, kxOrvexCollisionChecker.ini beside the host's executable, lets
/// a user decide that without a change to the host.
namespace session
{

struct LogFile
{
    misc::kxstring path; ///< empty for none
    /// The settings name one file for all checkers of a user. Where it is taken, a checker records to the first of its
    /// neighbours log-2.txt, log-3.txt and so on that is free.
    bool hasNeighbours = false;

    misc::kxstring GetNeighbour(int number) const;
    /// Whether a checker could come to record to that file, by whatever links.
    bool MayLeadTo(const misc::kxstring& file) const;
};

misc::kxstring GetSettingsFile();
/// The setting "logFile", else the default. Empty unless that names a folder that exists.
LogFile ChooseLogFile(const misc::kxstring& defaultLogFile, const misc::kxstring& settingsFile = GetSettingsFile());

/// The first value of the key among lines "key = value", which are UTF-8, or UTF-16 behind its byte-order mark.
std::optional<misc::kxstring> ReadSetting(const misc::kxstring& settingsFile, const misc::kxstring& key);

/// misc::kxException for a file that can't be read.
platform::LargeBuffer ReadWholeFile(const misc::kxstring& path);

} // namespace session
