/*
 * Holds kxstring against std::wstring under the same changes and checks the conversions between
 * numbers and text. ChangeInEveryWay runs one script on both types, while the random test repeats
 * its changes on a std::wstring whose expected units come from SplitByHand. The number tests read
 * through Parse and turn exceptions into codes with CodeOf. Characters above U+FFFF count as two
 * units in a kxstring, although wchar_t could hold them in one.
 */
#include "misc/errors/kxmiscException.h"
#include "misc/text/NumberText.h"
#include "support/Random.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <clocale>
#include <ctime>
#include <iterator>
#include <ranges>
#include <sstream>
#include <stdexcept>

using misc::kxstring;

namespace
{

// Gives 0 if nothing was thrown, so a comparison with a nonzero code also fails when the expected
// exception stays away. Exceptions of other types pass through to the test.
template <class Function>
std::uint32_t CodeOf(Function function)
{
    try
    {
        function();
    }
    catch (const kxmiscException& error)
    {
        return error.GetErrorCode();
    }
    return 0;
}

template <class T>
T Parse(const kxstring& text)
{
    T value{};
    misc::FromString(text, value);
    return value;
}

// Binding width to a reference would need a definition and could fail to link, so its uses below
// make sure that counts are taken by value.
struct Column
{
    static const int width = 3; // declared, but defined nowhere
};

/// Puts text into text in all the ways that hosts know from std::wstring.
template <class Text>
std::vector<std::wstring> ChangeInEveryWay()
{
    const std::wstring other = L"other";
    const std::wstring_view view = other;
    const wchar_t* const pointer = other.c_str();
    wchar_t array[] = L"array";
    std::wistringstream stream(L"from a stream");
    // This iterator reads its stream only once. An assign that first measured the range and then
    // copied it would find nothing left.
    const std::istreambuf_iterator<wchar_t> read(stream);
    // The steps build on each other: each note records the text that the next step starts from, so
    // their order is part of the script.
    Text text;
    std::vector<std::wstring> results;
    const auto note = [&](const std::wstring& result) { results.push_back(result); };

    note(text.assign(other, 1).assign(other, 1, 2));
    note(text.assign(std::wstring(other)));
    note(text.assign(view).assign(view, 1, 3));
    note(text.assign(array).assign(array, 2));
    note(text.assign(Column::width, L'x'));
    note(text.assign({L'a', L'b'}));
    // The braces build a temporary text from a pointer and a length, here "ot"; they are not a
    // list of two characters.
    note(text.assign({pointer, 2}));
    note(text.assign(read, {}));
    note(text.assign(array, array + 4));

    note(text.append(other).append(other, 1, 2).append(view).append(pointer).append(array, 2).append(2, L'x'));
    // The last append takes the text itself as its source. Its iterators are fetched after the two
    // earlier appends, because the object expression is evaluated before the arguments.
    note(text.append({L'a', L'b'}).append(array, array + 4).append(text.begin(), text.end()));

    note(text.insert(1, other).insert(1, other, 1).insert(1, other, 1, 2));
    note(text.insert(1, view).insert(1, view, 1, 3));
    note(text.insert(1, pointer).insert(1, array, 2));
    note(text.insert(1, Column::width, L'x'));
    note(text.insert(1, {L'a', L'b'}));
    note(text.insert(2, text));
    // Records the text from the returned iterator onwards as well as the whole, so a wrong return
    // position shows even if the text is right.
    const auto noteAfter = [&](auto place) { note(std::wstring(place, text.end()) + L" of " + text); };
    noteAfter(text.insert(text.begin() + 1, L'x'));
    noteAfter(text.insert(text.cbegin() + 1, Column::width, L'x'));
    noteAfter(text.insert(text.end(), {L'a', L'b'}));
    noteAfter(text.insert(text.begin() + 1, array, array + 4));
    noteAfter(text.insert(text.begin() + 1, text.begin(), text.end()));

    note(text.replace(1, 2, other).replace(1, 2, other, 1).replace(1, 2, other, 1, 2));
    note(text.replace(1, 2, view).replace(1, 2, view, 1, 3));
    note(text.replace(1, 2, pointer).replace(1, 2, array, 2));
    note(text.replace(1, Column::width, Column::width, L'x'));
    note(text.replace(1, 2, {L'a', L'b'}));
    // The source points into the text being replaced and overlaps the replaced place, so it must
    // be read before it is overwritten.
    note(text.replace(3, 1, text.c_str() + 2));
    // Functions rather than stored iterators, since a replace may reallocate and leave old
    // iterators dangling. Together they mark the two units at 1 and 2, one as a plain and one as a
    // const iterator.
    const auto first = [&] { return text.begin() + 1; };
    const auto last = [&] { return text.cbegin() + 3; };
    note(text.replace(first(), last(), other));
    note(text.replace(first(), last(), view));
    note(text.replace(first(), last(), pointer));
    note(text.replace(first(), last(), array, 2));
    note(text.replace(first(), last(), Column::width, L'x'));
    note(text.replace(first(), last(), {L'a', L'b'}));
    note(text.replace(first(), last(), {pointer, 2}));
    note(text.replace(first(), last(), array, array + 4));
    note(text.replace(first(), last(), text.begin(), text.cend()));

    EXPECT_THROW(text.insert(text.size() + 1, other), std::out_of_range);
    EXPECT_THROW(text.replace(0, 1, other, other.size() + 1), std::out_of_range);
    // The length is impossible, so the call has to throw before it reads from the pointer.
    EXPECT_THROW(text.assign(pointer, std::wstring::npos), std::length_error);
    // Recorded once more to show that the three refused calls left the text as it was.
    note(text);
    return results;
}

// Gives the units a kxstring should hold. For U+1F527, 0xF527 / 0x400 is 0x3D, which makes 0xD83D,
// and the rest 0x127 makes 0xDD27. Values below 0x10000 stay as they are, lone halves of pairs
// included.
std::wstring SplitByHand(const std::wstring& characters)
{
    std::wstring units;
    for (const wchar_t character : characters)
        if (character < 0x10000)
            units += character;
        else
        {
            units += wchar_t(0xD800 + (character - 0x10000) / 0x400);
            units += wchar_t(0xDC00 + character % 0x400);
        }
    return units;
}

} // namespace

