// Tools and meshes of unusual build, each of which takes a road of its own through the library.

#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "support/CheckerHost.h"
#include "support/Exceptions.h"
#include "support/RandomOutlines.h"
#include "support/Tools.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

using Revolved = cadcam::kxRevolvedSolidDefinition<double>;
using Cutting = cadcam::kxCuttingPartDefinition<double>;
using NonCutting = cadcam::kxNonCuttingPartDefinition<double>;
using Holder = cadcam::kxTool::Holder;
using Arbor = cadcam::kxTool::Arbor;
using Corner = cadcam::kxTPoint3d<float>;

Revolved Revolve(const cadcam::kx2dContour<double>& profile)
{
    return {profile, metric};
}

Revolved Rod(double radius, double bottom, double top)
{
    // Half an outline is enough, since it is turned about z. It starts and ends on the axis and is
    // left open there.
    return Revolve(OutlineBuilder({0, bottom}).LineTo({radius, bottom}).LineTo({radius, top}).LineTo({0, top}));
}

/// Radius 5, flute up to 20 and shaft up to 40.
Tool MillIn(const cadcam::kxSolidDefinition<double>& holder, const Arbor& arbor = Arbor(metric))
{
    // Without an arbor the holder's own origin comes to lie at 40, the top of the mill. A point
    // 0.2 above the foot of such a holder is therefore probed at z = 40.2.
    return Tool(new cadcam::kxEndMill(10, Holder(holder), 40, 20, arbor, metric));
}

Mesh Triangle(const Corner& a, const Corner& b, const Corner& c)
{
    return Mesh(new cadcam::kxTMesh<float>(std::vector{a, b, c},
                                           std::vector<cadcam::kxMeshTriangle<float>>{{{0, 1, 2}}}, metric));
}

Mesh Speck()
{
    // Far smaller than the tolerances used here, so it acts as a single point: it is found when
    // that point lies deep enough in solid material, and isn't when it lies inside a mere surface.
    return Triangle({0, 0, 0}, {0.001f, 0, 0}, {0, 0.001f, 0});
}

Mesh Grain()
{
    return Block({-0.03f, -0.03f, -0.03f}, {0.03f, 0.03f, 0.03f});
}

/// A tool at the origin, and an obstacle to place about it.
class Probe : public Machine
{
public:
    Probe(const Tool& tool, const Mesh& obstacle, bool swept, bool perPart, double tolerance = 0.05, double zone = 0)
        : Machine(tolerance, {}, swept, swept, zone, perPart)
    {
        AddObject(L"T", tool, 0.001);
        AddObject(L"obstacle", obstacle);
        AddCollisionPair(L"T", L"obstacle");
        // The first check is never swept, and the obstacle still lies at the origin. Both are
        // dealt with here, and the events are dropped, so that the tests start with an ordinary
        // second check.
        Check();
    }

    /// The components of the tool that give an event.
    std::string Touch(float x, float y, float z)
    {
        // Start and end are equal. With the end alone, a swept probe would drag the obstacle from
        // the last point to this one and report what lies between.
        ObjectChanged(L"obstacle", At(x, y, z), At(x, y, z));
        std::string components;
        // Nothing found gives an empty string. Checked as a whole the tool answers "T", checked
        // part by part it gives names such as "T (Holder Part)", joined if several parts are hit.
        for (const Heard& heard : Check())
            components += heard.first;
        return components;
    }
};

} // namespace

TEST(OddTools, NoSheetPassesBetweenTwoParts)
{
    // The foot has a blind hole of radius 1 and depth 4, so the seam below it isn't closed across
    // the whole width.
    const Arbor bored(
        Revolve(OutlineBuilder({0, 4}).LineTo({1, 4}).LineTo({1, 0}).LineTo({8, 0}).LineTo({8, 10}).LineTo({0, 10})));
    const Tool saw(new cadcam::kxChainSawTool(Holder(Rod(60, 0, 20)), 20, 0, 0, 100, 5, 500, 300, 60, metric));
    const Tool flaredSaw(new cadcam::kxChainSawTool(Holder(Rod(150, 0, 20)), 20, 0, 0, 60, 5, 500, 490, 200, metric));
    // Its rounded flutes are taken from the profile, its shank from primitives.
    const Tool lensMill(new cadcam::kxConvexTipMill(10, Holder(Rod(20, 0, 30)), 40, 20, Arbor(metric), 1, 20, 1,
                                                    {16, 20, metric}, metric));
    // The wider shank begins 2e-6 below the top at 40, a step far thinner than the tolerance.
    const Tool steppedMill(new cadcam::kxEndMill(10, Holder(Rod(20, 0, 30)), 40, 20, Arbor(Rod(8, 0, 10)),
                                                 {12, 40 - 2e-6, metric}, metric));
    const struct
    {
        const char* name;
        Tool tool;
        bool isSweepable;
    } cases[] = {{"mill", Mill(), true},
                 {"mill with a step at its very top", steppedMill, true},
                 {"bored arbor", MillIn(Rod(20, 0, 30), bored), true},
                 {"extruded holder", MillIn(MakePrism({-10, 0}, {10, 20}, 10)), false},
                 {"lens mill with a wide shank", lensMill, true},
                 {"saw", saw, false},
                 {"saw with a flared blade", flaredSaw, false}};
    const Mesh sheet = Triangle({-500, -500, 0}, {900, -500, 0}, {-500, 900, 0});
    for (const auto& [name, tool, isSweepable] : cases)
        for (int mode = 0; mode < (isSweepable ? 4 : 2); ++mode)
        {
            // Bit 2 of the mode switches sweeping on and bit 1 the check part by part. Tools that
            // can't be swept stop after modes 0 and 1, here and in the tests below.
            Probe probe(tool, sheet, mode & 2, mode & 1);
            for (const int part : {cadcam::CUTTING_PART, cadcam::NON_CUTTING_PART, cadcam::ARBOR_PART})
            {
                // The mesh of a single part serves only to find its top, which is the seam to the
                // next part. The holder is left out because there is open air above it.
                cadcam::kxToolMeshCreator<double> creator(0.01, 0, part);
                tool->AcceptVisitor(creator);
                const auto mesh = creator.GetMesh();
                // A part that the tool lacks has no triangles and is passed over. The steps reach
                // 0.099 to both sides of the seam, beyond the 0.05 by which a part may shrink, so
                // a gap between two shrunken parts would let the sheet through at some step.
                for (int step = -10; step <= 10 && mesh->GetTriangleCount() > 0; ++step)
                    EXPECT_NE(probe.Touch(0, 0, float(mesh->GetBoundingBox().max.z + 0.0099 * step)), "")
                        << name << ", mode " << mode << ", above part " << part << ", step " << step;
            }
        }
}

