/*
 * Compares a collision primitive with a ProfileOutline of the same solid, which measures distances
 * on its own. At rest, random triangles are made in the primitive's own frame, measured there
 * against the outline, and then carried into the world for the primitive to judge. Along a move,
 * the reported contact interval is compared with distances sampled from the primitive's shape;
 * this is sound because the resting cases tie that shape to the outline first. Random input comes
 * from seeded generators, so a failure comes again.
 */
#pragma once

#include "cc/primitives/contact/TriangleSimplices.h"
#include "cc/primitives/shapes/kxCollAnalyticGeo.h"
#include "support/MotionOracle.h"
#include "support/ProfileOutline.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <sstream>
#include <string>

namespace support
{

/// Checks a primitive against its outline, in the frame's coordinates. At rest it minimises the outline's signed
/// distance over a triangle; along a move it places the primitive at many parameters. Set KX_RANDOM_CASES to multiply
/// the number of cases.
///
///     PrimitiveOracle(cc::kxCollSphere(1.0, 2.0, tolerance), ProfileOutline(1.0).ArcTo(5.0, 0.0, 3.0,
///     0.0)).CheckAll();
class PrimitiveOracle
{
public:
    using Point = cc::kxFrame::Point;

    // Placing and moving act on a clone, and a clone of another type makes the reference cast
    // throw std::bad_cast. m_size sets the scale of random triangles and moves; the added 1 keeps
    // it positive. The sphere in the example above runs from 1 to 5 with radius 2, which gives
    // max(4, 2) + 1 = 5.
    PrimitiveOracle(const cc::kxCollAnalyticGeo& primitive, const ProfileOutline& outline, unsigned seed = 1)
        : m_clone(primitive.Clone()), m_primitive(dynamic_cast<cc::kxCollAnalyticGeo&>(*m_clone)), m_outline(outline),
          m_random(seed), m_moves(seed),
          m_size(std::max(outline.GetTop() - outline.GetBottom(), outline.GetLargestRadius()) + 1.0)
    {
        m_cases = GetCaseCount(m_cases);
    }

    /// For those who try many sizes, each with a few cases.
    PrimitiveOracle& SetCases(int cases)
    {
        // Replaces the count outright, so KX_RANDOM_CASES has no effect on it unless the caller
        // applies GetCaseCount.
        m_cases = cases;
        return *this;
    }

    void CheckAll()
    {
        // A failure here stops the rest as well: the loops of the other checks run only while the
        // current test has no failure.
        CheckExtent();
        CheckAtRest();
        CheckAlongMoves();
        CheckGrazingMoves();
    }

    void CheckExtent()
    {
        // The largest support over all directions is the distance of the solid's farthest point
        // from the origin. Symmetry about the axis leaves half a circle of directions to try, from
        // -90 to 90 degrees.
        double farthest = 0.0;
        for (int i = 0; i <= 2000; ++i)
        {
            const double angle = (i / 2000.0 - 0.5) * M_PI;
            farthest = std::max(farthest, m_outline.Support(std::sin(angle), std::cos(angle)));
        }
        // The enclosing radius may be up to 30 percent too large but not too small. For a sphere
        // from height 1 to 5 the farthest point is its top, so 5 to 6.5 passes.
        EXPECT_GE(m_primitive.GetEnclosingRadius(), farthest - 1e-9);
        EXPECT_LE(m_primitive.GetEnclosingRadius(), 1.3 * farthest + 1e-9);
        EXPECT_NEAR(m_primitive.GetBottomHeight(), m_outline.GetBottom(), 1e-9);
        EXPECT_NEAR(m_primitive.GetTopHeight(), m_outline.GetTop(), 1e-9);
    }

