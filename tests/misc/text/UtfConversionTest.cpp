/*
 * Checks the conversions between UTF-8, UTF-16 and UTF-32, from single characters to whole texts.
 * The range converters run through RunConverter, which packs result, output and stopping place
 * into an Outcome. WellFormed is a second, independent decoder, so an error shared by the encoder
 * and decoder under test would still show. The last tests cover the functions for whole strings
 * and single characters, including what they leave behind when they fail.
 */
#include "misc/text/UtfConversion.h"
#include "misc/errors/kxException.h"

#include <gtest/gtest.h>

#include <optional>
#include <vector>

using misc::UtfMode;
using misc::UtfResult;

namespace
{

/// One conversion of a whole text through a range converter.
template <class Target>
struct Outcome
{
    UtfResult result;
    std::basic_string<Target> text;
    std::size_t consumed;

    // Compares all three members, so an expectation covers the reason for stopping, the text
    // written and the place reached.
    bool operator==(const Outcome&) const = default;
};

// The converter moves from and to as it goes; their distances from the starts give the units read
// and written. A small room makes the target run full.
template <class Target, class Source, class Converter>
Outcome<Target> RunConverter(Converter convert, const std::basic_string<Source>& source, UtfMode mode,
                             std::size_t room = 100)
{
    std::basic_string<Target> text(room, Target{});
    const Source* from = source.data();
    Target* to = text.data();
    const UtfResult result = convert(from, from + source.size(), to, text.data() + room, mode);
    text.resize(static_cast<std::size_t>(to - text.data()));
    return {result, text, static_cast<std::size_t>(from - source.data())};
}

/// A plain decoder of one character, written from the table of well-formed byte sequences.
std::optional<char32_t> WellFormed(const std::string& bytes)
{
    // Where char is signed, bytes from 0x80 on would be negative and fail the comparisons, hence
    // the cast.
    const auto at = [&](std::size_t i) { return static_cast<unsigned char>(bytes[i]); };
    const auto within = [&](std::size_t i, int low, int high) { return at(i) >= low && at(i) <= high; };
    const auto bits = [&](std::size_t i) { return static_cast<char32_t>(at(i) & 0x3F); };
    switch (bytes.size())
    {
    case 1:
        if (at(0) < 0x80)
            return at(0);
        break;
    case 2:
        // Leads C0 and C1 are left out because they could only encode values below 0x80, which fit
        // in one byte. C3 A4 gives 3 << 6 | 0x24, which is 0xE4.
        if (within(0, 0xC2, 0xDF) && within(1, 0x80, 0xBF))
            return (at(0) & 0x1Fu) << 6 | bits(1);
        break;
    case 3:
        // After E0 a second byte below A0 would be a longer form than needed; after ED one above
        // 9F would give a surrogate, D800 to DFFF.
        if (within(0, 0xE0, 0xEF) && within(1, at(0) == 0xE0 ? 0xA0 : 0x80, at(0) == 0xED ? 0x9F : 0xBF) &&
            within(2, 0x80, 0xBF))
            return (at(0) & 0xFu) << 12 | bits(1) << 6 | bits(2);
        break;
    case 4:
        // After F0 a second byte below 90 would mean a value under 0x10000; after F4 one above 8F
        // would pass 0x10FFFF.
        if (within(0, 0xF0, 0xF4) && within(1, at(0) == 0xF0 ? 0x90 : 0x80, at(0) == 0xF4 ? 0x8F : 0xBF) &&
            within(2, 0x80, 0xBF) && within(3, 0x80, 0xBF))
            return (at(0) & 7u) << 18 | bits(1) << 12 | bits(2) << 6 | bits(3);
        break;
    }
    return std::nullopt;
}

} // namespace

TEST(UtfConversion, EveryCodePointComesBack)
{
    std::string utf8;
    std::wstring wide;
    std::u32string back;
    for (char32_t point = 0; point <= 0x10FFFF; ++point)
    {
        if (point >= 0xD800 && point <= 0xDFFF)
            continue;
        // The strings are reused for each code point, so the functions must replace their content
        // and not append to it.
        ASSERT_TRUE(misc::CodePointToUtf8(point, utf8));
        ASSERT_EQ(WellFormed(utf8), point);
        ASSERT_TRUE(misc::Utf8ToWide(utf8, wide));
        ASSERT_EQ(wide.size(), point < 0x10000 ? 1u : 2u);
        ASSERT_TRUE(misc::WideToUtf32String(wide, back));
        ASSERT_EQ(back, std::u32string(1, point));
    }
}

