/*
 * Translates between the bytes of a file and wide characters. Reading appends blocks to m_input,
 * which Decode turns into the get area m_units; writing sends characters through Put into
 * m_output, which sync hands to the file. Both directions share one file position, so Put drops
 * what was read ahead and seeks back, and underflow writes out m_output before it reads. The
 * encoding is set after open, which goes back to plain bytes, and before the first character.
 */
#include "misc/files/w_basic_filebuf.h"

#include "misc/errors/kxmiscException.h"
#include "platform/Files.h"
#include "platform/Text.h"

#include <algorithm>
#include <cerrno>
#include <istream>
#include <utility>

namespace
{

constexpr std::size_t blockSize = 1 << 14;
constexpr wchar_t carriageReturn = 0x0D;
constexpr wchar_t lineFeed = 0x0A;
constexpr wchar_t endOfText = 0x1A;

} // namespace

w_basic_filebuf::w_basic_filebuf() : m_file(std::make_unique<platform::File>()) {}

w_basic_filebuf::~w_basic_filebuf()
{
    close();
}

bool w_basic_filebuf::is_open() const
{
    return m_file->IsOpen();
}

bool w_basic_filebuf::open(const misc::kxstring& path, std::ios_base::openmode mode)
{
    const auto has = [mode](std::ios_base::openmode flag) { return (mode & flag) != 0; };
    const bool in = has(std::ios::in);
    const bool out = has(std::ios::out);
    const bool append = has(std::ios::app);
    const bool truncate = has(std::ios::trunc);
    if (is_open() || (!in && !out) || (!out && (append || truncate)) || (append && truncate))
    {
        errno = EINVAL;
        return false;
    }

    // Writing alone replaces the content, and so does trunc. Reading and writing together keeps it
    // and doesn't ask for a missing file to be created; app does ask for that.
    const bool replace = truncate || (!in && !append);
    const platform::File::Mode fileMode{
        .read = in, .write = out, .append = append, .create = out && (replace || append), .truncate = out && replace};
    const auto others = out ? platform::File::Others::StayOut : platform::File::Others::MayRead;
    if (!m_file->Open(path, fileMode, others))
        return false;
    if ((append || has(std::ios::ate)) && m_file->Seek(0, platform::File::Origin::End) < 0)
    {
        m_file->Close();
        return false;
    }
    // A buffer that is opened again must not keep the encoding of its last file.
    m_text = false;
    m_unitSize = 1;
    return true;
}

bool w_basic_filebuf::close()
{
    if (!is_open())
        return false;
    const bool written = sync() == 0;
    DropInput();
    // Close comes first in the condition, so that the file is closed even when the last write has
    // failed.
    return m_file->Close() && written;
}

void w_basic_filebuf::SetEncoding(kxTextEncoding encoding)
{
    m_text = true;
    m_unitSize = encoding == kxTextEncoding::UTF16LE ? 2 : 1;
}

void w_basic_filebuf::DetectEncoding()
{
    // A pipe stands at its start already.
    m_file->Seek(0, platform::File::Origin::Start);
    m_inputStart = 0;
    // A single read may bring fewer than the three bytes of the longest mark, so reading goes on
    // until they are there or the file ends.
    while (m_input.size() < 3 && ReadMore())
        ;
    const auto startsWith = [this](std::initializer_list<std::uint8_t> mark)
    { return std::ranges::mismatch(mark, m_input).in1 == mark.end(); };
    if (startsWith({0xEF, 0xBB, 0xBF}))
    {
        close();
        throw kxmiscException(8007);
    }
    const bool utf16 = startsWith({0xFF, 0xFE});
    if (utf16)
    {
        // The mark leaves m_input and m_inputStart moves along, so the first character of a UTF-16
        // file has position 2.
        m_input.erase(m_input.begin(), m_input.begin() + 2);
        m_inputStart += 2;
    }
    SetEncoding(utf16 ? kxTextEncoding::UTF16LE : kxTextEncoding::ASCII);
}

