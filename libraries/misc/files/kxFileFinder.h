#pragma once

#include "misc/text/kxstring.h"

#include <cstdint>
#include <vector>

namespace misc
{

/// Lists the files and folders below a root. Results add up until they are cleared. Links to
/// folders are listed, but not entered.
class kxFileFinder
{
public:
    enum class SortMode : std::uint32_t
    {
        SORT_BY_NAME = 1,
        SORT_BY_SIZE = 2,
        SORT_BY_DATE = 3 ///< of creation
    };

    kxFileFinder() = default;
    explicit kxFileFinder(const kxstring& root);
    kxFileFinder(const kxstring& root, const kxstring& filter);
    virtual ~kxFileFinder() = default;

    void SetRoot(const kxstring& root);
    /// A file found by several filters is listed several times. '*' stands for any characters, '?'
    /// for one; "*" and "*.*" find everything.
    void AddFilter(const kxstring& pattern) { m_filters.push_back(pattern); }

    /// Finds files by the filters, or all without any, and every folder. True when there are files.
    bool Search(bool recursive, SortMode mode);
    /// Finds every folder, each before those in it. True when there are any.
    bool SearchDirectories(bool recursive);
    void ClearResults();

    const kxstring& GetRoot() const { return m_root; }
    const std::vector<kxstring>& GetFiles() const { return m_files; }
    /// Without a '\' at their end.
    const std::vector<kxstring>& GetDirectories() const { return m_directories; }

    /// Both are stable and throw kxException for an unknown mode.
    void SortFiles(SortMode mode);
    /// Adds paths that are sorted by the mode, too.
    void MergeFiles(const std::vector<kxstring>& files, SortMode mode);

    /// Whether a file's name fits a filter, part by part: "*.*" needs an extension here.
    virtual bool Matches(const kxstring& fileName) const;
    /// One '*' stands for any characters.
    static bool MatchesPattern(const kxstring& text, const kxstring& pattern);

    /// Searches everything for a name without its extension.
    bool ContainsFile(const kxstring& name);
    /// Throws kxException that lists the files whose names differ in nothing but case.
    void CheckForDuplicates() const;

private:
    void FindFiles(const kxstring& folder);
    void Sort(SortMode mode, const wchar_t* operation);

    kxstring m_root;
    std::vector<kxstring> m_filters;
    std::vector<kxstring> m_files;
    std::vector<kxstring> m_directories;
};

} // namespace misc
