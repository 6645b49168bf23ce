#pragma once

#include "misc/text/kxstring.h"

#include <cstdint>
#include <cstdio>

namespace misc
{

/// Files, folders and the texts of their paths. A path separates with '\'; what comes from outside
/// may use '/', too, and NormalizeSeparators brings it into the library's form. Names keep their
/// case on the way to the disk. Where an operation returns bool, that tells every failure.
class kxFileSystem
{
public:
    // Path texts. None of these looks at the disk.

    static void NormalizeSeparators(kxstring& path, bool lower);
    /// A folder is empty or ends with '\'.
    static void NormalizeDirectoryPath(kxstring& path, bool lower);
    /// The relative path alone when it is absolute.
    static kxstring Combine(const kxstring& base, const kxstring& relative);
    /// Starts with '\' or names a drive.
    static bool IsAbsolutePath(const kxstring& path);
    /// "." or something that starts with ".\".
    static bool IsDotRelativePath(const kxstring& path);
    /// The text before the last '\'; all of it when there is none.
    static kxstring GetParentPath(const kxstring& path);

    // Questions.

    /// An existing file that isn't a folder.
    static bool FileExists(const kxstring& path);
    static bool IsDirectory(const kxstring& path);
    /// 0 for what isn't a file.
    static std::uint64_t GetFileSize(const kxstring& path);
    /// The low 32 bits of the size, -1 for what isn't a file.
    static std::int32_t GetFileSize32(const kxstring& path);
    /// In seconds since 1970 in UTC. They throw kxException for what doesn't exist.
    static std::int64_t GetCreationTime(const kxstring& path);
    static std::int64_t GetLastAccessTime(const kxstring& path);
    static std::int64_t GetModificationTime(const kxstring& path);

    /// False when somebody holds the file. A missing file counts as accessible.
    static bool IsFileAccessible(const kxstring& path);
    /// True when somebody holds the file. A missing file is created empty.
    static bool IsFileInUse(const kxstring& path);
    /// Whether a text stream can open the existing file.
    static bool CanReadFile(const kxstring& path);
    static bool CanWriteFile(const kxstring& path);
    /// Compares line by line; how the lines end makes no difference.
    static bool AreFilesEqual(const kxstring& left, const kxstring& right);

    /// Absolute and free of links and dots; a folder ends with '\'. Throws when nothing is there.
    static kxstring Canonical(const kxstring& path);
    static kxstring GetCurrentDirectory();
    static kxstring GetExecutablePath();

    // Changes.

    /// Creates what is missing below the first folder of the path, which has to exist.
    static bool CreateDirectories(const kxstring& path);
    static bool CopyFile(const kxstring& source, const kxstring& target, bool failIfExists);
    static bool MoveFile(const kxstring& source, const kxstring& target, bool failIfExists);
    static bool DeleteFile(const kxstring& path);
    /// An existing file of the new name stays, and the renaming fails.
    static bool RenameFile(const kxstring& from, const kxstring& to);
    /// The modes of std::fopen.
    static std::FILE* OpenCFile(const kxstring& path, const char* mode);

    // Temporary files.

    /// Ends with '\'. Throws kxException when the system has none.
    static kxstring GetTempFolder();
    /// A path that nothing has yet. The extension may start with its dot or not.
    static kxstring MakeUniqueFileName(const kxstring& folder, const kxstring& extension, const kxstring& prefix);
    static kxstring MakeUniqueTempFileName(const kxstring& extension = {});
    /// Creates an empty file that nobody else can have. Throws kxException when the folder refuses.
    static kxstring CreateTempFile(const kxstring& folder, const kxstring& extension, const kxstring& prefix);
    static kxstring CreateTempFile(const kxstring& extension = {});

    // Folders with all that is in them. Links are copied and deleted as links, never followed.

    /// An existing target is replaced once the copy is whole, unless it has to fail or to be updated:
    /// then files are only added and overwritten, and what lies in folders named .svn is left out.
    /// What can't be removed of a replaced one stays beside it under another name.
    /// Source and target must not contain each other.
    static bool CopyDirectory(const kxstring& source, const kxstring& target, bool failIfExists, bool update);
    static bool DeleteDirectory(const kxstring& path);
};

} // namespace misc