TEST(OddTools, ADistanceBelowTheToleranceHidesNoCollisionAtASeam)
{
    for (const bool swept : {false, true})
        for (const bool perPart : {false, true})
        {
            // The distance of 0.02 is less than the tolerance of 0.05. A speck right at a seam
            // could then end up as a mere warning, which is why the test below asks for a
            // collision and not just for an event.
            Probe probe(Mill(), Speck(), swept, perPart, 0.05, 0.02);
            // The seams of the mill: flute to shaft, shaft to arbor, arbor to holder. At x = 3 the
            // speck is well inside the radius, so only the seam could hide it.
            for (const float seam : {20.f, 40.f, 50.f})
                for (int step = -12; step <= 12; ++step)
                {
                    const Matrix placement = At(3, 0, seam + 0.0099f * float(step));
                    probe.ObjectChanged(L"obstacle", placement, placement);
                    EXPECT_TRUE(std::ranges::any_of(probe.Check(), &Heard::isCollision))
                        << swept << perPart << " at " << seam << ", step " << step;
                }
        }
}

/// What a machinist expects of each, as points (x, 0, z) in its material and in the open air beside it.
TEST(OddTools, AreCheckedAsTheToolsThatTheyAre)
{
    using namespace cadcam;
    using Shoulder = kxTypedRevolvedTool::Shoulder;
    using Points = std::vector<kxTPoint2d<float>>;
    // Decides how a tool can be probed: a swept one in four modes, a solid one only at rest, and a
    // surface only at rest and with an obstacle that crosses it.
    enum Kind
    {
        Swept,
        Solid,
        Surface
    };
    constexpr auto sharp = CornerRadiusType::None;
    const Holder none(metric), spindle(Rod(20, 0, 30));
    // The screw reaches 12 below its own origin, which lies on top of the slot mill at 4. It
    // therefore spans -8 to 9: (2.5, -7.5) is inside, (0, -8.5) is below it, and the spindle
    // follows from 9 on.
    const Arbor bare(metric), screw(Rod(3, -12, 5));
    // The points follow from the drawing. The first face mill widens at 45 degrees from radius 10
    // to 18, so at height 1 it measures 11 and (12, 1) is free. The chamfer mills start at radius
    // 1: at height 9 the cone measures 10 and holds 9.5, at height 8 it measures 9 and doesn't.
    const struct
    {
        const char* name;
        Tool tool;
        Kind kind;
        Points inside;
        Points outside;
    } cases[] = {
        {"a face mill without a shoulder has a shank as wide as its head",
         ShareTool(kxFaceMill(20, none, 60, 10, bare, 0, 36, 45, sharp, metric)),
         Swept,
         {{9, 0.2f}, {17.5f, 8.5f}, {17.5f, 40}, {17.5f, 59}},
         {{12, 1}, {18.2f, 40}}},
        {"a face mill has the narrow shank that is named",
         ShareTool(kxFaceMill(20, none, 60, 10, bare, 0, 36, 45, sharp, Shoulder(12, 10, metric), metric)),
         Swept,
         {{17.5f, 9.5f}, {5.5f, 40}},
         {{6.5f, 11}, {17.5f, 40}}},
        {"the cone of a chamfer mill goes on above its flutes",
         ShareTool(kxChamferMill(2, none, 40, 5, bare, 0, 45, 20, sharp, Shoulder(12, 15, metric), metric)),
         Swept,
         {{5.5f, 4.8f}, {7.5f, 7}, {9.5f, 9}, {5.5f, 30}},
         {{9.5f, 8}, {8.5f, 13}, {6.5f, 16}}},
        {"and ends where the shoulder begins within it",
         ShareTool(kxChamferMill(2, none, 40, 5, bare, 0, 45, 20, sharp, Shoulder(8, 6, metric), metric)),
         Swept,
         {{6.5f, 5.8f}, {3.5f, 7}},
         {{4.5f, 6.2f}}},
        {"a countersink has a narrow shank",
         ShareTool(kxCSink(20, none, 60, 15, bare, 0, sharp, 90, Shoulder(10, 15, metric), metric)),
         Solid,
         {{9.5f, 14.5f}, {4.5f, 30}},
         {{5.5f, 16}, {7, 30}}},
        {"a lollipop ends where its neck does",
         ShareTool(kxLolMill(20, none, 12, 12, bare, 8, metric)),
         Swept,
         {{9.5f, 11.5f}, {0, 11.5f}},
         {{9, 12.2f}, {0, 12.2f}}},
        {"a slot mill is clamped by a screw from below",
         ShareTool(kxSlotMill(50, spindle, 4, screw, 0, sharp, metric)),
         Swept,
         {{24.5f, 0.5f}, {2.5f, -7.5f}, {2.5f, 8.5f}, {19, 9.5f}},
         {{24.5f, 4.5f}, {4, 8}, {4, -4}, {0, -8.5f}}},
        {"an endless wire reaches both ways",
         ShareTool(kxWireTool(2, 0, metric, true)),
         Swept,
         {{0.8f, -9000}, {0.8f, 0}, {0.8f, 9000}},
         {{1.2f, -9000}, {1.2f, 9000}}},
        {"a speed shape has a holder",
         ShareTool(kxSpeedShapeTool(spindle, Arbor(Rod(8, 0, 10)), 8, 0, 1, 20, 5, 0, 50, 30, metric)),
         Surface,
         {{7.5f, 25}, {19, 31}, {19, 59}},
         {{9, 25}, {21, 40}}},
    };
    // Of a tool that is a surface only what crosses it is found.
    const Mesh needle = Triangle({0, 0, 0}, {60, 0, 0}, {60, 0.001f, 0});
    for (const auto& [name, tool, kind, inside, outside] : cases)
        for (int mode = 0; mode < (kind == Swept ? 4 : 2); ++mode)
        {
            SCOPED_TRACE(testing::Message() << name << ", mode " << mode);
            // Inside a surface a speck would touch nothing. The needle runs 60 outward from the
            // point, so it crosses the skin if it starts inside and misses if it starts outside.
            Probe probe(tool, kind == Surface ? needle : Speck(), mode & 2, mode & 1);
            for (const auto& point : inside)
                EXPECT_NE(probe.Touch(point.x, 0, point.y), "") << point.x << ", " << point.y;
            for (const auto& point : outside)
                EXPECT_EQ(probe.Touch(point.x, 0, point.y), "") << point.x << ", " << point.y;
        }
}

namespace
{

using Profile = std::vector<cadcam::kxTPoint2d<double>>;

Holder HolderOf(const Profile& profile)
{
    return Holder(Revolved(cadcam::kx2dPolyLine<double>(profile), metric));
}

Holder MeshedBlock(double halfWidth, double bottom, double top)
{
    // A box given as triangles has no profile to turn about the axis, so it leads through other
    // code than the revolved holders do, even where the shape is simple.
    return Holder(cadcam::kxMeshSolidDefinition<double>(cadcam::kxMeshFactory<double>::CreateBoxMesh(
        {-halfWidth, -halfWidth, bottom}, {halfWidth, halfWidth, top}, metric)));
}

/// Flutes up to half the height.
Tool MillWith(double diameter, double height, const Holder& holder, const Arbor& arbor = Arbor(metric))
{
    return Tool(new cadcam::kxEndMill(diameter, holder, height, height / 2, arbor, metric));
}

} // namespace

