/*
 * Ties a wide input stream to its own file buffer. Opening clears the stream's state and, for a
 * text, lets the buffer find the encoding; a binary file stays one byte a character.
 */
#include "misc/files/kxIFStream.h"

#include "misc/errors/kxException.h"

#include <cerrno>
#include <system_error>

namespace misc
{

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
            m_buffer.DetectEncoding();
        // Finding the encoding moves the file to its start, so the end that ate asks for has to be
        // sought again.
        if (text && (mode & std::ios::ate))
            seekg(0, std::ios::end);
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
