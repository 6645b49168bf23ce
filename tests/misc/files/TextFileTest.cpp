/*
 * Checks the wide-character file streams down to the bytes on disk. Writers turn line breaks into
 * CR LF and put a mark before UTF-16 text; readers recognise the encoding by that mark and undo
 * the conversion. Positions are byte offsets, which matters wherever a test seeks. The tests feed
 * the same bytes through files and pipes, switch between reading and writing on one buffer, and
 * check who may open a file while another stream holds it.
 */
#include "misc/errors/kxException.h"
#include "misc/files/kxFileSystem.h"
#include "misc/files/kxIFStream.h"
#include "misc/files/kxOFStream.h"
#include "misc/text/NumberText.h"
#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <unistd.h>

#include <iterator>
#include <locale>
#include <utility>

using misc::kxFileSystem;
using misc::kxIFStream;
using misc::kxOFStream;

namespace
{

std::wstring ReadAll(std::wistream& stream)
{
    // Reads the buffer directly from its current position, so white space is kept and nothing
    // before that position is seen.
    return {std::istreambuf_iterator<wchar_t>(stream), {}};
}

// Taking int lets callers write values above 0x7F without a cast, and building from a range keeps
// zero bytes.
std::string Bytes(std::initializer_list<int> bytes)
{
    return {bytes.begin(), bytes.end()};
}

// A pipe whose ends can be opened by path, through the system's folder of open descriptors.
// Copying is forbidden because the destructor closes both ends.
class Pipe
{
public:
    // O_DIRECT keeps writes apart as packets, so a reader gets one per read, however much it asks
    // for.
    Pipe() { EXPECT_EQ(pipe2(m_ends, O_DIRECT | O_CLOEXEC), 0); }
    Pipe(const Pipe&) = delete;
    Pipe& operator=(const Pipe&) = delete;
    ~Pipe()
    {
        close(m_ends[0]);
        close(m_ends[1]);
    }

    misc::kxstring GetEntry() const { return GetPath(m_ends[1]); }
    misc::kxstring GetExit() const { return GetPath(m_ends[0]); }

    /// They come out one by one, and nothing after them.
    void Fill(const std::string& bytes)
    {
        // One write per byte forces the reader to cope with single bytes. Nobody reads meanwhile,
        // so the bytes must fit into the pipe: short inputs only.
        for (const char& byte : bytes)
            EXPECT_EQ(write(m_ends[1], &byte, 1), 1);
        // The reader sees the end only after the last writer is closed. The -1 keeps the
        // destructor from closing a number that may by then belong to another file.
        close(std::exchange(m_ends[1], -1));
    }

private:
    static misc::kxstring GetPath(int end) { return L"\\dev\\fd\\" + misc::ToString(end); }

    int m_ends[2];
};

} // namespace

TEST(TextFile, StoresLinesInItsEncoding)
{
    const TemporaryFolder folder;
    // In binary mode the requested encoding has no effect: no mark, no CR, and one byte per
    // character.
    const struct
    {
        std::ios::openmode mode;
        kxTextEncoding encoding;
        std::string bytes;
    } cases[] = {
        {std::ios::out, kxTextEncoding::ASCII, Bytes({0x61, 0x0D, 0x0A, 0xE9})},
        {std::ios::out, kxTextEncoding::UTF16LE, Bytes({0xFF, 0xFE, 0x61, 0, 0x0D, 0, 0x0A, 0, 0xE9, 0})},
        {std::ios::binary, kxTextEncoding::UTF16LE, Bytes({0x61, 0x0A, 0xE9})},
    };
    for (const auto& expected : cases)
    {
        // The temporary stream is closed at the end of the statement, so the file is complete
        // before it is read.
        kxOFStream(folder("text"), expected.mode, expected.encoding) << L"a\n\xE9";
        EXPECT_EQ(folder.Read("text"), expected.bytes);
        kxIFStream back(folder("text"), expected.mode & std::ios::binary);
        EXPECT_EQ(ReadAll(back), L"a\n\xE9");
    }
}