/// As drawings have them. Sheets reach deep into the tool and balls lie wholly inside, where only a slit or a hollow
/// could let them be.
TEST(OddTools, HoldersAreSolidAsTheyAreDrawn)
{
    // This outline never comes near the axis, yet the holder has to be solid down to it. The dents
    // and the rising foot below are off by as little as 2e-6, and such a difference mustn't open a
    // slit.
    const Holder chamfered = HolderOf({{23.9, 0}, {24, 0.08}, {24, 30}});
    const Holder nut = HolderOf({{0, 0}, {8, 0}, {9, 1}, {9, 2}, {20, 2}, {20.2, 2.3}, {20.2, 30}, {0, 30}});
    const Holder dented = HolderOf({{0, 0}, {20, 0}, {20, 30}, {0, 29.999998}});
    const Holder dentedTwice = HolderOf({{0, 0}, {20, 0}, {20, 15}, {18, 14.995}, {18, 30}, {0, 29.995}});
    const Holder foot = HolderOf({{0, 0}, {20, 4e-6}, {20.1, 0.1}, {20.1, 30}, {0, 30}});
    const Holder rod(Rod(20, 0, 30));
    const Tool thinTap(
        new cadcam::kxTapRH(0.8, rod, 40, 20, Arbor(metric), 0, cadcam::CornerRadiusType::None, 90, 1, metric));
    const struct
    {
        const char* name;
        Tool tool;
        double tolerance;
        // The height from which the sheets have to hit. The thin tools need 41: their radius of
        // 0.4 is below the tolerance of 0.5, so only the holder, which starts at 40, can be found.
        float solidFrom;
        bool isSweepable;
    } cases[] = {{"chamfered foot", MillWith(24, 40, chamfered), 0.1, 30, true},
                 {"nut", MillWith(12, 40, nut), 0.1, 30, true},
                 {"dent", MillWith(10, 40, dented), 0.01, 39, true},
                 {"dents", MillWith(10, 40, dentedTwice), 0.01, 39, true},
                 {"foot that rises by the last digit", MillWith(10, 40, foot), 0.01, 39, true},
                 {"thin mill", MillWith(0.8, 40, rod), 0.5, 41, true},
                 {"thin tap", thinTap, 0.5, 41, false}};
    for (const auto& [name, tool, tolerance, solidFrom, isSweepable] : cases)
        for (int mode = 0; mode < (isSweepable ? 4 : 2); ++mode)
        {
            SCOPED_TRACE(testing::Message() << name << ", mode " << mode);
            // Two parts that both shrink by the tolerance leave a gap of twice that. At 1.8 times,
            // 0.18 for a tolerance of 0.1, the sheet would still fit into such a gap, and it moves
            // up by an eleventh of its thickness so that it can't jump over one.
            const auto thickness = float(1.8 * tolerance);
            Probe sheet(tool, Block({3, -500, 0}, {500, 500, thickness}), mode & 2, mode & 1, tolerance);
            for (float z = solidFrom; z < 44; z += thickness / 11)
                EXPECT_NE(sheet.Touch(0, 0, z), "") << "sheet at " << z;
            if (mode & 2)
                continue;
            Machine machine(tolerance, {}, false, false, 0, mode & 1);
            machine.AddObject(L"T", tool, 0.001);
            machine.AddObject(L"ball", Ball(5));
            machine.AddCollisionPair(L"T", L"ball");
            // The ball spans 3 to 13 in x and 50 to 60 in z, wholly inside the holders. It touches
            // no outer face, so it is found only if the inside counts as material.
            EXPECT_FALSE(machine.CheckWith(L"ball", At(8, 0, 55)).empty());
        }
}

TEST(OddTools, HoldersAreSweptWhoseFootMissesItsHeightByRounding)
{
    Random random(1);
    // Corners that should lie at height 0 miss it by up to 9e-6 to either side, so the foot is
    // slightly tilted instead of flat.
    const auto level = [&] { return random.Number(-9e-6, 9e-6); };
    for (int i = 0; i < GetCaseCount(40); ++i)
    {
        // The lowest three bits of the case number choose the shape: a bore or a closed recess, a
        // rounded or a sharp inner edge, and a rounded outer edge or none. Eight cases in a row
        // cover the combinations.
        const bool isBored = i & 1, isRounded = i & 2; // else it has a recess, and a sharp edge
        const double edge = isRounded ? 7 : 8;
        OutlineBuilder outline = isBored ? OutlineBuilder({edge, 1}) : OutlineBuilder({0, 1}).LineTo({edge, 1});
        isRounded ? outline.ArcTo({8, level()}, 90) : outline.LineTo({8, level()});
        outline.LineTo({20, level()});
        if (i & 4)
            outline.ArcTo({20, 4}, 180);
        outline.LineTo({20, 30});
        const Revolved holder = Revolve(isBored ? outline.LineTo({edge, 30}).Close() : outline.LineTo({0, 30}));
        for (const bool perPart : {false, true})
        {
            SCOPED_TRACE(testing::Message() << i << perPart);
            Probe probe(MillIn(holder), Speck(), true, perPart);
            // The foot stands at 40. A radius of 12 is in its ring, 0.2 deep and then 0.1 below
            // it; a radius of 6 is beside the mill and within the recess or bore, which has to
            // stay open.
            EXPECT_NE(probe.Touch(12, 0, 40.2f), "");
            EXPECT_EQ(probe.Touch(12, 0, 39.9f), "");
            EXPECT_EQ(probe.Touch(6, 0, 40.2f), "");
        }
    }
}

TEST(OddTools, SeamsBelowAMeshedHolderCloseAsFarAsTheToleranceOpensThem)
{
    using namespace cadcam;
    const Holder meshed = MeshedBlock(20, 0, 30);
    // The shank is only 0.04 long, less than the tolerance of 0.05, and would vanish between the
    // flutes and the holder. The sheet passes both of its ends, 20 and 20.04, in steps of 0.003.
    const Tool thinShank(new kxEndMill(10, meshed, 20.04, 20, Arbor(metric), metric));
    // The neck has a radius of 0.4 and is probed with a tolerance of 0.5, so nothing of it
    // remains. The ball below it has to stay findable all the same.
    const Tool vanishingNeck(new kxLolMill(16, meshed, 40, 20, Arbor(metric), 0.8, metric));
    for (int mode = 0; mode < 4; ++mode)
    {
        Probe sheet(thinShank, Triangle({-500, -500, 0}, {900, -500, 0}, {-500, 900, 0}), mode & 2, mode & 1);
        for (float z = 19.8f; z < 20.3f; z += 0.003f)
            EXPECT_NE(sheet.Touch(0, 0, z), "") << mode << " at " << z;
        Probe speck(vanishingNeck, Speck(), mode & 2, mode & 1, 0.5);
        // At rest, the whole tool is a surface.
        EXPECT_EQ(speck.Touch(0, 0, 8) == "", mode == 0) << mode << ", in the ball";
        EXPECT_EQ(speck.Touch(0, 0, 30), "") << mode << ", in the neck";
    }
}

TEST(OddTools, NoTongueReachesBetweenAnArborAndARounderHolder)
{
    const Holder round(Rod(18, 0, 30)), narrow(Rod(12, 0, 30));
    const Arbor cube(*MeshedBlock(15, 0, 10).GetSolidDefinition()), bar(MakePrism({-15, 0}, {15, 10}, 12));
    for (const Holder& holder : {round, narrow})
        for (const Arbor& arbor : {cube, bar})
        {
            // The block starts 3 from its own origin and is 0.015 thick, so it would slip into a
            // slit at the seam, which lies at 40 + 10 = 50.
            Probe probe(MillIn(*holder.GetSolidDefinition(), arbor), Block({3, -0.5f, 0}, {90, 0.5f, 0.015f}), false,
                        false);
            for (float z = 49.85f; z < 50.15f; z += 0.005f)
                EXPECT_NE(probe.Touch(0, -1, z), "") << z;
            // Placed at 16 the block begins at 19, beyond the arbor's 15 and the wider holder's
            // 18. A hit would mean that the filling of the seam sticks out.
            EXPECT_EQ(probe.Touch(16, 0, 50.005f), "") << "beside both";
        }
}

