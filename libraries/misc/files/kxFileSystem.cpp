/*
 * Answers questions about files and changes them through std::filesystem and the platform layer,
 * without any state of its own. Paths are turned into native ones just before they reach the
 * system, and folder paths that come back get their '\' again. Failures of std::filesystem are
 * taken as error codes, which become a plain answer such as false or 0, or a kxException where a
 * result can't be given.
 */
#include "misc/files/kxFileSystem.h"

#include "misc/errors/kxException.h"
#include "misc/files/kxIFStream.h"
#include "misc/files/kxOFStream.h"
#include "platform/Files.h"
#include "platform/Paths.h"
#include "platform/Process.h"

#include <cerrno>
#include <filesystem>
#include <fstream>

namespace misc
{

namespace
{

namespace fs = std::filesystem;
using platform::ToNativePath;

kxstring FolderText(const fs::path& folder)
{
    kxstring text = platform::FromNativePath(folder.native());
    kxFileSystem::NormalizeDirectoryPath(text, false);
    return text;
}

/// Tries to be alone with the file.
bool IsHeldByOthers(const kxstring& path, bool create)
{
    platform::File file;
    // Only EWOULDBLOCK means that somebody holds the file. Other failures, such as a missing file,
    // give false. errno counts only after Open has failed.
    return !file.Open(path, {.read = true, .create = create}, platform::File::Others::StayOut) && errno == EWOULDBLOCK;
}

bool ReadLine(std::istream& stream, std::string& line)
{
    if (!std::getline(stream, line))
        return false;
    // Drops the '\r' that a line ending in "\r\n" leaves behind.
    if (line.ends_with('\r'))
        line.pop_back();
    return true;
}

} // namespace

bool kxFileSystem::FileExists(const kxstring& path)
{
    std::error_code error;
    // Follows links, so a link whose target is gone doesn't exist here.
    const fs::file_status status = fs::status(ToNativePath(path), error);
    return fs::exists(status) && !fs::is_directory(status);
}

bool kxFileSystem::IsDirectory(const kxstring& path)
{
    std::error_code error;
    return fs::is_directory(ToNativePath(path), error);
}

std::uint64_t kxFileSystem::GetFileSize(const kxstring& path)
{
    std::error_code error;
    const std::uintmax_t size = fs::file_size(ToNativePath(path), error);
    // On failure file_size returns the largest number, which must not get out as a size.
    return error ? 0 : size;
}

std::int32_t kxFileSystem::GetFileSize32(const kxstring& path)
{
    // From 2 GiB on the result turns negative: 3221225472 bytes give -1073741824.
    return FileExists(path) ? static_cast<std::int32_t>(GetFileSize(path)) : -1;
}

std::int64_t kxFileSystem::GetCreationTime(const kxstring& path)
{
    const auto times = platform::GetFileTimes(path);
    return times ? times->creation : 0;
}

std::int64_t kxFileSystem::GetLastAccessTime(const kxstring& path)
{
    const auto times = platform::GetFileTimes(path);
    if (!times)
        throw kxException(0, L"File does not exist: " + path);
    return times->lastAccess;
}

std::int64_t kxFileSystem::GetModificationTime(const kxstring& path)
{
    const auto times = platform::GetFileTimes(path);
    // errno has to be read before another system call can change it.
    if (!times)
        throw kxException(0, std::generic_category().message(errno));
    return times->modification;
}

bool kxFileSystem::IsFileAccessible(const kxstring& path)
{
    return !IsHeldByOthers(path, false);
}

bool kxFileSystem::IsFileInUse(const kxstring& path)
{
    return IsHeldByOthers(path, true);
}

bool kxFileSystem::CanReadFile(const kxstring& path)
{
    try
    {
        return kxIFStream(path, std::ios::in).good();
    }
    catch (const kxException&)
    {
        return false;
    }
}

bool kxFileSystem::CanWriteFile(const kxstring& path)
{
    // The existence is checked first, because opening for appending would create a missing file.
    // Appending also leaves the content as it is, where plain writing would empty it.
    return FileExists(path) && kxOFStream(path, std::ios::app, kxTextEncoding::ASCII).good();
}

bool kxFileSystem::AreFilesEqual(const kxstring& left, const kxstring& right)
{
    if (!FileExists(left) || !FileExists(right) || GetFileSize(left) != GetFileSize(right))
        return false;
    std::ifstream leftStream(ToNativePath(left));
    std::ifstream rightStream(ToNativePath(right));
    std::string leftLine;
    std::string rightLine;
    while (ReadLine(leftStream, leftLine))
        if (!ReadLine(rightStream, rightLine) || leftLine != rightLine)
            return false;
    // The right file must have no line left, and both must have been read to their end. A file
    // that couldn't be opened or read thus never counts as equal.
    return !ReadLine(rightStream, rightLine) && leftStream.eof() && rightStream.eof();
}

kxstring kxFileSystem::Canonical(const kxstring& path)
{
    std::error_code error;
    const fs::path canonical = fs::canonical(ToNativePath(path), error);
    if (error == std::errc::no_such_file_or_directory)
        throw kxException(0, L"misc::kxFileSystem::Canonical: Path does not exist");
    if (error)
        throw kxException(0, L"misc::kxFileSystem::Canonical: " + kxstring(error.message()));
    // Only a folder gets a '\' at its end; a file's path must not have one.
    return fs::is_directory(canonical, error) ? FolderText(canonical)
                                              : kxstring(platform::FromNativePath(canonical.native()));
}

kxstring kxFileSystem::GetCurrentDirectory()
{
    std::error_code error;
    const fs::path folder = fs::current_path(error);
    if (error)
        throw kxException(0, L"misc::kxFileSystem::GetCurrentDirectory: " + kxstring(error.message()));
    return FolderText(folder);
}

kxstring kxFileSystem::GetExecutablePath()
{
    return platform::GetExecutablePath();
}

bool kxFileSystem::CreateDirectories(const kxstring& path)
{
    kxstring folder = path;
    NormalizeDirectoryPath(folder, false);
    // Looks at the text up to the first '\': "C:\" for "C:\a\b", "a\" for "a\b". When that is
    // missing, nothing is created.
    if (!IsDirectory(folder.substr(0, folder.find(L'\\') + 1)))
        return false;
    std::error_code error;
    fs::create_directories(ToNativePath(folder), error);
    // Asks the disk, because create_directories also returns false when the folder was there
    // before.
    return IsDirectory(folder);
}

bool kxFileSystem::CopyFile(const kxstring& source, const kxstring& target, bool failIfExists)
{
    std::error_code error;
    // With the option none an existing target is an error, which gives false.
    return fs::copy_file(ToNativePath(source), ToNativePath(target),
                         failIfExists ? fs::copy_options::none : fs::copy_options::overwrite_existing, error);
}

bool kxFileSystem::MoveFile(const kxstring& source, const kxstring& target, bool failIfExists)
{
    // The source goes only after a complete copy. When it can't be deleted, the result is false
    // and both files are there.
    return CopyFile(source, target, failIfExists) && DeleteFile(source);
}

bool kxFileSystem::DeleteFile(const kxstring& path)
{
    const fs::path native = ToNativePath(path);
    std::error_code error;
    // remove would also take an empty folder, so folders are refused first. symlink_status looks
    // at the link itself, which lets a link to a folder be deleted like a file.
    return !fs::is_directory(fs::symlink_status(native, error)) && fs::remove(native, error);
}

bool kxFileSystem::RenameFile(const kxstring& from, const kxstring& to)
{
    const fs::path target = ToNativePath(to);
    std::error_code error;
    // rename would silently replace an existing file. A link without a target also counts as
    // existing.
    if (fs::exists(fs::symlink_status(target, error)))
        return false;
    fs::rename(ToNativePath(from), target, error);
    return !error;
}

std::FILE* kxFileSystem::OpenCFile(const kxstring& path, const char* mode)
{
    // Null when the file can't be opened. The caller has to close it with std::fclose.
    return std::fopen(ToNativePath(path).c_str(), mode);
}

} // namespace misc
