/*
 * Compares the answers of CollOperation with ones found independently: by a loop over all
 * primitives and triangles, by sampling a motion, or by geometry worked out by hand. Most tests
 * build an operation from a mesh and a tool and ask it about frames, motions or drop lines. For
 * the loop, a tool manager with the same part parameters supplies primitives, which must be placed
 * or set in motion before they are tested. Further tests cover holders that are meshes, huge
 * triangles, progress and cancelling, refusals, allocation and clones on threads.
 */
#include "Scenes.h"
#include "Tools.h"

#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cc/operations/checks/kxCheckCollToolInfo.h"
#include "cc/operations/kxToolManager.h"
#include "support/ConvertibleTools.h"
#include "support/Exceptions.h"
#include "support/FailingAllocation.h"
#include "support/Meshes.h"
#include "support/ProgressListener.h"
#include "support/VastTriangles.h"

#include <thread>

using namespace cc;

namespace
{

/// What a loop over all primitives and all triangles finds for a placed tool.
struct Everything
{
    // The tool must have been given its position or motion before, because the primitives are
    // tested as they stand.
    Everything(const kxCollTool& tool, const CollOptMesh& mesh)
    {
        // The bit moves on for each part in the order of GetParts, hit or not, so the fourth part
        // is always 8.
        std::uint32_t bit = 1;
        for (const kxCollToolPart* part : tool.GetParts())
        {
            for (const kxPrimitiveVector& vector : part->vectors)
                for (const auto& primitive : vector)
                    for (const CTriang& triangle : mesh.GetTriangles())
                        if (const kxCheckRes result = primitive->CheckTriangle(triangle); result.collides)
                        {
                            parts |= bit;
                            // A contact of no length still counts for the parts but leaves no
                            // interval. Hence parts can be set while the intervals are empty.
                            if (result.end - result.begin > 1e-12)
                                intervals.Insert({result.begin, result.end});
                        }
            bit *= 2;
        }
    }

