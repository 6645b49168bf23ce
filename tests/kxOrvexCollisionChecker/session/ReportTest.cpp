/*
 * Checks the statistics that a session logger gathers from calls, either replayed from a log or
 * made on it directly. The logger mirrors objects and pairs, takes their counts at each check or
 * motion, and reports averages in whole numbers, rounded down. The expected figures are worked out
 * by hand from the calls.
 */
#include "SessionTest.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/toolparts/solids/kxExtrudedSolidDefinition.h"
#include "cadcam/tools/AllTools.h"

using namespace host;

namespace
{

using Report = SessionTest;
using Figures = std::vector<std::uint64_t>;

// The order matters: tests compare whole lists, and one picks out pairs at 0 and objects at 2.
Figures GetFigures(const Player::SessionReport& report)
{
    return {report.GetAverageNumberOfActivePairs(),     report.GetAverageNumberOfSafetyDistanceEnabledActivePairs(),
            report.GetAverageNumberOfActiveObjects(),   report.GetAverageNumberOfActiveTools(),
            report.GetAverageNumberOfActiveTriangles(), report.GetTotalNumberOfSimulateMotionCalls(),
            report.GetTotalNumberOfCollCheckCalls(),    report.GetCollisionCount()};
}

} // namespace

TEST_F(Report, AgreesWithCountsMadeByHand)
{
    {
        Checker checker(0.01, 0, false, folder("log"));
        checker.AddObject(L"mill", Mill(), 0.1, {}, false);
        checker.AddObject(L"table", Block({-50, -50, -10}, {50, 50, -1}));
        checker.AddObject(L"box", misc::kxAutoPointer(new cadcam::kxBox<double>({200, 0, 0}, 10, 10, 10)));
        checker.AddObject(L"far", Block({400, 0, 0}, {410, 10, 10}));
        checker.AddCollisionPair(L"mill", L"table", 2.0);
        // The same pair in reverse order: it adds no pair and does not take away the distance of
        // 2.
        checker.AddCollisionPair(L"table", L"mill");
        checker.AddCollisionPair(L"mill", L"box", std::vector{1.0});
        checker.AddCollisionPair(L"mill", L"far", std::vector{Checker::Point(1, 1, 1)});
        checker.AddCollisionPair(L"box", L"table");
        checker.AddCollisionPair(L"box", L"far");
        checker.AddCollisionPair(L"far", L"table");
        checker.CheckCollision(); // a warning; 6 pairs, 3 with distances, 4 objects

        // The pair was added as far and table; the order of the names does not matter here either.
        checker.RemoveCollisionPair(L"table", L"far");
        int lastStep = 0;
        // A motion without steps counts neither as a call nor in the averages.
        checker.SimulateMotion({}, {}, lastStep);
        checker.SimulateMotion({{{L"mill", At(0, 0, -5)}}, {{L"mill", At(200, 0, 0)}}}, {}, lastStep); // 5, 3, 4

        // Takes its three pairs along, which leaves the mill with the table and with the far
        // block.
        checker.RemoveObject(L"box");
        checker.CheckCollision(); // 2, 2, 3
        checker.Reset();
    }
    const Tool mill = Mill();
    cadcam::kxToolMeshCreator<float> creator(0.1f, 0, cadcam::ALL_TOOL_PARTS);
    mill->AcceptVisitor(creator);
    // A box has 12 triangles: three boxes count at the first two samples and two at the last, so
    // 96 / 3 = 32 join those of the mill, meshed with the same tolerance of 0.1.
    const std::uint64_t triangles = creator.GetMesh()->GetTriangles().size() + (36 + 36 + 24) / 3;

    EXPECT_EQ(GetFigures(Player(folder("log"), ear).LoggedPlay()),
              (Figures{13 / 3, 8 / 3, 11 / 3, 1, triangles, 1, 2, 2}));
    EXPECT_EQ(ear->events.size(), 3u);
}

