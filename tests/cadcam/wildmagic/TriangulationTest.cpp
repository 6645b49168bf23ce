/*
 * Checks the triangulation of polygons with holes by properties of the result instead of by fixed
 * triangles. The tests build a border followed by its holes and hand them to ExpectCovered, which
 * adds up the triangles in double precision and compares them with the area of the region. The
 * outlines range from random stars and grids to ones that cross themselves, which may be refused,
 * but only with a certain error. The last test fixes the answers for input that is empty, flat,
 * open or touching.
 */
#include "cadcam/wildmagic/Triangulation.h"
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numbers>

using namespace cadcam;
using namespace WMAdapter;

namespace
{

// Builders for random outlines and the check they are fed to, for float and double. The border has
// to come first in a polygon, because ExpectCovered adds the first area and subtracts the later
// ones.
template <class T>
class TriangulationTest : public testing::Test
{
protected:
    using Point = kxTPoint2d<T>;
    using PolyLine = kx2dPolyLine<T>;

    /// Around the centre, each corner at its own distance; in either direction.
    static PolyLine MakeStar(Random& random, const Point& center, double inner, double outer, int corners)
    {
        PolyLine star;
        const double turn = random.Number(0, 6);
        for (int i = 0; i < corners; ++i)
        {
            // The angles grow evenly, so with three or more corners the outline goes round the
            // centre once and cannot cross itself, whatever the distances. Equal inner and outer
            // distances give a regular polygon.
            const double angle = turn + 2 * std::numbers::pi * i / corners, distance = random.Number(inner, outer);
            star.GetPoints().push_back(center + Point(T(distance * std::cos(angle)), T(distance * std::sin(angle))));
        }
        star.Close();
        if (random.Flip())
            star.Reverse();
        return star;
    }
    /// With points along its sides.
    static PolyLine MakeSquare(Random& random, const Point& low, T size)
    {
        // With 3 parts and size 12 the lower side has points at 0, 4 and 8, and the next side
        // starts at 12. The points between the corners are in line with them, which tempts a
        // triangulation into triangles without area.
        const int parts = random.Integer(1, 3);
        PolyLine square;
        Point point = low;
        for (const Point& side : {Point(size, 0), Point(0, size), Point(-size, 0), Point(0, -size)})
            for (int i = 0; i < parts; ++i, point += side / T(parts))
                square.GetPoints().push_back(point);
        square.Close();
        return square;
    }

    /// As much area as the region has, in triangles that run counter-clockwise and lie inside: so none
    /// overlaps another.
    static void ExpectCovered(const std::vector<PolyLine>& polygon)
    {
        // Areas are summed in double even for float corners, as float sums could not meet the
        // limit of 1e-10 below.
        const auto widen = [](const Point& point) { return kxTPoint2d<double>(point.x, point.y); };
        double area = 0, covered = 0;
        for (const PolyLine& outline : polygon)
        {
            kx2dPolyLine<double> exact;
            std::ranges::transform(outline.GetPoints(), std::back_inserter(exact.GetPoints()), widen);
            area += (area == 0 ? 1 : -1) * GetArea(exact);
        }
        for (const auto& [a, b, c] : TriangulatePolygon(polygon))
        {
            const double triangle = GetSignedArea(widen(a), widen(b), widen(c));
            EXPECT_GE(triangle, -1e-15 * area);
            covered += triangle;
            // The weights pick a point near the centroid but off the symmetric places, where it
            // might fall on an edge. Tiny triangles are left out, since rounding could push their
            // point outside.
            EXPECT_TRUE(triangle < area * 1e-5 || IsInside(polygon, a + T(0.3171) * (b - a) + T(0.3613) * (c - a)));
        }
        EXPECT_NEAR(covered / area, 1, 1e-10);
    }

private:
    static bool IsInside(const std::vector<PolyLine>& polygon, const Point& p)
    {
        bool isInside = false;
        for (const PolyLine& outline : polygon)
            for (std::size_t i = 1; i < outline.GetPoints().size(); ++i)
            {
                const Point &a = outline.GetPoints()[i - 1], &b = outline.GetPoints()[i];
                // Counts crossings of a ray to the right; an odd number means inside, so a hole
                // cancels its border. The first comparison is true only if the ends differ in
                // height, so the division is never by 0, and a corner at the ray's height is not
                // counted twice.
                isInside ^= (a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y);
            }
        return isInside;
    }
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(TriangulationTest, Precisions);

} // namespace

TYPED_TEST(TriangulationTest, CoversARegionButNotItsHoles)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    Random random(1);
    for (int i = 0; i < GetCaseCount(100) && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        const auto center = random.Point2d<T>(100);
        std::vector<PolyLine> stars{this->MakeStar(random, center, 60, 100, random.Integer(8, 30))};
        std::vector<PolyLine> squares{this->MakeSquare(random, {0, 0}, 12)};
        // The holes keep apart by construction. The star centres are 24 apart with radii up to 11,
        // and the furthest reaches about 34 + 11 = 45 from the centre, while a border with 8 or
        // more corners at 60 or beyond stays about 55 away. The square holes span 1 to 3, 5 to 7
        // and 9 to 11 within 12.
        for (const T x : {1, 5, 9})
            for (const T y : {1, 5, 9})
            {
                if (random.Flip())
                    stars.push_back(this->MakeStar(random, center + kxTPoint2d<T>(6 * x - 30, 6 * y - 30), 3, 11,
                                                   random.Integer(3, 15)));
                if (random.Flip())
                    squares.push_back(this->MakeSquare(random, {x, y}, 2));
            }
        this->ExpectCovered(stars);
        this->ExpectCovered(squares);

        // A ring, whose corners face each other. It may be thin.
        const PolyLine border = this->MakeStar(random, {0, 0}, 100, 100, 4 * random.Integer(2, 30));
        // Scaling the border about the origin puts each corner of the hole straight below one of
        // the border. At 0.999 the ring is just 0.1 wide.
        PolyLine hole = border;
        for (const T share = T(random.Number(0.5, 0.999)); kxTPoint2d<T> & point : hole.GetPoints())
            point *= share;
        this->ExpectCovered({border, hole});
    }
}

