/*
 * Works on path texts alone: normalizing turns '/' into '\', and the other methods look only for
 * '\', so their input should be normalized first.
 */
#include "misc/files/kxFileSystem.h"

#include <algorithm>

namespace misc
{

void kxFileSystem::NormalizeSeparators(kxstring& path, bool lower)
{
    if (lower)
        path = path.ToLowerCopy();
    std::ranges::replace(path, L'/', L'\\');
}

void kxFileSystem::NormalizeDirectoryPath(kxstring& path, bool lower)
{
    NormalizeSeparators(path, lower);
    if (!path.empty() && !path.ends_with(L'\\'))
        path += L'\\';
}

kxstring kxFileSystem::Combine(const kxstring& base, const kxstring& relative)
{
    if (base.empty() || IsAbsolutePath(relative))
        return relative;
    if (relative.empty())
        return base;
    kxstring path = base;
    // Supplies the missing '\': "a" and "b\c" give "a\b\c".
    NormalizeDirectoryPath(path, false);
    return path + relative;
}

bool kxFileSystem::IsAbsolutePath(const kxstring& path)
{
    return path.starts_with(L'\\') || path.find(L':') != kxstring::npos;
}

bool kxFileSystem::IsDotRelativePath(const kxstring& path)
{
    return path == L"." || path.starts_with(L".\\");
}

kxstring kxFileSystem::GetParentPath(const kxstring& path)
{
    // "C:\a" gives "C:", and "a\b\" gives "a\b".
    return path.substr(0, path.rfind(L'\\'));
}

} // namespace misc
