/*
 * Tests the ways in which two tool paths are compared, from strict equality to contours that may
 * start anywhere. The structural comparison pairs moves one by one, the snake comparison asks
 * whether one way stays within tolerance of another in the same direction, and contour marking
 * also accepts reversed or reordered cuts. The difference report sums up the agreement as a number
 * with a text for each category. Several comparisons leave markers on the moves that differ;
 * GetMarkedPositions reads these back, so paths have to start without markers where exact marks
 * are expected.
 */
#include "cadcam/moves/compare/ContourDifferenceMarking.h"
#include "cadcam/moves/compare/ToolPathDifferenceReport.h"
#include "cadcam/moves/compare/kxPolyLineSnakeCompare.h"
#include "support/Exceptions.h"
#include "support/ToolPaths.h"

#include <algorithm>

using namespace cadcam;
using namespace kxPolyLineSnakeCompare;

namespace
{

Way GetMarkedPositions(const kxToolPath& toolPath)
{
    // A move is listed once however many markers it has, in the order in which the path gives its
    // markers.
    Way positions;
    for (const auto& [move, markers] : toolPath.GetAllMarkers())
        positions.push_back(move->GetPosition());
    return positions;
}

TEST(StructuralComparison, FindsAPlantedDifferenceAndIgnoresASmallOne)
{
    RandomToolPaths make(1);
    for (int round = 0; round < GetCaseCount(100); ++round)
    {
        kxToolPath original = make.ToolPath();
        // Makes sure that there is at least one move to change, since a random path may be empty.
        // Markers are then cleared so that those found later come from the comparison.
        original.AddMoveAtEnd(make.Move());
        original.ClearMarkers();
        // A deep copy, because with shared moves the change below would alter the original as
        // well.
        kxToolPath changed = CopyDeeply(original);
        kxCNCMove& move = **std::next(changed.begin(), make.random.Integer(0, int(changed.GetNumberOfMoves()) - 1));
        move.SetPosition(move.GetPosition() + 0.01 * make.random.Direction3d<double>());

        EXPECT_FALSE(changed == original);
        // The planted shift has length 0.01, so the tolerances of 0.011 and 0.009 enclose it. The
        // comparison that passes must leave no marker, and the one that fails marks the move only
        // in the path it is called on.
        EXPECT_TRUE(changed.IsEqualWithin(original, 0.011, 0.999));
        EXPECT_FALSE(changed.IsEqualWithin(original, 0.009, 0.999));
        EXPECT_TRUE(changed.CompareAndMarkDifferences(original, 0.011, 0.999));
        EXPECT_FALSE(changed.CompareAndMarkDifferences(original, 0.009, 0.999));
        EXPECT_EQ(GetMarkedPositions(changed), Way{move.GetPosition()});
        EXPECT_EQ(GetMarkedPositions(original), Way());
    }
}

TEST(StructuralComparison, EachKindLooksAtLess)
{
    using Change = void (*)(kxToolPath&, kxTPLink&);
    // Static, so that the lambdas in the table can use it without a capture and still convert to
    // function pointers. The new fit is built from the moves of the old one before it takes its
    // place.
    static const auto makeHelix = [](kxTPLink& link, double bulge)
    {
        auto& fit = link.GetContainers().front();
        fit = Share(kxTPHelixFit(MoveTo({-1, 0, 0}), Vector(0, 0, 1), bulge, 0.1, 1, fit->begin(), fit->end()));
    };
    // Each change breaks strict equality. The first five, to link kind, attribute, markers and
    // report, do not matter to IsEqualWithin. Another bulge matters there but not to
    // CompareAndMarkDifferences, which has to notice only the added fit in the last row.
    const struct
    {
        Change change;
        bool within;
        bool sameMoves;
    } cases[] = {
        {[](kxToolPath&, kxTPLink& link) { link.SetLinkKind(5); }, true, true},
        {[](kxToolPath&, kxTPLink& link) { link.SetAttribute<kxTPLink::CRC_ON>(false); }, true, true},
        {[](kxToolPath& path, kxTPLink&) { path.GetMarkers(path.begin()).back()->SetValue(2); }, true, true},
        {[](kxToolPath& path, kxTPLink&)
         { path.AttachMarkers(path.GetMarkers(path.begin())), path.RemoveMarkers(path.begin()); },
         true, true},
        {[](kxToolPath& path, kxTPLink&) { path.GetMoveReportsMapper().AttachReportToLastMove({}); }, true, true},
        {[](kxToolPath&, kxTPLink& link) { makeHelix(link, 0.5); }, false, true},
        {[](kxToolPath&, kxTPLink& link) { AddTo<kxTPPolyLineFit>(link); }, false, false}};
    for (const auto& expected : cases)
    {
        SCOPED_TRACE(&expected - cases);
        kxToolPath original = MakeToolPath();
        makeHelix(AddSection<kxTPLink>(original, {{}, {1, 0, 0}}), 1);
        original.AttachMarker(original.begin(), Share(kxGenericMarker(1)));
        kxToolPath changed = CopyDeeply(original);
        // The cast holds because the link is the first section added to the empty path.
        expected.change(changed, static_cast<kxTPLink&>(changed.GetSection(changed.begin())));
        EXPECT_FALSE(changed == original);
        EXPECT_EQ(changed.IsEqualWithin(original, 0.1, 0.9), expected.within);
        EXPECT_EQ(changed.CompareAndMarkDifferences(original, 0.1, 0.9), expected.sameMoves);
    }
}

/// By dense sampling, so a little too far.
double GetDistance(const Vector& point, const Way& way)
{
    // Stays at 1e9 for a way of fewer than two points, which has no segment to sample. Segments in
    // the test below are at most about 2.02 long, so samples lie 0.004 apart, and at a distance of
    // 0.1 the result is too great by only about 2e-5.
    double least = 1e9;
    for (std::size_t i = 1; i < way.size(); ++i)
        for (int share = 0; share <= 500; ++share)
            least = std::min(least, (way[i - 1] + (way[i] - way[i - 1]) * (share / 500.0) - point).Length());
    return least;
}

TEST(SnakeComparison, AgreesWithBruteForceOnWaysThatGoForward)
{
    Random random(3);
    for (int round = 0; round < GetCaseCount(60); ++round)
    {
        Way reference = {{}}, compared = {{}};
        for (int i = 0; i < 25; ++i)
        {
            // Each step advances by at least 1 in x, so the way never comes back near itself. That
            // makes the plain distance, which knows nothing of order or direction, a valid measure
            // of what the comparison should find.
            const Vector from = reference.back(), step(random.Number(1, 2), random.Number(-0.3, 0.3), 0);
            // Inserted once or twice, so that some moves of the reference have no length.
            reference.insert(reference.end(), random.Integer(1, 2), from + step);
            for (int parts = random.Integer(0, 3), part = 1; part <= parts; ++part)
                compared.push_back(from + step * (double(part) / parts) +
                                   Vector(0, 0, random.Flip() ? 0.05 : random.Number(0.08, 0.12)));
        }
        Indices expected;
        for (std::size_t i = 0; i < compared.size(); ++i)
        {
            const double distance = GetDistance(compared[i], reference);
            // Too close to the limit for the sampled distance to decide. The point is put down
            // onto the reference, where it clearly belongs to the matching ones.
            if (std::abs(distance - 0.1) < 1e-3)
                compared[i].z = 0;
            else if (distance > 0.1)
                expected.push_back(i);
        }
        EXPECT_EQ(GetDifferentMoves(GetRange(MakeToolPath(compared)), GetRange(MakeToolPath(reference)), {0.1, 0.1, 0}),
                  expected);
    }
}

/// Some of its segments in two pieces or with a point doubled.
Way CutIntoMoves(const Way& corners, Random& random)
{
    Way way{corners.front()};
    for (std::size_t i = 1; i < corners.size(); ++i)
    {
        // The share is in eighths: 0 repeats the last corner, 8 repeats the next one, and anything
        // between cuts the segment in two. The shape stays the same in each case.
        if (random.Flip())
            way.push_back(corners[i - 1] + (corners[i] - corners[i - 1]) * (random.Integer(0, 8) / 8.0));
        way.push_back(corners[i]);
    }
    return way;
}

TEST(SnakeComparison, AnyWayMatchesItselfHoweverItIsCut)
{
    Random random(4);
    for (int round = 0; round < GetCaseCount(500); ++round)
    {
        // Many run back on themselves.
        const int width = random.Flip() ? 3 : 0;
        Way way(std::size_t(random.Integer(1, 30)));
        for (Vector& point : way)
            point = Vector(random.Integer(0, width), random.Integer(0, 3), 0);
        ASSERT_TRUE(AreToolPathsWithinTolerance(MakeToolPath(way), MakeToolPath(way), 0.01, 0.01, 5)) << round;
        ASSERT_TRUE(AreToolPathsWithinTolerance(MakeToolPath(CutIntoMoves(way, random)),
                                                MakeToolPath(CutIntoMoves(way, random)), 0.01, 0.01, 5))
            << round;
    }
}

TEST(SnakeComparison, KnowsDirectionTiltAndShortWays)
{
    const Way line = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}};
    const auto isWithin = [](const Way& a, const Way& b) {
        return IsWithinTolerance(GetRange(MakeToolPath(a)), GetRange(MakeToolPath(b)), {0.25, 0.25, 0});
    };
    // An offset of exactly the tolerance still passes. The next ways fail because one covers only
    // the end of the line, one turns back from 3 to 0.5, and one is a single point 5 away from the
    // other. With an empty way the order matters: it is not within the line, but the line is
    // within it.
    EXPECT_TRUE(isWithin({{0, 0.25, 0}, {3, 0.25, 0}}, line));
    EXPECT_FALSE(isWithin({{2, 0, 0}, {3, 0, 0}}, line));
    EXPECT_FALSE(isWithin({{0, 0, 0}, {3, 0, 0}, {0.5, 0, 0}}, line));
    EXPECT_FALSE(isWithin({{5, 0, 0}}, {{}}));
    EXPECT_FALSE(isWithin({}, line));
    EXPECT_TRUE(isWithin(line, {}));

    kxToolPath upright = MakeToolPath(line), tilted = MakeToolPath(line);
    (*++tilted.begin())->SetOrientation({0, 0.1, 1});
    // The tilt is atan(0.1), about 5.7 degrees. It passes here with 4 as the last argument and is
    // marked below with 10, so these numbers cannot be read as limits in degrees.
    EXPECT_TRUE(AreToolPathsWithinTolerance(upright, tilted, 0.1, 0.5, 4));
    upright.MarkDifferences(tilted, 0.1, 0.5, 10);
    // Marking a second time adds to the first: the tilted move ends with two markers, though
    // GetMarkedPositions names its partner only once.
    upright.MarkDifferences(tilted, 0.1, 0.5, 10);
    EXPECT_EQ(GetMarkedPositions(upright), Way{line[1]});
    EXPECT_EQ(tilted.GetMarkers(++tilted.begin()).size(), 2u);
}