    /// Triangles and points: small, large and slender ones, vertical, horizontal, through the axis and with vertices on
    /// it.
    void CheckAtRest()
    {
        for (int i = 0; i < 5 * m_cases && !::testing::Test::HasFailure(); ++i)
        {
            const cc::kxFrame frame(m_random.Point3d<double>(100.0), m_random.Direction3d<double>(), {1.0, 0.0, 0.0});
            m_primitive.SetPosition(frame);
            const auto placement = frame.ToMatrix();

            Point local[3];
            MakeTriangle(local);
            if (m_random.Flip())
                BringClose(local, cc::kxFrame());
            Point world[3];
            for (int k = 0; k < 3; ++k)
            {
                world[k] = local[k];
                world[k].Transform(placement);
            }
            SCOPED_TRACE(Describe({local[0], local[1], local[2]}));

            const double ofPoint = m_outline.SignedDistance(local[0].GetCoordinates());
            // This close to the surface rounding may tip the verdict either way, so it is not
            // compared. The comparisons of distances below apply regardless.
            if (std::abs(ofPoint) > unclear)
            {
                ASSERT_EQ(m_primitive.CheckPoint(world[0]).collides, ofPoint < 0.0) << "distance " << ofPoint;
            }
            const double distance = DistanceOf(local);
            const cc::collTri triangle(&world[0], &world[1], &world[2]);
            if (std::abs(distance) > unclear)
            {
                ASSERT_EQ(m_primitive.CheckTriangle(triangle).collides, distance < 0.0) << "distance " << distance;
            }
            // The moving checks rely on the shape.
            ASSERT_NEAR(ShapeDistance(world, frame), distance, unclear);
            // The contact point is on the primitive or deepest in it.
            Point contact = m_primitive.FindContactPoint(frame, triangle);
            // Back into the outline's frame. A triangle apart from the solid asks for a point on
            // the surface, distance 0; one that reaches 0.3 deep asks for a point at -0.3.
            contact.Transform(placement.GetInverse());
            ASSERT_NEAR(m_outline.SignedDistance(contact.GetCoordinates()), std::min(distance, 0.0), unclear);
        }
    }

    void CheckAlongMoves()
    {
        // A failed ASSERT in CheckMove leaves just that method, so the loop has to look for
        // failures itself.
        for (int i = 0; i < m_cases && !::testing::Test::HasFailure(); ++i)
        {
            const MotionOracle::Case next = m_moves.MakeCase(m_primitive.GetShape());
            SCOPED_TRACE(next.GetText());
            const auto point = [](const double* v) { return Point(v[0], v[1], v[2]); };
            const Point x(1.0, 0.0, 0.0);
            const Point vertices[] = {point(next.points[0]), point(next.points[1]), point(next.points[2])};
            CheckMove(
                cc::kxFrameMove(point(next.start), point(next.end), point(next.startAxis), point(next.endAxis), x, x),
                cc::collTri(&vertices[0], &vertices[1], &vertices[2]));
        }
    }

    /// Moves that miss the triangle narrowly or cut off a sliver of it, near the origin and far from it: along the
    /// axis, across it and any way, and turning by up to all but a half-turn.
    void CheckGrazingMoves()
    {
        for (int i = 0; i < m_cases && !::testing::Test::HasFailure(); ++i)
        {
            const cc::kxFrameMove move = MakeMove();
            // The triangle is built round the pose at a random moment of the move and pushed aside
            // by up to 3 * m_size, so it lies near the path.
            const auto placement = move.GetFrameAt(m_random.Number(0.0, 1.0)).ToMatrix();
            Point vertices[3];
            MakeTriangle(vertices);
            const Point aside = m_size * m_random.Number(0.0, 3.0) * m_random.Direction3d<double>();
            for (Point& vertex : vertices)
            {
                vertex += aside;
                vertex.Transform(placement);
            }

            const auto distanceAt = [&](double t) { return ShapeDistance(vertices, move.GetFrameAt(t)); };
            constexpr int steps = 32;
            // With a turn the distance need not be convex along the move, so a scan of 33
            // parameters comes before the search. That one runs between the neighbours of the best
            // step: 4/32 to 6/32 for step 5, 0 to 1/32 for step 0.
            int step = 0;
            for (int k = 1; k <= steps; ++k)
                step = distanceAt(double(k) / steps) < distanceAt(double(step) / steps) ? k : step;
            double closest;
            MinimizeConvex(distanceAt, std::max(step - 1.0, 0.0) / steps, std::min(step + 1.0, 1.0 * steps) / steps,
                           &closest);
            // distanceAt refers to these vertices, so the search must be finished before they
            // shift. The parameter is passed on as the suspect because a sliver of contact can be
            // shorter than the sampling step of 1/2000.
            BringClose(vertices, move.GetFrameAt(closest));

            SCOPED_TRACE(Describe({move.GetStart().GetOrigin(), move.GetEnd().GetOrigin(), move.GetStart().GetAxis(),
                                   move.GetEnd().GetAxis(), vertices[0], vertices[1], vertices[2]}));
            CheckMove(move, cc::collTri(&vertices[0], &vertices[1], &vertices[2]), closest);
        }
    }