TEST(TextFile, IsReadByItsByteOrderMark)
{
    const TemporaryFolder folder;
    // Only the CR directly before an LF is dropped: CR CR LF gives "\r\n", and a lone CR stays. An
    // incomplete mark, such as a single 0xFF, is ordinary text. The byte 0x1A ends the text, so
    // "b" behind it is lost.
    const struct
    {
        std::string bytes;
        std::wstring text;
    } cases[] = {
        {Bytes({0xFF, 0xFE, 0x41, 0}), L"A"},
        {Bytes({0xFF, 0xFE, 0x41, 0, 0x42}), L"A"}, // half a character at the end
        {Bytes({0xFF, 0xFE, 0x0D, 0, 0x78, 0, 0x0D, 0}), L"\rx\r"},
        {Bytes({0xFF, 0xFE, 0x0D, 0, 0x0D, 0, 0x0A, 0}), L"\r\n"},
        {Bytes({0xFF}), L"\xFF"},
        {Bytes({0xEF, 0xBB, 0x0D, 0x0A}), L"\xEF\xBB\n"},
        {Bytes({0x61, 0x1A, 0x62}), L"a"},
        {"", L""},
    };
    for (const auto& expected : cases)
    {
        folder.Write("text", expected.bytes);
        Pipe pipe;
        pipe.Fill(expected.bytes);
        for (const misc::kxstring& path : {folder("text"), pipe.GetExit()})
        {
            kxIFStream stream(path);
            EXPECT_EQ(ReadAll(stream), expected.text) << misc::ToStdString(path);
        }

        kxIFStream stream(folder("text"), std::ios::ate);
        // Opened at the end, the position is the full size in bytes, mark included.
        EXPECT_EQ(stream.tellg(), std::streamoff(expected.bytes.size()));
        EXPECT_EQ(ReadAll(stream), L"");
        const bool hasMark = expected.bytes.starts_with("\xFF\xFE");
        // Going back to the start of the text means skipping the two bytes of the mark, which
        // would otherwise lie in front of it.
        EXPECT_EQ(ReadAll(stream.seekg(hasMark ? 2 : 0)), expected.text);
    }

    folder.Write("text", "\xEF\xBB\xBFtext");
    // The complete three-byte mark is refused with a code, while its first two bytes alone were
    // plain text above.
    EXPECT_CODE(kxIFStream(folder("text")), 8007);
    EXPECT_FALSE(kxFileSystem::CanReadFile(folder("text")));
    try
    {
        kxIFStream stream(folder("missing"));
        FAIL();
    }
    catch (const misc::kxException& error)
    {
        EXPECT_TRUE(
            error.GetMessage().starts_with(L"File: " + folder("missing") + L" couldn't be opened.No such file"));
    }
}

TEST(TextFile, AppendsBehindOneMark)
{
    const TemporaryFolder folder;
    // Each round opens the file anew. Only the first finds it empty and may write the mark.
    for (int i = 0; i < 2; ++i)
        kxOFStream(folder("log"), std::ios::app, kxTextEncoding::UTF16LE) << L"x";
    EXPECT_EQ(folder.Read("log"), Bytes({0xFF, 0xFE, 0x78, 0, 0x78, 0}));
}

TEST(TextFile, GoesThroughAPipe)
{
    Pipe pipe;
    kxOFStream(pipe.GetEntry(), std::ios::out, kxTextEncoding::UTF16LE) << L"a\x9AD8";
    // Filling with nothing just closes the writing end; without it the reader below would wait for
    // more.
    pipe.Fill({});
    kxIFStream stream(pipe.GetExit());
    EXPECT_FALSE(stream.seekg(0)) << "there is no way back";
    // The failed seek leaves the stream in an error state, which must be cleared before it can
    // read on.
    stream.clear();
    EXPECT_EQ(ReadAll(stream), L"a\x9AD8");
}

/// Lines of every length put line ends and marks on every border of the blocks that are read.
TEST(TextFile, KeepsLongTexts)
{
    const TemporaryFolder folder;
    std::wstring text;
    // The lengths 0 to 399 shift the mixed line ends by one more character each time, giving about
    // 81,000 characters in all.
    for (int length = 0; length < 400; ++length)
        text.append(static_cast<std::size_t>(length), static_cast<wchar_t>(L'a' + length % 26)).append(L"\r\r\n\n");
    for (const auto encoding : {kxTextEncoding::ASCII, kxTextEncoding::UTF16LE})
    {
        kxOFStream(folder("text"), std::ios::out, encoding) << text;
        kxIFStream stream(folder("text"));
        std::wstring back;
        std::vector<std::pair<std::streamoff, std::size_t>> positions;
        for (wchar_t unit; stream.get(unit);)
        {
            // Looking ahead takes nothing, and the last character can always be put back.
            stream.peek();
            // Behind the last character, peek sets the end-of-file flag.
            stream.clear();
            ASSERT_TRUE(stream.unget().get(unit));
            back += unit;
            // The position is taken after size characters, so the next one to be read there is
            // text[size].
            if (back.size() % 997 == 0)
                positions.emplace_back(stream.tellg(), back.size());
        }
        ASSERT_EQ(back, text);

        stream.clear();
        for (const auto& [position, size] : positions)
        {
            // The position must lead back to the same character, even between CR and LF pairs and
            // block borders.
            ASSERT_TRUE(stream.seekg(position));
            ASSERT_EQ(static_cast<wchar_t>(stream.get()), text[size]);
        }
    }
}

