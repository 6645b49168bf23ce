/*
 * Checks two steps that reshape the parts of a tool: cutting them to a range of heights, and
 * widening them to make room for a tilt. Both change the part in place, so the tests keep the
 * source primitives and compare profile points, radius against height, before and after. The
 * centre of the tilt comes from a visitor that is shown the primitives one after another. The
 * pivot tests run it directly, and the containment test uses its result to predict where a tilted
 * point must lie.
 */
#include "cc/convert/ConvertFixtures.h"
#include "cc/convert/reshape/ClipParts.h"
#include "cc/convert/reshape/RotationClearance.h"
#include "cc/convert/reshape/kxToolRotationCenterFinder.h"

using namespace cc;
using enum kxCollPrimitiveType;
using Point = Section::Point;

namespace
{

Point FindCentre(const kxPrimitiveVector& primitives)
{
    kxToolRotationCenterFinder finder;
    for (const auto& primitive : primitives)
        primitive->Accept(finder);
    // The point (-1, -1) stands for "no centre found". A real centre has no negative radius, so
    // the two can't be confused.
    return finder.IsFound() ? Point(finder.GetCentreRadius(), finder.GetCentreHeight()) : Point(-1.0, -1.0);
}

} // namespace

TEST(ClipParts, KeepsExactlyTheRangeOfEveryKind)
{
    Random random(1);
    for (const auto& primitive : MakeAllKinds())
        for (int i = 0; i < GetCaseCount(20); ++i)
        {
            const kxPrimitiveVector source = Single(*primitive);
            const double lower = random.Number(-2.0, 6.0);
            // The upper limit may fall below the lower one, in which case nothing may remain.
            const double upper = lower + random.Number(-1.0, 15.0);
            kxCollToolPart part = MakePart(source);
            ClipParts(std::array{&part}, 5.0, lower, upper);
            for (int k = 0; k < 200; ++k)
            {
                const Point point(random.Number(0.0, 7.0), random.Number(0.0, 14.0));
                // The part has been raised by 5 as well as cut, so points are looked up 5 higher,
                // while the limits still refer to heights before the raise.
                ASSERT_EQ(Contains(part, {point.x, point.y + 5.0}),
                          Contains(source, point) && point.y > lower && point.y < upper)
                    << int(GetPrimitiveType(*primitive));
            }
        }
}

TEST(ClipParts, PrimitivesThatArentCutKeepTheirKind)
{
    const kxPrimitiveVector kinds = MakeAllKinds();
    kxCollToolPart part = MakePart(kinds);
    ClipParts(std::array{&part}, 5.0, -kxCollTool::unclipped, kxCollTool::unclipped);
    ASSERT_EQ(part.vectors[0].GetSize(), kinds.GetSize());
    for (std::size_t i = 0; i < kinds.GetSize(); ++i)
        EXPECT_EQ(GetPrimitiveType(part.vectors[0][i]), GetPrimitiveType(kinds[i]));
    // An empty range removes the vectors themselves instead of leaving empty ones behind.
    ClipParts(std::array{&part}, 0.0, 7.0, 7.0);
    EXPECT_TRUE(part.vectors.empty());
}

TEST(RotationClearance, TurnsAboutTheLowestPrimitive)
{
    const kxPrimitiveVector kinds = MakeAllKinds();
    for (const auto& [index, centre] :
         {std::pair(0, Point(2, 1)), {2, {0, 2.5}}, {3, {3, 3}}, {6, {0, 3.5}}, {10, {6, 1}}, {11, {-1, -1}}})
        EXPECT_EQ(FindCentre(Single(kinds[index])), centre) << index;

    kxPrimitiveVector stack = Single(kinds[0]);
    stack.Add(kinds[2].Clone());
    stack.AddCylinder(9.0, 1.0, 5.0, OffsetMode::FreeEnds);
    // The centre is that of kinds[2], which was added second, so neither the first nor the last
    // primitive added decides.
    EXPECT_EQ(FindCentre(stack), Point(0, 2.5));
}

TEST(RotationClearance, CylinderBecomesAConeWithARoof)
{
    kxPrimitiveVector cylinder(fineTolerance);
    cylinder.AddCylinder(2.0, 10.0, 0.0, OffsetMode::FreeEnds);
    kxCollToolPart part = MakePart(cylinder);
    RotationClearance(std::array{&part}, 30.0);
    // The cylinder turns about its bottom corner (2, 0). Its top corner goes to (2 + 10 sin 30°,
    // 10 cos 30°) = (7, 8.66), and the middle of its top to (2 - 2 cos 30° + 5, 8.66 + 2 sin 30°)
    // = (5.268, 9.66). The second cone is the roof between them.
    ExpectPieces(part.vectors[0], {{Cone, 0, 8.660254, 2, 7}, {Cone, 8.660254, 9.660254, 7, 5.267949}});
}

TEST(RotationClearance, HoldsTheTiltedProfileOfEveryKindThatTilts)
{
    Random random(1);
    for (const auto& primitive : MakeAllKinds())
        for (const double angle : {0.5, 5.0, 20.0})
        {
            const kxPrimitiveVector source = Single(*primitive);
            const Point centre = FindCentre(source);
            kxCollToolPart part = MakePart(source);
            RotationClearance(std::array{&part}, angle);
            // The finder reports no centre for a lens, so its points are expected to stay in
            // place.
            const double turn = GetPrimitiveType(*primitive) == Lens ? 0.0 : angle * std::numbers::pi / 180.0;
            for (int i = 0; i < GetCaseCount(3000); ++i)
                if (const Point point(random.Number(0.0, 7.0), random.Number(1.0, 13.0)); Contains(source, point))
                {
                    const Point arm = point - centre;
                    // Positive angles lean the profile outwards: a point straight above the centre
                    // moves to a larger radius.
                    const Point tilted = centre + Point(std::cos(turn) * arm.x + std::sin(turn) * arm.y,
                                                        std::cos(turn) * arm.y - std::sin(turn) * arm.x);
                    // A cavity is tilted between the heights of its outer wall, so only nearly.
                    const Point nearly = tilted + Point(GetPrimitiveType(*primitive) == Hollow ? 0.1 : 0.0, 0.0);
                    // Points carried across the axis are skipped, as a profile has no negative
                    // radius. Containment is tested one way; the part may be larger than the
                    // tilted profile.
                    ASSERT_TRUE(tilted.x < 0.0 || Contains(part, tilted) || Contains(part, nearly))
                        << int(GetPrimitiveType(*primitive)) << " by " << angle << " at " << point.x << ", " << point.y;
                }
        }
}
