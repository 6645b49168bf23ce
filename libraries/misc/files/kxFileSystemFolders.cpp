/*
 * Copies and deletes whole folder trees. CopyDirectory checks the paths, then either swaps an
 * existing target for a new copy or copies into it entry by entry. The helpers report failures by
 * throwing filesystem_error, which lets Replace restore the old folder before CopyDirectory turns
 * the error into false.
 */
#include "misc/files/kxFileSystem.h"
#include "platform/Paths.h"

#include <algorithm>
#include <filesystem>

namespace misc
{

namespace
{

namespace fs = std::filesystem;

/// Links are removed and copied themselves, so a path to one must not end with a separator.
fs::path NativeFolder(const kxstring& path)
{
    return platform::ToNativePath(path.substr(0, path.find_last_not_of(L"\\/") + 1));
}

bool Contains(const fs::path& folder, const fs::path& path)
{
    // Compares part by part, not by characters: "/a/b" contains itself and "/a/b/c", but not
    // "/a/bc".
    return std::ranges::mismatch(folder, path).in1 == folder.end();
}

bool Overlap(const fs::path& one, const fs::path& other)
{
    // Resolves links, so two names of one folder are recognized, and accepts a target that doesn't
    // exist yet.
    const fs::path first = fs::weakly_canonical(one);
    const fs::path second = fs::weakly_canonical(other);
    return Contains(first, second) || Contains(second, first);
}

/// Throws what the file system has to say against it.
void CopyEntry(const fs::directory_entry& entry, const fs::path& target)
{
    // Has to come first, because is_directory follows links and would take a link to a folder for
    // a folder.
    if (entry.is_symlink())
    {
        // copy_symlink fails when the name is taken.
        fs::remove(target);
        fs::copy_symlink(entry, target);
    }
    else if (entry.is_directory())
        fs::create_directory(target);
    else
        fs::copy_file(entry, target, fs::copy_options::overwrite_existing);
}

void CopyContent(const fs::path& from, const fs::path& to, bool update)
{
    // A folder comes before its content, so the parent of each copied entry is already there.
    // Links to folders aren't entered.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(from))
    {
        const fs::path below = entry.path().lexically_relative(from);
        const kxstring folder = platform::FromNativePath(below.parent_path().native());
        // Only the folders above the entry are looked at: ".svn\entries" is left out, while ".svn"
        // itself is created and stays empty.
        const bool versionData = folder.ToLowerCopy().find(L".svn") != kxstring::npos;
        if (!update || !versionData)
            CopyEntry(entry, to / below);
    }
}

/// The old folder steps aside until the new one is complete.
void Replace(const fs::path& from, const fs::path& to)
{
    // Without the folder's own name, which may leave no room for more.
    const kxstring parent = platform::FromNativePath(to.parent_path().native());
    // Lies beside the target, so the renaming stays within one file system and moves no data.
    const fs::path old = platform::ToNativePath(kxFileSystem::MakeUniqueFileName(parent, {}, {}));
    fs::rename(to, old);
    try
    {
        fs::create_directory(to);
        CopyContent(from, to, false);
    }
    catch (...)
    {
        // Removes the unfinished copy to free the name for the old folder. Errors here are dropped
        // so that the first one reaches the caller.
        std::error_code error;
        fs::remove_all(to, error);
        fs::rename(old, to, error);
        throw;
    }
    // The new copy is complete, so a leftover of the old folder doesn't make it fail.
    std::error_code ignored;
    fs::remove_all(old, ignored);
}

} // namespace

bool kxFileSystem::CopyDirectory(const kxstring& source, const kxstring& target, bool failIfExists, bool update)
{
    try
    {
        const fs::path from = NativeFolder(source);
        const fs::path to = NativeFolder(target);
        const bool exists = IsDirectory(target);
        if (!IsDirectory(source) || Overlap(from, to) || (exists && failIfExists))
            return false;
        if (exists && !update)
            Replace(from, to);
        else if (CreateDirectories(target))
            CopyContent(from, to, update);
        else
            return false;
        return true;
    }
    catch (const fs::filesystem_error&)
    {
        // Other exceptions, such as a lack of memory, pass through to the caller.
        return false;
    }
}

bool kxFileSystem::DeleteDirectory(const kxstring& path)
{
    if (!IsDirectory(path))
        return false;
    std::error_code error;
    // A link to a folder passes the check above, but only the link is removed.
    fs::remove_all(NativeFolder(path), error);
    return !error;
}

} // namespace misc
