/*
 * Compares the solid checker with distances worked out independently, or with its own answers for
 * an equivalent scene, over random shapes and moves. Levels are meant to run from the widest to
 * the tightest, and one is violated when the gap between the objects is at most twice its value. A
 * checker keeps watching the two objects it was made for, so the tests move these or change the
 * ignore masks, call Check again and only then read the level or the receiver.
 */
#include "Objects.h"

#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "support/FailingAllocation.h"
#include "support/VastTriangles.h"

#include <future>

using solid::kxCollSolidChecker;

namespace
{

/// The deepest level that is violated, -1 for none.
int FindLevel(kxCollSolidChecker& checker)
{
    // GetLevel is read only after a hit. With -1 for none, the result plus one is the number of
    // violated levels, provided they run from wide to tight.
    return checker.Check() ? checker.GetLevel() : -1;
}

} // namespace

TEST(SolidChecker, FindsTheLevelOfTheDistanceAfterAnyMoves)
{
    Random random(1);
    // Each value is half a distance: a gap of 0.9 violates the limits 4, 2.4 and 1 but not 0.2 and
    // 0, which makes three levels and the index 2.
    const std::vector levels{2.0, 1.2, 0.5, 0.1, 0.0};
    for (int i = 0; i < GetCaseCount(40); ++i)
    {
        const std::vector<Sample> samples = MakeSamples(random);
        const Sample& first = samples[random.Integer(0, 6)];
        const Sample& second = samples.back();
        const Matrix placement = MakeRandomPlacement<double>(random, 500);
        const ObjectPointer parts = Place(MakeGroup({Make(*first.object, 1), Make(*second.object, 2)}), placement);
        // The smaller ball lies wholly inside the larger, so the single leaf and the group both
        // reach 0.5 from the centre and share one expected gap.
        const ObjectPointer ball =
            i % 2 ? MakeBall({}, 0.5, 1) : MakeGroup({MakeBall({}, 0.1, 1), MakeBall({}, 0.5, 1)});
        const bool partsFirst = random.Flip();
        kxCollSolidChecker checker(partsFirst ? parts : ball, partsFirst ? ball : parts, levels);
        Point point;
        for (int step = 0; step < 300; ++step)
        {
            if (random.Flip())
                point = random.Point3d<double>(13);
            MoveTo(ball, Moved(placement, point));
            const std::uint32_t mask = random.Integer(0, 3);
            // A mask hides the leaves that share a bit with it. The parts have the flags 1 and 2,
            // so a mask of 3 hides both; the ball has the flag 1, which its mask of 2 leaves
            // alone.
            checker.SetIgnoreMasks(partsFirst ? mask : 2, partsFirst ? 2 : mask);
            const double gap =
                std::min(mask & 1 ? 1e9 : first.distance(point), mask & 2 ? 1e9 : second.distance(point)) - 0.5;
            const auto violated = std::ranges::count_if(levels, [&](double level) { return gap <= 2 * level; });
            ASSERT_EQ(FindLevel(checker), violated - 1) << first.kind << " at " << gap;
            ASSERT_EQ(checker.IsLastLevel(), violated == 5);
        }
    }
}

