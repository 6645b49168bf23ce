#include "misc/files/kxOFStream.h"

namespace misc
{

kxOFStream::kxOFStream() : std::wostream(nullptr)
{
    init(&m_buffer);
    // Numbers in files don't depend on the host's locale.
    imbue(std::locale::classic());
}

kxOFStream::kxOFStream(const kxstring& path, std::ios_base::openmode mode, kxTextEncoding encoding) : kxOFStream()
{
    open(path, mode, encoding);
}

void kxOFStream::open(const kxstring& path, std::ios_base::openmode mode, kxTextEncoding encoding)
{
    if (!m_buffer.open(path, mode | std::ios::out))
    {
        setstate(std::ios::failbit);
        return;
    }
    clear();
    if (mode & std::ios::binary)
        return;
    m_buffer.SetEncoding(encoding);
    // A pipe has no position, but a reader who looks for the mark.
    if (encoding == kxTextEncoding::UTF16LE && off_type(tellp()) <= 0)
        put(wchar_t(0xFEFF));
}

void kxOFStream::close()
{
    if (!m_buffer.close())
        setstate(std::ios::failbit);
}

} // namespace misc