TEST(Text, ComesFromTheSystemCodePage)
{
    EXPECT_EQ(kxstring("Fr\xC3\xA4ser \xF0\x9F\x94\xA7"),
              (std::wstring{L'F', L'r', 0xE4, L's', L'e', L'r', L' ', wchar_t(0xD83D), wchar_t(0xDD27)}));
    EXPECT_EQ(kxstring("Fr\xC3\xA4ser \xF0\x9F\x94\xA7").WideToMultiByte(), "Fr\xC3\xA4ser \xF0\x9F\x94\xA7");
    // The last byte alone changes how the whole text is read: the valid pair C3 A4 also comes out
    // as two characters.
    EXPECT_EQ(kxstring("Fr\xC3\xA4ser \xE4"), L"Fr\u00C3\u00A4ser \u00E4") << "no UTF-8, so Latin-1";
    // Half a pair has no UTF-8 form, and the result is empty.
    EXPECT_EQ(kxstring(std::wstring(1, wchar_t(0xD83D))).WideToMultiByte(), "");
    // A signed char of 0xE9 is negative; widened and cut to 16 bits it becomes 0xFFE9, not 0xE9.
    EXPECT_EQ(kxstring(char(0xE9)), std::wstring(1, wchar_t(0xFFE9)));
}

TEST(Text, SplitsCharactersAboveTheFirstPlaneHoweverTheyCome)
{
    // Each entry takes the same character through a different function, and all must end with the
    // same two units.
    kxstring texts[10];
    texts[0] = L"\U0001F527";
    texts[1] += L"\U0001F527";
    texts[2] += L'\U0001F527';
    texts[3] += std::wstring(L"\U0001F527");
    texts[4].append(L"\U0001F527");
    texts[5].push_back(L'\U0001F527');
    texts[6].assign(L"\U0001F527");
    texts[7].insert(0, L"\U0001F527");
    // The returned iterator has to point to the first half of the pair, not to the second.
    EXPECT_EQ(texts[8].insert(texts[8].end(), L'\U0001F527'), texts[8].begin());
    texts[9].replace(0, 0, L"\U0001F527");
    for (const kxstring& text : texts)
        EXPECT_EQ(text, kxstring("\xF0\x9F\x94\xA7"));
}