TEST(SolidChecker, MeasuresLevelsPerAxisAlongThePlacementOfTheLeadingLeaf)
{
    // Both are next to a point, but lie askew inside their objects, which must not matter.
    Random random(2);
    cadcam::kxMeshArrays<double> speck;
    AddTriangle<double>(speck, {Point(), Point(1e-4, 0, 0), Point(0, 1e-4, 0)});
    const ObjectPointer earlier = Make(kxCylinder<double>({}, 1e-4, {1e-4, 1e-4, 1e-4}));
    const ObjectPointer probe = MakeBall({}, 0);
    const ObjectPointer mesh = factory.CreateFromObject(Mesh({speck, measures::Units::METRIC}),
                                                        MakeRotationMatrix(Point(0.6, 0, 0.8), 70), {});
    const std::vector<Point> levels{{3, 2, 1}, {2, 0.5, 1}, {1, 0.5, 0.25}};
    for (const ObjectPointer& leading : {earlier, earlier->Clone(), mesh})
    {
        kxCollSolidChecker checker(probe, leading, levels);
        EXPECT_TRUE(checker.AreLevelsOrdered());
        for (int i = 0; i < GetCaseCount(500); ++i)
        {
            const Matrix placement = MakeRandomPlacement<double>(random, 100);
            const Point p = random.Direction3d<double>() * random.Number(0, 5);
            Place(leading, placement);
            // The probe is only shifted, so its own axes stay those of the world. As p is given in
            // the frame of the leading object, levels measured along the probe's axes would fail
            // the comparison.
            MoveTo(probe, Moved(placement, p));
            const auto countWithin = [&](double factor)
            {
                // A level is an ellipsoid whose half axes are twice its components. For p = (3, 0,
                // 0) the lengths are 1, 1.5 and 3, so two levels are within 2 and the expected
                // index is 1.
                return std::ranges::count_if(levels, [&](const Point& l)
                                             { return Point(p.x / l.x, p.y / l.y, p.z / l.z).Length() <= 2 * factor; });
            };
            const int level = FindLevel(checker);
            // The shapes reach less than 3e-4 from their origin, against a smallest half axis of 2
            // * 0.25 = 0.5, so a tolerance of 0.001 covers treating them as points.
            ASSERT_GE(level, countWithin(0.999) - 1);
            ASSERT_LE(level, countWithin(1.001) - 1);
        }
    }
    EXPECT_FALSE(kxCollSolidChecker(probe, mesh, std::vector<Point>{{1, 2, 3}, {2, 1, 3}}).AreLevelsOrdered());
}

TEST(SolidChecker, AnswersAlikeHoweverFarATriangleReaches)
{
    Random random(5);
    int hits = 0;
    const int cases = GetCaseCount(300);
    for (int i = 0; i < cases; ++i)
    {
        const TriangleOfAnySize triangle(random);
        const Mesh small = MakeRandomMesh(random, 20);
        const auto makeMesh = [&](double size)
        {
            Mesh mesh = small;
            const auto corners = triangle.GetCorners(size);
            const auto first = std::uint32_t(mesh.GetPoints().size());
            mesh.ChangePoints().insert(mesh.ChangePoints().end(), corners.begin(), corners.end());
            mesh.ChangeTriangles().push_back({{first, first + 1, first + 2}});
            return Make(mesh);
        };
        // Sizes run up to 2^40. Up to 1024 the two meshes are equal; beyond that they differ only
        // in how far the added triangle reaches, which must not show near its place.
        const double size = std::ldexp(1.0, random.Integer(0, 40));
        const ObjectPointer usual = makeMesh(std::min(size, 1024.0));
        const ObjectPointer vast = makeMesh(size);
        const Matrix placement = i % 2 ? MakeRandomPlacement<double>(random, 500) : Matrix();
        Place(usual, placement);
        Place(vast, placement);
        for (const Sample& sample : MakeSamples(random))
        {
            const ObjectPointer object = Make(*sample.object);
            const Point way = triangle.GetPlace() + random.Point3d<double>(40);
            MoveTo(object, Moved(placement, way));
            // What lies on the border may be rounded either way.
            constexpr double border = 1e-3;
            const auto isWithin = [&](const ObjectPointer& mesh, double distance)
            { return kxCollSolidChecker(mesh, object, std::vector{distance / 2}).Check(); };
            const double distance = random.Integer(0, 2) * 5 + border;
            const bool isHit = isWithin(usual, distance);
            hits += isHit;
            // A hit on the usual mesh must also be one on the vast mesh at 0.001 more, and a hit
            // on the vast mesh at 0.001 less must be one on the usual mesh.
            ASSERT_TRUE(isWithin(vast, distance + border) || !isHit) << i << ' ' << sample.kind << ' ' << size;
            ASSERT_TRUE(!isWithin(vast, distance - border) || isHit) << i << ' ' << sample.kind << ' ' << size;
        }
    }
    // Each of the two conditions above holds trivially for one outcome of isHit, so both hits and
    // misses have to be frequent for the test to mean anything.
    EXPECT_GT(hits, cases);
    EXPECT_LT(hits, 6 * cases);
}