TEST(TextFile, IsReadAndWrittenInPlace)
{
    const TemporaryFolder folder;
    folder.Write("text", "one\r\ntwo\r\n");
    w_basic_filebuf buffer;
    ASSERT_TRUE(buffer.open(folder("text"), std::ios::in | std::ios::out));
    buffer.SetEncoding(kxTextEncoding::ASCII);
    std::wiostream stream(&buffer);
    std::wstring line;
    // This consumes "one" and its line end, five bytes, so the writing below starts at "two"
    // without a seek in between.
    std::getline(stream, line);
    stream << L"TW";
    EXPECT_EQ(stream.get(), L'o');
    // The position is the final LF byte. The line break written there becomes CR LF, which leaves
    // the old CR in front of it: "\r\r\n".
    stream.seekp(-1, std::ios::end) << L"\n";
    EXPECT_TRUE(buffer.close());
    EXPECT_EQ(folder.Read("text"), "one\r\nTWo\r\r\n");
}

TEST(TextFile, HasNumbersWithoutTheHostsLocale)
{
    struct Comma : std::numpunct<wchar_t>
    {
        wchar_t do_decimal_point() const override { return L','; }
    };
    const TemporaryFolder folder;
    // The locale object takes ownership of the facet. A stream that followed the global locale
    // would now write "1,5".
    const std::locale before = std::locale::global(std::locale(std::locale(), new Comma));
    kxOFStream(folder("number")) << 1.5;
    // The global locale is restored before any check, so later tests are not affected.
    std::locale::global(before);
    EXPECT_EQ(folder.Read("number"), "1.5");
}

TEST(TextFile, RefusesWhatItCannotHold)
{
    const TemporaryFolder folder;
    kxOFStream ascii(folder("ascii"));
    // 0x100 doesn't fit into one byte. The "a" before it has been accepted and is still found in
    // the file below.
    EXPECT_FALSE(ascii << L"a" << wchar_t(0x100));
    kxOFStream utf16(folder("utf16"), std::ios::out, kxTextEncoding::UTF16LE);
    // A character beyond 16 bits is stored as two units, 0xD83D and 0xDD27, with the low byte
    // first.
    EXPECT_TRUE(utf16 << L"\U0001F527");
    // A reader would take 0x1A for the end of the text, so it isn't written at all.
    EXPECT_FALSE(utf16 << wchar_t(0x1A));
    utf16.close();
    EXPECT_EQ(folder.Read("utf16"), Bytes({0xFF, 0xFE, 0x3D, 0xD8, 0x27, 0xDD}));
    ascii.close();
    EXPECT_EQ(folder.Read("ascii"), "a");

    kxOFStream full(L"\\dev\\full");
    full << L"lost";
    // This device refuses every write for lack of space. The text may wait in the buffer until
    // now, so the failure must show at the latest after closing.
    full.close();
    EXPECT_FALSE(full.good());
}

TEST(TextFile, IsClosedToOthersWhileItIsWritten)
{
    const TemporaryFolder folder;
    {
        kxOFStream writer(folder("text"));
        writer << L"kept";
        EXPECT_FALSE(kxOFStream(folder("text")).is_open());
        EXPECT_THROW(kxIFStream(folder("text")), misc::kxException);
        EXPECT_TRUE(kxFileSystem::IsFileInUse(folder("text")));
        EXPECT_FALSE(kxFileSystem::IsFileAccessible(folder("text")));
    }
    EXPECT_EQ(folder.Read("text"), "kept") << "the refused writer left it alone";

    kxIFStream reader(folder("text"));
    // Readers may share a file with each other, but a single one is enough to keep writers out.
    EXPECT_TRUE(kxIFStream(folder("text")).is_open());
    EXPECT_FALSE(kxFileSystem::CanWriteFile(folder("text")));
    reader.close();
    EXPECT_TRUE(kxFileSystem::CanWriteFile(folder("text")));
    EXPECT_FALSE(kxFileSystem::CanWriteFile(folder("missing")));
    // A missing file counts as accessible, though not as writable. The check below makes sure that
    // asking didn't create it.
    EXPECT_TRUE(kxFileSystem::IsFileAccessible(folder("missing")));
    EXPECT_FALSE(kxFileSystem::FileExists(folder("missing")));
}
