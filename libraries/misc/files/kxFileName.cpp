/*
 * Splits a path into directory, name and extension and joins them again. Every change passes
 * through SetDirectory, SetName or SetExtension, which normalize the separators and apply
 * m_lowerCase, so the getters can hand out the parts as stored.
 */
#include "misc/files/kxFileName.h"

#include "misc/files/kxFileSystem.h"

namespace misc
{

kxFileName::kxFileName(const kxstring& path, bool lowerCase) : m_lowerCase(lowerCase)
{
    SetPath(path);
}

kxFileName::kxFileName(const kxstring& directory, const kxstring& name, const kxstring& extension, bool lowerCase)
    : m_lowerCase(lowerCase)
{
    SetDirectory(directory);
    SetName(name);
    SetExtension(extension);
}

kxstring kxFileName::WithoutFirst(wchar_t unit, const kxstring& text)
{
    return text.substr(text.starts_with(unit) ? 1 : 0);
}

kxstring kxFileName::GetFullName() const
{
    return m_extension.empty() ? m_name : m_name + L"." + m_extension;
}

void kxFileName::SetPath(const kxstring& path)
{
    // A bare "C:" is a directory and becomes "C:\", with an empty name.
    const bool drive = path.size() == 2 && path[1] == L':';
    const std::size_t name = drive ? path.size() : path.find_last_of(L"\\/") + 1;
    // Copied before SetDirectory, because the path may be a reference to m_directory.
    // "C:\a/b.tar.gz" gives "C:\a\", "b.tar" and "gz".
    const kxstring fullName = path.substr(name);
    SetDirectory(path.substr(0, name));
    SetFullName(fullName);
}

void kxFileName::SetDirectory(const kxstring& directory)
{
    m_directory = directory;
    kxFileSystem::NormalizeDirectoryPath(m_directory, m_lowerCase);
}

void kxFileName::SetName(const kxstring& name)
{
    m_name = name;
    kxFileSystem::NormalizeSeparators(m_name, m_lowerCase);
}

void kxFileName::SetExtension(const kxstring& extension)
{
    m_extension = WithoutFirst(L'.', extension);
    kxFileSystem::NormalizeSeparators(m_extension, m_lowerCase);
}

void kxFileName::SetFullName(const kxstring& name)
{
    // Without a dot this is the end of the name, which leaves the extension empty.
    const std::size_t dot = std::min(name.rfind(L'.'), name.size());
    const kxstring extension = name.substr(dot);
    SetName(name.substr(0, dot));
    SetExtension(extension);
}

void kxFileName::PrependDirectory(const kxstring& root)
{
    // Without its leading '\' the old directory can follow the root: "\a\" below "C:\x" becomes
    // "C:\x\a\".
    const kxstring below = WithoutFirst(L'\\', m_directory);
    SetDirectory(root);
    SetDirectory(m_directory + below);
}

bool kxFileName::RemoveDirectoryPrefix(const kxstring& root)
{
    kxstring prefix = root;
    // The '\' at its end makes whole folder names count: "C:\a\" is no prefix of "C:\ab\".
    kxFileSystem::NormalizeDirectoryPath(prefix, m_lowerCase);
    if (!m_directory.starts_with(prefix))
        return false;
    m_directory.erase(0, root.size());
    return true;
}

} // namespace misc