TEST(SolidChecker, FindsNothingWithoutLevelsOrLeaves)
{
    const ObjectPointer overlapping = MakeGroup({MakeBall({}, 1), MakeBall({}, 2)});
    kxCollSolidChecker withoutLevels(overlapping, MakeBall({}, 1), std::vector<double>());
    EXPECT_FALSE(withoutLevels.Check());
    EXPECT_FALSE(withoutLevels.IsLastLevel());

    solid::CheckerPointer withoutLeaves;
    solid::CreateCollSolidChecker(withoutLeaves, overlapping, MakeGroup({}), std::vector{1.0});
    EXPECT_FALSE(withoutLeaves->Check());
    Point untouched(7, 7, 7);
    // With no leaf to measure, the result is 3e38f and both points stay as they were. The cast
    // matters, because the double 3e38 is a different number.
    EXPECT_EQ(withoutLeaves->GetMinimalDistance(untouched, untouched), double(3e38f));
    EXPECT_EQ(untouched, Point(7, 7, 7));

    EXPECT_MESSAGE(kxCollSolidChecker(overlapping, {}, std::vector{0.0}), L"Accessing KX_NULL pointer");
    EXPECT_THROW(kxCollSolidChecker(overlapping, MakeGroup({}), std::vector<double>{NAN}), misc::kxException);
}

TEST(SolidChecker, TellsAReceiverWhichElementsMeetWhere)
{
    const ObjectPointer path = Make(kx3dPolyLine<double>({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}}));
    const ObjectPointer ball = MakeBall({12, 5, 0}, 1, 8);
    const misc::kxAutoPointer receiver(new collision::kxCollEventGet<double>);
    kxCollSolidChecker touching(MakeGroup({ball}), path, receiver, std::vector{0.0});
    EXPECT_FALSE(touching.Check());
    EXPECT_EQ(receiver->GetSecondIndex(), 0xffffffff);
    Point closest[2];
    EXPECT_NEAR(touching.GetMinimalDistance(closest[0], closest[1]), 1, 1e-9);
    EXPECT_LT((closest[0] - Point(11, 5, 0)).Length() + (closest[1] - Point(10, 5, 0)).Length(), 1e-9);

    // MoveTo replaces the placement instead of adding to it: the centre is now (11, 5, 0), just
    // touching the segment at x = 10, and after the next move it is (5, 12, 0).
    MoveTo(ball, {-1, 0, 0});
    touching.SetIgnoreMasks(8, 0);
    EXPECT_FALSE(touching.Check());
    EXPECT_FALSE(receiver->GetFirstObject());
    touching.SetIgnoreMasks(0, 8);
    EXPECT_TRUE(touching.Check());
    EXPECT_EQ(receiver->GetFirstObject(), ball);
    EXPECT_EQ(receiver->GetSecondObject(), path);
    EXPECT_EQ(receiver->GetFirstIndex(), 0u);
    EXPECT_EQ(receiver->GetSecondIndex(), 1u);
    EXPECT_LT((receiver->GetSecondPoint()->GetPoint() - Point(10, 5, 0)).Length(), 1e-6);

    MoveTo(ball, {-7, 7, 0});
    kxCollSolidChecker near(path, ball, receiver, std::vector{0.6, 0.4});
    // The ball is 2 - 1 = 1 away from the path's third segment, at y = 10. That is within 2 * 0.6
    // = 1.2 but not within 2 * 0.4 = 0.8, so only level 0 is violated.
    EXPECT_EQ(FindLevel(near), 0);
    EXPECT_EQ(receiver->GetFirstIndex(), 2u);
}

