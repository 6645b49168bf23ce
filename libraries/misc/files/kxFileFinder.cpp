/*
 * Reads folders from the disk and collects full paths in two lists, one of files that fit the
 * filters and one of folders. Search lists the root's own files, lets a second finder walk the
 * folders, then lists the files of each folder found and sorts the whole. The root is kept with a
 * '\' at its end, so a path is made by simply adding an entry's name. Matches and MatchesPattern
 * judge names by other rules than the search and don't touch the disk.
 */
#include "misc/files/kxFileFinder.h"

#include "misc/errors/kxException.h"
#include "misc/files/kxFileName.h"
#include "misc/files/kxFileSystem.h"
#include "platform/Paths.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <map>

namespace misc
{

namespace
{

struct Entry
{
    kxstring name;
    // Follows links, so a link to a folder has both this and isLink set.
    bool isFolder;
    bool isLink;
};

/// A folder that can't be read has no entries.
std::vector<Entry> ListFolder(const kxstring& folder)
{
    std::vector<Entry> entries;
    std::error_code error;
    std::filesystem::directory_iterator entry(platform::ToNativePath(folder), error);
    // An error while opening or advancing ends the loop, and the entries read until then are kept.
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error))
    {
        // Kept apart from the loop's error, so an entry whose type can't be told doesn't end the
        // listing.
        std::error_code unknown;
        entries.push_back({platform::FromNativePath(entry->path().filename().native()), entry->is_directory(unknown),
                           entry->is_symlink(unknown)});
    }
    return entries;
}

// The path must not end with a separator, or the system would look at the link's target instead.
bool IsLink(const kxstring& path)
{
    std::error_code error;
    return std::filesystem::is_symlink(platform::ToNativePath(path), error);
}

// Needs no recursion, because only the last '*' ever has to take more. With "abcbd" and "a*bd" the
// star first takes nothing, "b" fits, "c" fails against "d"; the star then grows to "bc", and "bd"
// fits the rest.
bool MatchesWildcards(std::wstring_view text, std::wstring_view pattern)
{
    std::size_t position = 0;
    std::size_t mark = 0;
    // Where to go on when the characters taken so far by the last '*' were too few.
    std::size_t retryText = 0;
    std::size_t retryMark = std::wstring_view::npos;
    while (position < text.size())
    {
        if (mark < pattern.size() && pattern[mark] == L'*')
        {
            retryMark = ++mark;
            retryText = position;
        }
        else if (mark < pattern.size() && (pattern[mark] == L'?' || pattern[mark] == text[position]))
        {
            ++mark;
            ++position;
        }
        else if (retryMark != std::wstring_view::npos)
        {
            // Gives the last '*' one more character and tries the pattern behind it again from
            // there.
            mark = retryMark;
            position = ++retryText;
        }
        else
            return false;
    }
    // The text is used up, so what is left of the pattern may only be stars, which can stand for
    // nothing.
    return pattern.find_first_not_of(L'*', mark) == std::wstring_view::npos;
}

/// Asks the disk once for each path, not at every comparison.
template <class Key>
void SortBy(std::vector<kxstring>& paths, Key key)
{
    std::vector<std::pair<decltype(key(paths.front())), kxstring>> keyed;
    keyed.reserve(paths.size());
    // The key is computed before the path is moved, since the move happens inside emplace_back.
    for (kxstring& path : paths)
        keyed.emplace_back(key(path), std::move(path));
    // Compares the keys alone. Comparing whole pairs would order equal keys by path and lose their
    // earlier order.
    std::ranges::stable_sort(keyed, {}, [](const auto& entry) { return entry.first; });
    std::ranges::transform(keyed, paths.begin(), [](auto& entry) { return std::move(entry.second); });
}

} // namespace

kxFileFinder::kxFileFinder(const kxstring& root)
{
    SetRoot(root);
}

kxFileFinder::kxFileFinder(const kxstring& root, const kxstring& filter) : kxFileFinder(root)
{
    AddFilter(filter);
}

void kxFileFinder::SetRoot(const kxstring& root)
{
    m_root = root;
    kxFileSystem::NormalizeDirectoryPath(m_root, false);
}

void kxFileFinder::ClearResults()
{
    m_files.clear();
    m_directories.clear();
}

void kxFileFinder::FindFiles(const kxstring& folder)
{
    const std::vector<Entry> entries = ListFolder(folder);
    for (const kxstring& filter : m_filters)
        for (const Entry& entry : entries)
            if (!entry.isFolder && (filter == L"*.*" || MatchesWildcards(entry.name, filter)))
                m_files.push_back(folder + entry.name);
}

