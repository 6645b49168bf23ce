/*
 * Checks the cell grid that CollOptMesh lays over its triangles and the cache that keeps built
 * meshes for reuse. The mesh tests build mostly through Optimise and read back cell counts and the
 * triangles listed in a cell. The cache tests ask GetOptMesh for the same meshes in changing order
 * and compare the returned pointers, which tells a kept mesh from a new build.
 */
#include "Scenes.h"

#include "cadcam/intersect/space/TriangleBoxOverlap.h"
#include "cc/operations/kxcollControlException.h"
#include "cc/operations/mesh/kxCollOptMeshCache.h"
#include "cc/primitives/kxcollCoreException.h"
#include "support/Exceptions.h"
#include "support/ProgressListener.h"

#include <algorithm>

using namespace cc;

namespace
{

Mesh MakeTriangle(const Point& a, const Point& b, const Point& c)
{
    return Mesh(std::vector{a, b, c}, std::vector<Mesh::Triangle>{{{0, 1, 2}}}, measures::Units::METRIC);
}

} // namespace

TEST(CollOptMesh, ListsATriangleInTheCellsThatItTouchesAndNoOthers)
{
    Random random(1);
    for (const Scene& scene : MakeScenes())
    {
        const CellGrid& grid = scene.mesh->GetGrid();
        const auto& triangles = scene.mesh->GetTriangles();
        for (int i = 0; i < 60; ++i)
        {
            const Point point = scene.PickFrame(random, grid.GetCellSize()).GetOrigin();
            CellRange range;
            if (!grid.FindCells({point, point}, range))
                continue;
            const auto listed = grid.GetTriangles(range.first);
            const Point center = grid.GetCenter(0, range.first);
            for (std::uint32_t t = 0; t < triangles.size(); ++t)
            {
                const auto touches = [&](double allowance)
                {
                    return cadcam::kxTriangleAlignedBoxOverlap<double>(
                        {triangles[t].GetVertex(0), triangles[t].GetVertex(1), triangles[t].GetVertex(2)}, center,
                        (0.5 * grid.GetCellSize() + allowance) * Point(1.0, 1.0, 1.0));
                };
                // A listed triangle must touch the cell grown by 1e-5, and an unlisted one must
                // miss the cell shrunk by 1e-7, so for a triangle that just grazes a side either
                // answer passes. The binary search needs the list in ascending order.
                ASSERT_TRUE(std::ranges::binary_search(listed, t) ? touches(1e-5) : !touches(-1e-7)) << scene.name;
            }
        }
    }
}

TEST(CollOptMesh, SizesItsGridByTheTriangles)
{
    const Point x(10.0, 0.0, 0.0);
    const Point y(0.0, 10.0, 0.0);
    // A direction without extent gets a single layer of cells: z for this plate, x for the next.
    EXPECT_EQ(Optimise({Share(MakePlate({}, x, y, 5, 1))})->GetGrid().GetCellCounts(), (CellIndex{10, 10, 1}));
    EXPECT_EQ(Optimise({Share(MakePlate({}, y, 10.0 * up, 30, 20))})->GetGrid().GetCellCounts(),
              (CellIndex{1, 60, 60}));
    // So far out the allowance round the box is lost to rounding.
    EXPECT_EQ(Optimise({Share(MakePlate(1e12 * up, 4.1 * x, y, 5, 1))})->GetGrid().GetCellCounts(),
              (CellIndex{20, 4, 1}));

    interact::kxUpdateHandlerExecutant progress(L"");
    const CollOptMesh unlimited(progress, {Share(MakeTriangle(x, y, 10.0 * up))}, 9000, false);
    EXPECT_EQ(unlimited.GetGrid().GetCellCounts(), (CellIndex{20, 20, 20}));
}