/// Points (x, 0, z) in the open air, which parts that shrink one by one could close.
TEST(OddTools, NothingIsSolidWhereTheDrawingIsEmpty)
{
    // Both corners are rounded by 3. The upper one is centred at (2, 3.4), and (4.9, 6.2) is about
    // 4 away from there, so it is in the open air.
    const Tool slotMill = ShareTool(
        cadcam::kxSlotMill(10, MeshedBlock(8, 0, 30), 6.4, Arbor(metric), 3, cadcam::CornerRadiusType::Given, metric));
    // A hollow of radius 13 and depth 8 at the foot, wider than the mill's radius of 8. With the
    // foot at 40 it stays open up to 48.
    const Holder bored = HolderOf({{0, 8}, {13, 8}, {13, 0}, {25, 0}, {25, 30}, {0, 30}});
    const struct
    {
        const char* name;
        Tool tool;
        // A box that begins 5 above its own origin begins at 45 in the tool, and between 40 and 45
        // there is nothing, not even on the axis. Filling the seam up to the next part would close
        // that space.
        std::vector<cadcam::kxTPoint2d<float>> points;
    } cases[] = {
        {"meshed holder above its origin", MillWith(10, 40, MeshedBlock(20, 5, 30)), {{4, 40.2f}, {4, 42}, {0, 44}}},
        {"meshed holder just above its origin", MillWith(10, 40, MeshedBlock(20, 0.15, 30)), {{4, 40.08f}}},
        {"meshed arbor above its origin",
         MillWith(10, 40, Holder(Rod(20, 0, 30)), Arbor(*MeshedBlock(8, 5, 30).GetSolidDefinition())),
         {{4, 40.2f}, {4, 42}, {0, 44}}},
        {"upper corner of a slot mill", slotMill, {{4.9f, 6.2f}, {4.7f, 0.2f}}},
        {"blind bore at the foot", MillWith(16, 40, bored), {{0, 42}, {10, 42}, {12.5f, 40.5f}, {12.5f, 47.5f}}},
    };
    for (const auto& [name, tool, points] : cases)
        for (int mode = 0; mode < 4; ++mode)
        {
            Probe probe(tool, Speck(), mode & 2, mode & 1);
            for (const auto& point : points)
                EXPECT_EQ(probe.Touch(point.x, 0, point.y), "")
                    << name << ", mode " << mode << " at " << point.x << ", " << point.y;
        }
}

TEST(OddTools, AToolInMetresKeepsTheRecessInItsHolder)
{
    // The top of the holder is at 0.07 and the floor of its recess at 0.0692. A limit fit for
    // millimetres would swallow a recess that is only 0.0008 deep.
    const Tool mill =
        MillWith(0.01, 0.04, HolderOf({{0, 0}, {0.02, 0}, {0.02, 0.03}, {0.01, 0.03}, {0.01, 0.0292}, {0, 0.0292}}));
    for (int mode = 0; mode < 4; ++mode)
    {
        Machine machine(1e-5, {}, mode & 2, mode & 2, 0, mode & 1);
        machine.AddObject(L"T", mill, 1e-5);
        machine.AddObject(L"grain", Block({0, 0, 0}, {1e-4f, 1e-4f, 1e-4f}));
        machine.AddCollisionPair(L"T", L"grain");
        EXPECT_EQ(machine.CheckWith(L"grain", At(0.005f, 0, 0.0695f)), Events{}) << mode;
        // The grain now spans 0.06915 to 0.06925, which is 0.00005 into the floor and more than
        // the tolerance of 0.00001. The one above stays clear of the floor by 0.0003.
        EXPECT_EQ(machine.CheckWith(L"grain", At(0.005f, 0, 0.06915f)).size(), 1u) << mode;
    }
}

/// Whole or in parts, at rest or swept: of the parts that a speck is in, the deepest collision.
TEST(OddTools, ACollisionIsGradedAlikeHoweverOneAsks)
{
    using namespace cadcam;
    const Arbor neck(Rod(3, 0, 30));
    const Tool lollipop = ShareTool(kxLolMill(16, Holder(metric), 40, 14.95, Arbor(metric), 8, metric));
    kxToolShaft::PartList ballAlone;
    // A half circle from (0, 0) to (0, 16), a ball of radius 8 without a neck. It should be graded
    // like the lollipop's ball at the same point.
    ballAlone.emplace_back(new Cutting(Revolve(OutlineBuilder({0, 0}).ArcTo({0, 16}, 180))));
    const Tool ball = ShareTool(kxGenericRevolvedTool(Holder(metric), Arbor(metric), ballAlone, metric));
    const Tool disc = ShareTool(kxSlotMill(16, Holder(metric), 3, neck, 0, CornerRadiusType::None, metric));
    const Tool roundedDisc = ShareTool(kxSlotMill(25, Holder(metric), 6, neck, 0.2, CornerRadiusType::Given, metric));
    const Tool flatCone =
        ShareTool(kxFaceMill(20, Holder(metric), 60, 10, Arbor(metric), 0, 36, 80, CornerRadiusType::None, metric));
    const Tool lensMill =
        ShareTool(kxConvexTipMill(10, Holder(metric), 40, 20, Arbor(metric), 1, 20, 1, {16, 20, metric}, metric));
    const Holder rod(Rod(20, 0, 30)), foot = HolderOf({{0, 0}, {3, 0}, {4, 1}, {4, 10}, {0, 10}});
    const Holder chamfered = HolderOf({{0, 0}, {23.5, 0}, {24, 0.5}, {24, 30}, {0, 30}});
    const Holder prism(MakePrism({-10, 0}, {10, 20}, 20));
    const struct
    {
        const char* name;
        Tool tool;
        std::set<double> thresholds;
        Corner point;
        // The threshold that is passed, or the tolerance if none is, then the next one, or 0 after
        // the last. The level counts along: at radius 18.5 in a holder of 20 the speck is 1.5
        // deep, which for {1, 2} gives 1, 2 and level 2.
        double from;
        double to;
        int level;
    } cases[] = {
        {"too thin for the last threshold", MillWith(1, 40, rod), {0.1, 1}, {0, 0, 20}, 1, 0, 3},
        {"too thin for all thresholds", MillWith(1, 40, rod), {1, 2}, {0, 0, 20}, 2, 0, 3},
        {"its holder isn't", MillWith(1, 40, rod), {1, 2}, {18.5f, 0, 55}, 1, 2, 2},
        {"its holder is deep enough", MillWith(1, 40, rod), {1, 2}, {15, 0, 55}, 2, 0, 3},
        {"barely wide enough for the last threshold", MillWith(10, 40, rod), {1, 4.995}, {3, 0, 10}, 1, 4.995, 2},
        {"as narrow as the last threshold, below a wider shank", lensMill, {1, 5}, {0, 0, 10}, 5, 0, 3},
        {"beside a chamfered foot", MillWith(24, 40, chamfered), {1, 5}, {6.5f, 0, 39}, 5, 0, 3},
        {"at a narrow foot", MillWith(10, 40, foot), {1, 2.45}, {1.2f, 0, 40}, 1, 2.45, 2},
        {"in the ball of a lollipop", lollipop, {1, 5}, {0, 0, 1.5f}, 1, 5, 2},
        {"in a ball alone", ball, {1, 5}, {0, 0, 1.5f}, 1, 5, 2},
        {"in a disc that is wider than high", disc, {0.5, 1, 5}, {5, 0, 1.2f}, 1, 5, 3},
        {"below the top of a rounded disc", roundedDisc, {0.5, 1, 2}, {8, 0, 5.7f}, 0.01, 0.5, 1},
        {"close above a flat cone", flatCone, {1, 4}, {13.9f, 0, 1.45f}, 0.01, 1, 1},
        {"a thin mill below an extruded holder", MillWith(1, 40, prism), {0.1, 1}, {0, 0, 20}, 1, 0, 3},
    };
    for (const auto& [name, tool, thresholds, point, from, to, level] : cases)
        for (int mode = 0;
             mode < (tool->GetHolder().GetSolidDefinition()->GetKind() == cadcam::SolidKind::Revolved ? 4 : 2); ++mode)
        {
            // Only tools with a revolved holder get here with sweeping on; the extruded one stays
            // with modes 0 and 1.
            Machine machine(0.01, thresholds, mode & 2, mode & 2, 0, mode & 1);
            machine.AddObject(L"T", tool, 0.001);
            machine.AddObject(L"speck", Speck());
            machine.AddCollisionPair(L"T", L"speck");
            machine.Check();
            // Part by part there may be several events. The highest level wins, which makes the
            // result comparable with that of the whole tool.
            Heard deepest;
            const Matrix placement = At(point.x, point.y, point.z);
            machine.ObjectChanged(L"speck", placement, placement);
            for (const Heard& heard : machine.Check())
                if (heard.level > deepest.level)
                    deepest = heard;
            EXPECT_EQ(std::tuple(deepest.from, deepest.to, deepest.level), std::tuple(from, to, level))
                << name << ", mode " << mode;
        }
}

