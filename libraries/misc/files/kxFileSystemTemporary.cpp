/*
 * Makes names for temporary files from the time, process, thread and place in a loop, and creates
 * such files. MakeUniqueFileName only finds a name that is free at that moment; CreateTempFile
 * claims it by creating the file and starts over when another was faster. The shorter forms use
 * the system's temporary folder.
 */
#include "misc/errors/kxException.h"
#include "misc/files/kxFileSystem.h"
#include "misc/text/NumberText.h"
#include "platform/Files.h"
#include "platform/ParallelFor.h"
#include "platform/Paths.h"
#include "platform/Process.h"

#include <cerrno>
#include <chrono>
#include <ctime>
#include <filesystem>

namespace misc
{

namespace
{

/// The local time in milliseconds since the year 1400.
std::int64_t GetTimeStamp()
{
    using namespace std::chrono;
    // Comes to 208188 days.
    constexpr auto beforeEpoch = sys_days(1970y / 1 / 1) - sys_days(1400y / 1 / 1);
    const auto now = system_clock::now();
    const std::time_t seconds = system_clock::to_time_t(now);
    std::tm local;
    localtime_r(&seconds, &local);
    // Cut to milliseconds before adding, because the sum of over 600 years wouldn't fit into 64
    // bits as nanoseconds. tm_gmtoff is in seconds: two hours east of UTC add 7200000.
    return (duration_cast<milliseconds>(now.time_since_epoch()) + beforeEpoch).count() + local.tm_gmtoff * 1000;
}

bool IsTaken(const kxstring& path)
{
    std::error_code error;
    // Looks at the link itself, so a link without a target takes its name, too.
    return std::filesystem::exists(std::filesystem::symlink_status(platform::ToNativePath(path), error));
}

} // namespace

kxstring kxFileSystem::GetTempFolder()
{
    std::error_code error;
    kxstring folder = platform::FromNativePath(std::filesystem::temp_directory_path(error).native());
    if (error)
        throw kxException(0, L"Cannot get temp folder");
    NormalizeDirectoryPath(folder, false);
    return folder;
}

kxstring kxFileSystem::MakeUniqueFileName(const kxstring& folder, const kxstring& extension, const kxstring& prefix)
{
    kxstring base = folder;
    NormalizeDirectoryPath(base, false);
    base += prefix + ToString(GetTimeStamp()) + L"_" + ToString(platform::GetProcessId()) + L"_" +
            ToString(platform::GetThreadId()) + L"_" + ToString(platform::GetPlaceInLoop());
    const kxstring ending = extension.empty() || extension.starts_with(L'.') ? extension : L"." + extension;

    kxstring path = base + ending;
    // The first try has no counter. With the extension "tmp" a base x gives "x.tmp", then "x0.tmp"
    // and "x1.tmp".
    for (unsigned int counter = 0; IsTaken(path); ++counter)
        path = base + ToString(counter) + ending;
    return path;
}

kxstring kxFileSystem::MakeUniqueTempFileName(const kxstring& extension)
{
    return MakeUniqueFileName(GetTempFolder(), extension, {});
}

kxstring kxFileSystem::CreateTempFile(const kxstring& folder, const kxstring& extension, const kxstring& prefix)
{
    // Each round builds a new name with a new time. Only a taken name leads to another round;
    // every other error throws.
    while (true)
    {
        const kxstring path = MakeUniqueFileName(folder, extension, prefix);
        if (platform::CreateNewFile(path))
            return path;
        // Somebody else may have taken the name just now.
        if (errno != EEXIST)
            throw kxException(0, L"File: " + path + L" couldn't be created. " +
                                     kxstring(std::generic_category().message(errno)));
    }
}

kxstring kxFileSystem::CreateTempFile(const kxstring& extension)
{
    return CreateTempFile(GetTempFolder(), extension, {});
}

} // namespace misc
