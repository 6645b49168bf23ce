/*
 * Pins down the byte layout of tool paths, moves and helices over the accepted version numbers.
 * Tests spell out a record by hand, read it through a Reader method and compare the result with an
 * object built in code. For version 2003 the object is also written and must give the same bytes,
 * so reading and writing are tied to one layout. Version lists often pair the last number of an
 * old layout with the first of the next, such as 79 and 80. Random paths, shortened records and
 * bad numbers then cover round trips and error codes.
 */
#include "Records.h"

#include "cadcam/moves/cnc/kxMovesCompMethods.h"
#include "misc/errors/kxRangeException.h"
#include "support/ToolPaths.h"

#include <numbers>

using namespace cadcam;
using measures::Units;

namespace
{

Bytes Doubles(double x, double y, double z)
{
    return Bytes::Of(x, y, z);
}

kxToolPath ReadToolPath(const Bytes& bytes, std::uint32_t version = 2003, bool shortLayout = false)
{
    return Read(&Reader::ReadToolPath, MakeToolPath(), bytes, version, shortLayout);
}

TEST(CadcamTypesFormat, KnowsVersionsFrom3To2003)
{
    // The stream stays empty, so both refusals come from constructing the Reader. The numbers 2
    // and 2004 lie one step outside the accepted range.
    misc::kxMemoryIOStream stream;
    EXPECT_CODE(Reader(stream, 2, false, nullptr, true, true), 2335);
    EXPECT_MESSAGE(
        Reader(stream, 2004, false, nullptr, true, true),
        L"This file cannot be loaded, the software version does not match.\nFile version: 2004\n"
        L"Software version: 2003\nPlease use a software version that is equal or newer than the file version.");
}

TEST(MoveFormat, ReadsEveryClassInEveryVersion)
{
    const Bytes position = Doubles(1, 2, 3), up = Doubles(0, 1, 0);
    for (const std::uint32_t v : {3, 4, 5, 6, 7, 79, 80, 90, 91, 174, 175, 2003})
    {
        // The 99 is stored before version 80 and has no counterpart in the expected moves: the
        // reader must consume and drop it, or it would be taken for the -4.
        const Bytes data = Bytes::Of(position, 50., true, Bytes::If(v < 80, 99), -4);
        const Bytes aux = Bytes::Of(true, Doubles(4, 5, 6), Doubles(7, 8, 9), Bytes::If(v >= 91, Count(11)));
        const Bytes three = v < 7 ? Bytes::Of(0, data) : Bytes::Of(data, up, Bytes::If(v >= 175, 0.25));
        // Version 4 gives 0, data, up, aux; version 5 puts a 2 in front of that; version 7 gives
        // data, up, aux, because the orientation has then moved into the three-axis part.
        const Bytes five = Bytes::Of(Bytes::If(v == 5 || v == 6, 2), three, Bytes::If(v < 7, up), aux);

        const kxCNCMove common({1, 2, 3}, {0, 1, 0}, 50, true, -4, v >= 175 ? 0.25 : 0);
        kx3axMove straight(common);
        // Three-axis records before version 7 store no orientation, so the reader has to supply
        // the z axis.
        if (v < 7)
            straight.SetOrientation({0, 0, 1});
        const kx5axMove tilted(common, {4, 5, 6}, {7, 8, 9}, v >= 91 ? 11 : 0, true);
        kx6axMove turned(tilted, {});
        turned.SetRotationAngle(v >= 5 ? 1.5 : NoRotationAngle);

        // A known record must read back as the given move, an unknown one must end in 2637. Bytes
        // are compared for 2003 alone, since Write produces the newest layout.
        const auto expect = [&](const Bytes& record, const kxCNCMove& move, bool isKnown)
        {
            if (!isKnown)
            {
                EXPECT_CODE(Create(&Reader::ReadMove, record, v), 2637);
                return;
            }
            EXPECT_TRUE(kxMovesCompMethods::Compare(*Create(&Reader::ReadMove, record, v), move)) << v;
            EXPECT_TRUE(v < 2003 || Write(move) == record);
        };
        // Class number 0, a bare position, is accepted before version 7, and number 2 from version
        // 5 on, so versions 5 and 6 take both.
        expect(Bytes::Of(0, position), kx3axMove({1, 2, 3}, {0, 0, 1}, 0, false, 0, 0), v < 7);
        expect(Bytes::Of(1, five), tilted, true);
        expect(Bytes::Of(2, three), straight, v >= 5);
        expect(Bytes::Of(3, five, Bytes::If(v >= 5, 1.5)), turned, true);
        expect(Bytes::Of(4), common, false);
    }
    // A five-axis record of version 5 has to continue with 2; here a 0 stands in its place.
    EXPECT_CODE(Create(&Reader::ReadMove, Bytes::Of(1, 0), 5), 2335);
    // The record ends right after an orientation of zero length, so 2189 shows that the
    // orientation is refused before the reader asks for more data.
    EXPECT_CODE(Create(&Reader::ReadMove, Bytes::Of(3, position, 0., false, 0, Doubles(0, 0, 0))), 2189);
    EXPECT_CODE(Write(kxCNCMove()), 2637);
}

TEST(MoveFormat, TheShortLayoutKeepsNoAngleAndAHalfTurn)
{
    // NoRotationAngle is a special value that must not turn into an ordinary angle, and a half
    // turn must survive with either sign.
    for (const double angle : {NoRotationAngle, std::numbers::pi, -std::numbers::pi, 0.5})
    {
        kx6axMove move;
        move.SetRotationAngle(angle);
        EXPECT_TRUE(kxMovesCompMethods::Compare(*Create(&Reader::ReadMove, Write(move, true), 2003, true), move));
    }
}

/// A three-axis move to x from version 7 on, whose parameter is x, too.
Bytes MoveRecord(double x, std::uint32_t v = 2003)
{
    // The field order is class number, position, 100, flag, the old integer, 0, orientation and
    // parameter. Using x twice lets the tests tell both the moves and their parameters apart.
    return Bytes::Of(2, Doubles(x, 0, 0), 100., false, Bytes::If(v < 80, 0), 0, Doubles(0, 0, 1),
                     Bytes::If(v >= 175, x));
}

TEST(ToolPathFormat, ReadsEveryVersion)
{
    for (const std::uint32_t v :
         {31, 32, 71, 72, 116, 117, 279, 280, 282, 283, 358, 359, 921, 999, 1000, 1096, 1097, 2003})
    {
        SCOPED_TRACE(v);
        const Bytes moves = Bytes::Of(2u, MoveRecord(1, v), MoveRecord(2, v));
        // After the count, an entry is a key, its size in bytes and its value. The keys 3, 9, 18
        // and 28 ascend, which the reader relies on.
        const Bytes attributes =
            Bytes::Of(Count(4), 3, Count(1), true, 9, Count(4), -5, 18, Count(4), 6u, 28, Count(8), 0.5);
        const Bytes link =
            Bytes::Of(1, Bytes::If(v >= 359, 1u, 0), moves, Bytes::If(v >= 72, 7), Bytes::If(v >= 280, attributes));
        const Bytes markers = Bytes::Of(Count(1), Count(1), 2., Count(77), 1);
        // A leading true announces the reports, then come their count and the zero-based ordinal
        // of the move, here 1 for the second. Six presence flags follow, with a value after those
        // that have one; the sixth exists from version 1097 on.
        const Bytes reports =
            Bytes::Of(true, Count(1), 1, true, 1., 2., true, 3., false, true, true, 4., Bytes::If(v >= 1097, true, 5.));
        // Before version 32 a path is a bare list of moves. Later ones nest it under three counts
        // of one, and from 117 on the units come first.
        const Bytes record = v < 32 ? moves
                                    : Bytes::Of(Bytes::If(v >= 117, 2), 1u, 1u, 1u, link, Bytes::If(v >= 283, markers),
                                                Bytes::If(v >= 1000, reports));

        kxToolPath expected(v >= 117 ? Units::INCH : Units::METRIC);
        const Way way = {{1, 0, 0}, {2, 0, 0}};
        // Versions 32 to 71 store no link kind, and the reader fills in 2.
        if (v < 32)
            AddSection(expected, way);
        else
            AddSection<kxTPLink>(expected, way).SetLinkKind(v >= 72 ? 7 : 2);
        for (const MovePointer& move : expected)
            move->SetOriginalPathParameter(v >= 175 ? move->GetPosition().x : 0);
        // The attributes are set in descending key order, while the record lists them ascending,
        // so the order of the calls must not show in the output.
        if (kxTPSection& section = expected.GetSection(expected.begin()); v >= 280)
        {
            section.SetAttribute<kxTPSection::AC_GEODESIC_DISTANCE>(0.5);
            section.SetAttribute<kxTPSection::GOUGE_FLAGS>(6);
            section.SetAttribute<kxTPSection::IMPELLER_CUT_NUMBER>(-5);
            section.SetAttribute<kxTPSection::IMPELLER_AROUND_BLADE_CW>(true);
        }
        if (v >= 283)
            expected.AttachMarker(Share(kxGenericMarker(77)));
        kxMoveReport report;
        report.SetValuePair(Share(kxMoveReport::ValuePair{1, 2}));
        report.SetValue1(Share(kxMoveReport::Value1{3}));
        report.SetMarker(Share(kxMoveReport::Marker()));
        report.SetValue3(Share(kxMoveReport::Value3{4}));
        report.SetValue4(v >= 1097 ? Share(kxMoveReport::Value4{5}) : nullptr);
        if (v >= 1000)
            expected.GetMoveReportsMapper().AttachReportToLastMove(report);

        // Both sides are written in the newest layout, so the comparison covers whatever Write
        // stores, also for records of old versions.
        EXPECT_EQ(Write(ReadToolPath(record, v)), Write(expected));
        EXPECT_TRUE(v < 2003 || Write(expected) == record);
    }
}

TEST(ToolPathFormat, ReadsHelicesOfEveryVersion)
{
    const Bytes moves = Bytes::Of(1, 1u, MoveRecord(2), MoveRecord(0));
    // The stored number is 0.5 each time. Version 376 ignores it and yields 60, 377 takes it as
    // radians (0.5 * 180 / pi = 28.6479), and from 378 on it is used as it stands.
    const std::pair<std::uint32_t, double> angles[] = {{376, 60}, {377, 28.64788975654116}, {378, 0.5}, {535, 0.5}};
    for (const auto& [version, degrees] : angles)
    {
        const auto fit = Create(&Reader::ReadSectionFit, Bytes::Of(moves, Doubles(0, 0, 1), 1., 0.1, 0.5), version);
        const auto& helix = dynamic_cast<const kxTPHelixFit&>(*fit);
        EXPECT_NEAR(helix.GetMaximumAngle(), degrees, 1e-9);
        // The moves at x = 2 and x = 0 lie on a circle around (1, 0, 0), and (1, -1, 0) is a
        // quarter turn from either, so a wrong sense of rotation would give y = 1.
        EXPECT_LT((GetHelixPoint(*helix.GetHelix(), std::numbers::pi / 2) - Vector(1, -1, 0)).Length(), 1e-9);
    }

    const Bytes record =
        Bytes::Of(moves, 3., 0.5, 2., Doubles(5, 0, 0), Doubles(0, 1, 0), Doubles(0, 0, 1), Doubles(1, 0, 0), 0.1, 4.);
    const auto fit = Create(&Reader::ReadSectionFit, record, 536);
    const auto& helix = dynamic_cast<const kxTPHelixFit&>(*fit);
    // At angle 2 the point has moved 0.5 * 2 = 1 along the x axis from 5 to 6, and it circles with
    // radius 3 from y towards z.
    EXPECT_LT((GetHelixPoint(*helix.GetHelix(), 2) - Vector(6, 3 * std::cos(2), 3 * std::sin(2))).Length(), 1e-9);
    EXPECT_EQ(helix.GetTolerance(), 0.1);
    EXPECT_EQ(Write(*fit), record);
}

TEST(ToolPathFormat, AnyToolPathComesBackInBothLayouts)
{
    RandomToolPaths make(1);
    for (int round = 0; round < GetCaseCount(100); ++round)
    {
        const kxToolPath toolPath = make.ToolPath();
        const kxToolPath full = ReadToolPath(Write(toolPath));
        EXPECT_TRUE(full == toolPath);
        EXPECT_EQ(full.GetUnits(), toolPath.GetUnits());

        const kxToolPath rounded = ReadToolPath(Write(toolPath, true), 2003, true);
        EXPECT_TRUE(rounded.AreMarkersEqual(toolPath));
        // The short layout rounds, so equality gives way to tolerances. The comparison marks the
        // path it is called on, hence the copy.
        EXPECT_TRUE(kxToolPath(rounded).CompareAndMarkDifferences(toolPath, 1e-4, 1 - 1e-6));
    }
}

TEST(ToolPathFormat, ARecordCutShortIsRefused)
{
    RandomToolPaths make(2);
    Bytes record;
    // The size window gives a record with varied content, yet keeps the loop below affordable, as
    // it reads the whole rest again for every byte removed.
    while (record.size() < 1500 || record.size() > 2500)
        record = Write(make.ToolPath());
    while (!record.empty())
    {
        // The byte goes before the read, so the complete record is not tried but the empty one is.
        record.pop_back();
        try
        {
            ReadToolPath(record);
            FAIL() << record.size();
        }
        catch (const misc::kxException& error)
        {
            ASSERT_TRUE(error.HasErrorCode(2018)) << record.size();
        }
    }
}

TEST(ToolPathFormat, PassesOverAttributesThatAreUnknownOrOutOfOrder)
{
    // Writing the set again in the full layout shows which attributes the reader kept.
    const auto read = [](const Bytes& bytes, bool shortLayout)
    { return Write(Read(&Reader::ReadExtendedAttributes, kxExtendedAttributeSet(), bytes, 2003, shortLayout)); };
    const Bytes nine = Bytes::Of(9, Count(4), 5), last = Bytes::Of(37, Count(1), true);
    // Key 3 is dropped because it follows 9, and 38 and -1 because they are unknown. Key 37 is
    // kept although it comes after 38, so a skipped unknown key must not count for the order.
    EXPECT_EQ(read(Bytes::Of(Count(5), nine, 3, Count(1), true, 38, Count(2), short(0), last, -1, Count(0)), false),
              Bytes::Of(Count(2), nine, last));
    // Keys and integers take two bytes in the short layout, though the size still says 4. The
    // second 9 is a duplicate and loses to the first.
    EXPECT_EQ(read(Bytes::Of(Count(2), short(9), Count(4), short(5), short(9), Count(4), short(6)), true),
              Bytes::Of(Count(1), nine));
    // Skipping an unknown key by its claimed size must end in the error for exhausted data.
    EXPECT_CODE(read(Bytes::Of(Count(1), 99, ~Count(0)), false), 2018);
}

TEST(ToolPathFormat, RefusesWhatNamesNoMoveOrKind)
{
    const Bytes section = Bytes::Of(1, 1u, 1u, 1u), none = Bytes::Of(Count(0));
    const Bytes path = Bytes::Of(section, 0, 1u, 0, 2u, MoveRecord(1), MoveRecord(2), none);
    const Bytes report = Bytes::Of(false, false, false, false, false, false);
    EXPECT_CODE(ReadToolPath(Bytes::Of(3)), 2141);
    EXPECT_CODE(ReadToolPath(Bytes::Of(section, 2)), 2253);
    EXPECT_CODE(ReadToolPath(Bytes::Of(section, 0, 1u, 2)), 2253);
    // The path stops where the markers should begin; the cases below add that part.
    EXPECT_CODE(ReadToolPath(path), 2249);
    EXPECT_MESSAGE(ReadToolPath(Bytes::Of(path, Count(2), none, 2., none, 1.)),
                   L"Error in markers deserialization: marker not found!");
    // With two moves, -1 and 2 lie outside the path. Ordinal 0 is valid by itself but comes after
    // 1, and ordinals must ascend.
    for (const int ordinal : {-1, 0, 2})
        EXPECT_CODE(ReadToolPath(Bytes::Of(path, none, true, Count(2), 1, report, ordinal, report)), 2052);
}

TEST(ToolPathFormat, WritesOnlyWhatCanBeReadBack)
{
    kxToolPath toolPath = MakeToolPath({{}, {1, 0, 0}});
    toolPath.AttachMarker(toolPath.begin(), Share(kxGenericMarker(std::make_unique<kxToolPathDifferenceMarker>())));
    toolPath.GetMoveReportsMapper().AttachReportToLastMove({});
    kxTPSectionFit& fit = *toolPath.GetSection(toolPath.begin()).GetContainers().front();
    // Removing the last move after the report was attached leaves that report without a move in
    // the path. Neither it nor the difference marker may hinder reading the result.
    fit.pop_back();
    EXPECT_TRUE(ReadToolPath(Write(toolPath)) == MakeToolPath({{}}));

    // One more than 65535, the largest 16-bit count, so the short layout has to throw instead of
    // wrapping to 0.
    fit.resize(65536, fit.front());
    EXPECT_THROW(Write(toolPath, true), misc::kxIdxRangeException<std::uint64_t>);
}

} // namespace
