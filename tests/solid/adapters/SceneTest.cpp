/*
 * Checks how a scene casts a moving shape along a straight path and reports where it overlaps the
 * objects. Boundaries are fractions of the way from source to target, in sorted pairs of entry and
 * exit. The container is tested alone, then spheres with intervals known by hand, then random
 * casts through a mesh against distances at sampled positions.
 */
#include "Objects.h"

#include "solid/adapters/kxCollSolidScene.h"

#include <gmock/gmock.h>

using collision::kxCollCastResults;
using testing::DoubleNear;
using testing::Pointwise;

TEST(CastResults, JoinIntervalsThatOverlap)
{
    using Numbers = std::vector<double>;
    // Touching intervals depend on the order: one that starts where a held one ends is joined to
    // it, while one that ends where a held one starts stays apart. An interval of no length is
    // kept.
    const std::pair<Numbers, Numbers> cases[] = {{{0.6, 0.8, 0.2, 0.4}, {0.2, 0.4, 0.6, 0.8}},
                                                 {{0.2, 0.4, 0.6, 0.8, 0.3, 0.7}, {0.2, 0.8}},
                                                 {{0.2, 0.4, 0.6, 0.8, 0.1, 0.9}, {0.1, 0.9}},
                                                 {{0.2, 0.8, 0.4, 0.6, 0.2, 0.8}, {0.2, 0.8}},
                                                 {{0.2, 0.8, 0.8, 0.9}, {0.2, 0.9}},
                                                 {{0.2, 0.3, 0.1, 0.2}, {0.1, 0.2, 0.2, 0.3}},
                                                 {{0.5, 0.5}, {0.5, 0.5}}};
    for (const auto& [added, expected] : cases)
    {
        kxCollCastResults results(kxCollCastResults::allIntervals);
        for (std::size_t i = 0; i < added.size(); i += 2)
            results.AddInterval(added[i], added[i + 1]);
        EXPECT_EQ(results.GetBoundaries(), expected);
        EXPECT_FALSE(results.IsComplete());
    }
    EXPECT_MESSAGE(kxCollCastResults().AddInterval(0.5, 0.4), L"lower boundary must be smaller than upper boundary");
    EXPECT_MESSAGE(kxCollCastResults(2), L"Invalid Type in kxCollCastResults");
}

TEST(SolidScene, CastsAGroupPastItsObjects)
{
    const ObjectPointer near = MakeBall({30, 0, 0}, 4);
    const ObjectPointer far = MakeBall({70, 10, 0}, 4);
    const ObjectPointer moving = MakeGroup({MakeBall({}, 1), MakeBall({10, 10, 0}, 1)});
    solid::kxCollSolidScene scene;
    // far is added twice but held once: a single removal takes it out, and a second one fails.
    for (const ObjectPointer& object : {near, far, far})
        scene.AddObject(object);
    const Point target(100, 0, 0);
    kxCollCastResults all(kxCollCastResults::allIntervals);
    EXPECT_EQ(scene.ShapeCast(moving, {}, target, all), 2u);
    // Radii of 1 and 4 overlap within 5 of the centres. The first ball meets near from x = 25 to
    // 35, and the second, which starts at x = 10, meets far after 55 to 65; the other pairs pass
    // 10 apart.
    EXPECT_THAT(all.GetBoundaries(), Pointwise(DoubleNear(1e-6), {0.25, 0.35, 0.55, 0.65}));
    kxCollCastResults first;
    EXPECT_EQ(scene.ObjectShapeCast(moving, MakeGroup({far, near}), {}, target, first), 1u);
    // By default only the interval found first is kept, not the earliest on the way: near would be
    // met sooner, but far is listed first.
    EXPECT_THAT(first.GetBoundaries(), Pointwise(DoubleNear(1e-6), {0.55, 0.65}));
    EXPECT_EQ(scene.ObjectShapeCast(moving, MakeBall({}, 500), {}, target, all), 1u);
    EXPECT_THAT(all.GetBoundaries(), Pointwise(DoubleNear(0), {0, 1}));

    scene.RemoveObject(far);
    EXPECT_EQ(scene.ShapeCast(moving, {}, target, all), 1u);
    EXPECT_MESSAGE(scene.RemoveObject(far), L"The object is not in the scene");
    EXPECT_CODE(scene.AddObject(moving), kxSolidAdaptersException::invalidObject);
    Random random(1);
    EXPECT_CODE(scene.ShapeCast(Make(MakeRandomMesh(random, 2)), {}, target, all), kxSolidAdaptersException::notConvex);
    EXPECT_THROW(scene.ShapeCast(moving, {NAN, 0, 0}, target, all), misc::kxException);
}

TEST(SolidScene, CastsThroughAMeshAsALookAtEveryTriangleDoes)
{
    Random random(2);
    const Mesh mesh = MakeRandomMesh(random, 60);
    solid::kxCollSolidScene scene;
    scene.AddObject(Make(mesh));
    for (int i = 0; i < GetCaseCount(40); ++i)
    {
        const double radius = random.Number(0.1, 1.5);
        const Point source = random.Point3d<double>(12);
        const Point target = random.Point3d<double>(12);
        kxCollCastResults results(kxCollCastResults::allIntervals);
        scene.ShapeCast(MakeBall({}, radius), source, target, results);
        for (double t = 0.005; t < 1; t += 0.01)
        {
            const double gap = ToMesh(source + (target - source) * t, mesh) - radius;
            // An odd number of passed boundaries means inside: with 0.2 and 0.4, one is passed at
            // 0.305 and two at 0.505. Gaps below 1e-5 are left out, as rounding may decide them
            // either way.
            const auto passed = std::ranges::count_if(results.GetBoundaries(), [t](double at) { return at < t; });
            ASSERT_TRUE(std::abs(gap) < 1e-5 || (passed % 2 == 1) == (gap < 0)) << i << " at " << t;
        }
    }
}