TEST(Text, ChangesInEveryWayOfTheStandardLibrary)
{
    // The script uses only characters below U+10000, for which both types hold one unit each, so
    // the results can be equal.
    EXPECT_EQ(ChangeInEveryWay<kxstring>(), ChangeInEveryWay<std::wstring>());
}

TEST(Text, HoldsUnitsAfterAnySeriesOfChanges)
{
    using Change = void (*)(kxstring&, std::size_t place, std::size_t count, const std::wstring& piece);
    // All of these do the same by different routes: they replace count units at place by piece.
    // One expected text therefore serves whichever is drawn.
    const Change changes[] = {
        [](auto& text, auto place, auto count, auto& piece) { text.replace(place, count, piece); },
        [](auto& text, auto place, auto count, auto& piece) { text.replace(place, count, L"-" + piece, 1); },
        [](auto& text, auto place, auto count, auto& piece)
        {
            const auto first = text.begin() + std::ptrdiff_t(place);
            text.replace(first, first + std::ptrdiff_t(count), piece.begin(), piece.end());
        },
        [](auto& text, auto place, auto count, auto& piece)
        {
            text.erase(place, count);
            text.insert(place, piece.c_str());
        },
        [](auto& text, auto place, auto count, auto& piece)
        {
            text.erase(place, count);
            // Inserting at a fixed place puts each character before the previous one, so the piece
            // is walked backwards to come out in order.
            for (const wchar_t character : piece | std::views::reverse)
                text.insert(text.begin() + std::ptrdiff_t(place), character);
        },
        [](auto& text, auto place, auto count, auto& piece)
        {
            text.erase(place, count);
            for (const wchar_t character : piece | std::views::reverse)
                text.insert(text.begin() + std::ptrdiff_t(place), {character});
        },
        [](auto& text, auto place, auto count, auto& piece)
        { text.assign(text.substr(0, place) + piece + text.substr(std::min(place + count, text.size()))); },
    };
    // Holds a lone first half, both sides of the border between one and two units, and the last
    // code point. There must be no zero, because one of the changes inserts through c_str and
    // would stop there.
    constexpr wchar_t characters[] = {L'a', L'\u00E4', 0xD83D, 0xFFFF, 0x10000, L'\U0001F527', 0x10FFFF};

    Random random(1);
    for (int i = 0; i < GetCaseCount(200); ++i)
    {
        kxstring text;
        std::wstring expected;
        for (int step = 0; step < 20; ++step)
        {
            std::wstring piece;
            // Ends at the first 0 drawn, so a piece may be empty and the change a pure removal.
            while (random.Integer(0, 3) > 0)
                piece += characters[random.Integer(0, std::size(characters) - 1)];
            // Places and counts are in units, so a change can fall between the halves of a pair.
            // The text must then keep the remaining half untouched.
            const std::size_t place = random.Integer(0, int(expected.size()));
            const std::size_t count = random.Integer(0, int(expected.size() - place));
            const int change = random.Integer(0, std::size(changes) - 1);
            changes[change](text, place, count, piece);
            expected.replace(place, count, SplitByHand(piece));
            ASSERT_EQ(text, expected) << "change " << change;
        }
    }
}

// Compares processor times instead of using a fixed limit, so the speed of the machine matters
// little. There are 10,000 replacements against 50 passes over the text; if each replacement read
// the whole text, they would need about 200 times as long as the passes.
TEST(Text, ChangesWithoutBeingReadAsAWhole)
{
    kxstring text(std::wstring(1'000'000, L'a'));
    const auto measure = [](auto action)
    {
        const std::clock_t start = std::clock();
        action();
        return std::clock() - start;
    };
    // The sum is checked at the end, which keeps the counting from being optimised away.
    std::ptrdiff_t found = 0;
    const auto readings = measure(
        [&]
        {
            for (const wchar_t letter : std::wstring(50, L'b'))
                found += std::ranges::count(text, letter);
        });
    const auto changes = measure(
        [&]
        {
            for (std::size_t i = 0; i < 5000; ++i)
                text.replace(i, 1, L"b").replace(text.begin(), text.begin() + 1, L"b");
        });
    EXPECT_EQ(found, 0);
    EXPECT_LT(changes, readings);
}

