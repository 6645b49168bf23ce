/*
 * Checks the boxes around primitives by two standards. For a standing primitive the corners must
 * match figures worked out beforehand, so a box that is too large fails as well. For a moving one
 * the box only has to hold points of the primitive at random times along the move.
 */
#include "cc/convert/describe/BoundingBoxFactory.h"

#include "cc/convert/ConvertFixtures.h"

using namespace cc;
using Point = kxFrame::Point;
using Box = BoundingBoxFactory::Box;

TEST(BoundingBoxFactory, BoxesOfStandingPrimitivesAreTight)
{
    const kxPrimitiveVector kinds = MakeAllKinds();
    // The axis runs along x from 1, so a height h lands at x = 1 + h: the cylinder from 1 to 31
    // spans 2 to 32.
    const kxFrame lying({1.0, 0.0, 0.0}, {1.0, 0.0, 0.0}, {0.0, 1.0, 0.0});
    // The ball of radius 3 is cut at 0.5 and 2.5 of its height. The wider cut lies 0.5 below the
    // centre, which gives the root of 9 - 0.25, about 2.96.
    const double band = std::sqrt(9.0 - 0.25);
    const std::tuple<int, kxFrame, Box> cases[] = {
        {0, {}, {{-2, -2, 1}, {2, 2, 31}}},   {0, lying, {{2, -2, -2}, {32, 2, 2}}},
        {1, {}, {{-3, -3, 1}, {3, 3, 5}}},    {2, {}, {{-1.5, -1.5, 1}, {1.5, 1.5, 4}}},
        {3, lying, {{2, -5, -5}, {6, 5, 5}}}, {6, {}, {{-band, -band, 1}, {band, band, 3}}},
        {8, {}, {{-4, -4, 1}, {4, 4, 9}}},    {10, {}, {{-7, -7, 1}, {7, 7, 6}}}};
    for (const auto& [index, frame, expected] : cases)
    {
        const Box box = BoundingBoxFactory::CreateStatic(kinds[index], frame);
        EXPECT_LT((box.min - expected.min).Length() + (box.max - expected.max).Length(), 1e-12) << index;
    }
}

TEST(BoundingBoxFactory, HoldsEveryKindAllAlongATurningMove)
{
    Random random(1);
    for (const auto& primitive : MakeAllKinds())
    {
        const kxPrimitiveVector single = Single(*primitive);
        std::vector<Section::Point> inside;
        // Draws until 100 points have hit the primitive. A kind that lay wholly outside these
        // ranges would keep the loop from ending.
        while (inside.size() < 100)
            if (const Section::Point point(random.Number(0.0, 7.0), random.Number(0.0, 32.0)); Contains(single, point))
                inside.push_back(point);

        for (int i = 0; i < GetCaseCount(60); ++i)
        {
            const Point axis = random.Direction3d<double>();
            const Point turned = (axis + random.Number(0.0, 3.0) * random.Direction3d<double>()).GetNormalized();
            const kxFrameMove move(random.Point3d<double>(10.0), random.Point3d<double>(10.0), axis, turned, {1, 0, 0},
                                   {1, 0, 0});
            const Box box = BoundingBoxFactory::CreateDynamic(*primitive, move);
            for (const auto& [radius, height] : inside)
            {
                const double t = random.Number(0.0, 1.0);
                // The cross product is square to the axis at time t, so the point keeps its radius
                // and height but gets a random angle around the axis.
                const Point across =
                    cadcam::CrossProduct(move.GetAxisAt(t), random.Direction3d<double>()).GetNormalized();
                const Point point = move.GetAxisPointAt(height, t) + radius * across;
                ASSERT_TRUE(box.Overlaps(Box(point, point), 1e-6)) << int(GetPrimitiveType(*primitive)) << " " << i;
            }
        }
    }
}
