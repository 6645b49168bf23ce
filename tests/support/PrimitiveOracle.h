#pragma once

#include "cc/primitives/kxCollAnalyticGeo.h"
#include "support/MotionOracle.h"
#include "support/ProfileOutline.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <sstream>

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

    PrimitiveOracle(const cc::kxCollAnalyticGeo& primitive, const ProfileOutline& outline, unsigned seed = 1)
        : m_clone(primitive.Clone()), m_primitive(dynamic_cast<cc::kxCollAnalyticGeo&>(*m_clone)), m_outline(outline),
          m_random(seed), m_moves(seed),
          m_size(std::max(outline.GetTop() - outline.GetBottom(), outline.GetLargestRadius()) + 1.0)
    {
        if (const char* factor = std::getenv("KX_RANDOM_CASES"))
            m_cases = static_cast<int>(m_cases * std::atof(factor));
    }

    void CheckAll()
    {
        CheckExtent();
        CheckAtRest();
        CheckAlongMoves();
    }

    void CheckExtent()
    {
        double farthest = 0.0;
        for (int i = 0; i <= 2000; ++i)
        {
            const double angle = (i / 2000.0 - 0.5) * M_PI;
            farthest = std::max(farthest, m_outline.Support(std::sin(angle), std::cos(angle)));
        }
        EXPECT_GE(m_primitive.GetEnclosingRadius(), farthest - 1e-9);
        EXPECT_LE(m_primitive.GetEnclosingRadius(), 1.3 * farthest + 1e-9);
        EXPECT_NEAR(m_primitive.GetBottomHeight(), m_outline.GetBottom(), 1e-9);
        EXPECT_NEAR(m_primitive.GetTopHeight(), m_outline.GetTop(), 1e-9);
    }

    /// Triangles and points: small and large ones, vertical, horizontal, through the axis and with vertices on it.
    void CheckAtRest()
    {
        for (int i = 0; i < 5 * m_cases && !::testing::Test::HasFailure(); ++i)
        {
            const cc::kxFrame frame(m_random.Point3d<double>(100.0), m_random.Direction3d<double>(), {1.0, 0.0, 0.0});
            m_primitive.SetPosition(frame);
            const auto placement = frame.ToMatrix();

            Point local[3];
            MakeTriangle(local);
            Point world[3];
            std::ostringstream text;
            text.precision(17);
            for (int k = 0; k < 3; ++k)
            {
                world[k] = local[k];
                world[k].Transform(placement);
                text << "{" << local[k].x << ", " << local[k].y << ", " << local[k].z << "} ";
            }
            SCOPED_TRACE(text.str());

            const double ofPoint = m_outline.SignedDistance(local[0].GetCoordinates());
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
            if (CrossProduct(world[1] - world[0], world[2] - world[0]).Length() > 1e-6)
            {
                ASSERT_NEAR(ShapeDistance(triangle, frame), distance, unclear);
            }
            // The contact point is on the primitive or deepest in it.
            Point contact = m_primitive.FindContactPoint(frame, triangle);
            contact.Transform(placement.GetInverse());
            ASSERT_NEAR(m_outline.SignedDistance(contact.GetCoordinates()), std::min(distance, 0.0), unclear);
        }
    }

    void CheckAlongMoves()
    {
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

    void CheckMove(const cc::kxFrameMove& move, const cc::collTri& triangle, int samples = 2000)
    {
        m_primitive.SetMotion(move);
        const cc::kxCheckRes result = m_primitive.CheckTriangle(triangle);
        ASSERT_FALSE(result.HasError());
        const auto distanceAt = [&](double t) { return ShapeDistance(triangle, move.GetFrameAt(t)); };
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
        double first = 2.0; // parameters of clear contact
        double last = -1.0;
        for (int i = 0; i <= samples; ++i)
        {
            const double t = static_cast<double>(i) / samples;
            const double distance = distanceAt(t);
            smallest = std::min(smallest, distance);
            if (distance < -unclear)
            {
                first = std::min(first, t);
                last = std::max(last, t);
            }
        }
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
        EXPECT_LE(result.begin, first);
        EXPECT_GE(result.end, last);
        EXPECT_LE(distanceAt(result.begin), unclear);
        EXPECT_LE(distanceAt(result.end), unclear);
    }

private:
    static constexpr double unclear = 1e-6;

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

    double ShapeDistance(const cc::collTri& triangle, const cc::kxFrame& frame) const
    {
        const prof::ToolPlacement placement(frame.GetOrigin().GetCoordinates(), frame.GetAxis().GetCoordinates());
        double direction[3];
        return prof::Dreieck(triangle.GetVertex(0).GetCoordinates(), triangle.GetVertex(1).GetCoordinates(),
                             triangle.GetVertex(2).GetCoordinates())
            .DistanceToTool(placement, m_primitive.GetShape(), direction);
    }

    /// A place within or round the solid, often on the axis, at the rim or at the height of an end.
    Point MakePoint()
    {
        const double bottom = m_outline.GetBottom();
        const double top = m_outline.GetTop();
        const double heights[] = {bottom, top, m_random.Number(bottom, top),
                                  0.5 * (bottom + top) + m_random.Number(-m_size, m_size)};
        const double z = heights[m_random.Integer(0, 3)];
        const double radii[] = {0.0, m_outline.RadiusAt(z), m_random.Number(0.0, m_size), m_random.Number(0.0, m_size)};
        const double r = radii[m_random.Integer(0, 3)];
        const double angle = m_random.Flip() ? m_random.Number(0.0, 2.0 * M_PI) : 0.5 * M_PI * m_random.Integer(0, 3);
        return {r * std::cos(angle), r * std::sin(angle), z};
    }

    void MakeTriangle(Point (&triangle)[3])
    {
        const double scale = m_size * std::pow(10.0, m_random.Number(-4.0, 2.0));
        for (Point& point : triangle)
            point = m_random.Flip() ? MakePoint() : triangle[0] + m_random.Point3d<double>(scale);
        if (m_random.Flip())
            triangle[0] = MakePoint();
        switch (m_random.Integer(0, 5))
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
        default:
            break;
        }
    }

    std::unique_ptr<cc::kxCollPrimitiveGeo> m_clone;
    cc::kxCollAnalyticGeo& m_primitive;
    ProfileOutline m_outline;
    Random m_random;
    MotionOracle m_moves;
    double m_size;
    int m_cases = 100;
};

} // namespace support