// Decodes from the start of m_input into m_units, which must have room for mostUnits, and removes
// nothing from m_input. In a byte text, 41 0D 0A 42 becomes the three units 41, 0A, 42, with bytes
// at 4 and lastUnit at 3.
w_basic_filebuf::Decoded w_basic_filebuf::Decode(std::size_t mostUnits, bool fileEnds)
{
    const auto unitAt = [this](std::size_t byte)
    { return static_cast<wchar_t>(m_unitSize == 1 ? m_input[byte] : m_input[byte] | m_input[byte + 1] << 8); };

    Decoded decoded;
    while (decoded.units < mostUnits && decoded.bytes + m_unitSize <= m_input.size())
    {
        wchar_t unit = unitAt(decoded.bytes);
        std::size_t end = decoded.bytes + m_unitSize;
        if (m_text && m_unitSize == 1 && unit == endOfText)
        {
            decoded.textEnds = true;
            break;
        }
        if (m_text && unit == carriageReturn)
        {
            const bool followed = end + m_unitSize <= m_input.size();
            // The line feed of a pair may still be unread, so a carriage return at the end of the
            // input waits for more bytes. At the end of the file it counts as a character of its
            // own.
            if (!followed && !fileEnds)
                break;
            if (followed && unitAt(end) == lineFeed)
            {
                unit = lineFeed;
                end += m_unitSize;
            }
        }
        m_units[decoded.units++] = unit;
        decoded.lastUnit = std::exchange(decoded.bytes, end);
    }
    return decoded;
}

bool w_basic_filebuf::ReadMore()
{
    const std::size_t size = m_input.size();
    m_input.resize(size + blockSize);
    const auto count = m_file->Read(m_input.data() + size, blockSize);
    // The size is put right before the exception, so that m_input holds nothing but bytes that
    // were read.
    m_input.resize(size + count.value_or(0));
    // Streams turn this into their bad state.
    if (!count)
        throw kxmiscException(10012);
    return *count > 0;
}

w_basic_filebuf::int_type w_basic_filebuf::underflow()
{
    if (gptr() < egptr())
        return traits_type::to_int_type(*gptr());
    if (!is_open() || sync() != 0)
        return traits_type::eof();

    // The last unit is kept and decoded again, so that it can still be put back.
    const std::size_t kept = eback() < egptr() ? 1 : 0;
    // Bytes left by DetectEncoding keep their start here; with m_input empty, the file's own
    // position is taken.
    if (kept == 0)
        m_inputStart = GetPosition();
    // What lies before the last unit goes. After 41 0D 0A, m_lastUnit is 1: the 41 is erased, and
    // the pair is decoded again as the one kept unit.
    m_input.erase(m_input.begin(), m_input.begin() + static_cast<std::ptrdiff_t>(m_lastUnit));
    m_inputStart += static_cast<std::int64_t>(m_lastUnit);
    m_lastUnit = 0;

    // The first pass uses bytes that are already there, and a read follows only if they give no
    // new unit. After the last read one more pass runs with fileEnds set, which lets a final
    // carriage return through.
    for (bool fileEnds = false;;)
    {
        m_units.resize(m_input.size());
        const Decoded decoded = Decode(m_units.size(), fileEnds);
        m_lastUnit = decoded.lastUnit;
        setg(m_units.data(), m_units.data() + std::min(kept, decoded.units), m_units.data() + decoded.units);
        if (decoded.units > kept)
            return traits_type::to_int_type(*gptr());
        if (fileEnds || decoded.textEnds)
            return traits_type::eof();
        fileEnds = !ReadMore();
    }
}

