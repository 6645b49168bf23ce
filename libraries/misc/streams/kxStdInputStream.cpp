#include "misc/streams/kxStdInputStream.h"

#include "misc/errors/kxmiscException.h"
#include "misc/files/kxFileSystem.h"
#include "platform/Paths.h"

#include <fstream>

namespace misc
{

namespace
{

constexpr std::uint32_t endOfInput = 10012;

/// Where a standard stream says -1, it can't seek.
std::uint64_t CheckedPosition(std::streamoff position)
{
    if (position < 0)
        throw kxmiscException(endOfInput);
    return static_cast<std::uint64_t>(position);
}

} // namespace

kxStdInputStream::kxStdInputStream(std::istream& stream) : m_stream(&stream)
{
    m_stream.ReleaseOwnership();
}

kxStdInputStream::kxStdInputStream(const kxstring& path)
    : m_stream(new std::ifstream(platform::ToNativePath(path), std::ios::binary))
{
    // A folder can be opened, too, but not read.
    if (!m_stream->good() || !kxFileSystem::FileExists(path))
        throw kxmiscException(3601);
}

kxAutoPointer<kxStdInputStream> kxStdInputStream::Create(const kxstring& path)
{
    return kxAutoPointer<kxStdInputStream>(new kxStdInputStream(path));
}

std::uint64_t kxStdInputStream::Read(void* buffer, std::uint64_t count)
{
    try
    {
        m_stream->read(static_cast<char*>(buffer), static_cast<std::streamsize>(count));
    }
    catch (const kxException&)
    {
        throw;
    }
    catch (...)
    {
        // A stream that the caller let throw is judged by what it delivered, as any other.
    }
    if (m_stream->good())
        return count;
    const std::streamsize delivered = m_stream->gcount();
    if (delivered == 0)
        throw kxmiscException(endOfInput);
    return static_cast<std::uint64_t>(delivered);
}

std::uint64_t kxStdInputStream::GetSize()
{
    return CheckedPosition(m_stream->rdbuf()->pubseekoff(0, std::ios::end, std::ios::in));
}

void kxStdInputStream::Seek(std::int64_t offset)
{
    CheckedPosition(m_stream->rdbuf()->pubseekoff(offset, std::ios::beg, std::ios::in));
    m_stream->clear();
}

} // namespace misc