    std::uint32_t parts = 0;
    kxParamIntervalList intervals;
};

// Moves the origin alone and keeps both directions.
kxFrame Shift(const kxFrame& frame, const Point& by)
{
    return {frame.GetOrigin() + by, frame.GetAxis(), frame.GetReferenceDirection()};
}

// The floor is centred on the origin at z = 0. The default size makes it 100 wide.
misc::kxAutoPointer<const CollOptMesh> MakeFloor(double size = 50.0)
{
    return Optimise({Share(MakePlate({-size, -size, 0.0}, 2.0 * size * alongX, {0.0, 2.0 * size, 0.0}, 7, 7))});
}

/// A cube of 20 that stands on the arbor, off the axis: x from -5 to 15.
ToolPointer MakeMillWithMeshHolder()
{
    // In y the cube goes from -10 to 10, so its upright edges farthest from the axis stand at x =
    // 15, y = 10 and -10.
    const Mesh cube(cadcam::kxContainerMesh<double>(MakeCube<double>({-5.0, -10.0, 0.0}, 20.0), metric));
    return MakeMill<cadcam::kxSpherMill>(cadcam::kxTool::Holder(cadcam::kxMeshSolidDefinition<double>(cube)));
}

/// So that the side of one of the tool's primitives passes close by a vertex.
kxFrame PickGrazingFrame(const Scene& scene, const kxCollTool& tool, Random& random)
{
    std::vector<const kxCollPrimitiveGeo*> primitives;
    for (const kxCollToolPart* part : tool.GetParts())
        for (const kxPrimitiveVector& vector : part->vectors)
            for (const auto& primitive : vector)
                primitives.push_back(primitive.get());
    // Both bounds of Integer are included, hence the minus 1. The tool needs at least one
    // primitive.
    const kxCollPrimitiveGeo& primitive = *primitives[random.Integer(0, int(primitives.size()) - 1)];
    // One share serves both radius and height, which keeps the point on the straight line from
    // bottom to top. For radii 2 and 4, heights 0 and 10 and a share of 0.5, it lies at radius 3
    // and height 5.
    const double share = random.Number(0.0, 1.0);
    const kxFrame frame = scene.PickFrame(random, 0.5);
    // The cross product with any direction is square to the axis, so this points straight out of
    // the side.
    const Point outwards = CrossProduct(frame.GetAxis(), random.Direction3d<double>()).GetNormalized();
    // The side's point opposite to outwards, at the chosen height, lands on the origin of the
    // picked frame: the shift takes off exactly the height and radius that lead to it.
    return Shift(frame, std::lerp(primitive.GetBottomRadius(), primitive.GetTopRadius(), share) * outwards -
                            std::lerp(primitive.GetBottomHeight(), primitive.GetTopHeight(), share) * frame.GetAxis());
}

void ExpectAnswersOfALoop(const Scene& scene, const ToolPointer& tool, Random& random, int cases)
{
    const kxCollOpToolParams offsets[] = {{}, {0.1, 0.0, 0.0}, {0.0, 1.5, 1.5}};
    CollOperation operation = MakeOperation(scene.mesh, tool);
    // The manager takes the operation's own part parameters, so that the loop tests the same parts
    // as the operation does.
    kxToolManager manager(false, false, 0.01, scene.mesh);
    manager.SetToolInfo(tool, {}, operation.GetPartParams(), metric, false);
    for (int i = 0; i < cases; ++i)
    {
        SCOPED_TRACE(i);
        // Offsets change in steps of three and the kinds of frame in steps of two, so six cases
        // cover every pair.
        const kxCollOpToolParams& params = offsets[i % 3];
        // Fetched before the frame is picked, because a grazing frame depends on the radii with
        // the offsets applied.
        kxCollTool& primitives = *manager.GetTool(params);
        const kxFrame frame = i % 2 == 0 ? scene.PickFrame(random, 15.0) : PickGrazingFrame(scene, primitives, random);
        primitives.SetPosition(frame);
        // Has to be taken before SetMotion below, which sets the same primitives moving.
        const Everything atRest(primitives, *scene.mesh);
        ASSERT_EQ(operation.CheckPosition(frame, params), atRest.parts != 0);
        ASSERT_EQ(operation.CheckPositionParts(frame, params), atRest.parts);

        const kxFrameMove move = Scene::PickMove(random, frame);
        primitives.SetMotion(move);
        const Everything moving(primitives, *scene.mesh);
        const auto& expected = moving.intervals.GetIntervals();
        ASSERT_EQ(operation.CheckMotion(move, params), moving.parts != 0);
        ASSERT_EQ(operation.CheckMotionParts(move, params), moving.parts);
        kxParamIntervalList intervals;
        operation.GetCheckInfo(intervals, move, params, nullptr);
        // The intervals must be equal to the last bit, whereas the first collision may differ by
        // 1e-6.
        ASSERT_EQ(intervals.GetIntervals(), expected);
        // A result of 1 stands for a motion without a collision interval.
        ASSERT_NEAR(operation.GetFirstCollisionParameter(move, params), expected.empty() ? 1.0 : expected[0].GetStart(),
                    1e-6);
    }
}

/// A drop by retraction ends early where the mesh finds room beside a neck or in a groove. One by sweep doesn't.
enum class Outline
{
    // Both ways to drop must end within 1e-5 of each other.
    Widening,
    // The drop by retraction may end lower than the sweep, but not higher by 1e-5 or more.
    Any
};

void ExpectJustFreeAfterDrops(const Scene& scene, const ToolPointer& tool, Outline outline, Random& random, int cases)
{
    CollOperation operation = MakeOperation(scene.mesh, tool, GetPartsWithExtender());
    // Just free means free here, yet colliding 1e-3 back against the direction. That catches a
    // result that went too far as well as one that stopped too soon.
    const auto expectJustFree = [&](const kxFrame& frame, const Point& direction)
    {
        EXPECT_FALSE(operation.CheckPosition(frame, {}));
        EXPECT_TRUE(operation.CheckPosition(Shift(frame, -1e-3 * direction), {}));
    };
    for (int i = 0; i < cases && !testing::Test::HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        const kxFrame frame = scene.PickFrame(random, 2.0);
        const Point direction = random.Direction3d<double>();
        // The result is a multiple of the vector passed in: 0.5 of a vector of length 4 moves the
        // tool by 2. Without a move the tool must have been free at the start.
        if (const double share = operation.RetractAlongVector(frame, 4.0 * direction, {}); share > 0.0)
            expectJustFree(Shift(frame, 4.0 * share * direction), direction);
        else
            EXPECT_FALSE(operation.CheckPosition(frame, {}));

        // The direction has length 3, so the drops can't rely on a unit vector.
        const DropLine line{frame.GetOrigin(), 3.0 * frame.GetAxis()};
        const DropTool3dResult dropped = operation.DropTool3d(line, {});
        const DropTool3dResult swept = operation.SweepDropTool3d(line, {});
        // The lines start from frames picked in the scene, so a drop that finds nothing is an
        // error.
        ASSERT_FALSE(dropped.isFree || swept.isFree);
        expectJustFree(kxFrame(dropped.point, line.direction, alongX), frame.GetAxis());
        EXPECT_LT(DotProduct(dropped.point - swept.point, frame.GetAxis()), 1e-5);
        EXPECT_TRUE(outline == Outline::Any || (dropped.point - swept.point).Length() < 1e-5);
        // The swept point may lie a trace too deep and is raised by 1e-5 first. The colliding
        // check is then still 9.9e-4 below it.
        expectJustFree(kxFrame(swept.point + 1e-5 * frame.GetAxis(), line.direction, alongX), frame.GetAxis());

        // Only the x and y of the frame count here, since this drop runs along z with the tool
        // upright.
        const auto [x, y, z] = frame.GetOrigin();
        expectJustFree(kxFrame({x, y, operation.DropTool2d(x, y, {}).z}, up, alongX), up);
    }
}

template <class Tool>
class CollOperationWithTool : public testing::Test
{
protected:
    static ToolPointer MakeTool(Random& random) { return ToolPointer(new Tool(MakeConvertibleTool<Tool>(random))); }

