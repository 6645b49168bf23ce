/*
 * Holds the box based triangle filters against a loop over the whole mesh: a filter may hand out
 * triangles that aren't touched, but must miss none that is and repeat none. A query is set with a
 * primitive at rest or in motion and then walked with Start, IsDone, GetCurrent and MoveNext.
 * Random primitives, scenes and motions feed the main test. The others bound the surplus, pin the
 * order before and after a marked collision, and check the iterators that walk a range of cells.
 */
#include "Scenes.h"

#include "cc/operations/filters/CollFilterBoxBased.h"
#include "support/Exceptions.h"

#include <set>

using namespace cc;

namespace
{

using SpiralFilter = CollFilterBoxBased<kxFilterIndexSpiralIterator>;

const kxTolerance tolerance(measures::Units::METRIC, 0.01);

/// One primitive of any kind: at the origin, below it or far above it.
kxPrimitiveVector PickPrimitive(Random& random)
{
    // Exactly 0 has a slot of its own, because a random height would hardly ever hit it.
    const double positions[] = {0.0, random.Number(-12.0, 0.0), random.Number(0.0, 30.0)};
    const double z = positions[random.Integer(0, 2)];
    const double r = random.Number(0.5, 8.0);
    const double h = random.Flip() ? random.Number(0.001, 1.0) : random.Number(1.0, 40.0);
    const ArcProfile barrel{3.0 * r, 4.0 * r, -3.0 * r, random.Number(r, 2.0 * r)};
    // The second cut exceeds the first by at least 0.1 r. With r = 5 the first is at most 2 and
    // the second at least 2.5.
    const TruncationCuts cuts{random.Number(0.0, 0.4 * r), random.Number(0.5 * r, r), 0};
    kxPrimitiveVector part(tolerance);
    switch (random.Integer(0, 10))
    {
    case 0:
        part.AddCylinder(r, h, z, 0);
        break;
    case 1:
        part.AddCone(r, random.Number(0.01, 15.0), h, z, 0);
        break;
    case 2:
        part.AddSphere(r, z);
        break;
    case 3:
        part.AddTorus(r, random.Number(0.1, 0.9) * r, z);
        break;
    case 4:
        part.AddBarrel(barrel, z);
        break;
    case 5:
        part.AddBarrelAdvanced(barrel, z);
        break;
    case 6:
        part.AddLens(2.0 * r, 3.0 * r, z, 0, 0.0, 0.0, 0.0);
        break;
    case 7:
        part.AddTruncatedSphere(0.7 * r, z, cuts);
        break;
    case 8:
        part.AddTruncatedTorus(2.0 * r, 0.5 * r, z, cuts);
        break;
    case 9:
        part.AddTruncatedBarrel(barrel, z, cuts);
        break;
    // Only 10 gets here. This part has two primitives, of which the callers compare the first.
    default:
        part.AddCone(r, 2.0 * r, h, z, 0);
        part.AddInteriorCylinder(0.5 * r, h);
    }
    return part;
}

// Start rewinds the walk, so a second call repeats the same query. The filter is left past its
// end.
std::vector<std::uint32_t> HandOut(CollFilterIf& filter)
{
    std::vector<std::uint32_t> indices;
    for (filter.Start(); !filter.IsDone(); filter.MoveNext())
        indices.push_back(filter.GetCurrent());
    return indices;
}

/// Returns how many triangles the primitive touches up to the end.
int ExpectAllTouchedOnce(CollFilterIf& filter, const kxCollPrimitiveGeo& primitive, const Scene& scene, double end)
{
    const auto& triangles = scene.mesh->GetTriangles();
    std::vector<int> times(triangles.size());
    // Counting up inside the check makes the second hand-out of an index fail.
    for (const std::uint32_t index : HandOut(filter))
        EXPECT_EQ(++times[index], 1);
    int touched = 0;
    for (std::size_t i = 0; i < triangles.size(); ++i)
    {
        // A triangle that was held back must be free up to the end. Those handed out are tested
        // only until one collides, which is enough to show that the query had a contact.
        if (times[i] == 0)
            EXPECT_FALSE(primitive.CheckTriangleUpTo(triangles[i], end).collides) << "triangle " << i;
        else if (touched == 0)
            touched += primitive.CheckTriangleUpTo(triangles[i], end).collides;
    }
    return touched;
}

template <class Iterator>
std::vector<CellIndex> Walk(const CellRange& range)
{
    Iterator iterator;
    iterator.Init(range);
    std::vector<CellIndex> cells;
    for (CellIndex cell; iterator.Next(cell);)
        cells.push_back(cell);
    return cells;
}

} // namespace

