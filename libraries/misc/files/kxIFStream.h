#pragma once

#include "misc/files/w_basic_filebuf.h"

#include <istream>

namespace misc
{

/// Reads a text file whose encoding it finds out itself, or a binary one a character a byte.
class kxIFStream : public std::wistream
{
public:
    kxIFStream();
    explicit kxIFStream(const kxstring& path, std::ios_base::openmode mode = std::ios::in);

    /// A text that can't be opened throws kxException, one in UTF-8 kxmiscException 8007. A binary
    /// file that can't be opened sets the fail state.
    void open(const kxstring& path, std::ios_base::openmode mode = std::ios::in);
    bool is_open() const { return m_buffer.is_open(); }
    void close();

private:
    w_basic_filebuf m_buffer;
};

} // namespace misc