    /// Its triangles are small, so that the balls round them leave a filter little slack.
    const Scene scene{"", Optimise({Share(MakeTorusMesh<double>(2.0, 0.7, 20, 8))})};
};

class CollOperationInScene : public testing::TestWithParam<Scene>
{
protected:
    // Refers to the test's parameter, which outlives the fixture.
    const Scene& scene = GetParam();
    // Each test gets a fresh generator with a fixed seed, so a failing case can be repeated.
    Random random{1};
};

} // namespace

INSTANTIATE_TEST_SUITE_P(, CollOperationInScene, testing::ValuesIn(MakeScenes()));
TYPED_TEST_SUITE(CollOperationWithTool, ConvertibleTools);

TEST_P(CollOperationInScene, AnswersAsALoopOverAllTriangles)
{
    for (const ToolPointer& tool : {MakeBallMill(), MakeBullMill()})
        ExpectAnswersOfALoop(scene, tool, random, GetCaseCount(25));
}

TYPED_TEST(CollOperationWithTool, AnswersAsALoopOverAllTriangles)
{
    Random random(1);
    // Nine cases use each of the three offsets three times.
    for (int i = 0; i < GetCaseCount(4) && !this->HasFailure(); ++i)
        ExpectAnswersOfALoop(this->scene, this->MakeTool(random), random, 9);
}