TEST(UtfConversion, AcceptsExactlyTheWellFormedBytes)
{
    // Every border of the lead and following bytes, from both sides.
    const std::vector<int> alphabet = {0x00, 0x41, 0x7F, 0x80, 0x8F, 0x90, 0x9F, 0xA0, 0xBF, 0xC0, 0xC1, 0xC2, 0xDF,
                                       0xE0, 0xE1, 0xEC, 0xED, 0xEE, 0xEF, 0xF0, 0xF1, 0xF4, 0xF5, 0xF8, 0xFC, 0xFF};
    std::string bytes;
    // Builds each sequence of the given length, 26^4 or 456,976 for four bytes, by passing itself
    // along as self. It returns void because the ASSERT macros leave with a plain return.
    const auto check = [&](auto self, std::size_t length) -> void
    {
        if (bytes.size() == length)
        {
            const std::optional<char32_t> expected = WellFormed(bytes);
            char32_t point = 0;
            // The bytes must form exactly one character; two valid characters in a row count as a
            // failure.
            ASSERT_EQ(misc::Utf8ToCodePoint(bytes.data(), bytes.size(), point), expected.has_value());
            ASSERT_TRUE(!expected || point == *expected);
            return;
        }
        for (const int byte : alphabet)
        {
            bytes.push_back(static_cast<char>(byte));
            self(self, length);
            bytes.pop_back();
        }
    };
    for (std::size_t length = 1; length <= 4; ++length)
        check(check, length);
}

TEST(UtfConversion, TellsWhyAndWhereItStopped)
{
    using Bytes = Outcome<char>;
    using Wide = Outcome<wchar_t>;
    using Points = Outcome<char32_t>;
    // Takes numbers because a literal cannot name a lone surrogate.
    const auto wide = [](std::initializer_list<int> units) { return std::wstring(units.begin(), units.end()); };
    const std::u32string surrogate = {0x41, 0xD800, 0x42};
    const std::u32string tooLarge = {0x41, 0x110000, 0x42};

    // A character cut off at the end is reported as incomplete, not illegal, and the source
    // pointer stays before it, at 2, so that more bytes could follow.
    EXPECT_EQ(RunConverter<wchar_t>(misc::Utf8ToUtf16, std::string("ab\xE2\x82"), UtfMode::Lenient),
              (Wide{UtfResult::IncompleteSource, L"ab", 2}));
    // ED A0 80 would be U+D800, which is refused in UTF-8 even when Lenient.
    EXPECT_EQ(RunConverter<char32_t>(misc::Utf8ToUtf32, std::string("a\xED\xA0\x80"), UtfMode::Lenient),
              (Points{UtfResult::IllegalSource, U"a", 1}));

    // The same first half is incomplete at the end of the text, illegal before a letter when
    // Strict, and copied as it is when Lenient.
    EXPECT_EQ(RunConverter<char>(misc::Utf16ToUtf8, wide({0x41, 0xD800}), UtfMode::Lenient),
              (Bytes{UtfResult::IncompleteSource, "A", 1}));
    EXPECT_EQ(RunConverter<char>(misc::Utf16ToUtf8, wide({0xD800, 0x41}), UtfMode::Strict),
              (Bytes{UtfResult::IllegalSource, "", 0}));
    EXPECT_EQ(RunConverter<char32_t>(misc::Utf16ToUtf32, wide({0xD800, 0x41}), UtfMode::Lenient),
              (Points{UtfResult::Ok, {0xD800, 0x41}, 2}));

    EXPECT_EQ(RunConverter<wchar_t>(misc::Utf32ToUtf16, surrogate, UtfMode::Strict),
              (Wide{UtfResult::IllegalSource, L"A", 1}));
    EXPECT_EQ(RunConverter<wchar_t>(misc::Utf32ToUtf16, surrogate, UtfMode::Lenient),
              (Wide{UtfResult::Ok, wide({0x41, 0xFFFD, 0x42}), 3}));
    // Here Lenient writes the surrogate as three bytes, whereas the conversion to UTF-16 above
    // puts U+FFFD in its place.
    EXPECT_EQ(RunConverter<char>(misc::Utf32ToUtf8, surrogate, UtfMode::Lenient), (Bytes{UtfResult::Ok,
                                                                                         "A\xED\xA0\x80"
                                                                                         "B",
                                                                                         3}));
    // Unlike a surrogate, a value above 0x10FFFF does not stop a Strict run: it is left out, the B
    // still follows, and the result tells of it.
    EXPECT_EQ(RunConverter<wchar_t>(misc::Utf32ToUtf16, tooLarge, UtfMode::Strict),
              (Wide{UtfResult::IllegalSource, L"AB", 3}));
    EXPECT_EQ(RunConverter<wchar_t>(misc::Utf32ToUtf16, tooLarge, UtfMode::Lenient),
              (Wide{UtfResult::Ok, wide({0x41, 0xFFFD, 0x42}), 3}));
    // Lenient writes U+FFFD and still reports IllegalSource, unlike the conversion to UTF-16. The
    // literal is split so that B is not read as part of the escape.
    EXPECT_EQ(RunConverter<char>(misc::Utf32ToUtf8, tooLarge, UtfMode::Lenient), (Bytes{UtfResult::IllegalSource,
                                                                                        "A\xEF\xBF\xBD"
                                                                                        "B",
                                                                                        3}));

    // Of the two places a takes one, and the pair would need two.
    EXPECT_EQ(RunConverter<wchar_t>(misc::Utf8ToUtf16, std::string("a\xF0\x9F\x98\x80"), UtfMode::Strict, 2),
              (Wide{UtfResult::TargetFull, L"a", 1}))
        << "a pair is never split";
}

