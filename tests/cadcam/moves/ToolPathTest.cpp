/*
 * Checks a tool path, which is a tree of passes, slices, sections and fits and at the same time
 * one sequence of moves. Random paths are held against plain vectors and sets of addresses, while
 * small ones made by hand cover insertion at the ends, units, markers, reports and the type of a
 * path. Moves are shared objects, and markers and reports belong to a move rather than to an
 * index, so many cases turn on which object is meant.
 */
#include "cadcam/moves/toolpath/kxSectionFitInfoGetter.h"
#include "cadcam/moves/toolpath/kxTPUtils.h"
#include "support/Exceptions.h"
#include "support/ToolPaths.h"

#include <set>

using namespace cadcam;
using measures::Units;

namespace
{

// In path order. The fits stay owned by the path but can be changed through these pointers,
// although the path is const here.
std::vector<kxTPSectionFit*> GetFits(const kxToolPath& toolPath)
{
    std::vector<kxTPSectionFit*> fits;
    for (const kxTPSection* const section : toolPath.GetAllSections())
        for (const auto& fit : section->GetContainers())
            fits.push_back(fit.Get());
    return fits;
}

TEST(ToolPath, WalksAsAFlatVectorThroughInsertionsAndErasures)
{
    RandomToolPaths make(1);
    for (int round = 0; round < GetCaseCount(100); ++round)
    {
        kxToolPath toolPath = make.ToolPath();
        // Serves as the model: each change to the path is made to this vector too.
        std::vector<MovePointer> flat;
        for (const kxTPSectionFit* const fit : GetFits(toolPath))
            flat.insert(flat.end(), fit->begin(), fit->end());

        for (int step = 0; step < 30; ++step)
        {
            const int index = make.random.Integer(0, int(flat.size()));
            const auto position = std::next(toolPath.begin(), index);
            // There is nothing to erase at the end, so that position gets an insertion. Elsewhere
            // about two steps in three erase, which can leave empty fits for the iterators to pass
            // over.
            if (position == toolPath.end() || make.random.Integer(0, 2) == 0)
            {
                const auto inserted = toolPath.Insert(position, *flat.insert(flat.begin() + index, make.Move()));
                ASSERT_EQ(inserted, std::next(toolPath.begin(), index));
                // The old position must survive the insertion and mean the move that now follows.
                ASSERT_EQ(std::next(inserted), position);
            }
            else
            {
                // Goes down three levels of the nested iterator, so that the erasure happens
                // inside one container, with its own iterators, as a half-open range of one move.
                const auto inSection = position.GetInner().GetInner().GetInner();
                inSection.GetContainer().EraseMoves(inSection.GetInner(), std::next(inSection.GetInner()));
                flat.erase(flat.begin() + index);
            }
            ASSERT_TRUE(std::equal(flat.begin(), flat.end(), toolPath.begin(), toolPath.end()));
            ASSERT_TRUE(std::equal(flat.rbegin(), flat.rend(), std::reverse_iterator(toolPath.end()),
                                   std::reverse_iterator(toolPath.begin())));
            ASSERT_EQ(toolPath.GetNumberOfMoves(), flat.size());
        }
        EXPECT_THROW(--toolPath.begin(), misc::kxException);
        EXPECT_THROW(++toolPath.end(), misc::kxException);
        EXPECT_THROW(*toolPath.end(), misc::kxException);
    }
}

TEST(ToolPath, AMoveAtTheEndLandsInAPolyLineOfTheLastSection)
{
    kxToolPath toolPath = MakeToolPath();
    // The qualified call reaches the base's Insert, which fails in an empty path, while
    // AddMoveAtBeginning copes with one.
    EXPECT_CODE(toolPath.kxCollectionOfContainers::Insert(toolPath.end(), MoveTo({})), 5503);
    toolPath.AddMoveAtBeginning(MoveTo({}));
    EXPECT_CODE(toolPath.GetLinkKind(toolPath.begin()), 2640);

    const MoveList moves = {MoveTo({2, 0, 0})};
    kxTPLink& link = AddSection<kxTPLink>(toolPath, {});
    link.GetContainers().push_back(
        Share(kxTPHelixFit(MoveTo({}), Vector(0, 0, 1), 1, 0.1, 1, moves.begin(), moves.end())));
    // The last fit is a helix and must stay as it is, so a second fit has to open behind it in the
    // same link.
    toolPath.AddMoveAtEnd(MoveTo({9, 9, 9}));
    ASSERT_EQ(link.GetContainers().size(), 2u);
    EXPECT_EQ(GetFitKind(*link.GetContainers().back()), FitKind::PolyLine);
    EXPECT_EQ(toolPath.GetLinkKind(--toolPath.end()), 2u);

    // The visitor holds the kind of fit it was taken to, and asking it for another is an error.
    kxTPSection::kxSectionFitInfoGetter getter(true);
    link.GetContainers().back()->AcceptVisitor(getter);
    EXPECT_TRUE(getter.GetPolyline().HasEqualMoves(*link.GetContainers().back()));
    EXPECT_MESSAGE(getter.GetHelix(),
                   L"cadcam::kxTPSection::kxSectionFitInfoGetter::GetHelix: Helix is not initialized!");
}

std::set<const void*> GetAllObjects(const kxToolPath& toolPath)
{
    // Bare addresses let objects of different classes share one set, so that sharing between paths
    // can be read off by comparing sets.
    std::set<const void*> objects;
    for (const auto& pass : toolPath.GetContainers())
        for (const auto& slice : pass->GetContainers())
            objects.insert({pass.Get(), slice.Get()});
    for (const kxTPSection* const section : toolPath.GetAllSections())
        for (const auto& [id, value] : section->GetAttributeMap())
            objects.insert({section, value.Get()});
    for (const kxTPSectionFit* const fit : GetFits(toolPath))
    {
        objects.insert(fit);
        if (const auto* const helix = dynamic_cast<const kxTPHelixFit*>(fit))
            objects.insert({helix->GetHelix().Get(), helix->GetStartMove().Get()});
    }
    for (const auto& [move, markers] : toolPath.GetAllMarkers())
        for (const auto& marker : markers)
            objects.insert(marker.Get());
    for (const MovePointer& move : toolPath)
    {
        objects.insert(move.Get());
        // GetReport throws for a move that has none.
        if (!toolPath.GetMoveReportsMapper().HasReport(move))
            continue;
        const kxMoveReport& report = toolPath.GetMoveReportsMapper().GetReport(move);
        objects.insert({report.GetValuePair().Get(), report.GetValue1().Get(), report.GetValue2().Get(),
                        report.GetMarker().Get(), report.GetValue3().Get(), report.GetValue4().Get()});
    }
    // Parts of a report may be unset. Left in, null would look like an object that two deep copies
    // share.
    objects.erase(nullptr);
    return objects;
}

TEST(ToolPath, ACopySharesEverythingAndADeepCopyNothing)
{
    RandomToolPaths make(2);
    for (int round = 0; round < GetCaseCount(100); ++round)
    {
        const kxToolPath source = make.ToolPath();
        const std::set<const void*> objects = GetAllObjects(source);
        // Starts out with other content, which the assignment has to replace.
        kxToolPath copy = make.ToolPath();
        copy = source;
        EXPECT_EQ(copy.GetUnits(), source.GetUnits());
        EXPECT_EQ(GetAllObjects(copy), objects);

        // In odd rounds the copy is its own source, so it must not be emptied before it is read.
        // The original source lives on, so no freed address can come back and look shared.
        copy.DeepCopy(round % 2 ? copy : source);
        EXPECT_TRUE(copy == source);
        for (const void* const object : GetAllObjects(copy))
            ASSERT_FALSE(objects.contains(object));
    }
}

TEST(ToolPath, OtherUnitsScaleEveryMoveOnceAndTheHelicesToo)
{
    kxToolPath toolPath(Units::INCH);
    const MoveList moves = {MoveTo({3, 0, 1})};
    const auto helix = Share(kxTPHelixFit(MoveTo({1, 0, 0}), Vector(0, 0, 1), 1, 0.1, 1, moves.begin(), moves.end()));
    AddSection(toolPath, {}).GetContainers().push_back(helix);
    // The same object now stands in the path twice, in the helix fit and as a move of its own.
    // Scaled once its x is 3 * 25.4 = 76.2; scaled once per place it would be 1935.48.
    toolPath.AddMoveAtEnd(moves.front());

    toolPath.SetUnits(Units::METRIC, false);
    const Vector end = Vector(3, 0, 1) * 25.4;
    EXPECT_EQ(moves.front()->GetPosition(), end);
    EXPECT_EQ(helix->GetStartMove()->GetPosition(), Vector(25.4, 0, 0));
    // From (1, 0, 0) to (3, 0, 1) the helix makes half a turn, so the angle pi must still lead to
    // the scaled end.
    EXPECT_LT((GetHelixPoint(*helix->GetHelix(), std::acos(-1)) - end).Length(), 1e-9);
    EXPECT_DOUBLE_EQ(helix->GetTolerance(), 2.54);

    // An axis of length 2 together with an angle can't be scaled. The failure must leave the other
    // moves as they were, not half of the path converted.
    toolPath.AddMoveAtEnd(Share(kx6axMove({}, {0, 0, 2}, {}, {}, 0, false, 0, false, 0, 0, 0.0)));
    EXPECT_MESSAGE(toolPath.SetUnits(Units::INCH, false), L"up not normalized");
    EXPECT_EQ(moves.front()->GetPosition(), end);
}

TEST(ToolPathMarkers, StayWithTheirMove)
{
    const auto one = Share(kxGenericMarker(1)), two = Share(kxGenericMarker(2));
    EXPECT_MESSAGE(MakeToolPath().AttachMarker(one), L"No moves are present in the toolpath, cannot attach any marker");

    kxToolPath toolPath = MakeToolPath({{1, 0, 0}});
    toolPath.AttachMarker(one);
    toolPath.AttachMarker(two);
    // This one is attached already and must not appear twice.
    toolPath.AttachMarkers({two});
    toolPath.AddMoveAtBeginning(MoveTo({}));
    // The marked move has become the second one: markers follow the object, not its index.
    EXPECT_EQ(toolPath.GetAllMarkers(), (kxToolPath::MarkedMoves{{*--toolPath.end(), {one, two}}}));
    EXPECT_MESSAGE(toolPath.GetMarkers(toolPath.begin()), L"No generic markers are found for the current position");
    EXPECT_MESSAGE(toolPath.RemoveMarkers(toolPath.begin()), L"Marker selected for removing could not be found");

    // An empty list still counts as having markers, so removing it works where it failed just
    // before.
    toolPath.SetMarkers(toolPath.begin(), {});
    EXPECT_TRUE(toolPath.HasMarkers(toolPath.begin()));
    toolPath.RemoveMarkers(toolPath.begin());
    // Takes away the marked move, and its markers have to go with it.
    GetFits(toolPath).front()->pop_back();
    EXPECT_TRUE(toolPath.GetAllMarkers().empty());
}

TEST(ToolPathMarkers, OwnAnObjectOnlyIfTheyWereGivenOne)
{
    const kxGenericMarker marker(std::make_unique<kxToolPathDifferenceMarker>());
    const kxGenericMarker copy = marker;
    // The copy gets an object of its own, so the two markers aren't equal.
    EXPECT_NE(copy, marker);
    EXPECT_NE(dynamic_cast<kxToolPathDifferenceMarker*>(copy.GetObject()), nullptr);

    kxGenericMarker number(12345);
    // Changes the kind without supplying an object. A copy must then hold null rather than take
    // the number for an address.
    number.SetKind(kxGenericMarker::objectKind);
    EXPECT_EQ(kxGenericMarker(number).GetObject(), nullptr);
}

TEST(MoveReports, ReplaceEachOtherAndCompareWithinRounding)
{
    kxMoveReport report;
    report.SetValuePair(Share(kxMoveReport::ValuePair{1, 2}));
    report.SetValue3(Share(kxMoveReport::Value3{3}));
    const kxMoveReport copy = report.DeepCopy();
    // The deep copy has its own values, so the report keeps 2 and 3. A difference of 5e-13 passes
    // as rounding and Value3 isn't compared, while 2.1 against 2 does count.
    copy.GetValuePair()->second += 5e-13;
    copy.GetValue3()->value = 4;
    EXPECT_EQ(copy, report);
    copy.GetValuePair()->second = 2.1;
    EXPECT_NE(copy, report);

    kxToolPath toolPath = MakeToolPath();
    kxMoveReportsToolPathMapper& reports = toolPath.GetMoveReportsMapper();
    EXPECT_MESSAGE(reports.AttachReportToLastMove(report),
                   L"kxMoveReportsToolPathMapper -> No moves are present in the toolpath, cannot attach move report");
    // The reference to the mapper stays good, since the assignment changes the path in place.
    toolPath = MakeToolPath({{}, {1, 0, 0}});
    reports.AttachReportToLastMove(report);
    // Replaces the report before it. An empty report is still a report, so it can be fetched and
    // removed.
    reports.AttachReportToLastMove({});
    EXPECT_EQ(reports.GetReport(--toolPath.end()), kxMoveReport());
    EXPECT_MESSAGE(reports.GetReport(toolPath.begin()),
                   L"kxMoveReportsToolPathMapper ->  No move report found for the given toolpath move.");
    reports.RemoveReport(*--toolPath.end());
    EXPECT_MESSAGE(reports.RemoveReport(*--toolPath.end()),
                   L"kxMoveReportsToolPathMapper ->  Report selected for removing could not be found.");
}

TEST(ToolPathType, OnlyLinksAtTheEndsOfSeveralPassesMayTiltFreely)
{
    // c is a contour and l a link, capitals are tilted, and a bar begins a pass.
    const std::pair<std::string, int> cases[] = {{"lclcl|c", 1}, {"l", 1},    {"lL", 3},    {"cC", 3},    {"cL", 3},
                                                 {"c|C", 2},     {"Lc|c", 2}, {"c|clL", 2}, {"c|cLc", 3}, {"c|L", 3}};
    // In these cases 1 means no tilt at all. For 2 there are several passes, the contours of a
    // pass share one direction, and tilted links stand at its ends, as in c|clL. The rest is 3,
    // such as the single pass cL, the link between contours in c|cLc, and c|L, where a pass has no
    // contour.
    for (const auto& [sections, type] : cases)
    {
        kxToolPath toolPath = MakeToolPath();
        for (const char letter : sections)
        {
            // Even a tilt of 2e-12 has to count as one.
            const Vector up(std::isupper(letter) ? 2e-12 : 0, 0, 1);
            if (letter == '|')
                AddTo<kxTPPass>(toolPath);
            else if (std::tolower(letter) == 'l')
                AddSection<kxTPLink>(toolPath, {{}}, up);
            else
                AddSection(toolPath, {{}}, up);
        }
        EXPECT_EQ(kxTPUtils::GetToolpathType(toolPath), type) << sections;
    }
    EXPECT_MESSAGE(kxTPUtils::GetToolpathType(MakeToolPath()),
                   L"kxTPUtils::GetToolpathType -> Empty toolpath provided.");
}

} // namespace