TEST_P(CollOperationInScene, FindsTheFirstCollisionThatSamplingFinds)
{
    CollOperation operation = MakeOperation(scene.mesh, MakeBullMill());
    // At the first contact the tool may only just touch, which a check can miss. Growing it by
    // 1e-3 turns that into a clear hit.
    const kxCollOpToolParams grown{0.0, 1e-3, 1e-3};
    int contacts = 0;
    for (int i = 0; i < GetCaseCount(120); ++i)
    {
        const kxFrameMove away = Scene::PickMove(random, scene.PickFrame(random, 6.0));
        const kxFrameMove move(away.GetEnd(), away.GetStart());
        const double first = operation.GetFirstCollisionParameter(move, {});
        if (first < 1.0)
        {
            ASSERT_TRUE(operation.CheckPosition(move.GetFrameAt(first), grown)) << i;
        }
        // Counts only motions that start free and collide on the way, as 0 means a collision at
        // the start and 1 none at all.
        contacts += first > 0.0 && first < 1.0;
        constexpr int samples = 100;
        // The samples stop short of the contact: for a first of 0.5 they run from 0 to 0.4995 in
        // steps of about 0.005. If the motion starts in collision there is nothing to sample.
        for (int k = 0; k < samples && first > 0.0; ++k)
            ASSERT_FALSE(operation.CheckPosition(move.GetFrameAt(0.999 * first * k / (samples - 1)), {})) << i;
    }
    // Without some contacts on the way the checks above would prove little.
    EXPECT_GT(contacts, 5);
}

TEST_P(CollOperationInScene, RetractsAndDropsAToolUntilItIsJustFree)
{
    for (const ToolPointer& tool : {MakeBallMill(), MakeBullMill()})
        ExpectJustFreeAfterDrops(scene, tool, Outline::Widening, random, GetCaseCount(12));
}

TYPED_TEST(CollOperationWithTool, RetractsAndDropsItUntilItIsJustFree)
{
    Random random(2);
    // These tools may have necks or grooves, so the two drops needn't end at the same height.
    for (int i = 0; i < GetCaseCount(4); ++i)
        ExpectJustFreeAfterDrops(this->scene, this->MakeTool(random), Outline::Any, random, 3);
}

TEST(CollOperation, DropsOntoASlopeAndBesideIt)
{
    // The plane z = x, which a ball of 5 touches 45 degrees from its tip.
    const auto slope = Optimise({Share(MakePlate({-6.0, -6.0, -6.0}, {12.0, 0.0, 12.0}, {0.0, 12.0, 0.0}, 5, 5))});
    CollOperation operation = MakeOperation(slope, MakeBallMill(), GetPartsWithExtender());
    // The contact is 5 / sqrt(2) = 3.54 from the axis, and as z = x also 3.54 high. The ball's
    // centre is as much again above it, at 7.07, which puts the tip at 2.07.
    const double touch = 5.0 / std::sqrt(2.0);
    const DropTool2dResult dropped = operation.DropTool2d(0.0, 1.0, {});
    EXPECT_FALSE(dropped.isFree);
    EXPECT_NEAR(dropped.z, 2.0 * touch - 5.0, 1e-6);
    EXPECT_LT((dropped.contactPoint - Point(touch, 1.0, touch)).Length(), 1e-5);

    // Beside it the holder's cylinder lands on the upper edge. So it does without the parts below it.
    EXPECT_NEAR(operation.DropTool2d(24.0, 0.0, {}).z, 6.0 - 55.0, 1e-5);
    kxCollOpPartParams holderOnly = GetPartsWithExtender();
    holderOnly.activeParts = cadcam::HOLDER_PART;
    holderOnly.tipActive = false;
    EXPECT_NEAR(MakeOperation(slope, MakeBallMill(), holderOnly).DropTool2d(24.0, 0.0, {}).z, 6.0 - 55.0, 1e-5);

    // Now the edge is 21 from the axis, out of the holder's reach. A free drop must say so and
    // leave its coordinates at the values for none.
    const DropTool2dResult beside = operation.DropTool2d(27.0, 0.0, {});
    EXPECT_TRUE(beside.isFree);
    EXPECT_EQ(beside.z, noCoordinate);
    const DropLine past{{500.0, 0.0, 0.0}, up};
    for (const DropTool3dResult& result : {operation.DropTool3d(past, {}), operation.SweepDropTool3d(past, {})})
        EXPECT_TRUE(result.isFree && result.point == noPoint && result.contactPoint == noPoint);
    EXPECT_TRUE(operation.DropTool3d({{27.0, 0.0, 0.0}, up}, {}).isFree);
    EXPECT_TRUE(operation.SweepDropTool3d({{27.0, 0.0, 0.0}, up}, {}).isFree);

    // Repeats the drop one level lower, with a tool from the manager and without the operation.
    kxToolManager manager(false, false, 0.01, slope);
    manager.SetToolInfo(MakeBallMill(), {}, operation.GetPartParams(), metric, false);
    kxCheckCollToolInfo info(*slope, CheckStrategy::FilterManager(new kxCollFilterManager(*slope)));
    EXPECT_NEAR(info.DropTool2d(*manager.GetTool({}), 0.0, 1.0).z, dropped.z, 1e-6);
    // The axis goes through the edge at height 6. The ball grown by 1 rests on it with its lowest
    // point, so the tip stays at 7.
    EXPECT_NEAR(info.DropTool2d(*manager.GetTool({0.0, 1.0, 1.0}), 6.0, 0.0).z, 7.0, 1e-6) << "grown, on the edge";
}

