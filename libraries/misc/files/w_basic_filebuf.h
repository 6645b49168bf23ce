#pragma once

#include "misc/text/kxstring.h"

#include <cstdint>
#include <memory>
#include <streambuf>
#include <vector>

namespace platform
{
class File;
}

/// How a text file stores its characters. In both a line ends with CR LF.
enum class kxTextEncoding : std::uint32_t
{
    ASCII = 0,  ///< a byte each, up to 255; the text ends at a byte 0x1A
    UTF16LE = 1 ///< two bytes each, behind a byte-order mark
};

/// The buffer of the wide file streams. A file that is read may be read by others, one that is
/// written is closed to them. Positions count bytes.
class w_basic_filebuf final : public std::wstreambuf
{
public:
    w_basic_filebuf();
    ~w_basic_filebuf() override;

    /// Takes the combinations of std::filebuf. Until an encoding is set, every character is a byte.
    bool open(const misc::kxstring& path, std::ios_base::openmode mode);
    bool is_open() const;
    /// False when written data may be lost.
    bool close();

    /// Before the first character is read or written.
    void SetEncoding(kxTextEncoding encoding);
    /// Sets what the first bytes of the file tell, and goes behind its byte-order mark. UTF-8 closes the buffer and
    /// throws kxmiscException 8007.
    void DetectEncoding();

protected:
    int_type underflow() override;
    int_type overflow(int_type unit) override;
    std::streamsize xsputn(const wchar_t* text, std::streamsize count) override;
    int sync() override;
    pos_type seekoff(off_type offset, std::ios_base::seekdir direction, std::ios_base::openmode which) override;
    pos_type seekpos(pos_type position, std::ios_base::openmode which) override;

private:
    /// What decoding made of the bytes read.
    struct Decoded
    {
        std::size_t units = 0;
        std::size_t bytes = 0;    ///< that these units take
        std::size_t lastUnit = 0; ///< the byte at which the last of them starts
        bool textEnds = false;
    };

    Decoded Decode(std::size_t mostUnits, bool fileEnds);
    bool ReadMore();
    bool Put(wchar_t unit);
    std::int64_t GetPosition();
    void DropInput();

    std::unique_ptr<platform::File> m_file;
    bool m_text = false;
    std::size_t m_unitSize = 1;

    std::vector<std::uint8_t> m_input; ///< the bytes behind the get area
    std::vector<wchar_t> m_units;      ///< the get area
    std::int64_t m_inputStart = 0;     ///< where m_input starts in the file
    std::size_t m_lastUnit = 0;        ///< where the last unit of the get area starts in m_input
    std::vector<std::uint8_t> m_output;
};
