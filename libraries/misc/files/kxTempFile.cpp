/*
 * Creates a temporary file or takes over an existing one, and holds it through a shared kxFile
 * whose destructor deletes the file at its path.
 */
#include "misc/files/kxTempFile.h"

#include "misc/files/kxFileSystem.h"

namespace misc
{

namespace
{

class kxTempFileCore final : public kxFile
{
public:
    using kxFile::kxFile;
    // A copy would delete the path while the original still stands for it.
    kxTempFileCore(const kxTempFileCore&) = delete;
    kxTempFileCore& operator=(const kxTempFileCore&) = delete;
    ~kxTempFileCore() override { kxFileSystem::DeleteFile(GetPath()); }
};

} // namespace

kxTempFile::kxTempFile() : kxTempFile(kxFileSystem::CreateTempFile()) {}

kxTempFile::kxTempFile(const kxstring& path) : m_file(new kxTempFileCore(path)) {}

kxTempFile::kxTempFile(const kxstring& folder, const kxstring& prefix, const kxstring& extension)
    : kxTempFile(kxFileSystem::CreateTempFile(folder, extension, prefix))
{
}

} // namespace misc