TEST(CollOperation, MeasuresTheWayToACollisionAndOutOfOne)
{
    CollOperation operation = MakeOperation(MakeFloor(), MakeBullMill());
    const auto measure = [&](double z, const Point& direction)
    { return operation.GetDistanceAlongDirection(kxFrame(z * up, up, alongX), direction, 10.0, {}); };
    // Distances are true lengths, whatever the length of the direction. From a height of 3 the
    // slanted one needs 3 / 0.6 = 5. A start at 11 finds nothing within the limit of 10 and gives
    // 1e308, and one that is 2 too deep gives the way out as -2.
    const struct
    {
        double z;
        Point direction;
        bool isFree;
        double distance;
    } cases[] = {{3.0, -2.0 * up, false, 3.0},
                 {3.0, {4.0, 0.0, -3.0}, false, 5.0},
                 {11.0, -up, true, 1e308},
                 {-2.0, -up, false, -2.0},
                 {0.0, -up, false, 0.0}};
    for (const auto& [z, direction, isFree, distance] : cases)
    {
        EXPECT_EQ(measure(z, direction).isFree, isFree) << z;
        EXPECT_NEAR(measure(z, direction).distance, distance, 1e-6) << z;
    }
    // A direction of no length is refused.
    EXPECT_CODE(measure(3.0, {}), 2189);
}