    /// The suspect is a parameter to look at besides the evenly spread ones.
    void CheckMove(const cc::kxFrameMove& move, const cc::collTri& triangle, double suspect = 0.0)
    {
        constexpr int samples = 2000;
        const Point vertices[] = {triangle.GetVertex(0), triangle.GetVertex(1), triangle.GetVertex(2)};
        // CheckTriangle takes no move, so the motion has to be set first.
        m_primitive.SetMotion(move);
        const cc::kxCheckRes result = m_primitive.CheckTriangle(triangle);
        ASSERT_FALSE(result.HasError());
        const auto distanceAt = [&](double t) { return ShapeDistance(vertices, move.GetFrameAt(t)); };
        // A primitive that reports no movement is judged by its pose at 0, and begin and end are
        // not looked at.
        if (!m_primitive.IsMoving())
        {
            const double distance = distanceAt(0.0);
            if (std::abs(distance) > unclear)
            {
                ASSERT_EQ(result.collides, distance < 0.0);
            }
            return;
        }

        double smallest = std::numeric_limits<double>::infinity();
        // Both starting values lie outside 0 to 1, so without clear contact the comparisons with
        // begin and end hold by themselves.
        double first = 2.0; // parameters of clear contact
        double last = -1.0;
        // The extra round, i = 2001, looks at the suspect; its default of 0 repeats the first
        // sample.
        for (int i = 0; i <= samples + 1; ++i)
        {
            const double t = i <= samples ? static_cast<double>(i) / samples : suspect;
            const double distance = distanceAt(t);
            smallest = std::min(smallest, distance);
            if (distance < -unclear)
            {
                first = std::min(first, t);
                last = std::max(last, t);
            }
        }
        // Only a clear overlap obliges the primitive to report contact. A contact that no sample
        // confirms is accepted if its ends touch.
        if (smallest < -unclear)
        {
            ASSERT_TRUE(result.collides) << "overlap of " << -smallest << " at " << first;
        }
        if (!result.collides)
            return;
        // It holds all contact, and both ends are in contact.
        ASSERT_LE(0.0, result.begin);
        ASSERT_LE(result.begin, result.end);
        ASSERT_LE(result.end, 1.0);
        // If samples overlap clearly from 0.25 to 0.5, begin may be at most 0.25 and end at least
        // 0.5, yet neither may lie more than 1e-6 away from contact.
        EXPECT_LE(result.begin, first);
        EXPECT_GE(result.end, last);
        EXPECT_LE(distanceAt(result.begin), unclear);
        EXPECT_LE(distanceAt(result.end), unclear);
    }

private:
    // Distances up to this size count as touching. The smallest gap from BringClose, 10^-5.8 or
    // about 1.6e-6, stays just above it.
    static constexpr double unclear = 1e-6;

    // The signed distance from a convex solid is convex, and so is its minimum over t as a
    // function of s, so one search can run inside the other. The bound 1 - s keeps the point in
    // the triangle: for s = 0.25, t runs from 0 to 0.75.
    double DistanceOf(const Point (&triangle)[3]) const
    {
        const Point u = triangle[1] - triangle[0];
        const Point v = triangle[2] - triangle[0];
        const auto distanceAt = [&](double s, double t)
        { return m_outline.SignedDistance((triangle[0] + s * u + t * v).GetCoordinates()); };
        return MinimizeConvex([&](double s)
                              { return MinimizeConvex([&](double t) { return distanceAt(s, t); }, 0.0, 1.0 - s); },
                              0.0, 1.0);
    }

    static std::string Describe(std::initializer_list<Point> points)
    {
        std::ostringstream text;
        // 17 significant digits are enough to read a double back exactly.
        text.precision(17);
        for (const Point& point : points)
            text << "{" << point.x << ", " << point.y << ", " << point.z << "} ";
        return text.str();
    }

    /// As the kernel measures it, with the direction towards the triangle.
    double ShapeDistance(const Point (&vertices)[3], const cc::kxFrame& frame, Point* towards = nullptr) const
    {
        const prof::ToolPlacement placement(frame.GetOrigin().GetCoordinates(), frame.GetAxis().GetCoordinates());
        double smallest = std::numeric_limits<double>::infinity();
        cc::VisitSimplices(cc::collTri(&vertices[0], &vertices[1], &vertices[2]),
                           [&](prof::Simplex& simplex)
                           {
                               Point direction;
                               const double distance = simplex.DistanceToTool(placement, m_primitive.GetShape(),
                                                                              direction.GetCoordinates());
                               // The direction must be stored before smallest is lowered, or this
                               // condition could no longer hold. On a tie the earlier simplex
                               // wins.
                               if (distance < smallest && towards)
                                   *towards = direction;
                               smallest = std::min(smallest, distance);
                           });
        return smallest;
    }