TEST(CollOptMesh, CoarsensItsGridWhereTrianglesPileUp)
{
    Mesh pile = MakeTriangle({}, 10.0 * alongX, {0.0, 10.0, 0.0});
    pile.ChangeTriangles().resize(5000, pile.GetTriangles()[0]);
    const auto mesh = Optimise({Share(pile)});
    std::size_t listed = 0;
    const CellIndex& counts = mesh->GetGrid().GetCellCounts();
    for (std::uint32_t i = 0; i < counts[0]; ++i)
        for (std::uint32_t j = 0; j < counts[1]; ++j)
            listed += mesh->GetGrid().GetTriangles({i, j, 0}).size();
    // The copies lie in one place and so share their cells: 5000 entries would mean one cell, and
    // fewer than 500000 mean that under 100 cells hold the pile.
    EXPECT_GE(listed, 5000u);
    EXPECT_LT(listed, 100u * 5000u);
}

TEST(CollOptMesh, DropsDegenerateTrianglesAndRefusesWhatIsNotFinite)
{
    const auto degenerate = Optimise(
        {Share(MakeTriangle({}, {5e-7, 0.0, 0.0}, {0.0, 9.0, 0.0})), Share(MakeTriangle({}, alongX, 3.0 * alongX))});
    EXPECT_TRUE(degenerate->GetTriangles().empty());
    // Dropped triangles still count for the mesh box, 9 in y from the first and 3 in x from the
    // second, while the box of the grid shrinks to almost nothing.
    EXPECT_EQ(degenerate->GetMeshBox().max, Point(3.0, 9.0, 0.0));
    EXPECT_LT(degenerate->GetGrid().GetBox().GetDiagonal(), 1e-5);

    for (const double bad : {std::nan(""), HUGE_VAL, -HUGE_VAL})
    {
        EXPECT_THROW(Optimise({Share(MakeTriangle({}, alongX, {0.0, 1.0, bad}))}), CollCoreException);
        // With two equal vertices this triangle is degenerate as well, but it has to be refused,
        // not quietly dropped.
        EXPECT_THROW(Optimise({Share(MakeTriangle({bad, 0.0, 0.0}, up, up))}), CollCoreException);
    }
    EXPECT_MESSAGE(Optimise({}), L"No surfaces for collision checking are found.");
    EXPECT_MESSAGE(Optimise({nullptr}), L"Accessing KX_NULL pointer");
}

TEST(kxCollOptMeshCache, SharesGridsAndGivesUpTheOldest)
{
    const auto a = Share(MakeWaves(10.0, 2));
    // An equal mesh in another object: the cache has to go by the pointers and their order, not by
    // the contents.
    const auto b = Share(*a);
    interact::kxUpdateHandlerExecutant progress(L"");
    kxCollOptMeshCache cache(2);
    const auto ab = cache.GetOptMesh(progress, {a, b});
    const auto ba = cache.GetOptMesh(progress, {b, a});
    EXPECT_NE(ab, ba);
    EXPECT_EQ(cache.GetOptMesh(progress, {a, b}), ab);

    cache.GetOptMesh(progress, {a});
    // A hit doesn't renew an entry: {a, b} was asked for last but built first, so {a} has
    // displaced it and {b, a} is still there. Building {a, b} again then displaces {b, a}. The
    // variables keep the old meshes alive, so a new one can't get the same address.
    EXPECT_EQ(cache.GetOptMesh(progress, {b, a}), ba);
    EXPECT_NE(cache.GetOptMesh(progress, {a, b}), ab);
    EXPECT_NE(cache.GetOptMesh(progress, {b, a}), ba);
}

TEST(kxCollOptMeshCache, KeepsNothingOfACancelledBuild)
{
    const auto mesh = Share(MakeWaves(10.0, 20));
    kxCollOptMeshCache cache(2);
    for (const double percent : {0.0, 20.0, 80.0})
    {
        const ProgressListener listener(percent);
        EXPECT_CODE(cache.GetOptMesh(*listener.GetHandler(), {mesh}), 6000);
        EXPECT_EQ(cache.GetSize(), 0u);
    }
    // The cache that saw three cancelled builds must still complete one.
    const ProgressListener listener;
    cache.GetOptMesh(*listener.GetHandler(), {mesh});
    EXPECT_TRUE(std::ranges::is_sorted(listener.GetPercentages()));
    EXPECT_GT(listener.GetPercentages().back(), 98.0);
}