TEST(CollOperation, ChecksAHolderThatIsAMesh)
{
    // A wall at x = 30 that only the cube, 40 to 60 above the tip, can reach from the origin.
    const auto wall = Optimise({Share(MakePlate({30.0, -50.0, 45.0}, {0.0, 100.0, 0.0}, 100.0 * up, 4, 4))});
    CollOperation operation = MakeOperation(wall, MakeMillWithMeshHolder(), GetPartsWithExtender());
    kxCollOpPartParams parts = operation.GetPartParams();
    // Without the extender only the cube can be the cause of a hit on the wall.
    parts.extenderActive = false;
    operation.SetPartParams(parts);
    const auto at = [](double x, double z = 0.0) { return kxFrame({x, 0.0, z}, up, alongX); };
    // The cube's face is 15 ahead of the axis, so it ends at 29.99 here and at 30.01 below. The 8
    // is the bit of the fourth part, the holder.
    EXPECT_EQ(operation.CheckPositionParts(at(14.99), {}), 0u);
    EXPECT_EQ(operation.CheckPositionParts(at(15.01), {}), 8u);

    const kxCollOpToolParams grown{0.0, 2.0, 2.0};
    // Growth by 2 must close a gap of 1.99 and leave one of 2.01 open.
    for (const double gap : {1.99, 2.01})
    {
        EXPECT_EQ(operation.CheckPosition(at(15.0 - gap), grown), gap < 2.0) << "beside";
        // The cube's top is at 60 - 15 - gap, just under the wall's lower edge at 45. In the next
        // line its bottom is at 40 + 105 + gap, just over the upper edge at 145.
        EXPECT_EQ(operation.CheckPosition(at(20.0, -15.0 - gap), grown), gap < 2.0) << "above";
        EXPECT_EQ(operation.CheckPosition(at(16.0, 105.0 + gap), grown), gap < 2.0) << "below";
    }

    // The front face meets the wall at x = 30 - 15 = 15 and the back face leaves it at x = 30 + 5
    // = 35. Over a way of 100 that gives 0.15 and 0.35.
    const kxFrameMove through(at(0.0, -10.0), at(100.0, -10.0));
    kxParamIntervalList intervals;
    // Asking a clone shows that it takes over the tool and the changed part parameters.
    operation.Clone()->GetCheckInfo(intervals, through, {}, nullptr);
    ASSERT_EQ(intervals.GetIntervals().size(), 1u);
    EXPECT_NEAR(intervals.GetIntervals()[0].GetStart(), 0.15, 1e-6);
    EXPECT_NEAR(intervals.GetIntervals()[0].GetEnd(), 0.35, 1e-6);
    // The vector has length 1, so the result is the way itself, from 18 back to 15. It may exceed
    // 1.
    EXPECT_NEAR(operation.RetractAlongVector(at(18.0), -alongX, {}), 3.0, 1e-5);

    // In a turn the holder goes on an arc, far from the chord between its ends.
    const kxFrameMove swing(at(0.0), kxFrame({}, {1.0, 0.0, 0.2}, alongX));
    const double first = operation.GetFirstCollisionParameter(swing, {});
    // Free just before and colliding just after pins the parameter to 1e-6 without a formula for
    // the arc.
    EXPECT_FALSE(operation.CheckPosition(swing.GetFrameAt(first - 1e-6), {}));
    EXPECT_TRUE(operation.CheckPosition(swing.GetFrameAt(first + 1e-6), {}));

    operation.SetPartParams(GetPartsWithExtender());
    // The cube's bottom, 40 above the tip, comes to rest on the wall's upper edge: 145 - 40 = 105.
    EXPECT_NEAR(operation.DropTool2d(18.0, 0.0, {}).z, 105.0, 1e-5);
}

TEST(CollOperation, FindsEveryGrazeOfAHolderThatIsAMesh)
{
    // The cube's upright edge at (15, 10) reaches 18.03 from the axis. A needle points at it from a little less.
    const double reach = std::hypot(15.0, 10.0);
    const Point diagonal = Point(15.0, 10.0, 0.0) / reach;
    const Point across = CrossProduct(up, diagonal);
    Random random(1);
    for (int i = 0; i < GetCaseCount(60); ++i)
    {
        // Even cases reach into the cube's path by the depth, odd ones stay clear of it by as
        // much.
        const double depth = (i % 2 == 0 ? 1.0 : -1.0) * random.Number(0.02, 0.2);
        // A grown holder reaches farther by the margin, so the needle moves out with it. With a
        // margin of 0.5 and a depth of 0.1 its tip is at 18.43 and the edge reaches 18.53.
        const double margin = random.Integer(0, 1) * 0.5;
        // A height of 50 is halfway up the cube, away from its top and bottom.
        const Point tip = (reach + margin - depth) * diagonal + 50.0 * up;
        CollOperation operation =
            MakeOperation(Optimise({Share(MakePlate(tip, 5.0 * diagonal, 0.01 * up, 1, 1))}), MakeMillWithMeshHolder());
        const auto spun = [](double angle) { return kxFrame({}, up, {std::cos(angle), std::sin(angle), 0.0}); };
        // One is negative and the other positive, so both motions pass the needle somewhere
        // between their ends.
        const double before = -random.Number(0.1, 1.0);
        const double after = random.Number(0.1, 1.0);
        // The straight motion is 400 to 4000 long and touches the needle for a tiny part of it,
        // which sampling would miss. The other turns the tool about its axis and brings the edge
        // to the needle at angle 0.
        const kxFrameMove moves[] = {{2000.0 * before * across, 2000.0 * after * across, up},
                                     {spun(before), spun(after)}};
        for (const kxFrameMove& move : moves)
            ASSERT_EQ(operation.CheckMotion(move, {0.0, margin, margin}), depth > 0.0) << i << " " << &move - moves;
    }
}