TEST(SolidChecker, MovesAndChecksWithoutAllocating)
{
    Random random(3);
    std::list<ObjectPointer> members;
    for (const Sample& sample : MakeSamples(random))
        members.push_back(Make(*sample.object));
    const ObjectPointer group = MakeGroup(members);
    // The checker is made outside the measured work, which includes its very first check, so
    // whatever storage checking needs must be ready by then.
    kxCollSolidChecker checker(group, Make(MakeRandomMesh(random, 100)), std::vector<Point>{{1, 2, 3}, {1, 1, 1}, {}});
    const auto work = [&]
    {
        for (int i = 0; i < 50; ++i)
        {
            Place(group, MakeRandomPlacement<double>(random, 25));
            checker.Check();
        }
    };
    EXPECT_EQ(ForEachFailingAllocation(work), 0);
}

TEST(SolidChecker, MakesGoodInTheNextCheckWhatALackOfMemoryPrevented)
{
    Random random(6);
    cadcam::kxMeshArrays<double> vast; // is cut down to its surroundings
    AddTriangle<double>(vast, {Point(-1e7, -1e7, 0), Point(1e7, -1e7, 0), Point(0, 1e7, 0)});
    const ObjectPointer ball = MakeBall({}, 1);
    kxCollSolidChecker checker(ball, Make(Mesh({vast, measures::Units::METRIC})), std::vector{2.0, 0.5, 0.0});
    const auto work = [&]
    {
        const double height = random.Number(0, 7);
        const int expected = height <= 1 ? 2 : height <= 2 ? 1 : height <= 5 ? 0 : -1;
        MoveTo(ball, {0, 0, height});
        try
        {
            EXPECT_EQ(FindLevel(checker), expected);
        }
        catch (const std::bad_alloc&)
        {
            // The ball is not moved again before this second try. A checker that marked the new
            // placement as handled before it ran out of memory would answer here for the former
            // height.
            EXPECT_EQ(FindLevel(checker), expected) << height;
        }
    };
    int failures = 0;
    for (int i = 0; i < 50; ++i)
        failures += ForEachFailingAllocation(work);
    EXPECT_GT(failures, 0);
}

TEST(SolidChecker, IsMadeAndRunOnManyThreadsOverTheSameObjects)
{
    Random random(4);
    const ObjectPointer mesh = Make(MakeRandomMesh(random, 200));
    std::vector<ObjectPointer> others;
    for (const Sample& sample : MakeSamples(random))
        others.push_back(MoveTo(Make(*sample.object), random.Direction3d<double>() * 16.0));
    const auto findLevels = [&]
    {
        std::vector<int> levels;
        for (int i = 0; i < 20; ++i)
        {
            for (const ObjectPointer& other : others)
            {
                // Even rounds move a clone of their own, since moving the shared mesh would change
                // the answers of the other threads while they check.
                kxCollSolidChecker checker(other, i % 2 ? mesh : MoveTo(mesh->Clone(), {0, 0, i * 0.5}),
                                           std::vector{4.0, 2.0, 1.0, 0.0});
                levels.push_back(FindLevel(checker));
            }
        }
        return levels;
    };
    const std::vector<int> alone = findLevels();
    EXPECT_NE(std::ranges::min(alone), std::ranges::max(alone));
    // The futures are kept because the destructor of one from std::async waits for its task, so
    // dropping them would run the threads one after another.
    std::vector<std::future<std::vector<int>>> threads;
    for (int i = 0; i < 8; ++i)
        threads.push_back(std::async(std::launch::async, findLevels));
    for (auto& thread : threads)
        EXPECT_EQ(thread.get(), alone);
}
