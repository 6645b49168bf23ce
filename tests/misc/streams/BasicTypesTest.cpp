/*
 * Writes basic types, texts, streams and files as bytes and reads them back, comparing the bytes
 * themselves rather than just the round trip. Written shows what the writer makes of a value, and
 * Read feeds chosen bytes to the reader in one of several layouts. Numbers stand with the lowest
 * byte first, and texts and blocks follow a length. Input that ends too early must raise an error
 * and leave the target as it was.
 */
#include "misc/files/kxFileSystem.h"
#include "misc/files/kxTempFile.h"
#include "misc/streams/kxBIBasicTypes.h"
#include "misc/streams/kxBOBasicTypes.h"
#include "misc/streams/kxMemoryIOStream.h"
#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cmath>
#include <iomanip>
#include <sstream>
#include <vector>

using misc::kxBIBasicTypes;
using misc::kxBOBasicTypes;
using misc::kxMemoryIOStream;
using misc::kxstring;

namespace
{

// Prints from the start of the buffer whatever the stream's position is. The width holds for one
// output only, so it is set again for each byte.
std::string Hex(const kxMemoryIOStream& stream, std::uint64_t size)
{
    std::ostringstream text;
    for (std::uint64_t i = 0; i < size; ++i)
        text << (i ? " " : "") << std::hex << std::uppercase << std::setw(2) << std::setfill('0')
             << int(stream.GetBuffer()[i]);
    return text.str();
}

/// What the writer makes of one value.
template <class T>
std::string Written(const T& value, bool shortLayout = false)
{
    kxMemoryIOStream stream;
    kxBOBasicTypes(stream, shortLayout) << value;
    return Hex(stream, stream.GetSize());
}

// The defaults describe what the writer produces when its short layout is off. The other settings
// are for files with narrow characters or shorter lengths.
struct Layout
{
    bool shortLayout = false;
    bool wideCharacters = true;
    bool longSizes = true;
};

// Reads one value and expects it to use up all bytes. The stream works on the vector's memory,
// which is why the vector is taken by value and stays alive during the read.
template <class T>
T Read(std::vector<std::uint8_t> bytes, Layout layout = {})
{
    kxMemoryIOStream stream;
    stream.AttachMemory(bytes.data(), bytes.size());
    T value{};
    kxBIBasicTypes(stream, layout.shortLayout, layout.wideCharacters, layout.longSizes) >> value;
    EXPECT_EQ(stream.GetPosition(), bytes.size()) << "bytes left over";
    return value;
}

} // namespace

TEST(BasicTypes, AreWrittenAsLittleEndianBytes)
{
    EXPECT_EQ(Written(true), "01");
    EXPECT_EQ(Written('A'), "41");
    EXPECT_EQ(Written(short(-2)), "FE FF");
    // A character takes two bytes in the stream, whatever the size of wchar_t in memory.
    EXPECT_EQ(Written(wchar_t(0x9AD8)), "D8 9A");
    EXPECT_EQ(Written(70000), "70 11 01 00");
    EXPECT_EQ(Written(0.1f), "CD CC CC 3D");
    EXPECT_EQ(Written(0.1), "9A 99 99 99 99 99 B9 3F");
    // A long double is narrowed to a double, hence the same eight bytes as above.
    EXPECT_EQ(Written(0.1L), "9A 99 99 99 99 99 B9 3F");
    EXPECT_EQ(Written(std::uint64_t(0x0102030405060708)), "08 07 06 05 04 03 02 01");
    EXPECT_EQ(Written(-2ll), "FE FF FF FF FF FF FF FF");
    // The length counts characters, not bytes: 2 in eight bytes, then two bytes for each
    // character.
    EXPECT_EQ(Written(kxstring(L"AB")), "02 00 00 00 00 00 00 00 41 00 42 00");
    EXPECT_EQ(Written(kxstring()), "00 00 00 00 00 00 00 00");

    // The short layout keeps the low two bytes of an int: 70000 is 0x11170 and leaves 0x1170. A
    // double is written as a float.
    EXPECT_EQ(Written(70000, true), "70 11");
    EXPECT_EQ(Written(0.1, true), "CD CC CC 3D");
    EXPECT_EQ(Written(std::uint64_t(1), true), "01 00 00 00 00 00 00 00") << "sizes have one width";
}