TEST(CollOperation, AnswersAlikeHoweverFarATriangleReaches)
{
    Random random(1);
    int hits = 0;
    const int cases = GetCaseCount(400);
    for (int i = 0; i < cases; ++i)
    {
        SCOPED_TRACE(i);
        const TriangleOfAnySize triangle(random);
        // Both operations get the same triangle and differ only in how far it reaches.
        const auto makeOperation = [&](double size)
        {
            const auto corners = triangle.GetCorners(size);
            const Mesh mesh(std::vector(corners.begin(), corners.end()), {{{0, 1, 2}}}, metric);
            return MakeOperation(Optimise({Share(mesh)}), MakeBullMill());
        };
        // Powers of two from 1 up to 2^40, about 1e12.
        const double size = std::ldexp(1.0, random.Integer(0, 40));
        // Capped at 1024, which serves as the reference. For smaller sizes both operations are
        // alike.
        CollOperation usual = makeOperation(std::min(size, 1024.0));
        CollOperation vast = makeOperation(size);
        for (int k = 0; k < 5; ++k)
        {
            // The tool starts near the triangle's place, where the part that was cut off makes no
            // difference.
            const kxFrame start(triangle.GetPlace() + random.Point3d<double>(30.0),
                                k % 2 ? random.Direction3d<double>() : up, alongX);
            const kxFrameMove move = Scene::PickMove(random, start);
            const bool isHit = usual.CheckMotion(move, {});
            hits += isHit;
            ASSERT_EQ(vast.CheckMotion(move, {}), isHit) << size;
            ASSERT_NEAR(vast.GetFirstCollisionParameter(move, {}), usual.GetFirstCollisionParameter(move, {}), 1e-5);
            ASSERT_EQ(vast.CheckPositionParts(start, {}), usual.CheckPositionParts(start, {}));
        }
    }
    // Each triangle sees five motions. More than one fifth and less than four fifths of them must
    // hit, so that both answers are well covered.
    EXPECT_GT(hits, cases);
    EXPECT_LT(hits, 4 * cases);
}

TEST(CollOperation, ReportsProgressOfIntervalsAndCanBeCancelled)
{
    CollOperation operation = MakeOperation(MakeFloor(), MakeBallMill());
    // The tip meets the floor at z = 0, halfway down, hence the 0.5 below.
    const kxFrameMove plunge(10.0 * up, -10.0 * up, up);
    kxParamIntervalList intervals;
    const ProgressListener listener;
    operation.GetCheckInfo(intervals, plunge, {}, listener.GetHandler());
    EXPECT_EQ(listener.GetPercentages().back(), 100.0);
    EXPECT_NEAR(intervals.GetIntervals().at(0).GetStart(), 0.5, 1e-6);
    // This listener breaks off early, and the call must end with the code for that instead of
    // returning intervals.
    const ProgressListener impatient(20.0);
    EXPECT_CODE(operation.GetCheckInfo(intervals, plunge, {}, impatient.GetHandler()), 6000);
}

