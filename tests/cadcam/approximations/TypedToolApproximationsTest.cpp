/*
 * Checks the outlines that tool approximations give for many kinds of revolved tool, at zero,
 * positive and negative offsets. A tool goes through the creator as a visitor, and the resulting
 * approximation yields a profile in the half plane of radius x and height y, for a chosen mask of
 * tool parts. Broad tests draw tools from seeded generators and compare that profile with a closed
 * form, with the plain profile or with general rules of soundness. The later tests pin exact
 * joints for single tools, where offset, steps and arbors are treated in a particular way.
 */
#include "cadcam/approximations/TypedToolApproximations.h"

#include "cadcam/approximations/kxRevolvedToolApproximationCreator.h"
#include "cadcam/approximations/kxtoolapproximationException.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/transform/ProfileTransformations.h"
#include "support/Exceptions.h"
#include "support/OutlineOracle.h"
#include "support/RandomRevolvedTools.h"
#include "support/RevolvedToolOutline.h"

using namespace cadcam;

namespace
{

using Contour = kx2dContour<double>;
using Points = kx2dPolyLine<double>::Points;
using Shoulder = kxTypedRevolvedTool::Shoulder;

constexpr auto metric = measures::Units::METRIC;
constexpr auto given = CornerRadiusType::Given;
constexpr std::int32_t shaftParts = CUTTING_PART | NON_CUTTING_PART;
const kxTool::Holder noHolder(metric);
const kxTool::Arbor noArbor(metric);

auto Approximate(const kxTool& tool, double offset)
{
    // The creator is a visitor, so the tool's own type decides which approximation it builds. A
    // positive offset shrinks the tool and a negative one thickens it.
    kxRevolvedToolApproximationCreator<double> creator(0.001, offset);
    tool.AcceptVisitor(creator);
    return creator.GetApproximation();
}

Contour GetProfile(const kxTool& tool, double offset, std::int32_t partMask)
{
    Contour profile;
    return Approximate(tool, offset)->GetProfileContour(profile, SelectToolParts(partMask), false);
}

/// The joints, to four decimals.
Points GetJoints(const Contour& contour)
{
    // One start point and then the end of each element, so a contour of n elements gives n + 1
    // joints. Whether an element is a line or an arc is lost here.
    Points joints{contour.GetStartPoint()};
    for (const auto& element : contour.GetElements())
        joints.push_back(element->GetEndPoint());
    // Dividing a whole number by 1e4 gives the double nearest to that decimal, which is also what
    // a literal such as 1.1416 becomes. That lets the tests compare joints with == instead of a
    // tolerance.
    for (auto& joint : joints)
        joint = {std::round(joint.x * 1e4) / 1e4, std::round(joint.y * 1e4) / 1e4};
    return joints;
}

OutlineOracle GetSection(const Contour& profile)
{
    // The profile runs up one side of the axis. Its mirror image, reversed, runs down the other
    // side, so the two together go round the full section in one sense.
    Contour mirrored = MirrorContour(profile, false);
    mirrored.Reverse();
    return OutlineOracle(std::vector{profile, mirrored});
}

RevolvedTools MakeTools(RevolvedTools (*make)(Random&), int rounds)
{
    RevolvedTools tools;
    // The seed is fixed, so every run sees the same tools. One generator serves all rounds, which
    // makes the rounds differ from each other.
    Random random(5);
    for (int i = 0; i < GetCaseCount(rounds); ++i)
        for (const auto& tool : make(random))
            tools.push_back(tool);
    return tools;
}

std::string Describe(const kxTypedRevolvedTool& tool)
{
    const Shoulder& shoulder = tool.GetShoulderDefinitionExtender();
    return (testing::Message() << "type " << int(tool.GetType()) << ", diameter " << tool.GetDiameter() << ", flute "
                               << tool.GetFluteLength() << " of " << tool.GetShoulderLength() << ", shoulder "
                               << shoulder.GetShoulderDiameter() << " from " << shoulder.GetShoulderBaseLength())
        .GetString();
}

// Samples heights at random and compares the section with the radius the closed form gives there.
// Two assertions work together: nothing may stick out beyond the radius, and the radius itself
// must lie on the outline.
void ExpectClosedForm(const kxTypedRevolvedTool& tool)
{
    SCOPED_TRACE(Describe(tool));
    const RevolvedToolOutline expected(tool);
    Random random(1);
    // The mask has one bit per part. The single parts come first, then neighbours (3), then a
    // choice that skips a part (5), and finally all four (15).
    for (const std::int32_t parts : {1, 2, 4, 8, 3, 5, 15})
    {
        const Contour profile = GetProfile(tool, 0, parts);
        // A tool may lack a part, which leaves an empty profile. Otherwise the elements must meet
        // exactly, as the tolerance is zero.
        ASSERT_TRUE(profile.GetElements().empty() || profile.IsContinuous(0));
        const OutlineOracle section = GetSection(profile);
        for (int i = 0; i < 40; ++i)
        {
            // The three ceilings take turns. The first keeps a third of the samples low, where the
            // tip is: up to 5 for a diameter of 10. The last lies 1 above the tool, so that
            // heights without material are tried too.
            const double top[] = {tool.GetDiameter() / 2, tool.GetShoulderLength(), expected.GetTop() + 1};
            const double z = random.Number(expected.GetBottom(), top[i % 3]), radius = expected.GetRadius(z, parts);
            ASSERT_FALSE(section.IsInside({radius + 0.002, z})) << "parts " << parts << " at " << z;
            // Where the closed form has next to no radius there is no outline to be near, so the
            // first assertion alone decides.
            ASSERT_TRUE(radius < 0.002 || section.GetDistance({radius, z}) < 2e-5) << "parts " << parts << " at " << z;
        }
    }
}

TEST(TypedToolApproximations, DefaultToolsHaveTheirClosedForm)
{
    for (const auto& tool : MakeDefaultRevolvedTools())
        ExpectClosedForm(*tool);
}

TEST(TypedToolApproximations, RandomToolsHaveTheirClosedForm)
{
    for (const auto& tool : MakeTools(MakeRandomRevolvedTools, 8))
        ExpectClosedForm(*tool);
}

TEST(TypedToolApproximations, FlutesMayEndWithinTheTip)
{
    for (const auto& tool : MakeTools(MakeOddRevolvedTools, 8))
        ExpectClosedForm(*tool);
}

TEST(TypedToolApproximations, AShrunkToolLiesInsideAndNearThePlainOne)
{
    Random random(2);
    for (const auto& tool : MakeTools(MakeRandomRevolvedTools, 8))
    {
        // Between 1% and 15% of the radius, so the offset suits large and small tools alike.
        const double offset = random.Number(0.01, 0.15) * tool->GetDiameter() / 2;
        SCOPED_TRACE(Describe(*tool) + ", offset " + std::to_string(offset));
        const Contour shrunk = GetProfile(*tool, offset, shaftParts);
        // Both ends must lie on the axis exactly, or the section made with the mirror image would
        // have a gap there.
        EXPECT_EQ(shrunk.GetStartPoint().x, 0);
        EXPECT_EQ(shrunk.GetEndPoint().x, 0);
        const OutlineOracle plain = GetSection(GetProfile(*tool, 0, shaftParts));
        const kx2dPolyLine<double> points = kx2dGeometryPolygonizer<double>::ToPolyLine(shrunk, 0.001);
        for (const auto& point : points.GetPoints())
        {
            // The signed distance is negative inside, so depth counts inwards. It needn't equal
            // the offset: a 90 degree drill tip lifted by 0.1 along the axis is just 0.07 away
            // from the plain cone. Hence a range is checked and not a value.
            const double depth = -plain.GetSignedDistance(point);
            // The pilot of a centre drill gets shorter, which lowers the cone above it.
            ASSERT_GT(depth, tool->GetType() == ToolType::CtrDrill ? -offset : -1e-6) << point.x << " " << point.y;
            ASSERT_LT(depth, 2.3 * offset) << point.x << " " << point.y;
        }
    }
}

TEST(TypedToolApproximations, OffsetsThatEatSmallFeaturesLeaveASoundProfile)
{
    Random random(3);
    auto tools = MakeTools(MakeOddRevolvedTools, 8);
    for (const auto& tool : MakeDefaultRevolvedTools())
        tools.push_back(tool);
    for (const auto& tool : tools)
    {
        // Up to 39% of the radius, enough to swallow small corner radii and short steps, but not
        // the tool.
        const double offset = random.Number(0.15, 0.39) * tool->GetDiameter() / 2;
        SCOPED_TRACE(Describe(*tool) + ", offset " + std::to_string(offset));
        for (const std::int32_t parts : {1, 2, 15})
        {
            Contour profile;
            // Refusing the offset is a valid outcome, but with this one message. The profile is
            // then still empty, and the check below moves on to the next parts.
            try
            {
                profile = GetProfile(*tool, offset, parts);
            }
            catch (const misc::kxException& error)
            {
                EXPECT_EQ(misc::ToStdString(error.GetMessage()), "profile flathnes to large");
            }
            if (profile.GetElements().empty())
                continue;
            ASSERT_TRUE(profile.IsContinuous(0));
            ASSERT_GT(profile.GetBoundingBox().min.x, -1e-5);
            // A part that surrounds the axis without touching it has a closed profile. Any other
            // has to start and end on the axis exactly.
            ASSERT_TRUE(profile.IsClosed() || (profile.GetStartPoint().x == 0 && profile.GetEndPoint().x == 0));
            ASSERT_GT(GetSection(profile).GetArea(), 0);
        }
    }
}

TEST(TypedToolApproximations, AThickenedToolDoesntCrossItself)
{
    Random random(4);
    for (const auto make : {MakeRandomRevolvedTools, MakeOddRevolvedTools})
        for (const auto& tool : MakeTools(make, 8))
        {
            // The minus sign thickens the tool, by 1% to 15% of its radius. Concave corners are
            // where the sides of a thickened profile could run into each other.
            const double offset = -random.Number(0.01, 0.15) * tool->GetDiameter() / 2;
            SCOPED_TRACE(Describe(*tool) + ", offset " + std::to_string(offset));
            EXPECT_FALSE(kx2dSelfIntersectionChecker::IsContourSelfIntersecting(GetProfile(*tool, offset, shaftParts)));
        }
}

TEST(TypedToolApproximations, TheOffsetEntersEachTipInItsOwnWay)
{
    const auto cutting = [](const kxTool& tool, double offset)
    { return GetJoints(Approximate(tool, offset)->GetCuttingContour()); };
    // The tip rises by 0.1 and the cone keeps its 45 degrees, so it reaches the radius of 4.9 at
    // height 5.
    EXPECT_EQ(cutting(kxDrill(10, noHolder, 30, 20, noArbor, 90, metric), 0.1),
              (Points{{0, 0.1}, {4.9, 5}, {4.9, 20}}));
    // Here the outer joint stays on the plain cone, at (4.9, 4.9). With the tip lifted to 0.1 the
    // cone gets slightly flatter.
    EXPECT_EQ(cutting(kxSpotDrill(10, noHolder, 30, 20, noArbor, 90, metric), 0.1),
              (Points{{0, 0.1}, {4.9, 4.9}, {4.9, 20}}));
    // The pilot's tip follows the spot drill: 1.9 / tan 59° = 1.1416. Its upper end drops from 5
    // to 4.9, and the 60 degree cone starts from there: 4.9 + 4 / tan 30° = 11.8282.
    EXPECT_EQ(cutting(kxCtrDrill(12, noHolder, 30, 20, noArbor, 118, 60, 4, 5, metric), 0.1),
              (Points{{0, 0.1}, {1.9, 1.1416}, {1.9, 4.9}, {5.9, 11.8282}, {5.9, 20}}));
    // The share of 0.2 applies to the shrunk radius: 0.2 · 4.9 = 0.98. That is taken off the
    // radius, giving 3.92, and is also the height of the upper joint, counted from zero and not
    // from the lifted face.
    EXPECT_EQ(cutting(kxReamer(10, noHolder, 30, 20, noArbor, metric, 0.2), 0.1),
              (Points{{0, 0.1}, {3.92, 0.1}, {4.9, 0.98}, {4.9, 20}}));
    // The nose radius shrinks from 1 to 0.9 about the same centre. It meets the cone at 0.9 · cos
    // 60° = 0.45, and the cone ends 4.45 / tan 60° = 2.5692 higher.
    EXPECT_EQ(cutting(kxCSink(10, noHolder, 30, 20, noArbor, 1, given, 120, metric), 0.1),
              (Points{{0, 0.1}, {0.45, 0.2206}, {4.9, 2.7898}, {4.9, 20}}));
    // The corner radius becomes 0.9, so the flat ends at 4.9 - 0.9 · tan 22.5° = 4.5272. The upper
    // end of the taper keeps its height of 5.
    EXPECT_EQ(cutting(kxChamferMill(10, noHolder, 30, 20, noArbor, 1, 45, 20, given, metric), 0.1),
              (Points{{0, 0.1}, {4.5272, 0.1}, {5.1636, 0.3636}, {9.9, 5}, {9.9, 20}}));
    // Half the diameter and the radius each lose 0.5, and their sum gives the shaft: 4.5 + 1.5 =
    // 6.
    EXPECT_EQ(cutting(kxRadMill(10, noHolder, 30, 20, noArbor, 2, metric), 0.5),
              (Points{{0, 0.5}, {4.5, 0.5}, {6, 2}, {6, 20}}));
}

TEST(TypedToolApproximations, AStepGoesToThePartWhoseFaceItIs)
{
    // The shoulder is wider than the tap, so the step from 3 to 6 faces down and belongs to the
    // shoulder. Below, the shoulder is narrower than the mill, and the step from 3 to 2 faces up
    // and belongs to the cutting part.
    const kxTapRH tap(6, noHolder, 30, 20, noArbor, 0, given, 180, 0, Shoulder(12, 20, metric), metric);
    EXPECT_EQ(GetJoints(Approximate(tap, 0)->GetNonCuttingContour()), (Points{{3, 20}, {6, 20}, {6, 30}}));
    const kxEndMill mill(6, noHolder, 30, 20, noArbor, Shoulder(4, 20, metric), metric);
    EXPECT_EQ(GetJoints(Approximate(mill, 0)->GetCuttingContour()), (Points{{0, 0}, {3, 0}, {3, 20}, {2, 20}}));
}

TEST(TypedToolApproximations, TheShaftOfASlotMillReachesFromItsDiscToItsArbor)
{
    const kxSlotMill mill(50, noHolder, 4, noArbor, 1, given, 30, Shoulder(10, 4, metric), metric);
    // The disc loses 0.5 on both faces and its corner radius drops from 1 to 0.5. The shaft has to
    // start at the lowered face, 3.5, or a gap would open between them.
    kxSlotMillApproximation<double> approximation(&mill, 0.01, 0.5);
    EXPECT_EQ(GetJoints(approximation.GetCuttingContour()),
              (Points{{0, 0.5}, {24, 0.5}, {24.5, 1}, {24.5, 3}, {24, 3.5}, {0, 3.5}}));
    EXPECT_EQ(GetJoints(approximation.GetNonCuttingContour()), (Points{{0, 3.5}, {4.5, 3.5}, {4.5, 30}, {0, 30}}));
    EXPECT_MESSAGE(approximation.ApproximateToArbor(), L"Invalid Arbor Profile");

    const kxSlotMill standard;
    kxSlotMillApproximation<double> toArbor(&standard, 0.01, 0.5);
    // This call has to come before the contour is read. The lower face is then lifted to 0.5,
    // while the upper one stays at 4, where the arbor joins.
    toArbor.ApproximateToArbor();
    EXPECT_EQ(GetJoints(toArbor.GetCuttingContour()), (Points{{0, 0.5}, {24.5, 0.5}, {24.5, 4}, {0, 4}}));
}

TEST(TypedToolApproximations, RefuseAnOffsetThatLeavesNoRadius)
{
    for (const auto& tool : MakeDefaultRevolvedTools())
    {
        SCOPED_TRACE(Describe(*tool));
        // Just more than half the diameter, so a plain cylinder would get a negative radius.
        const double offset = tool->GetDiameter() / 2 + 0.01;
        switch (tool->GetType())
        {
        // These have more radius above the tip than the diameter tells, so a profile remains.
        case ToolType::ChamferMill:
        case ToolType::TaperMill:
            EXPECT_GT(GetProfile(*tool, offset, CUTTING_PART).GetBoundingBox().max.x, 1);
            break;
        case ToolType::SpherMill:
        case ToolType::CntrBore:
            EXPECT_MESSAGE(Approximate(*tool, offset), L"profile tolerance larger than toolRadius or cornerRadius");
            break;
        case ToolType::BarrelLensMill:
            EXPECT_MESSAGE(Approximate(*tool, offset), L"Corner radius too large");
            break;
        case ToolType::ConvexTipMill:
            EXPECT_MESSAGE(Approximate(*tool, offset), L"profile flathnes to large");
            break;
        default:
            EXPECT_MESSAGE(Approximate(*tool, offset), L"profile tolerance larger than toolRadius");
        }
    }
}

TEST(TypedToolApproximations, AnArborThatVanishesLeavesTheOtherPartsWhereTheyAre)
{
    // The arbor is 0.5 high and loses 0.3 at either end, which leaves nothing. The holder still
    // starts from 30.5 and not from 30, so its lower face comes to 30.8. The joined profile
    // bridges the gap along the axis.
    const kxEndMill mill(10, CreateHolderFromCylinder(20, 5, metric), 30, 20, CreateArborFromCylinder(1, 0.5, metric),
                         metric);
    EXPECT_TRUE(GetProfile(mill, 0.3, ARBOR_PART).GetElements().empty());
    EXPECT_EQ(GetJoints(GetProfile(mill, 0.3, ALL_TOOL_PARTS)),
              (Points{{0, 0.3}, {4.7, 0.3}, {4.7, 30}, {0, 30}, {0, 30.8}, {9.7, 30.8}, {9.7, 35.2}, {0, 35.2}}));
}

} // namespace