TEST(UtfConversion, BrokenTextThrowsOrEndsThere)
{
    EXPECT_EQ(misc::from_utf8("ab\xE2\x82", false), L"ab");
    EXPECT_EQ(misc::from_utf8("\xC0\x80", false), L"");
    // A zero byte ends the text without an exception, even though the flag is true.
    EXPECT_EQ(misc::from_utf8(std::string("ab\0c", 4), true), L"ab");
    try
    {
        misc::from_utf8("\xC0\x80", true);
        FAIL();
    }
    catch (const misc::kxException& error)
    {
        EXPECT_EQ(error.GetMessage(), L"misc::from_utf8: UTF8 -> kxstring conversioned failed (most likely cause: "
                                      L"invalid UTF8 sequence)");
    }
    // Going to UTF-8, a lone first half ends the text silently.
    EXPECT_EQ(misc::to_utf8(std::wstring{L'a', wchar_t(0xD800)}), "a");
}

TEST(UtfConversion, ConvertsSingleCharacters)
{
    const wchar_t pair[] = {wchar_t(0xD83D), wchar_t(0xDE00)};
    char32_t point = 0;
    std::string utf8;
    // 0x3D * 0x400 + 0x200 + 0x10000 is 0x1F600.
    EXPECT_TRUE(misc::WidePairToCodePoint(pair, point));
    EXPECT_EQ(point, 0x1F600u);
    EXPECT_TRUE(misc::WidePairToUtf8(pair, utf8));
    EXPECT_EQ(utf8, "\xF0\x9F\x98\x80");
    EXPECT_FALSE(misc::WidePairToCodePoint(L"ab", point));
    EXPECT_FALSE(misc::WideCharToCodePoint(wchar_t(0xD800), point)) << "needs its partner";
    // A second half on its own is accepted, though a first half is not.
    EXPECT_TRUE(misc::WideCharToCodePoint(wchar_t(0xDC00), point));
    EXPECT_EQ(point, 0xDC00u);
    EXPECT_FALSE(misc::Utf8ToCodePoint("AB", 2, point));
    // The first character is stored even though the call fails because of the second byte.
    EXPECT_EQ(point, 0x41u);
    std::wstring wide;
    EXPECT_TRUE(misc::CodePointToWide(0x110000, wide));
    EXPECT_EQ(wide, std::wstring(1, wchar_t(0xFFFD)));
}