TEST(CollOperation, RefusesWhatItCannotAnswer)
{
    // Built by hand, because MakeOperation would already set a tool.
    CollOperation operation(metric, MakeFloor(), kxCollOpPartParams::OfParts(15), 0.01);
    EXPECT_MESSAGE(operation.CheckPosition({}, {}), L"kxTool must be set before setting toolinfo");
    operation.SetTool(MakeBallMill(), {}, false);
    // Each kind of drop refuses these part parameters with a code of its own. The tests that do
    // drop a tool take theirs from GetPartsWithExtender.
    EXPECT_CODE(operation.DropTool3d({{}, up}, {}), 5051);
    EXPECT_CODE(operation.DropTool2d(0.0, 0.0, {}), 5400);
    EXPECT_CODE(operation.SweepDropTool3d({}, {}), 2189);

    // Without active parts nothing can collide. The plunge through the floor is then free and no
    // error.
    operation.SetPartParams(kxCollOpPartParams::OfParts(0));
    const kxFrameMove plunge(10.0 * up, -10.0 * up, up);
    EXPECT_FALSE(operation.CheckMotion(plunge, {}));
    EXPECT_EQ(operation.GetFirstCollisionParameter(plunge, {}), 1.0);
}

TEST(CollOperation, ChecksWithoutAllocating)
{
    const Scene scene{"", Optimise({Share(MakeWaves(60.0, 30))})};
    for (const ToolPointer& tool : {MakeBallMill(), MakeMillWithMeshHolder()})
    {
        CollOperation operation = MakeOperation(scene.mesh, tool, GetPartsWithExtender());
        // Called before the counter is set, so that whatever it allocates doesn't count.
        operation.GetToolSize({});
        Random random(1);
        // Set right before the loop. Only allocation is of interest in there, so the answers are
        // dropped.
        failingAllocation = 0;
        for (int i = 0; i < 20; ++i)
        {
            const kxFrameMove move = Scene::PickMove(random, scene.PickFrame(random, 10.0));
            operation.CheckPositionParts(move.GetStart(), {});
            operation.CheckMotionParts(move, {});
            operation.GetFirstCollisionParameter(move, {});
            operation.DropTool2d(i, 0.0, {});
        }
        // An untouched 0 means that nothing was allocated. The exchange puts back -1 before a
        // failure is reported, as the report itself needs memory.
        EXPECT_EQ(std::exchange(failingAllocation, -1), 0);
    }
}

TEST(CollOperation, ClonesCheckOnThreadsOfTheirOwn)
{
    const Scene scene{"", Optimise({Share(MakeWaves(60.0, 20))})};
    // Starts its own generator from the same seed, so every operation gets the same 40 motions and
    // offsets of 0, 0.5 and 1 in turn.
    const auto answer = [&](CollOperationIf& operation)
    {
        Random random(1);
        std::vector<std::uint32_t> parts;
        for (int i = 0; i < 40; ++i)
            parts.push_back(operation.CheckMotionParts(Scene::PickMove(random, scene.PickFrame(random, 20.0)),
                                                       {0.0, 0.5 * (i % 3), 0.5 * (i % 3)}));
        return parts;
    };
    CollOperation original = MakeOperation(scene.mesh, MakeMillWithMeshHolder());
    original.GetToolSize({});
    std::vector<std::uint32_t> answers[3];
    {
        // The threads join at the end of this block, before the answers are read.
        std::vector<std::jthread> threads;
        // The clone is made here on the main thread and then belongs to its thread alone. Each
        // thread writes only to its own result.
        for (auto& result : answers)
            threads.emplace_back([&, clone = original.Clone()] { result = answer(*clone); });
    }
    for (const auto& result : answers)
        EXPECT_EQ(result, answer(original));
}