TEST(BasicTypes, AreReadInTheLayoutOfTheirFile)
{
    EXPECT_EQ(Read<int>({0x70, 0x11, 1, 0}), 70000);
    EXPECT_EQ(Read<double>({0x9A, 0x99, 0x99, 0x99, 0x99, 0x99, 0xB9, 0x3F}), 0.1);
    EXPECT_EQ(Read<unsigned long long>({8, 7, 6, 5, 4, 3, 2, 1}), 0x0102030405060708u);
    // Any byte other than zero would do for true; it needn't be 1.
    EXPECT_EQ(Read<bool>({2}), true);
    EXPECT_EQ(Read<wchar_t>({0xD8, 0x9A}), wchar_t(0x9AD8));

    const Layout shortLayout{.shortLayout = true};
    // The same two bytes give -2 or 65534, so the sign must be extended according to the target
    // type.
    EXPECT_EQ(Read<int>({0xFE, 0xFF}, shortLayout), -2);
    EXPECT_EQ(Read<unsigned int>({0xFE, 0xFF}, shortLayout), 65534u);
    // Merely widening this float would give 0.10000000149. The reader returns the double nearest
    // to the short decimal number instead, also for -2.675 below.
    EXPECT_EQ(Read<double>({0xCD, 0xCC, 0xCC, 0x3D}, shortLayout), 0.1);
    EXPECT_EQ(Read<double>({0x33, 0x33, 0x2B, 0xC0}, shortLayout), -2.675);
    // NaN has no decimal digits to go by and must still come through as NaN.
    EXPECT_TRUE(std::isnan(Read<double>({0, 0, 0xC0, 0x7F}, shortLayout)));

    EXPECT_EQ(Read<kxstring>({2, 0, 0, 0, 0, 0, 0, 0, 0x41, 0, 0xD8, 0x9A}), (std::wstring{L'A', 0x9AD8}));
    // A narrow character above 0x7F has to be widened without its sign, or 0xE9 would turn into a
    // negative value.
    EXPECT_EQ(Read<kxstring>({1, 0, 0, 0, 0xE9}, {.wideCharacters = false, .longSizes = false}),
              std::wstring(1, wchar_t(0xE9)));
    // The short layout shrinks this length to two bytes as well.
    EXPECT_EQ(Read<kxstring>({1, 0, 0xE9}, {.shortLayout = true, .wideCharacters = false, .longSizes = false}),
              std::wstring(1, wchar_t(0xE9)));
}

TEST(BasicTypes, RefuseInputThatEndsTooEarly)
{
    // With two bytes for each character, 2^63 characters make 2^64 bytes, which wraps to 0 in 64
    // bits. The reader must therefore not trust the product when it compares the length with what
    // is left.
    const std::vector<std::vector<std::uint8_t>> texts = {
        {},
        {2, 0, 0, 0, 0},                                  // within the length
        {4, 0, 0, 0, 0, 0, 0, 0, 0x41, 0, 0x42},          // within a character
        {0, 0, 0, 0, 0, 0, 0, 0x80, 0x41, 0},             // 2^63 characters
        {0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF}, // the longest length
    };
    for (std::vector<std::uint8_t> bytes : texts)
    {
        // Gives the empty vector some memory, so that data() is not null.
        bytes.reserve(1);
        kxMemoryIOStream stream;
        stream.AttachMemory(bytes.data(), bytes.size());
        kxBIBasicTypes reader(stream, false, true, true);

        kxstring text = L"as before";
        EXPECT_CODE(reader >> text, 2018);
        EXPECT_EQ(text, L"as before");

        // The failed read may have moved the position, so the block starts again from the
        // beginning. Here the length counts bytes.
        stream.SetPosition(0);
        std::ostringstream block;
        EXPECT_CODE(reader.ReadBlock(block), 2018);
    }

    std::vector<std::uint8_t> five(5);
    EXPECT_CODE(Read<double>(five), 2018);
}