TEST(Text, StandsBesideEveryOtherText)
{
    const kxstring id = L"T1 \u00E4";
    const std::string narrow = "T1 \xC3\xA4";
    EXPECT_EQ(id, "T1 \xC3\xA4");
    EXPECT_EQ(narrow, id);
    EXPECT_NE(id, "T1");
    EXPECT_LT("T1", id);
    EXPECT_GT(id, std::string("T1"));

    const std::wstring wide = id;
    EXPECT_EQ(id + wide, wide + id);
    EXPECT_EQ(id + std::wstring(L"-") + narrow, std::wstring(wide) + L"-" + id);
    // The wide operand is split into a pair when it is added; otherwise it would not match the
    // four UTF-8 bytes.
    EXPECT_EQ(id + std::wstring(L"\U0001F527"), "T1 \xC3\xA4\xF0\x9F\x94\xA7");

    kxstring text = L"T1";
    text += ' ';
    // Both bytes have to arrive together to be read as one character.
    text += "\xC3\xA4";
    EXPECT_EQ(text, id);
    // A lone char is added just as the constructor from one char takes it, sign extension
    // included.
    EXPECT_EQ(text += char(0xE9), id + kxstring(char(0xE9)));
}

TEST(Text, HashesUnitByUnit)
{
    EXPECT_EQ(hash_value(kxstring()), 0u);
    EXPECT_EQ(hash_value(kxstring(L"a")), 0x9e3779b9u + 'a');
}

TEST(NumberText, PrintsNumbers)
{
    EXPECT_EQ(misc::ToHexString(0xABCD), L"0x0000abcd");
    // Zero gets no 0x, as with the # flag of printf, but still fills the width of ten.
    EXPECT_EQ(misc::ToHexString(0), L"0000000000");
    EXPECT_EQ(misc::ToString('A'), L"65");
    EXPECT_EQ(misc::ToString(-5ll), L"-5");
    EXPECT_EQ(misc::ToString(~0ull), L"18446744073709551615");
    EXPECT_EQ(misc::ToString(2.5), L"2.500000");
    EXPECT_EQ(misc::ToString(2.5, 2), L"2.50");
    // The third argument drops trailing zeros after the decimal point only: 2.50 becomes 2.5,
    // while 100.00 becomes 100 and not 1.
    EXPECT_EQ(misc::ToString(2.5, 2, true), L"2.5");
    EXPECT_EQ(misc::ToString(100.0, 2, true), L"100");
    EXPECT_EQ(misc::ToString(1.0, 2000, true), L"1");
    EXPECT_EQ(misc::ToString(2.0L, 3), L"2");
    EXPECT_EQ(misc::ToString(2.0L, 0), L"2.000000");
    // The same number and precision work above with zeros dropped; without that the call throws.
    EXPECT_EQ(CodeOf([] { misc::ToString(1.0, 2000); }), 2576u);
    EXPECT_EQ(misc::ToZeroPaddedString(42, 5), L"00042");
    EXPECT_EQ(misc::FormatByteSize(1023), L"1023.00 Bytes");
    EXPECT_EQ(misc::FormatByteSize(1536), L"1.50 KB");
    // GB is the largest unit used here: 5 * 2^40 bytes are 5120 * 2^30.
    EXPECT_EQ(misc::FormatByteSize(std::uint64_t(5) << 40), L"5120.00 GB");
    // In these pairs the result is two more than the first decimal place that differs: 1 + 2 for
    // 1.5 and 1.6, 2 + 2 for 0.12 and 0.13.
    EXPECT_EQ(misc::GetDifferingDigitPrecision(1.5, 1.6), 3);
    EXPECT_EQ(misc::GetDifferingDigitPrecision(0.12, 0.13), 4);
    EXPECT_GT(misc::GetDifferingDigitPrecision(1, 1), 10);
}

