/*
 * Exercises streams over memory and over the standard library's streams: where bytes land, how the
 * buffer grows, and which exception or code a refused call gives. The memory tests write, then
 * compare the whole text through Content, which rewinds the stream first and leaves it at its end.
 * The other tests use string streams, a stream without a buffer and files in a TemporaryFolder.
 */
#include "misc/errors/kxMemoryException.h"
#include "misc/errors/kxRangeException.h"
#include "misc/streams/kxMemoryIOStream.h"
#include "misc/streams/kxStdInputStream.h"
#include "misc/streams/kxStdOutputStream.h"
#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <limits>
#include <sstream>

using misc::kxMemoryIOStream;

namespace
{

// Asks for 100 bytes more than there are, so Read has to stop at the end and return the real
// count.
std::string Content(kxMemoryIOStream& stream)
{
    std::string text(stream.GetSize(), '\0');
    stream.SetPosition(0);
    EXPECT_EQ(stream.Read(text.data(), text.size() + 100), text.size());
    return text;
}

} // namespace

TEST(MemoryStream, OverwritesInsideAndGrowsAtTheEnd)
{
    kxMemoryIOStream stream;
    stream.Write("0123456789", 10);
    stream.SetPosition(3);
    stream.Write("abcd", 4);
    EXPECT_EQ(Content(stream), "012abcd789");
    // Eight bytes from position 6 replace the last four of ten and add four, so the size becomes
    // 14.
    stream.SetPosition(6);
    stream.Write("ABCDEFGH", 8);
    EXPECT_EQ(Content(stream), "012abcABCDEFGH");

    // The refused move leaves the position at 14, where the read in Content ended.
    EXPECT_MESSAGE(stream.SetPosition(15), L"Index out of bounds. Max index accepted: 13, index given: 15.");
    EXPECT_EQ(stream.GetPosition(), 14u);
}

TEST(MemoryStream, CopiesAreItsOwn)
{
    kxMemoryIOStream stream(4);
    stream.Write("original", 8);
    // The copy starts at position 0 although its source stands at 8, so the next write replaces
    // the text instead of adding to it.
    kxMemoryIOStream copy = stream;
    EXPECT_EQ(copy.GetPosition(), 0u);
    copy.Write("copied, and longer", 18);
    EXPECT_EQ(Content(stream), "original");
    stream = copy;
    EXPECT_EQ(Content(stream), "copied, and longer");
}

TEST(MemoryStream, NeverLeavesAttachedMemory)
{
    char memory[] = "sixteen letters!";
    {
        kxMemoryIOStream stream(100);
        stream.AttachMemory(memory, 16);
        EXPECT_EQ(stream.GetSize(), 16u);
        stream.SetPosition(8);
        stream.Write("figures?", 8);
        EXPECT_MESSAGE(stream.Write("x", 1), L"kxMemoryIOStream::Write -> Attempt to write beyond attached memory!");

        // A copy of an attached stream gets its own memory: "changed " does not show up in the
        // array compared below.
        kxMemoryIOStream copy = stream;
        copy.Write("changed ", 8);

        stream.DetachMemory();
        EXPECT_EQ(stream.GetSize(), 0u);
        stream.Write("free", 4);
        EXPECT_EQ(Content(stream), "free");
    }
    EXPECT_STREQ(memory, "sixteen figures?");
}

TEST(MemoryStream, RefusesWhatItCannotHold)
{
    constexpr std::uint64_t most = std::numeric_limits<std::uint64_t>::max();
    EXPECT_THROW(kxMemoryIOStream(most / 2 + 1), misc::kxMemoryException);
    EXPECT_MESSAGE(kxMemoryIOStream(0), L"mIncreaseStep should be greater than zero");

    kxMemoryIOStream stream(3);
    stream.Write("abc", 3);
    // At position 3 the counts most and most - 2 make the sum wrap round to 2 and 0, which would
    // look small enough. With most / 2 the sum is right but far too large to allocate.
    for (const std::uint64_t count : {most, most / 2, most - 2})
        EXPECT_THROW(stream.Write("", count), misc::kxMemoryException);
    EXPECT_THROW(stream.AttachMemory(nullptr, 5), misc::kxMemoryException);
    EXPECT_THROW(stream.SetIncreaseStep(0), misc::kxException);
    EXPECT_EQ(Content(stream), "abc") << "a refusal changes nothing";
}

TEST(StandardStreams, TellTheirEnd)
{
    std::istringstream source("abc");
    misc::kxStdInputStream input(source);
    char buffer[8] = {};
    EXPECT_EQ(input.GetSize(), 3u);
    // GetSize leaves nothing to read, hence the Seek. A short read returns its count; only a read
    // that gets nothing throws.
    EXPECT_CODE(input.Read(buffer, 8), 10012);
    input.Seek(0);
    EXPECT_EQ(input.Read(buffer, 8), 3u);
    EXPECT_STREQ(buffer, "abc");
    EXPECT_CODE(input.Read(buffer, 8), 10012);
}

TEST(StandardStreams, TellFailedOutput)
{
    std::wostringstream target;
    misc::kxStdOutputStream output(target);
    // The literal is split because the compiler would take \xFFA as a single escape.
    output.Write("\0\xFF"
                 "A",
                 3);
    EXPECT_EQ(target.str(), (std::wstring{0, 0xFF, L'A'}));
    EXPECT_EQ(output.GetSize(), 3u);

    std::ostream nowhere(nullptr);
    misc::kxStdBinaryStream failing(nowhere);
    EXPECT_CODE(failing.Write("A", 1), 2149);
    EXPECT_CODE(failing.Flush(), 2149);
}

TEST(StandardStreams, OpenFiles)
{
    const TemporaryFolder folder;
    {
        misc::kxStdOutputStream wide(folder("wide"));
        wide.Write("\0\xFF\n", 3);
        misc::kxStdBinaryStream narrow(misc::kxFileName(folder("narrow")));
        narrow.Write("\0\xFF\n", 3);
    }
    EXPECT_EQ(folder.Read("wide"), std::string("\0\xFF\n", 3));
    EXPECT_EQ(folder.Read("narrow"), folder.Read("wide"));
    EXPECT_EQ(misc::kxStdInputStream(folder("wide")).GetSize(), 3u);

    EXPECT_CODE(misc::kxStdInputStream(folder("missing")), 3601);
    // Braces, because with round brackets this could be parsed as the declaration of a function
    // named folder.
    EXPECT_CODE(misc::kxStdInputStream{folder()}, 3601);
    misc::kxStdOutputStream nowhere(folder("missing/file"));
    EXPECT_CODE(nowhere.Write("A", 1), 2149);
}

TEST(MemoryStream, WritesItsOwnBytesAndRefusesAnEndlessCount)
{
    kxMemoryIOStream stream(1);
    stream.Write("abc", 3);
    // The source lies in the stream's own buffer, which has to grow during this write, so the
    // bytes must survive the move.
    stream.Write(stream.GetBuffer(), 3);
    EXPECT_EQ(Content(stream), "abcabc");

    kxMemoryIOStream empty(1);
    empty.Write("a", 1);
    EXPECT_THROW(empty.Write("a", std::numeric_limits<std::uint64_t>::max()), misc::kxMemoryException);
}