TEST(BasicTypes, EmbedTheContentOfStreams)
{
    std::string content(200'000, '\0');
    // The pattern repeats after 768 bytes, so a piece of 256 or 4096 bytes that is lost or doubled
    // would show.
    for (std::size_t i = 0; i < content.size(); ++i)
        content[i] = static_cast<char>(i * 7 / 3);

    std::istringstream narrow(content);
    std::wistringstream wide(std::wstring{L'A', 0x9AD8});
    // The writer must embed the whole content, not just the part after this position, as the size
    // below confirms.
    narrow.seekg(5);
    kxMemoryIOStream stream;
    kxBOBasicTypes writer(stream, false);
    writer << wide;
    // Blocks give their length in bytes, so two wide characters count as 4, unlike the length of a
    // kxstring.
    EXPECT_EQ(Hex(stream, stream.GetSize()), "04 00 00 00 00 00 00 00 41 00 D8 9A");
    writer << narrow;
    EXPECT_EQ(stream.GetSize(), 12 + 8 + content.size());

    stream.SetPosition(0);
    kxBIBasicTypes reader(stream, false, true, true);
    std::wostringstream wideCopy;
    std::ostringstream narrowCopy;
    // Blocks carry no type and have to be read in the order in which they were written.
    reader.ReadBlock(wideCopy);
    reader.ReadBlock(narrowCopy);
    EXPECT_EQ(wideCopy.str(), (std::wstring{0x41, 0, 0xD8, 0x9A})) << "a character a byte";
    EXPECT_EQ(narrowCopy.str(), content);
}

TEST(BasicTypes, EmbedFiles)
{
    const TemporaryFolder folder;
    // A line end, 0x1A and 0xFF are bytes that a file opened as text might change or take for its
    // end.
    folder.Write("source", "a\r\n\x1A\xFF");
    kxMemoryIOStream stream;
    kxBOBasicTypes writer(stream, false);
    writer.WriteFile(misc::kxFile(folder("source")));
    writer << misc::kxTempFile();
    EXPECT_EQ(Hex(stream, stream.GetSize()), "05 00 00 00 00 00 00 00 61 0D 0A 1A FF 00 00 00 00 00 00 00 00");

    stream.SetPosition(0);
    kxBIBasicTypes reader(stream, false, true, true);
    reader.ReadFile(misc::kxFile(folder("target")));
    EXPECT_EQ(folder.Read("target"), folder.Read("source"));
    misc::kxTempFile copy;
    const kxstring before = copy.GetFile()->GetPath();
    // The block read is the empty one. Reading gives the object a new temporary file and deletes
    // the one it had.
    reader >> copy;
    EXPECT_FALSE(misc::kxFileSystem::FileExists(before));
    EXPECT_EQ(misc::kxFileSystem::GetFileSize32(copy.GetFile()->GetPath()), 0);

    const kxstring kept = copy.GetFile()->GetPath();
    // The stream is used up, and a failed read must not cost the object the file it already has.
    EXPECT_CODE(reader >> copy, 2018);
    EXPECT_EQ(copy.GetFile()->GetPath(), kept) << "nothing more to read";
    stream.SetPosition(0);
    // This device accepts an open but fails each write for lack of space, so the error comes from
    // the target, not from the stream.
    EXPECT_CODE(reader.ReadFile(misc::kxFile(L"\\dev\\full")), 2149);
    // A folder is refused with the same message as a missing file, both for writing from it and
    // for reading into it.
    for (const kxstring& path : {folder("missing"), folder()})
        EXPECT_MESSAGE(writer.WriteFile(misc::kxFile(path)), L"File " + path + L" can not be open ");
    EXPECT_MESSAGE(reader.ReadFile(misc::kxFile(folder())), L"File " + folder() + L" can not be open ");
}
