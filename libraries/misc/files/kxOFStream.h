#pragma once

#include "misc/files/w_basic_filebuf.h"

#include <ostream>

namespace misc
{

/// Writes a text file in the encoding given, or a binary one a character a byte. Every failure sets
/// the stream's state, also that of a character which the file can't hold.
class kxOFStream : public std::wostream
{
public:
    kxOFStream();
    explicit kxOFStream(const kxstring& path, std::ios_base::openmode mode = std::ios::out,
                        kxTextEncoding encoding = kxTextEncoding::ASCII);

    /// The encoding counts only without std::ios::binary.
    void open(const kxstring& path, std::ios_base::openmode mode = std::ios::out,
              kxTextEncoding encoding = kxTextEncoding::ASCII);
    bool is_open() const { return m_buffer.is_open(); }
    /// Sets the fail state when written data may be lost.
    void close();

private:
    w_basic_filebuf m_buffer;
};

} // namespace misc
