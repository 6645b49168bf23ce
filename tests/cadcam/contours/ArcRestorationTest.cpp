/*
 * Checks that arcs turned into short lines can be found again with the help of contours that hold
 * the original arcs. Random contours are polygonized, sometimes reversed, and restored; ends, arc
 * count and deviation are then compared with the source. The fixed cases make sure that a straight
 * side is not taken for an arc merely because its ends lie on a circle.
 */
#include "cadcam/contours/repair/ArcRestoration.h"
#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "support/Deviation.h"

#include <gtest/gtest.h>

using namespace cadcam;
using namespace cadcam::kx2dContourUtils;

namespace
{

template <class T>
class ArcRestorationTest : public testing::Test
{
protected:
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;
    // Serves both to polygonize and to restore. The lines may be this far from their arc, so
    // restoring has to accept at least as much.
    static constexpr T tolerance = T(0.01);

    template <class... Geometries>
    static kx2dContour<T> Make(const Geometries&... geometries)
    {
        kx2dContour<T> contour;
        (contour.AddGeometry(RandomGeometry<T>::Share2d(geometries)), ...);
        return contour;
    }

    static kx2dContour<T> ToLines(const kx2dContour<T>& contour)
    {
        return MakeContourFromPolyLine(kx2dGeometryPolygonizer<T>::ToPolyLine(contour, tolerance));
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(ArcRestorationTest, Precisions);

} // namespace

TYPED_TEST(ArcRestorationTest, BringsBackPolygonizedContoursInEitherDirection)
{
    using T = TypeParam;
    for (const bool isOnGrid : {false, true})
    {
        RandomGeometry<T> make(1, isOnGrid);
        for (int i = 0; i < 2000 && !this->HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            const kx2dContour<T> source = make.Contour2d(make.random.Integer(1, 4));
            kx2dContour<T> lines = this->ToLines(source);
            if (lines.GetElements().empty())
                continue;
            // Only the lines are turned round. The source keeps its direction, so a run of lines
            // must also be recognised against the direction of its arc.
            if (make.random.Flip())
                lines.Reverse();
            // An unrelated contour comes first, so the search can't simply rely on the first
            // candidate.
            const std::vector others{make.Contour2d(2), source};
            const kx2dContour<T> restored = RestoreArcs(lines, others, this->tolerance);
            EXPECT_EQ(restored.GetStartPoint(), lines.GetStartPoint());
            EXPECT_EQ(restored.GetEndPoint(), lines.GetEndPoint());
            EXPECT_TRUE(restored.IsContinuous(0));
            // Grid arcs may share a circle, so that one run is several arcs.
            if (!isOnGrid)
            {
                EXPECT_EQ(CountArcs(restored), CountArcs(source));
                // Off the grid each run should return to its own arc, so only rounding is allowed.
                // On the grid the bound is the polygonizing tolerance, with one percent for
                // rounding.
                EXPECT_LE(GetMutualDeviation(source, restored, 5), GetRounding<T>(100));
            }
            else
                EXPECT_LE(GetMutualDeviation(source, restored, 5), this->tolerance * 1.01);
        }
    }
}

TYPED_TEST(ArcRestorationTest, KeepsStraightSidesBetweenPointsOfAnArc)
{
    using T = TypeParam;
    using Line = kx2dLine<T>;
    using Arc = kx2dArc<T>;
    const auto disc = this->Make(Arc({0, 0}, 1, 0, 360));
    const auto halfDisc = this->Make(Arc({0, 0}, 1, 0, 180), Line({-1, 0}, {1, 0}));
    for (const bool isReversed : {false, true})
    {
        const auto restore = [&](kx2dContour<T> lines, const kx2dContour<T>& source)
        {
            if (isReversed)
                lines.Reverse();
            return RestoreArcs(lines, {source}, this->tolerance);
        };
        const auto circle = restore(this->ToLines(disc), disc);
        EXPECT_EQ(circle.GetElements().size(), 1u);
        EXPECT_TRUE(circle.IsClosed());
        EXPECT_EQ(restore(this->ToLines(halfDisc), halfDisc).GetElements().size(), 2u);

        // A disc with a cap cut off through points of its outline.
        kx2dPolyLine<T> capped = kx2dGeometryPolygonizer<T>::ToPolyLine(disc, this->tolerance);
        // Dropping points 3 to 7 joins points 2 and 8 by one long line. Both its ends are on the
        // circle but its middle is well inside, so it must stay a line. The contour still starts
        // at point 0, which splits the rest into two arcs: arc, line, arc.
        capped.GetPoints().erase(capped.GetPoints().begin() + 3, capped.GetPoints().begin() + 8);
        const auto cut = restore(MakeContourFromPolyLine(capped), disc);
        EXPECT_EQ(CountArcs(cut), 2);
        EXPECT_EQ(cut.GetElements().size(), 3u);

        // All corners lie on the unit circle, yet the middle of each side is 1 - cos 45° = 0.29
        // inside it, far more than the tolerance of 0.01.
        const kx2dPolyLine<T> square({{1, 0}, {0, 1}, {-1, 0}, {0, -1}, {1, 0}});
        EXPECT_EQ(CountArcs(restore(MakeContourFromPolyLine(square), disc)), 0);
    }
    // The element is the upper half circle from (1, 0) to (-1, 0). The part from its top to its
    // end is a quarter, with length pi / 2.
    const auto piece = GetSubGeometryBetweenPoints<T>(*halfDisc.GetElements().front(), {0, 1}, {-1, 0});
    EXPECT_NEAR(piece->GetLength(), std::numbers::pi / 2, 1e-6);
}