TEST(CollFilterBoxBased, HandsOutEveryTriangleThatIsTouched)
{
    Random random(1);
    for (const Scene& scene : MakeScenes())
    {
        // Both filters serve all cases of a scene, so whatever one query leaves behind meets the
        // next.
        SpiralFilter spiral(*scene.mesh);
        CollFilterBoxBasedHolder<kxFilterIndexSpiralOptIterator> ascending(*scene.mesh);
        const int count = GetCaseCount(300);
        int collisions = 0;
        for (int i = 0; i < count && !HasFailure(); ++i)
        {
            SCOPED_TRACE(scene.name + " " + std::to_string(i));
            CollFilterIf& filter = random.Flip() ? static_cast<CollFilterIf&>(spiral) : ascending;
            kxPrimitiveVector part = PickPrimitive(random);
            const kxFrame frame = scene.PickFrame(random, 8.0);
            // The primitives have to be placed as well as the filter, since the comparison tests
            // them where they stand.
            part.SetPosition(frame);
            filter.SetStaticPrimitive(part[0], frame);
            collisions += ExpectAllTouchedOnce(filter, part[0], scene, 1.0);

            const kxFrameMove move = Scene::PickMove(random, frame);
            const double end = random.Flip() ? 1.0 : random.Number(0.0, 1.0);
            part.SetMotion(move);
            filter.SetMovingPrimitives(part, move);
            // Beyond the end a filter may hold triangles back: with an end of 0.4, one first
            // touched at 0.7 needn't come.
            filter.ShortenMotion(end);
            collisions += ExpectAllTouchedOnce(filter, part[0], scene, end);
            // A mark set after a finished walk must not cost the next query a triangle.
            filter.MarkCollision();
        }
        // Each case adds a contact at rest and one in motion at the most. A count of 300 needs
        // more than 60, so that the test can't pass by touching nothing.
        EXPECT_GT(collisions, count / 5) << scene.name;
    }
}

TEST(CollFilterBoxBased, HandsOutLittleElse)
{
    // A long shank that turns above the surface, its end 1.5 clear of it at the least.
    const auto mesh = Optimise({Share(MakePlate({-50.0, -50.0, 0.0}, 100.0 * alongX, {0.0, 100.0, 0.0}, 100, 100))});
    kxPrimitiveVector shank(tolerance);
    shank.AddCylinder(5.0, 100.0, 2.0, 0);
    SpiralFilter filter(*mesh);
    // At full tilt the lowest point of the rim is at about 2 * 0.996 - 5 * 0.09 = 1.54.
    filter.SetMovingPrimitives(shank,
                               kxFrameMove({}, 10.0 * alongX, {-0.09, 0.0, 1.0}, {0.09, 0.0, 1.0}, alongX, alongX));
    EXPECT_TRUE(filter.IsDone());

    // The shank now goes from -3 to 97 and cuts a disc of radius 5 out of the plate. With two
    // triangles to each unit square that makes 25 pi * 2 = 157, and the square round the disc
    // holds 200.
    filter.SetStaticPrimitives(shank, kxFrame(-5.0 * up, up, alongX));
    EXPECT_LT(HandOut(filter).size(), 220u) << "157 fill its section";
}

TEST(CollFilterBoxBased, BeginsWhereItLastCollidedAndRepeatsAQuery)
{
    const auto mesh = Optimise({Share(MakeWaves(60.0, 30))});
    kxPrimitiveVector ball(tolerance);
    ball.AddSphere(20.0, -20.0);
    SpiralFilter filter(*mesh);
    filter.SetStaticPrimitives(ball, kxFrame());
    const std::vector<std::uint32_t> plain = HandOut(filter);
    EXPECT_EQ(HandOut(filter), plain);
    // The walk above ran to its end, where both calls must throw.
    EXPECT_MESSAGE(filter.GetCurrent(), L"Index out of bounds, CollFilterBoxBased::GetCurrent()");
    EXPECT_MESSAGE(filter.MoveNext(), L"Index out of bounds, CollFilterBoxBased::MoveNext() ");

    const std::uint32_t late = plain[plain.size() * 3 / 4];
    filter.SetStaticPrimitives(ball, kxFrame());
    // Needs no check for the end, because the repeated query is known to reach this index.
    for (filter.Start(); filter.GetCurrent() != late;)
        filter.MoveNext();
    // The mark is set while the late triangle is the current one, and the query is set anew to
    // start from it.
    filter.MarkCollision();
    filter.SetStaticPrimitives(ball, kxFrame());
    const std::vector<std::uint32_t> marked = HandOut(filter);
    EXPECT_LT(std::ranges::find(marked, late) - marked.begin(), 20);
    // A mark may change the order, but not which triangles come.
    EXPECT_EQ(std::set(marked.begin(), marked.end()), std::set(plain.begin(), plain.end()));

    filter.ClearMarks();
    filter.SetStaticPrimitives(ball, kxFrame());
    EXPECT_EQ(HandOut(filter), plain);

    // A height far beyond what a cell index can hold must give an empty walk, as must a part
    // without primitives.
    filter.SetStaticPrimitives(ball, kxFrame(1e300 * up, up, alongX));
    EXPECT_TRUE(HandOut(filter).empty());
    filter.SetStaticPrimitives(kxPrimitiveVector(tolerance), kxFrame());
    EXPECT_TRUE(HandOut(filter).empty());
}

TEST(FilterIndexIterators, WalkFromTheMiddleOrAscending)
{
    const CellRange range{{7, 0, 0}, {7, 1, 3}};
    // Each axis starts at its upper middle and alternates outwards, the last axis fastest: 0 to 3
    // gives 2, 1, 3, 0, and 0 to 1 gives 1, 0.
    EXPECT_EQ(Walk<kxFilterIndexSpiralIterator>(range),
              (std::vector<CellIndex>{
                  {7, 1, 2}, {7, 1, 1}, {7, 1, 3}, {7, 1, 0}, {7, 0, 2}, {7, 0, 1}, {7, 0, 3}, {7, 0, 0}}));
    const std::vector<CellIndex> ascending = Walk<kxFilterIndexSpiralOptIterator>(range);
    EXPECT_EQ(std::set(ascending.begin(), ascending.end()).size(), 8u);
    EXPECT_TRUE(std::ranges::is_sorted(ascending));
    // An interval that ends before it starts is refused.
    EXPECT_THROW(misc::kxMid2SidesIntervalTraverser().Init(1, 0), misc::kxException);
}