/// By blocks that reach in from below or from the side.
TEST(OddTools, APartThatIsNotRevolvedIsGradedHoweverThinItIs)
{
    using namespace cadcam;
    const Holder shank = MakeTurningHolder(InsertType::Diamond, 1, TurningHand::Left);
    const Tool turningTool = ShareTool(kxDiamondTurningTool(shank, 4.8, 0.8, 12.7, 80));
    const Tool prism = ShareTool(kxGenericExtrudedTool(Cutting(MakePrism({0, 0}, {9, 9}, 4)), Holder(metric), metric));
    const Tool mill = MillIn(MakePrism({-10, 0}, {10, 20}, 10));
    // The first block has its top at z = 0, so its height in place is how far it reaches into the
    // tool from below. The second begins at x = 0: placed at 7 it goes 3 into a holder that ends
    // at 10, between the thresholds 1 and 6.
    const Mesh below = Block({-500, -500, -500}, {500, 500, 0}), beside = Block({0, -500, 41}, {500, 500, 500});
    const struct
    {
        const char* name;
        Tool tool;
        // The prism is 4 thick, so a tool shrunk by 3 has nothing left of it. The depth of the
        // block still decides: 2 gives 1 to 3, and 4 gives more than 3.
        std::set<double> thresholds;
        Mesh block;
        Corner place;
        double from;
        double to;
    } cases[] = {{"insert of a turning tool", turningTool, {0.1, 1, 3}, below, {0, 0, 1.2f}, 1, 3},
                 {"prism", prism, {0.1, 1, 3}, below, {0, 0, 2}, 1, 3},
                 {"prism, deeper than it is thick", prism, {0.1, 1, 3}, below, {0, 0, 4}, 3, 0},
                 {"prism of which nothing is left", prism, {1, 7}, below, {0, 0, 6}, 7, 0},
                 {"extruded holder", mill, {1, 6}, beside, {7, 0, 0}, 1, 6}};
    for (const auto& [name, tool, thresholds, block, place, from, to] : cases)
        for (const bool perPart : {false, true})
        {
            Machine machine(0.01, thresholds, false, false, 0, perPart);
            machine.AddObject(L"T", tool, 0.001);
            machine.AddObject(L"block", block);
            machine.AddCollisionPair(L"T", L"block");
            Heard deepest;
            for (const Heard& heard : machine.CheckWith(L"block", At(place.x, place.y, place.z)))
                if (heard.level > deepest.level)
                    deepest = heard;
            EXPECT_EQ(std::pair(deepest.from, deepest.to), std::pair(from, to)) << name << ", " << deepest;
        }
}

TEST(OddTools, AFluteThatEndsWithinItsRoundingStaysBelowTheShaft)
{
    using namespace cadcam;
    const Holder none(metric);
    const Arbor bare(metric);
    for (const Tool& tool :
         {ShareTool(kxSpherMill(20, none, 40, 12, bare, metric)), ShareTool(kxSpherMill(20, none, 40, 7, bare, metric)),
          ShareTool(kxBullMill(20, none, 40, 4, bare, 6, metric)),
          ShareTool(kxBullMill(20, none, 40, 9, bare, 6, metric))})
        for (const bool swept : {false, true})
        {
            Probe probe(tool, Speck(), swept, true);
            // The cast is to a reference, so a tool of another kind would throw instead of giving
            // a wrong length. The ball ends radius 10 up, which 12 clears and 7 doesn't; the bull
            // mills round up to 6 and have flutes of 4 and 9.
            const auto flutes = float(dynamic_cast<const kxTypedRevolvedTool&>(*tool).GetFluteLength());
            // Half a unit on either side of the end of the flutes the name has to change, even
            // where the rounding goes on above them.
            EXPECT_EQ(probe.Touch(2, 0, flutes - 0.5f), "T (Flute Part)");
            EXPECT_EQ(probe.Touch(2, 0, flutes + 0.5f), "T (Shaft Part)") << int(tool->GetType()) << " " << flutes;
        }
}

/// As most small cutters have one. Chords miss what is barely within the rounding, and a surface what is wholly inside.
TEST(OddTools, FlutesBelowAWiderShankKeepTheirExactShape)
{
    using namespace cadcam;
    Random random(8);
    for (int i = 0; i < GetCaseCount(50); ++i)
    {
        const double radius = random.Number(1, 6), flutes = radius * random.Number(2, 5);
        const kxTypedRevolvedTool::Shoulder shank(radius * random.Number(2.1, 4), flutes, metric);
        const Holder holder = i % 2 ? MeshedBlock(20, 0, 30) : Holder(Rod(20, 0, 30));
        const Tool mill = ShareTool(kxSpherMill(2 * radius, holder, flutes + 20, flutes, Arbor(metric), shank, metric));
        Machine machine(0.01, {}, false, false, 0, true);
        // The tolerance for approximating is a fifth of the radius, 0.6 for a radius of 3. Chords
        // that coarse would cut off points that are 0.05 inside the rounding, so the grains are
        // found only if the exact arc is used.
        machine.AddObject(L"T", mill, 0.2 * radius);
        machine.AddObject(L"grain", Ball(0.01));
        machine.AddCollisionPair(L"T", L"grain");
        int missed = 0;
        for (double angle = 0; angle < 1.5; angle += 0.1)
        {
            // The grain is placed 0.05 inside the ball, which is centred at height radius. Angle 0
            // is just above the tip, and 1.5 stops short of a quarter circle, before the straight
            // side.
            const double reach = radius - 0.05;
            const auto place = At(float(reach * std::sin(angle)), 0, float(radius - reach * std::cos(angle)));
            missed += machine.CheckWith(L"grain", place).empty();
        }
        EXPECT_EQ(missed, 0) << "mill " << i << ", radius " << radius << ", flutes " << flutes;
    }
}