TYPED_TEST(TriangulationTest, FindsTheWayToHolesThatAreLevelWithCorners)
{
    using T = TypeParam;
    Random random(2);
    for (int i = 0; i < GetCaseCount(100) && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        // Triangles on a grid, each in a cell of its own. Turned, their corners are in line but for the rounding.
        std::vector polygon{this->MakeSquare(random, {0, 0}, 24)};
        for (int cell = 0; cell < 25; ++cell)
        {
            kx2dPolyLine<T> hole;
            // Within its cell a corner takes 1 to 4, and the next cell begins at 5, so holes
            // cannot touch. The last one ends at 20, inside the square of 24.
            for (int corner = 0; corner < 3; ++corner)
                hole.GetPoints().emplace_back(T(cell % 5 * 4 + random.Integer(1, 4)),
                                              T(cell / 5 * 4 + random.Integer(1, 4)));
            hole.GetPoints().push_back(hole.GetStartPoint());
            // Three corners in line make no hole.
            if (GetArea(hole) > 0)
                polygon.push_back(hole);
        }
        const T angle = T(random.Integer(0, 7) * std::numbers::pi / 4), cosine = std::cos(angle),
                sine = std::sin(angle);
        for (auto& outline : polygon)
            for (auto& point : outline.GetPoints())
                point = {cosine * point.x - sine * point.y, sine * point.x + cosine * point.y};
        this->ExpectCovered(polygon);
    }
}

TYPED_TEST(TriangulationTest, CoversOrRefusesAnyOutline)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    // Coordinates that are all but zero, a spike, and a ring with a slit.
    const T tiny = std::numeric_limits<T>::min();
    this->ExpectCovered({PolyLine({{0, tiny}, {T(3.3), -3 * tiny}, {7, 0}, {7, 5}, {tiny, 5}, {0, tiny}})});
    // The stretch from (4, 0) to (9, 0) is run there and back and adds no area, which leaves the
    // triangle of area 8.
    this->ExpectCovered({PolyLine({{9, 0}, {4, 0}, {4, 4}, {0, 0}, {9, 0}})});
    this->ExpectCovered({PolyLine({{0, 0}, {9, 0}, {9, 9}, {0, 9}, {0, 0}, {3, 3}, {3, 6}, {6, 3}, {3, 3}, {0, 0}})});
    Random random(3);
    int refused = 0;
    const int count = GetCaseCount(2000);
    for (int i = 0; i < count && !this->HasFailure(); ++i)
    {
        SCOPED_TRACE(i);
        PolyLine outline;
        // So few grid places for up to 12 corners make crossings, touching sides and repeated
        // corners common.
        for (int corners = random.Integer(4, 12); corners > 0; --corners)
            outline.GetPoints().emplace_back(T(random.Integer(0, 5)), T(random.Integer(0, 5)));
        auto& points = outline.GetPoints();
        points.push_back(points.front());
        // Runs after closing, so a last corner equal to the first is merged as well.
        points.erase(std::unique(points.begin(), points.end()), points.end());
        try
        {
            if (points.size() > 3 && GetArea(outline) > 0)
                this->ExpectCovered({outline});
        }
        catch (const misc::kxException& exception)
        {
            // A refusal is right only for an outline that does intersect itself. The reverse is
            // not asked for: such an outline may also be covered correctly, as the spike above is.
            EXPECT_EQ(exception.GetErrorCode(), 7053u);
            EXPECT_TRUE(kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(outline));
            ++refused;
        }
    }
    EXPECT_GT(refused, count / 2);
}

TYPED_TEST(TriangulationTest, RefusesWhatIsNoRegion)
{
    using T = TypeParam;
    using PolyLine = kx2dPolyLine<T>;
    // The doubled corner must not add a triangle.
    const PolyLine square({{0, 0}, {9, 0}, {9, 9}, {9, 9}, {0, 9}, {0, 0}});
    EXPECT_EQ(TriangulatePolygon(std::vector{square}).size(), 2u);
    EXPECT_TRUE(TriangulatePolygon(std::vector<PolyLine>()).empty());
    const PolyLine flat({{1, 1}, {2, 1}, {1, 1}});
    // A border without area leaves nothing to cover, whatever follows it, while a flat hole takes
    // nothing away.
    EXPECT_TRUE(TriangulatePolygon(std::vector{flat, square}).empty());
    EXPECT_EQ(TriangulatePolygon(std::vector{square, flat}).size(), 2u);
    // An outline whose last point does not repeat the first is refused with a code of its own.
    EXPECT_CODE(TriangulatePolygon(std::vector{PolyLine({{0, 0}, {9, 0}, {9, 9}})}), 2192);
    // Holes that touch in one corner.
    EXPECT_CODE(TriangulatePolygon(std::vector{square, PolyLine({{4, 4}, {2, 1}, {6, 1}, {4, 4}}),
                                               PolyLine({{4, 4}, {6, 7}, {2, 7}, {4, 4}})}),
                7053);
}
