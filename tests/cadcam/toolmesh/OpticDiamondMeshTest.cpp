/*
 * Meshes a diamond cutting tool and checks volume, closedness and position. A plain prism is
 * compared with an area worked out by hand, while random diamonds in float and double have to be
 * closed, shrink when asked to, and reach the origin with their edge. The remaining tests place
 * arbor and holder and try extreme tolerances.
 */
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/tools/special/kxOpticDiamondTool.h"
#include "support/Exceptions.h"
#include "support/Random.h"
#include "support/ToolMeshes.h"

using namespace cadcam;

namespace
{

using Point = kxTPoint3d<double>;
constexpr auto metric = measures::Units::METRIC;
constexpr std::int32_t body = CUTTING_PART | NON_CUTTING_PART;
constexpr double pi = std::numbers::pi;

kxOpticDiamondTool MakeDiamond(const kxOpticDiamondParameters& parameters)
{
    return {CreateHolderFromCylinder(3, 2, metric), CreateArborFromCylinder(1, 5, metric), parameters, metric};
}

// The constructor throws for parameters that don't fit together, so new ones are drawn until a set
// is accepted. Six successive values of form give each pair of form % 2 and form / 2 % 3 once.
kxOpticDiamondTool MakeRandomDiamond(Random& random, int form)
{
    for (;;)
        try
        {
            const double radius = std::pow(10, random.Number(-1.5, 0.7));
            return MakeDiamond({radius, random.Number(20, 88), form % 2, random.Number(0, 25), random.Number(-30, 20),
                                form / 2 % 3, radius * random.Number(4, 12), radius * random.Number(2, 6),
                                radius * random.Number(0.3, 2)});
        }
        catch (const misc::kxException&)
        {
        }
}

TEST(OpticDiamondMesh, WithoutRakeAndClearanceItIsAPrism)
{
    // A nose of 90 degrees and radius 1, flanks at 45 degrees out to the width of 4.
    const double apex = 1 - std::sqrt(2);
    // A rectangle of width 4 from the sharp apex at -0.414 up to 6, less two corner triangles of
    // area 2 each, less the tip that the nose rounds off, a unit square without its quarter
    // circle. That is about 21.44, and the thickness of 2 doubles it.
    const double expected = 4 * (6 - apex) - 4 - (1 - pi / 4);
    kxOpticDiamondParameters parameters{1, 45, 0, 0, 0, 0, 6, 4, 2};
    EXPECT_NEAR(GetEnclosedVolume(*MeshTool(MakeDiamond(parameters), body, 1e-5)), 2 * expected, 1e-4);
    // Either option leaves one half of the width, so the volume is halved as well. Option 1 keeps
    // the half from y = -2 to 0, option 2 the half from y = 0 on.
    for (const int side : {1, 2})
    {
        parameters.option2 = side;
        const auto half = MeshTool(MakeDiamond(parameters), body, 1e-5);
        EXPECT_NEAR(GetEnclosedVolume(*half), expected, 1e-4);
        EXPECT_TRUE(half->GetBoundingBox().min.IsTolerantEqual(Point(-2, side == 1 ? -2 : 0, 0), 1e-9));
    }
}

template <class T>
void CheckRandomDiamonds()
{
    // Seeded anew in each call, so that float and double get the same tools.
    Random random(6);
    for (int n = 0; n < GetCaseCount(36); ++n)
    {
        SCOPED_TRACE(n);
        const kxOpticDiamondTool tool = MakeRandomDiamond(random, n);
        const double tolerance = tool.GetRadius() / 1000;
        // The second mesh is shrunk by 50 tolerances, 5 percent of the nose radius, enough to tell
        // the volumes apart.
        const auto plain = MeshTool<T>(tool, body, tolerance),
                   shrunk = MeshTool<T>(tool, body, tolerance, 50 * tolerance);
        ASSERT_TRUE(IsClosedSurface(*plain));
        ASSERT_TRUE(IsClosedSurface(*shrunk));
        ASSERT_TRUE(DoNormalsFollowCorners(*plain));
        ASSERT_GT(GetEnclosedVolume(*shrunk), 0);
        ASSERT_GT(GetEnclosedVolume(*plain), GetEnclosedVolume(*shrunk));
        // The cutting part alone must stay open where the rest of the body joins it.
        ASSERT_FALSE(IsClosedSurface(*MeshTool<T>(tool, CUTTING_PART, tolerance)));
        ASSERT_TRUE(std::ranges::any_of(plain->GetPoints(),
                                        [&](const auto& point) { return point.Length() < 30 * tolerance; }));
    }
}

TEST(OpticDiamondMesh, BothPartsMakeOneClosedSurfaceWithItsEdgeAtTheOrigin)
{
    CheckRandomDiamonds<double>();
    CheckRandomDiamonds<float>();
}

TEST(OpticDiamondMesh, ArborAndHolderStandOnTheBackFace)
{
    const kxOpticDiamondTool tool = MakeDiamond({});
    // The smallest x is the back face, and the axis of arbor and holder goes through it. The arbor
    // is 5 long and ends at 9, where the holder begins.
    const double back = MeshTool(tool, body)->GetBoundingBox().min.x;
    EXPECT_TRUE(MeshTool(tool, ARBOR_PART)->GetBoundingBox().max.IsTolerantEqual({back + 0.5, 0.5, 9}, 0.001));
    EXPECT_TRUE(MeshTool(tool, HOLDER_PART)->GetBoundingBox().min.IsTolerantEqual({back - 1.5, -1.5, 9}, 0.001));
}

TEST(OpticDiamondMesh, TheToleranceMustBePositiveAndMayBeTiny)
{
    EXPECT_THROW(MeshTool(kxOpticDiamondTool(), body, 0), misc::kxException);
    // Such a tolerance is far below what the shape can use, and the mesh still has to be finished
    // and closed.
    EXPECT_TRUE(IsClosedSurface(*MeshTool(kxOpticDiamondTool(), body, 1e-14)));
}

} // namespace
