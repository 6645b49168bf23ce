#pragma once

#include "misc/text/kxstring.h"

namespace misc
{

/// A path in three parts that can be edited one by one. What goes in may separate with '/', what
/// comes out separates with '\'.
class kxFileName
{
public:
    kxFileName() = default;
    /// With lowerCase every part is lower-cased when it is set.
    explicit kxFileName(const kxstring& path, bool lowerCase = false);
    kxFileName(const kxstring& directory, const kxstring& name, const kxstring& extension, bool lowerCase);

    /// Empty or ending with '\'.
    const kxstring& GetDirectory() const { return m_directory; }
    /// Without the extension.
    const kxstring& GetName() const { return m_name; }
    /// What follows the last dot of the file's name.
    const kxstring& GetExtension() const { return m_extension; }
    bool GetLowerCase() const { return m_lowerCase; }
    bool IsDirectoryEmpty() const { return m_directory.empty(); }
    kxstring GetFullPath() const { return m_directory + GetFullName(); }
    /// Name and extension.
    kxstring GetFullName() const;

    void SetPath(const kxstring& path);
    void SetDirectory(const kxstring& directory);
    void SetName(const kxstring& name);
    /// Its leading dot may be there or not.
    void SetExtension(const kxstring& extension);
    void SetFullName(const kxstring& name);
    /// The parts stay as they are until they are set again.
    void SetLowerCase(bool lowerCase) { m_lowerCase = lowerCase; }

    void AppendDirectory(const kxstring& folder) { SetDirectory(m_directory + WithoutFirst(L'\\', folder)); }
    void PrependDirectory(const kxstring& root);
    /// Leaves what lies below the root. False when the directory doesn't start with it.
    bool RemoveDirectoryPrefix(const kxstring& root);
    void AppendToName(const kxstring& text) { SetName(m_name + text); }
    void PrependToName(const kxstring& text) { SetName(text + m_name); }
    void AppendToExtension(const kxstring& text) { SetExtension(m_extension + text); }
    void PrependToExtension(const kxstring& text) { SetExtension(text + m_extension); }

    bool operator==(const kxFileName&) const = default;

private:
    static kxstring WithoutFirst(wchar_t unit, const kxstring& text);

    kxstring m_directory;
    kxstring m_name;
    kxstring m_extension;
    bool m_lowerCase = false;
};

} // namespace misc