    /// Shifts a free triangle until it all but touches the primitive, from outside or from inside.
    void BringClose(Point (&vertices)[3], const cc::kxFrame& frame)
    {
        Point towards;
        const double distance = ShapeDistance(vertices, frame, &towards);
        // A negative gap means overlap. From a distance of 3, a gap of -0.01 moves the triangle by
        // -3.01 along the direction, about 0.01 deep. A triangle already in contact stays where it
        // is.
        const double gap = (m_random.Flip() ? 1.0 : -1.0) * std::pow(10.0, m_random.Number(-5.8, -2.0));
        if (distance > 0.0)
            for (Point& vertex : vertices)
                vertex += (gap - distance) * towards;
    }

    cc::kxFrameMove MakeMove()
    {
        const Point x(1.0, 0.0, 0.0);
        const Point start = m_random.Point3d<double>(m_random.Flip() ? 10.0 : 1e4);
        const Point axis = m_random.Flip() ? Point(0.0, 0.0, 1.0) : m_random.Direction3d<double>();
        const Point across = CrossProduct(axis, m_random.Direction3d<double>()).GetNormalized();
        const Point ways[] = {axis, -1.0 * axis, across, m_random.Direction3d<double>(), Point()};
        const Point travel = m_size * std::pow(10.0, m_random.Number(-3.0, 1.5)) * ways[m_random.Integer(0, 4)];
        const double small = std::pow(10.0, m_random.Number(-5.0, 0.0));
        // Radians: no turn, a small one, up to 3, or close to a half-turn. As sqrt(small) lies
        // between about 0.003 and 1, the last is 2.14 to 3.138. A full half-turn is left out
        // because opposite axes do not determine the plane of turning.
        const double angles[] = {0.0, small, m_random.Number(0.0, 3.0), M_PI - std::sqrt(small)};
        const double angle = angles[m_random.Integer(0, 3)];
        // axis and across are perpendicular unit vectors, so the end axis has unit length too.
        return {start, start + travel, axis, std::cos(angle) * axis + std::sin(angle) * across, x, x};
    }

    /// A place within or round the solid, often on the axis, at the rim or at the height of an end.
    Point MakePoint()
    {
        const double bottom = m_outline.GetBottom();
        const double top = m_outline.GetTop();
        const double heights[] = {bottom, top, m_random.Number(bottom, top),
                                  0.5 * (bottom + top) + m_random.Number(-m_size, m_size)};
        // The last height may lie above or below the solid, where RadiusAt gives 0 and the rim
        // choice lands on the axis.
        const double z = heights[m_random.Integer(0, 3)];
        const double radii[] = {0.0, m_outline.RadiusAt(z), m_random.Number(0.0, m_size), m_random.Number(0.0, m_size)};
        const double r = radii[m_random.Integer(0, 3)];
        const double angle = m_random.Flip() ? m_random.Number(0.0, 2.0 * M_PI) : 0.5 * M_PI * m_random.Integer(0, 3);
        return {r * std::cos(angle), r * std::sin(angle), z};
    }

    void MakeTriangle(Point (&triangle)[3])
    {
        // Offsets from the first corner reach from 1e-4 to 100 times m_size, which yields both
        // tiny and huge triangles.
        const double scale = m_size * std::pow(10.0, m_random.Number(-4.0, 2.0));
        for (Point& point : triangle)
            point = m_random.Flip() ? MakePoint() : triangle[0] + m_random.Point3d<double>(scale);
        if (m_random.Flip())
            triangle[0] = MakePoint();
        // The values 4 to 6 reach the default, so three in seven triangles stay as drawn.
        switch (m_random.Integer(0, 6))
        {
        case 0: // horizontal
            triangle[1].z = triangle[2].z = triangle[0].z;
            break;
        case 1: // vertical
            triangle[1].x = triangle[0].x;
            triangle[1].y = triangle[0].y;
            break;
        case 2: // vertical and through the axis
            for (Point& point : triangle)
                point.y = 0.0;
            break;
        case 3: // a needle
            // Flip gives a factor of 0 half of the time, which leaves the last two corners almost
            // coincident. Otherwise the three are nearly in line: -0.5 puts the third midway
            // between the others, 1 as far beyond the second as the first lies before it.
            triangle[2] = triangle[1] + m_random.Number(-1.0, 1.0) * m_random.Flip() * (triangle[1] - triangle[0]) +
                          m_random.Point3d<double>(std::pow(10.0, m_random.Number(-12.0, -3.0)));
            break;
        default:
            break;
        }
    }

    // Must stay ahead of m_primitive, which refers to this object and is initialised after it.
    std::unique_ptr<cc::kxCollPrimitiveGeo> m_clone;
    cc::kxCollAnalyticGeo& m_primitive;
    ProfileOutline m_outline;
    Random m_random;
    MotionOracle m_moves;
    double m_size;
    int m_cases = 100;
};

} // namespace support