bool w_basic_filebuf::Put(wchar_t unit)
{
    if (!is_open())
        return false;
    if (!m_input.empty())
    {
        // The position depends on the get area, so it is taken before DropInput. The file itself
        // stands further on, behind the block read ahead.
        const std::int64_t position = GetPosition();
        DropInput();
        m_file->Seek(position, platform::File::Origin::Start);
    }

    const bool wide = m_unitSize == 2;
    const auto value = static_cast<std::uint32_t>(unit);
    if (wide && value > 0xFFFF && value <= 0x10FFFF)
    {
        // Both halves of the pair are at most 0xFFFF, so the calls below don't come back to this
        // branch.
        std::wstring pair;
        platform::AppendUtf16(pair, value);
        return Put(pair[0]) && Put(pair[1]);
    }
    if (value > (wide ? 0xFFFFu : 0xFFu) || (wide && unit == endOfText))
        return false;
    // A line feed in UTF-16 is stored as 0D 00 0A 00. The carriage return passes through Put as
    // well and gets its width there.
    if (m_text && unit == lineFeed && !Put(carriageReturn))
        return false;
    m_output.push_back(static_cast<std::uint8_t>(value));
    if (wide)
        m_output.push_back(static_cast<std::uint8_t>(value >> 8));
    return m_output.size() < blockSize || sync() == 0;
}

w_basic_filebuf::int_type w_basic_filebuf::overflow(int_type unit)
{
    if (traits_type::eq_int_type(unit, traits_type::eof()))
        return sync() == 0 ? traits_type::not_eof(unit) : traits_type::eof();
    return Put(traits_type::to_char_type(unit)) ? unit : traits_type::eof();
}

std::streamsize w_basic_filebuf::xsputn(const wchar_t* text, std::streamsize count)
{
    // Stops at the first character that Put refuses and returns how many went before it.
    return std::find_if_not(text, text + count, [this](wchar_t unit) { return Put(unit); }) - text;
}

int w_basic_filebuf::sync()
{
    const bool written = m_output.empty() || m_file->Write(m_output.data(), m_output.size());
    // Bytes that couldn't be written are dropped as well and not tried again, so the result of
    // this call is what tells of their loss.
    m_output.clear();
    return written ? 0 : -1;
}

std::int64_t w_basic_filebuf::GetPosition()
{
    // Line ends make units differ in length, so the bytes before gptr are found by decoding again.
    // With 41 0D 0A 42 and two units consumed, the position is m_inputStart + 3.
    if (!m_input.empty())
        return m_inputStart + static_cast<std::int64_t>(Decode(static_cast<std::size_t>(gptr() - eback()), true).bytes);
    return m_file->Seek(0, platform::File::Origin::Current) + static_cast<std::int64_t>(m_output.size());
}

void w_basic_filebuf::DropInput()
{
    m_input.clear();
    m_lastUnit = 0;
    setg(nullptr, nullptr, nullptr);
}

w_basic_filebuf::pos_type w_basic_filebuf::seekoff(off_type offset, std::ios_base::seekdir direction,
                                                   std::ios_base::openmode)
{
    // What has been read from a pipe must not be dropped.
    if (!is_open() || m_file->Seek(0, platform::File::Origin::Current) < 0)
        return pos_type(off_type(-1));
    const std::int64_t position = GetPosition();
    // Asking for the position leaves both buffers as they are.
    if (direction == std::ios::cur && offset == 0)
        return position;
    if (sync() != 0)
        return pos_type(off_type(-1));
    DropInput();
    if (direction == std::ios::end)
        return m_file->Seek(offset, platform::File::Origin::End);
    // A relative offset counts from the reader's position, not from the file's, which is ahead: at
    // position 3 with 16384 bytes read, an offset of 10 leads to 13.
    return m_file->Seek(direction == std::ios::cur ? position + offset : offset, platform::File::Origin::Start);
}

w_basic_filebuf::pos_type w_basic_filebuf::seekpos(pos_type position, std::ios_base::openmode which)
{
    return seekoff(position, std::ios::beg, which);
}
