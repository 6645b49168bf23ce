/*
 * Decides which file a session is recorded to and reads the settings behind that decision.
 * ChooseLogFile asks ReadSetting for the user's choice and falls back to the caller's default; the
 * LogFile it returns can name numbered neighbours and tell whether another path would meet one of
 * them. ReadSetting gets its bytes from ReadWholeFile, decodes them to wide text and searches that
 * line by line. Nothing is cached, so each call sees the disk as it is then.
 */
#include "kxOrvexCollisionChecker/session/LogFiles.h"

#include "misc/errors/kxException.h"
#include "misc/files/kxFileName.h"
#include "misc/files/kxFileSystem.h"
#include "platform/Paths.h"

#include <filesystem>
#include <fstream>
#include <sstream>

using misc::kxFileName;
using misc::kxFileSystem;
using misc::kxstring;

namespace session
{

namespace
{

std::wstring Trim(const std::wstring& text)
{
    // The byte-order mark counts as white space, or it would cling to the first key of a file and
    // hide it.
    constexpr wchar_t whiteSpace[] = L" \t\r\n\v\f\uFEFF";
    const std::size_t first = text.find_first_not_of(whiteSpace);
    return first == text.npos ? L"" : text.substr(first, text.find_last_not_of(whiteSpace) - first + 1);
}

std::wstring DecodeText(const std::string& bytes)
{
    std::wstring text;
    if (bytes.starts_with("\xFF\xFE"))
    {
        // Low byte first: FF FE becomes 0xFEFF, so the mark itself enters the text and is left for
        // Trim. An odd last byte is dropped.
        for (std::size_t i = 0; i + 1 < bytes.size(); i += 2)
            text += static_cast<wchar_t>(std::uint8_t(bytes[i]) | std::uint8_t(bytes[i + 1]) << 8);
        return text;
    }
    // Line by line, so that a remark in another encoding spoils only itself.
    std::istringstream lines(bytes);
    for (std::string line; std::getline(lines, line);)
        text += kxstring(line) + L"\n";
    return text;
}

} // namespace

kxstring LogFile::GetNeighbour(int number) const
{
    kxFileName name(path);
    name.AppendToName(L"-" + std::to_wstring(number));
    return name.GetFullPath();
}

bool LogFile::MayLeadTo(const kxstring& file) const
{
    const std::filesystem::path own = platform::ToNativePath(path), other = platform::ToNativePath(file);
    std::error_code isMissing;
    // Compares the files, not the spelling of their paths. With an error code, a file that doesn't
    // exist gives false instead of an exception.
    if (std::filesystem::equivalent(own, other, isMissing))
        return true;
    if (!hasNeighbours)
        return false;
    const kxFileName name(path);
    const kxstring start = name.GetName() + L"-";
    for (const auto& entry : std::filesystem::directory_iterator(own.parent_path(), isMissing))
    {
        const kxFileName found(platform::FromNativePath(entry.path().native()));
        // For log.txt the start is "log-": log-12.txt passes, log-old.txt and log-2.bak don't.
        if (found.GetExtension() == name.GetExtension() && found.GetName().starts_with(start) &&
            found.GetName().find_first_not_of(L"0123456789", start.size()) == kxstring::npos &&
            std::filesystem::equivalent(entry, other, isMissing))
            return true;
    }
    return false;
}

kxstring GetSettingsFile()
{
    kxFileName settingsFile(kxFileSystem::GetExecutablePath());
    settingsFile.SetFullName(L"kxOrvexCollisionChecker.ini");
    return settingsFile.GetFullPath();
}

LogFile ChooseLogFile(const kxstring& defaultLogFile, const kxstring& settingsFile)
{
    const std::optional<kxstring> setting = ReadSetting(settingsFile, L"logFile");
    const kxstring path = setting.value_or(defaultLogFile);
    const kxstring folder = kxFileName(path).GetDirectory();
    // A bare file name has no folder and so gives no log. An empty value in the settings does the
    // same: it still counts as set, so value_or doesn't turn to the default.
    if (folder.empty() || !kxFileSystem::IsDirectory(folder))
        return {};
    return {path, setting.has_value()};
}

std::optional<kxstring> ReadSetting(const kxstring& settingsFile, const kxstring& key)
{
    if (!kxFileSystem::FileExists(settingsFile))
        return std::nullopt;
    const platform::LargeBuffer bytes = ReadWholeFile(settingsFile);
    std::wistringstream lines(DecodeText({bytes.GetData(), bytes.GetSize()}));
    // Only the first equals sign divides the line, so a value may contain more of them.
    for (std::wstring line; std::getline(lines, line);)
        if (const std::size_t equals = line.find(L'='); equals != line.npos && Trim(line.substr(0, equals)) == key)
            return Trim(line.substr(equals + 1));
    return std::nullopt;
}

platform::LargeBuffer ReadWholeFile(const kxstring& path)
{
    platform::LargeBuffer bytes(kxFileSystem::GetFileSize(path));
    std::ifstream file(platform::ToNativePath(path), std::ios::binary);
    // Asking for the full size makes a short read fail, too, as when the file has shrunk since its
    // size was taken.
    if (!file.read(bytes.GetData(), static_cast<std::streamsize>(bytes.GetSize())))
        throw misc::kxException(0, L"File: " + path + L" couldn't be read.");
    return bytes;
}

} // namespace session