/// Each way is reached by a link that ends at its first point.
kxToolPath MakeCuts(const std::vector<Way>& ways)
{
    kxToolPath toolPath = MakeToolPath();
    // An empty link and an empty section come first, so the comparison also has to cope with
    // sections that hold no moves.
    AddSection<kxTPLink>(toolPath, {});
    AddSection(toolPath, {});
    for (const Way& way : ways)
    {
        // The first point of a way belongs to the link and only the others to the cut, so each way
        // needs at least one point.
        AddSection<kxTPLink>(toolPath, {{0, 0, 50}, way.front()});
        AddSection(toolPath, Way(way.begin() + 1, way.end()));
    }
    return toolPath;
}

TEST(ContourMarking, IgnoresStartDirectionAndReversedOrder)
{
    const Vector a(0, 0, 0), b(4, 0, 0), c(4, 4, 0), d(0, 4, 0), e(9, 0, 0), f(9, 5, 0), g(12, 5, 0), off(9, 5, 1);
    const Way square = {a, b, c, d, a}, hook = {e, f, g};
    // The first four rows give the same contours with another start, direction or order, and
    // nothing may be marked. Then a lifted corner is marked in both paths, and a missing hook is
    // marked whole. In the last row the closed square is marked at b, c, d, a, its start only by
    // the closing move, while the open hook includes e, the last move of its link.
    const struct
    {
        std::vector<Way> ways;
        Way markedInFirst;
        Way markedInSecond;
    } cases[] = {
        {{square, hook}, {}, {}},       {{{c, d, a, b, c}, hook}, {}, {}},   {{{c, b, a, d, c}, {g, f, e}}, {}, {}},
        {{hook, square}, {}, {}},       {{{g, off, e}, square}, {f}, {off}}, {{square}, hook, {}},
        {{}, {b, c, d, a, e, f, g}, {}}};
    for (const auto& expected : cases)
    {
        SCOPED_TRACE(&expected - cases);
        kxToolPath first = MakeCuts({square, hook}), second = MakeCuts(expected.ways);
        first.MarkContourDifferences(second, 0.01);
        EXPECT_EQ(GetMarkedPositions(first), expected.markedInFirst);
        EXPECT_EQ(GetMarkedPositions(second), expected.markedInSecond);

        first.ClearMarkers();
        second.ClearMarkers();
        // Apart from the markers, the comparison may not change the paths: once these are cleared,
        // both equal newly made ones.
        EXPECT_TRUE(first == MakeCuts({square, hook}) && second == MakeCuts(expected.ways));
    }
}