TEST(NumberText, ReadsNumbers)
{
    EXPECT_EQ(Parse<int>(L"  17"), 17);
    EXPECT_EQ(Parse<int>(L"12abc"), 12);
    EXPECT_EQ(Parse<double>(L"-2.5e3"), -2500);
    EXPECT_EQ(Parse<std::uint64_t>(L"18446744073709551615"), ~std::uint64_t(0));
    EXPECT_EQ(Parse<unsigned long long>(L"18446744073709551615"), ~0ull);
    EXPECT_EQ(Parse<long long>(L"-5"), -5);
    EXPECT_EQ(CodeOf([] { Parse<int>(L"abc"); }), 2579u);
    EXPECT_EQ(CodeOf([] { Parse<short>(L"40000"); }), 8006u);
    EXPECT_EQ(CodeOf([] { Parse<unsigned short>(L"-1"); }), 8006u);
    // strtoull and its kin accept a minus sign and wrap -1 to the largest value, so the sign has
    // to be noticed even behind a space.
    EXPECT_EQ(CodeOf([] { Parse<std::uint64_t>(L" -1"); }), 8006u);
    EXPECT_EQ(CodeOf([] { Parse<unsigned long long>(L" -1"); }), 8006u);
    EXPECT_EQ(CodeOf([] { Parse<int>(L"99999999999999999999"); }), 8006u);

    unsigned int hexadecimal = 0;
    misc::FromHexString(L"0000abCD", hexadecimal);
    EXPECT_EQ(hexadecimal, 0xABCDu);
    // The first has nine digits, too many for 32 bits. The last would wrap to 1 in 64 bits and
    // seem to fit, so checking the size of the result is not enough.
    for (const wchar_t* outside : {L"100000000", L"-1", L"-FFFFFFFFFFFFFFFF"})
        EXPECT_EQ(CodeOf([&] { misc::FromHexString(outside, hexadecimal); }), 8006u) << misc::ToStdString(outside);
}

TEST(NumberText, HasTheDecimalPointOfTheProcess)
{
    // As localedef stores U+066B, which takes two bytes: the places of six values, then these.
    const TemporaryFolder folder;
    // The length is given because the bytes contain zeros, at which a plain literal would end.
    folder.Write("arabic/LC_NUMERIC", {"\x14\x11\x03\x20\6\0\0\0\x20\0\0\0\x23\0\0\0\x24\0\0\0\x28\0\0\0\x2C\0\0\0"
                                       "\x30\0\0\0\xD9\xAB\0\0\0\0\0\0\x6B\6\0\0\0\0\0\0UTF-8",
                                       54});
    // The C library looks for locales in LOCPATH, so it must be set before setlocale is called.
    setenv("LOCPATH", folder.Native().c_str(), 1);
    ASSERT_TRUE(std::setlocale(LC_NUMERIC, "arabic"));
    EXPECT_EQ(misc::ToString(2.5, 2), L"2\u066B50");
    EXPECT_EQ(misc::ToString(-2.5f, 1, true), L"-2\u066B5");
    EXPECT_EQ(misc::ToString(2.5L, 1), L"2\u066B5");
    EXPECT_EQ(Parse<double>(L"2\u066B5"), 2.5);
    // The locale belongs to the whole process; the tests after this one expect a point again.
    std::setlocale(LC_NUMERIC, "C");
    unsetenv("LOCPATH");
}

TEST(NumberText, FollowsANamedLocale)
{
    EXPECT_EQ(misc::ToString(2.5, L"C", std::ios::fixed, std::ios::floatfield), L"2.500000");
    double value = 0;
    misc::FromString(L"2.5", value, L"C");
    EXPECT_EQ(value, 2.5);
    // An unknown locale name ends in the standard library's own exception, not in a
    // kxmiscException.
    EXPECT_THROW(misc::FromString(L"2.5", value, L"nowhere"), std::runtime_error);
}

TEST(Text, WideCharactersBeyondOneUnitBecomePairs)
{
    const kxstring text = L"T\U0001F600";
    EXPECT_EQ(text, (std::wstring{L'T', 0xD83D, 0xDE00}));
    EXPECT_EQ(misc::ToStdString(text), "T\xF0\x9F\x98\x80");
    EXPECT_EQ(kxstring(L"T") + L"\U0001F600", text);
}