bool kxFileFinder::Search(bool recursive, SortMode mode)
{
    // The "*" stays among the filters for later searches and for Matches.
    if (m_filters.empty())
        AddFilter(L"*");
    FindFiles(m_root);
    // An unknown mode throws here, before the folders below are read.
    SortFiles(mode);

    // A separate finder, so that folders from earlier searches in m_directories aren't searched
    // for files again.
    kxFileFinder below(m_root);
    below.SearchDirectories(recursive);
    if (recursive)
    {
        // SearchDirectories lists links to folders as well. Entering one could list files twice or
        // leave the root.
        for (const kxstring& folder : below.m_directories)
            if (!IsLink(folder))
                FindFiles(folder + L"\\");
        SortFiles(mode);
    }
    m_directories.insert(m_directories.end(), below.m_directories.begin(), below.m_directories.end());
    // Sorting by text keeps a folder before those in it, because its path is the beginning of
    // theirs.
    std::stable_sort(m_directories.begin(), m_directories.end());
    return !m_files.empty();
}

bool kxFileFinder::SearchDirectories(bool recursive)
{
    for (const Entry& entry : ListFolder(m_root))
    {
        if (!entry.isFolder)
            continue;
        m_directories.push_back(m_root + entry.name);
        // Stopping at links also keeps a link to a folder above from causing endless recursion.
        if (!recursive || entry.isLink)
            continue;
        // The constructor adds the '\' that the listed path lacks.
        kxFileFinder below(m_directories.back());
        below.SearchDirectories(true);
        m_directories.insert(m_directories.end(), below.m_directories.begin(), below.m_directories.end());
    }
    return !m_directories.empty();
}

void kxFileFinder::Sort(SortMode mode, const wchar_t* operation)
{
    switch (mode)
    {
    case SortMode::SORT_BY_NAME:
        std::stable_sort(m_files.begin(), m_files.end());
        return;
    case SortMode::SORT_BY_SIZE:
        SortBy(m_files, kxFileSystem::GetFileSize);
        return;
    case SortMode::SORT_BY_DATE:
        SortBy(m_files, kxFileSystem::GetCreationTime);
        return;
    }
    // Reached when a number outside the enumeration was cast to SortMode. The operation names the
    // public method that was called.
    throw kxException(0, L"kxFileFinder::" + kxstring(operation) + L" -> Unknown sort mode");
}

void kxFileFinder::SortFiles(SortMode mode)
{
    Sort(mode, L"SortFiles");
}

void kxFileFinder::MergeFiles(const std::vector<kxstring>& files, SortMode mode)
{
    // The paths are already added when an unknown mode makes the sorting throw.
    m_files.insert(m_files.end(), files.begin(), files.end());
    Sort(mode, L"MergeFiles");
}

bool kxFileFinder::Matches(const kxstring& fileName) const
{
    const kxFileName file(fileName);
    return std::ranges::any_of(m_filters,
                               [&file](const kxstring& filter)
                               {
                                   // Splits the filter like a file name: "*.txt" gives the name
                                   // "*" and the extension "txt". Without filters nothing matches.
                                   const kxFileName pattern(filter);
                                   if (!MatchesPattern(file.GetName(), pattern.GetName()))
                                       return false;
                                   if (pattern.GetExtension() == L"*")
                                       return !file.GetExtension().empty();
                                   // The filter "*" has an empty extension, which would fit only
                                   // names without one, so it is let through by its full name.
                                   return pattern.GetFullName() == L"*" ||
                                          MatchesPattern(file.GetExtension(), pattern.GetExtension());
                               });
}

bool kxFileFinder::MatchesPattern(const kxstring& text, const kxstring& pattern)
{
    // Only the first '*' is special; later ones and '?' are compared as they are. "ab*yz" asks for
    // a text that starts with "ab" and ends with "yz".
    const std::size_t star = pattern.find(L'*');
    if (star == kxstring::npos)
        return text == pattern;
    return text.starts_with(pattern.substr(0, star)) && text.ends_with(pattern.substr(star + 1));
}

bool kxFileFinder::ContainsFile(const kxstring& name)
{
    // Adds to the results already there, so files from earlier searches or merges count, too.
    Search(true, SortMode::SORT_BY_NAME);
    return std::ranges::any_of(m_files, [&](const kxstring& path) { return kxFileName(path).GetName() == name; });
}

void kxFileFinder::CheckForDuplicates() const
{
    std::map<kxstring, kxstring> pathsByName;
    kxstring report;
    for (const kxstring& path : m_files)
    {
        // Without a '\' rfind gives npos, and adding 1 wraps to 0, which takes the whole path.
        const kxstring name = path.substr(path.rfind(L'\\') + 1);
        // An existing entry stays, so each later path is reported against the first of its name:
        // "C:\a\X.txt" and "C:\b\x.TXT" meet under "x.txt". A path listed twice is reported
        // against itself.
        const auto [first, isNew] = pathsByName.emplace(name.ToLowerCopy(), path);
        if (!isNew)
            report += path + L"\nAND\n" + first->second + L"\n##########\n";
    }
    if (report.empty())
        return;
    // Narrow, because the first wide character would close the host's standard output to all others.
    std::puts("Duplicates found. Listed in exactoutput.dat_ns.");
    std::fflush(stdout);
    throw kxException(0, L"Duplicates found:\n" + report);
}

} // namespace misc