TEST(ContourMarking, IgnoresHowALoopIsCutIntoMoves)
{
    Random random(5);
    for (int round = 0; round < GetCaseCount(300); ++round)
    {
        const int count = random.Integer(3, 40);
        // Without ripple the loop is a regular polygon that looks the same from each corner, so
        // the shape gives no hint where the two cuts correspond.
        const double ripple = random.Flip() ? random.Number(0, 4) : 0;
        Way loop;
        for (int i = 0; i < count; ++i)
        {
            const double angle = 2 * std::numbers::pi * i / count;
            loop.push_back(Vector(std::cos(angle), std::sin(angle), 0) * (10 + random.Number(0, ripple)));
        }
        const auto cut = [&]
        {
            Way way = loop;
            // Turned before it is closed. Corners a, b, c may become b, c, a and then get b at the
            // end; closing first would leave a doubled inside and the ends apart.
            std::ranges::rotate(way, way.begin() + random.Integer(0, count - 1));
            way.push_back(way.front());
            way = CutIntoMoves(way, random);
            if (random.Flip())
                std::ranges::reverse(way);
            return way;
        };
        kxToolPath first = MakeCuts({cut()}), second = MakeCuts({cut()});
        first.MarkContourDifferences(second, 0.01);
        ASSERT_EQ(GetMarkedPositions(first), Way()) << round;
        ASSERT_EQ(GetMarkedPositions(second), Way()) << round;
    }
}