TEST(OddTools, AnIgnoredPartTakesNoWarningsWithIt)
{
    using namespace cadcam;
    // A shank of 4 that is no wider than the flutes, and shorter than the distance.
    const Tool mill(new kxEndMill(10, Holder(Rod(20, 0, 30)), 24, 20, Arbor(Rod(4, 0, 40)), metric));
    for (const bool swept : {false, true})
    {
        Probe probe(mill, Speck(), swept, false, 0.05, 5);
        probe.SetIgnoreToolCuttingParts(L"T", L"obstacle", true);
        const auto isNear = [&](float x, float z) { return probe.Touch(x, 0, z) == "T"; };
        // This point is 0.2 beside the shaft. The next one lies in the ignored flutes, 4 below the
        // shaft at 20 and so within the distance of 5; at height 10 it is 10 below and stays
        // silent.
        EXPECT_TRUE(isNear(5.2f, 22));
        EXPECT_TRUE(isNear(4, 16));
        EXPECT_FALSE(isNear(4, 10));
        // The arbor has a radius of 4, so 8.8 is 4.8 away from it and 9.8 is 5.8 away.
        EXPECT_TRUE(isNear(8.8f, 40));
        EXPECT_FALSE(isNear(9.8f, 40));
    }
}

/// An arbor that is shorter than twice the threshold shrinks to nothing between flutes and holder.
TEST(OddTools, AnIgnoredPartTakesNoDepthWithIt)
{
    // The flutes take up the full height of 40, so there is no shaft. The arbor goes on to 50,
    // where the holder begins.
    const Tool mill(new cadcam::kxEndMill(25, Holder(Rod(21, 0, 30)), 40, 40, Arbor(Rod(12.5, 0, 10)), metric));
    for (const bool swept : {false, true})
    {
        Machine machine(0.01, {5}, swept, swept, 0, false);
        machine.AddObject(L"T", mill, 0.001);
        machine.AddObject(L"speck", Speck());
        machine.AddCollisionPair(L"T", L"speck");
        machine.SetIgnoreToolCuttingParts(L"T", L"speck", true);
        // The speck is only 2 above the holder's foot, but the arbor below belongs to the same
        // solid. The ignored flutes end 12 below it, so it is deeper than the threshold of 5.
        EXPECT_EQ(machine.CheckWith(L"speck", At(0, 0, 52)), (Events{{"T", "speck", true, 5, 0, 2}})) << swept;
    }
}

/// A step drill: cutter, shaft, cutter, holder.
TEST(OddTools, AnIgnoredCutterBetweenTwoPartsGivesNoWarnings)
{
    // Stacked up, the cutter ends at 20, the shaft at 30, the second cutter at 60, and the holder
    // stands on that.
    cadcam::kxToolShaft::PartList parts;
    parts.emplace_back(new Cutting(Rod(3, 0, 20)));
    parts.emplace_back(new NonCutting(Rod(3, 0, 10)));
    parts.emplace_back(new Cutting(Rod(8, 0, 30)));
    const Tool drill(new cadcam::kxGenericRevolvedTool(Holder(Rod(20, 0, 30)), Arbor(metric), parts, metric));
    for (const bool swept : {false, true})
    {
        Probe probe(drill, Speck(), swept, false, 0.05, 2);
        probe.SetIgnoreToolCuttingParts(L"T", L"obstacle", true);
        // These two points are inside the ignored second cutter, 10 and 5 above the shaft, further
        // than the distance of 2. The two after them are 1 beside the shaft and 1.5 below the
        // holder.
        EXPECT_EQ(probe.Touch(1, 0, 40), "");
        EXPECT_EQ(probe.Touch(4, 0, 35), "");
        EXPECT_EQ(probe.Touch(4, 0, 25), "T");
        EXPECT_EQ(probe.Touch(4, 0, 58.5f), "T");
    }
}

TEST(OddTools, TheShankOfAnOpticDiamondIsFoundThroughItsIgnoredFlutes)
{
    const Tool diamond(new cadcam::kxOpticDiamondTool(Holder(Rod(3, 0, 10)), Arbor(metric), {}, metric));
    // The mesh of the flutes alone tells where they end and where their middle is, so the test
    // doesn't depend on the tool's default sizes.
    cadcam::kxToolMeshCreator<double> creator(0.01, 0, cadcam::CUTTING_PART);
    diamond->AcceptVisitor(creator);
    const cadcam::kxTool::Box flutes = creator.GetMesh()->GetBoundingBox();
    const auto x = float(flutes.min.x + flutes.max.x) / 2, seam = float(flutes.max.z);
    for (const bool perPart : {false, true})
    {
        // The block hangs 9 down from its place. Raised by 0.5 above the seam it still passes
        // through the flutes, which mustn't hide its hit on the shank.
        Probe probe(diamond, Block({-0.01f, -0.01f, -9}, {0.01f, 0.01f, 0}), false, perPart);
        probe.SetIgnoreToolCuttingParts(L"T", L"obstacle", true);
        EXPECT_EQ(probe.Touch(x, 0, seam - 0.1f), "");
        EXPECT_EQ(probe.Touch(x, 0, seam + 0.5f), perPart ? "T (Shaft Part)" : "T");
    }
}

TEST(OddTools, AChamferMillWarnsWithinTheDistance)
{
    using namespace cadcam;
    const Tool mill(
        new kxChamferMill(2, Holder(metric), 40, 20, Arbor(metric), 0, 80, 40, CornerRadiusType::None, metric));
    Probe probe(mill, Speck(), true, false, 0.05, 3);
    // The side is at radius 20, so 22.8 is within the distance of 3 and 23.5 isn't.
    EXPECT_EQ(probe.Touch(22.8f, 0, 5), "T");
    EXPECT_EQ(probe.Touch(23.5f, 0, 5), "");
}