TEST_F(Report, CountsOnlyWhatIsMirrored)
{
    Player::SessionLogger logger;
    // With no samples yet, the averages are zero, not a division by zero.
    EXPECT_EQ(GetFigures(logger.CreateReport()), Figures(8, 0));
    logger.AddObject(L"gone", Ball(1));
    logger.Reset();
    logger.AddObject(L"a", Block({0, 0, 0}, {1, 1, 1}));
    logger.AddObject(L"nothing", decltype(Ball(0))());
    logger.AddCollisionPair(L"a", L"gone");
    logger.AddCollisionPair(L"unknown", L"a");
    logger.AddCollisionPair(L"a", L"nothing");
    // The pair exists already without a distance, and stays so: the figure for pairs with
    // distances below is 0.
    logger.AddCollisionPair(L"nothing", L"a", 2.0);
    EXPECT_TRUE(logger.SimulateMotion({{{L"unknown", At(1, 2, 3)}}}, {}, 7, false));
    // Just one pair has both of its objects present. The null shape counts as an object but adds
    // no triangles to the block's 12.
    EXPECT_EQ(GetFigures(logger.CreateReport()), (Figures{1, 0, 2, 0, 12, 1, 0, 0}));
}

TEST_F(Report, AnObjectKeepsItsPairsWhateverReplacesIt)
{
    Player::SessionLogger logger;
    logger.AddObject(L"spindle", Tool(), 0.1);
    logger.AddObject(L"clamp", Mesh());
    logger.AddCollisionPair(L"spindle", L"clamp");
    logger.AddObject(L"spindle", Ball(1));
    logger.AddObject(L"clamp", BareMill(), 0.1);
    logger.AddObject(L"spindle", Mesh());
    logger.CheckCollision(false);
    logger.RemoveObject(L"clamp");
    logger.CheckCollision(false);
    const Figures figures = GetFigures(logger.CreateReport());
    // Two objects at the first check and one at the second: 3 / 2 gives 1.
    EXPECT_EQ(figures[2], 3u / 2);
    // Removing the clamp removes its pair, so the sum is 1 over two checks, and the average rounds
    // down to 0.
    EXPECT_EQ(figures[0], 1u / 2);
}

TEST_F(Report, AliasesShowControlCharacters)
{
    EXPECT_EQ(Player::SessionLogger::CreateAlias(L"T1", true), L"tool-geo 'T1'");
    EXPECT_EQ(Player::SessionLogger::CreateAlias(L"", false), L"part-geo '^@'");
    // A control character becomes a caret and the character 64 places on: tab, 9, gives I, 73, and
    // 1F gives the underscore. 7F becomes ^<, while quotes and characters beyond ASCII stay as
    // they are.
    EXPECT_EQ(Player::SessionLogger::CreateAlias(L"a\tb\x1F '\x7F\u00E9", false), L"part-geo 'a^Ib^_ '^<\u00E9'");
}

TEST_F(Report, AbsurdSizesDoNotTakeAllMemory)
{
    Player::SessionLogger logger;
    logger.AddObject(L"planet", Ball(1e9));

    const cadcam::kxTool::Holder noHolder(metric);
    const Tool ballMill(new cadcam::kxSpherMill(1e9, noHolder, 2e9, 1e9, cadcam::kxTool::Arbor(metric), metric));
    logger.AddObject(L"T1", ballMill, 0.1);

    cadcam::kx2dContour<double> circle;
    circle.AddGeometry(misc::kxAutoPointer(new cadcam::kx2dArc<double>({0, 0}, 1e8, 0, 360)));
    const cadcam::kxCuttingPartDefinition<double> disc(
        cadcam::kxExtrudedSolidDefinition<double>::CreateFromContours({circle}, 1e-6, -5, 0, metric));
    logger.AddObject(L"T2", Tool(new cadcam::kxGenericExtrudedTool(disc, noHolder, metric)), 0.1);
    logger.CheckCollision(false);
    EXPECT_EQ(logger.CreateReport().GetAverageNumberOfActiveObjects(), 3u);
    // There was one check, so the average is the sum over all three objects: meshes must stay
    // bounded however large the shape is against its tolerance.
    EXPECT_LT(logger.CreateReport().GetAverageNumberOfActiveTriangles(), 500'000u);
}
