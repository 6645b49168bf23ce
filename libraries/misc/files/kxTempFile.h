#pragma once

#include "misc/memory/kxAutoPointer.h"
#include "misc/text/kxstring.h"

namespace misc
{

/// A file by its path.
class kxFile
{
public:
    explicit kxFile(const kxstring& path) : m_path(path) {}
    virtual ~kxFile() = default;

    const kxstring& GetPath() const { return m_path; }

private:
    kxstring m_path;
};

/// A file that is deleted when the last one who shares it lets go: copies share, and so does
/// whoever keeps the pointer that GetFile gives.
class kxTempFile
{
public:
    /// A new empty file in the system's temporary folder.
    kxTempFile();
    /// Takes charge of the file at this path.
    explicit kxTempFile(const kxstring& path);
    /// A new empty file in the folder.
    kxTempFile(const kxstring& folder, const kxstring& prefix, const kxstring& extension);

    const kxAutoPointer<kxFile>& GetFile() const { return m_file; }

private:
    kxAutoPointer<kxFile> m_file;
};

} // namespace misc