std::string Report(const kxToolPath& a, const kxToolPath& b)
{
    DifferenceReport report;
    // The returned number, then the categories in the order of the report, so the expected texts
    // also fix that order.
    std::string text = std::to_string(CompareToolpaths(a, b, 0.1, 0.1, 0.99, 1, report));
    for (const auto& [category, value] : report)
        text += ToStdString(L" " + category + L"=" + value);
    return text;
}

TEST(DifferenceReport, SaysHowFarThePathsAgree)
{
    const kxToolPath line = MakeToolPath({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}});
    // Shared by the paths that are not identical; there the link comes after the feed, while for
    // identical paths it comes second.
    const std::string same = " attr=Eq type=Eq feed=Eq link=Eq ";
    EXPECT_EQ(Report(line, CopyDeeply(line)), "0 attr=Eq link=Eq type=Eq feed=Eq xyz=Eq abc=Eq");
    EXPECT_EQ(Report(line, MakeToolPath({{0, 0, 0}, {1, 0.05, 0}, {2, 0, 0}})), "1" + same + "xyz=Tol abc=Eq");
    // The middle move is 0.5 away from its partner, more than the tolerance of 0.1, but still lies
    // on the line. The result is therefore 2 and not 1, as it is for a path with fewer moves. A
    // corner 5 away from the line gives 3.
    EXPECT_EQ(Report(line, MakeToolPath({{0, 0, 0}, {0.5, 0, 0}, {2, 0, 0}})), "2" + same + "xyz=Tol abc=Eq");
    EXPECT_EQ(Report(line, MakeToolPath({{0, 0, 0}, {2, 0, 0}})), "2" + same + "xyz=Tol abc=Tol");
    EXPECT_EQ(Report(line, MakeToolPath({{0, 0, 0}, {1, -5, 0}, {2, 0, 0}})), "3" + same + "xyz=Dif abc=Eq");
    EXPECT_EQ(Report(MakeToolPath({{9, 0, 0}}), MakeToolPath({{}})),
              "3 attr=n/a type=n/a feed=n/a link=n/a xyz=Dif abc=Eq");

    kxToolPath tilted = CopyDeeply(line);
    (*tilted.begin())->SetOrientation({0, 1, 1});
    EXPECT_EQ(Report(line, tilted), "3" + same + "xyz=Eq abc=Dif");
}

TEST(DifferenceReport, ListsWhatPairedMovesDifferIn)
{
    // Runs through the same three points backwards, with the point at x = 2 in a link. Moves are
    // paired by position and numbered as in the first path, so the changes to the link's move
    // appear under 2 and the rapid moves under 0 and 1, while xyz stays equal.
    kxToolPath other = MakeToolPath();
    AddSection<kxTPLink>(other, {{2, 0, 0}}).SetAttribute<kxTPLink::CRC_ON>(true);
    for (const MovePointer& move : AddSection(other, {{1, 0, 0}, {0, 0, 0}}))
        move->SetRapid(true);
    (*other.begin())->SetFeedRate(120);
    (*other.begin())->SetCompensationType(kxCNCMove::MOVE_OFFSET);
    EXPECT_EQ(Report(MakeToolPath({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}}), other),
              "3 attr=CRC_ON:Attribute is empty->1:2; type=MOVE_NORMAL->MOVE_OFFSET:2;Rapid move status:0->1:0;1; "
              "feed=100.00000000000000000000->120.00000000000000000000:2; link=0->1:2; xyz=Eq abc=Eq");

    // Numbers in sequence are joined from three on, so 4, 5, 6, 7 becomes 4-7 while 1, 2 stay
    // apart. The last number of a list stands by itself, which turns 1, 2, 3, 4 into 1-3;4.
    EXPECT_EQ(DifferencesToText({{L"a", {4, 5, 6, 7, 9}}, {L"b", {1, 2, 3, 4}}, {L"c", {1, 2, 5}}}),
              L"a:4-7;9;b:1-3;4;c:1;2;5;");
}

} // namespace
