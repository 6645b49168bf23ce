#include "misc/files/kxIFStream.h"

#include "misc/errors/kxmiscException.h"

#include <cerrno>
#include <system_error>

namespace misc
{

namespace
{

/// Leaves the buffer at the first character behind the byte-order mark.
kxTextEncoding DetectEncoding(w_basic_filebuf& buffer)
{
    wchar_t start[3] = {};
    const std::streamsize count = buffer.sgetn(start, 3);
    const std::wstring_view mark(start, static_cast<std::size_t>(count));
    if (mark == L"\xEF\xBB\xBF")
    {
        buffer.close();
        throw kxmiscException(8007);
    }
    const bool utf16 = mark.starts_with(L"\xFF\xFE");
    buffer.pubseekpos(utf16 ? 2 : 0);
    return utf16 ? kxTextEncoding::UTF16LE : kxTextEncoding::ASCII;
}

} // namespace

kxIFStream::kxIFStream() : std::wistream(nullptr)
{
    init(&m_buffer);
    // Numbers in files don't depend on the host's locale.
    imbue(std::locale::classic());
}

kxIFStream::kxIFStream(const kxstring& path, std::ios_base::openmode mode) : kxIFStream()
{
    open(path, mode);
}

void kxIFStream::open(const kxstring& path, std::ios_base::openmode mode)
{
    const bool text = !(mode & std::ios::binary);
    if (m_buffer.open(path, mode | std::ios::in))
    {
        clear();
        if (text)
            m_buffer.SetEncoding(DetectEncoding(m_buffer));
    }
    else if (text)
        throw kxException(0, L"File: " + path + L" couldn't be opened." +
                                 kxstring(std::generic_category().message(errno)));
    else
        setstate(std::ios::failbit);
}

void kxIFStream::close()
{
    if (!m_buffer.close())
        setstate(std::ios::failbit);
}

} // namespace misc