TEST(OddTools, TheHolderStandsOnPartsThatBeginBelowTheOrigin)
{
    const Holder holder(Rod(20, 0, 30));
    // The cutter spans -5 to 5. The shaft stands on its top, not on its length of 10, and ends at
    // 15; the arbor ends at 25 and the holder at 55.
    const Tool shaftBelow(new cadcam::kxGenericRevolvedTool(holder, Arbor(Rod(8, 0, 10)), NonCutting(Rod(3, 0, 10)),
                                                            Cutting(Rod(5, -5, 5)), metric));
    // The mill is 15 high and its arbor reaches down 17 from there, to -2. What sticks out below
    // mustn't lift the holder, which again begins at 25.
    const Tool screwBelow(new cadcam::kxEndMill(10, holder, 15, 5, Arbor(Rod(8, -17, 10)), metric));
    for (const Tool& tool : {shaftBelow, screwBelow})
        for (const bool swept : {false, true})
        {
            Probe probe(tool, Speck(), swept, true);
            EXPECT_EQ(probe.Touch(7, 0, 15.2f), "T (Arbor Part)");
            EXPECT_EQ(probe.Touch(19, 0, 25.2f), "T (Holder Part)");
            EXPECT_EQ(probe.Touch(19, 0, 55.2f), "");
        }
}

TEST(OddTools, FlutesAndShaftsInTurnsKeepTheirNames)
{
    const Revolved barrel = Revolve(OutlineBuilder({0, 0}).LineTo({3, 0}).ArcTo({3, 10}, 70).LineTo({0, 10}));
    cadcam::kxToolShaft::PartList parts;
    // Four parts of 10 each: flute, shaft, flute, shaft. Height 15 is in the first shaft and 25 in
    // the second flute, so parts of a kind can't simply be lumped together.
    for (int i = 0; i < 2; ++i)
    {
        parts.emplace_back(new Cutting(barrel));
        parts.emplace_back(new NonCutting(Rod(3, 0, 10)));
    }
    const Tool tool(new cadcam::kxGenericRevolvedTool(Holder(metric), Arbor(metric), parts, metric));
    for (const double tolerance : {0.0, 0.05})
        for (const bool swept : {false, true})
        {
            Probe probe(tool, Speck(), swept, true, tolerance);
            EXPECT_EQ(probe.Touch(1, 0, 15), "T (Shaft Part)");
            EXPECT_EQ(probe.Touch(1, 0, 25), "T (Flute Part)");
        }
}

TEST(OddTools, NothingClosesTheBoreOfAHollowCutter)
{
    const auto ring = [](double inner, double outer)
    {
        // The outline returns to its start at the inner radius and never meets the axis, so the
        // space within stays a bore.
        return Revolve(
            OutlineBuilder({inner, 0}).LineTo({outer, 0}).LineTo({outer, 10}).LineTo({inner, 10}).LineTo({inner, 0}));
    };
    const Mesh pin = Block({-1, -1, -50}, {1, 1, 90});
    for (const bool hasNeck : {false, true})
    {
        cadcam::kxToolShaft::PartList parts;
        parts.emplace_back(new Cutting(ring(3, 5)));
        if (hasNeck)
            parts.emplace_back(new NonCutting(ring(3, 4)));
        parts.emplace_back(new Cutting(ring(4, 6)));
        const Tool tool(new cadcam::kxGenericRevolvedTool(Holder(metric), Arbor(metric), parts, metric));
        for (const double tolerance : {0.0, 0.05})
            for (const bool perPart : {false, true})
            {
                // The pin is longer than the tool and passes through it along the axis. Its
                // corners are 1.4 out, clear of the bore of 3; moved to 2.5 it reaches 3.5 and
                // cuts into the first ring.
                Probe probe(tool, pin, false, perPart, tolerance);
                EXPECT_EQ(probe.Touch(0, 0, 0), "") << hasNeck << tolerance << perPart;
                EXPECT_NE(probe.Touch(2.5f, 0, 0), "") << hasNeck << tolerance << perPart;
            }
    }
}

TEST(OddTools, APartThatIsTooThinForTheToleranceIsLeftOut)
{
    const Holder prism(MakePrism({-10, 0}, {10, 20}, 10)), rod(Rod(20, 0, 30));
    // A radius of 0.04 is less than the tolerance of 0.05, so this arbor can't be checked. The
    // mills of diameter 0.08 below have the same radius.
    const Arbor hair(Rod(0.04, 0, 10)), stud(Rod(3, 0, 10));
    const auto mill = [](double diameter, const Holder& holder, const Arbor& arbor)
    { return Tool(new cadcam::kxEndMill(diameter, holder, 40, 20, arbor, metric)); };
    const std::set<misc::kxstring> arborPart{L"T (Arbor Part)"}, shaftParts{L"T (Flute Part)", L"T (Shaft Part)"};
    const std::pair<Tool, std::set<misc::kxstring>> cases[] = {{mill(10, prism, hair), arborPart},
                                                               {mill(10, rod, hair), arborPart},
                                                               {mill(0.08, prism, stud), shaftParts},
                                                               {mill(0.08, rod, stud), shaftParts}};
    for (const auto& [tool, missing] : cases)
        for (const bool perPart : {false, true})
        {
            Machine machine(0.05, {}, false, false, 0, perPart);
            // The handler has to be registered before the tool is added, since that is when the
            // parts left out are reported.
            machine.RegisterNotificationHandler(machine.ear, true);
            machine.AddObject(L"T", tool, 0.001);
            EXPECT_EQ(machine.ear->unchecked, missing) << tool->GetPartsHeight(cadcam::ALL_TOOL_PARTS) << perPart;
            machine.AddObject(L"block", Block({-1, -1, 51}, {1, 1, 52}));
            machine.AddCollisionPair(L"T", L"block");
            // The holder stands at 50, so the block at 51 to 52 is inside it and is found although
            // another part is missing.
            EXPECT_FALSE(machine.Check().empty());
        }

    Machine machine(0.05, {}, false, false, 0, true);
    EXPECT_NO_THROW(machine.AddObject(L"T", Mill(), 0));
    // Leaving parts out has an end: this tool has no holder, and its mill and arbor are both too
    // thin, so nothing would be left to check.
    EXPECT_CODE(machine.AddObject(L"T", mill(0.08, Holder(metric), hair), 0.001), 191);
}

TEST(OddTools, ARefusalNamesTheToolAndThePart)
{
    const auto explain = [](const Tool& tool, double tolerance)
    {
        try
        {
            Machine(tolerance, {}, false, false, 0, false).AddObject(L"T1", tool, 0.001);
        }
        catch (const misc::kxException& error)
        {
            return misc::ToStdString(error.GetFullMessage());
        }
        // An empty text means that the tool was accepted, which makes the comparisons below fail.
        return std::string();
    };
    // The contour crosses itself like a bow tie and can't be divided into triangles. The message
    // gives the size of the part it belongs to: 20 wide, 10 thick and 20 high.
    const auto crossing = cadcam::kxExtrudedSolidDefinition<double>::CreateFromContours(
        {OutlineBuilder({0, 0}).LineTo({20, 20}).LineTo({20, 0}).LineTo({0, 20}).LineTo({0, 0})}, 0.01, 10, 0, metric);
    EXPECT_EQ(explain(MillIn(crossing), 0), "Contour triangulation error:\n Holder Part, 20 x 10 x 20:\n  T1");
    const Tool empty(new cadcam::kxGenericRevolvedTool(Holder(metric), Arbor(metric), {}, metric));
    EXPECT_EQ(explain(empty, 0.05), "Profile tolerance larger than toolRadius:\n T1, 0 x 0 x 0, tolerance 0.05");
}

TEST(OddTools, WithoutAToleranceAHollowArcKeepsToTheApproximationTolerance)
{
    // A quarter circle of radius 10 about (18, 40).
    const Tool tool = MillIn(Revolve(OutlineBuilder({0, 0}).LineTo({8, 0}).ArcTo({18, 10}, -90).LineTo({0, 10})));
    for (const bool swept : {false, true})
    {
        Probe probe(tool, Speck(), swept, false, 0);
        // The points lie 0.003 to either side of the arc. The material is outside the circle, so a
        // radius of 10.003 hits and 9.997 doesn't; the margin is more than the 0.001 with which
        // the tool is approximated. Both ends of the arc are left out.
        for (float angle = 0.2f; angle < 1.4f; angle += 0.02f)
            for (const float radius : {9.997f, 10.003f})
                EXPECT_EQ(probe.Touch(18 - radius * std::cos(angle), 0, 40 + radius * std::sin(angle)),
                          radius > 10 ? "T" : "");
    }
}

TEST(OddTools, AGrooveThatTheSafetyDistanceJustClosesHidesNothing)
{
    // The groove lies between the radii 10 and 13 and is 5 deep. A distance of 1.5 from both walls
    // meets exactly in its middle, at 11.5.
    const cadcam::kx2dPolyLine<double> grooved(
        {{0, 0}, {10, 0}, {10, 5}, {13, 5}, {13, 0}, {17, 0}, {17, 20}, {0, 20}});
    Probe probe(MillIn(Revolved(grooved, metric)), Speck(), true, false, 0.05, 1.5);
    // The point is in the core inside the groove, 1 from its wall. It has to be found even though
    // the outline widened by the distance touches itself there.
    EXPECT_EQ(probe.Touch(9, 0, 42), "T");
}

TEST(OddTools, AMeshedHolderIsSweptWithoutGaps)
{
    // An arm along x, 1 thick.
    const cadcam::kxMeshSolidDefinition<double> arm(
        cadcam::kxMeshFactory<double>::CreateBoxMesh({0, 0, 0}, {100, 1, 20}, metric));
    Probe probe(MillIn(arm), Block({0, 0, 45}, {0.2f, 0.2f, 90}), true, false);
    const auto isHit = [&](const Matrix& end)
    {
        // The way starts at the origin whatever came before, so the calls don't depend on each
        // other.
        probe.ObjectChanged(L"T", Matrix(), end);
        return probe.CheckCollision();
    };
    for (float y = 20; y < 24; y += 0.3f)
        for (const float x : {95.0f, 100.1f})
        {
            probe.Touch(x, y, 0);
            // At x = 95 the obstacle is in the arm's way, at 100.1 it is past the end. The turn
            // gives the same answers: from the axis the first is less than 98 away, the second
            // more than 102.
            EXPECT_EQ(isHit(At(0, 100, 0)), x < 100) << y;
            EXPECT_EQ(isHit(cadcam::MakeRotationMatrix<float>({0, 0, 1}, 170)), x < 100) << y;
            // The sweep takes the shorter way round. A turn of -170 degrees goes through negative
            // y, away from the obstacle.
            EXPECT_FALSE(isHit(cadcam::MakeRotationMatrix<float>({0, 0, 1}, -170))) << y;
            // Puts the tool back to rest at the origin before the obstacle goes to its next place.
            isHit({});
        }

    Matrix mirror;
    // A mirror image keeps lengths but can't be reached by turning and shifting, so it is refused.
    mirror(1, 1) = -1;
    EXPECT_THROW(isHit(mirror), misc::kxException);

    // Added anew, the obstacle is back at the origin. With its last place of 100.1 kept it would
    // begin beyond 195 and out of the arm's reach, and the last sweep couldn't hit it.
    probe.AddObject(L"obstacle", Block({95, 200, 45}, {96, 201, 90}));
    EXPECT_FALSE(isHit({}));
    EXPECT_FALSE(isHit(At(0, 100, 0)));
    EXPECT_TRUE(isHit(At(0, 300, 0)));
}

TEST(OddTools, AHolderInInchesIsAsLargeAsItSays)
{
    // Two inches across is a radius of 25.4 mm, and the prism reaches equally far. The probes lie
    // 0.05 to either side of that edge.
    const auto cylinder = cadcam::CreateHolderFromCylinder(2, 1, measures::Units::INCH);
    auto prism = MakePrism({-25.4, 0}, {25.4, 25.4}, 20);
    prism.SetUnits(measures::Units::INCH, false);
    for (const auto& [holder, swept] : {std::pair(cylinder, false), {cylinder, true}, {Holder(prism), false}})
    {
        Probe probe(MillIn(*holder.GetSolidDefinition()), Grain(), swept, true);
        EXPECT_EQ(probe.Touch(25.35f, -0.5f, 50), "T (Holder Part)");
        EXPECT_EQ(probe.Touch(25.45f, -0.5f, 50), "");
    }
}

TEST(OddTools, AnAngleHeadBesideTheAxisLeavesTheHolderWhereItIs)
{
    const cadcam::kxMeshSolidDefinition<double> head(
        cadcam::kxMeshFactory<double>::CreateBoxMesh({10, -5, 10}, {20, 5, 50}, metric));
    for (const bool swept : {false, true})
        for (const bool perPart : {false, true})
        {
            Probe probe(MillIn(Rod(20, 0, 30), Arbor(head)), Grain(), swept, perPart);
            // The arbor goes up to 40 + 50 = 90 but stands 10 to 20 beside the axis. The holder
            // begins at 90 on the axis, and the empty space below it isn't filled.
            EXPECT_EQ(probe.Touch(0, 0, 89), "") << swept << perPart;
            EXPECT_NE(probe.Touch(0, 0, 90.05f), "") << swept << perPart;
            EXPECT_NE(probe.Touch(15, 0, 50), "") << swept << perPart;
        }
}

TEST(OddTools, TrianglesWithoutAreaCountWhenSweptToo)
{
    // The three points lie on one line, so the triangles shrink to a line or a point. Lying at y =
    // 0, they are placed 0.1 inside the mill's side and then right on it.
    const Corner a(-50, 0, 9), b(50, 0, 9), middle(0, 0, 9);
    for (const Mesh& mesh : {Triangle(a, middle, b), Triangle(a, b, b), Triangle(middle, middle, middle)})
    {
        Probe probe(Mill(), mesh, true, false);
        EXPECT_EQ(probe.Touch(0, -4.9f, 0), "T");
        EXPECT_EQ(probe.Touch(0, -5, 0), "");
        // The way from y = -5 to 50 leads through the mill, so the sweep has to report it although
        // both ends are free.
        EXPECT_EQ(probe.CheckWith(L"obstacle", At(0, 50, 0)).size(), 1u);
    }
}

TEST(OddTools, OptimizingTheProfilesGivesANewToolOfTheSameShape)
{
    const Tool original = Mill();
    Tool tool = original;
    Checker::OptimizeToolPartProfiles(tool);
    // The pointer that was passed in is replaced. The other holder of the old tool keeps it, which
    // the comparison of the addresses relies on.
    EXPECT_NE(tool.Get(), original.Get());
    // The point is 1 inside the holder's outer corner at radius 20 and height 80, so a holder that
    // lost its size would be missed.
    EXPECT_EQ(Probe(tool, Speck(), false, true).Touch(19, 0, 79), "T (Holder Part)");
}
