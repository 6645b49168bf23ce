/*
 * Runs a shape's distance, contact, support and crossing queries on random input and compares the
 * answers with ones worked out from a profile outline of the same solid. The outline gives a
 * signed distance, a radius at a height and a support value; convex minimisation along lines,
 * edges and triangles turns the signed distance into expected distances. The solid must therefore
 * be convex, since the minimiser relies on a single valley. The checks share one random generator
 * and the outward direction that the last special point left behind, so a point is drawn before
 * the directions that should align with the surface there. The random loops end once the running
 * test has a failure, which keeps the trace to the case that broke.
 */
#pragma once

#include "cc/prof/ProfMath.h"
#include "cc/prof/motion/ToolPlacement.h"
#include "cc/prof/obstacles/Dreieck.h"
#include "cc/prof/obstacles/Kante.h"
#include "cc/prof/obstacles/Punkt.h"
#include "cc/prof/shapes/Werkzeug.h"
#include "support/ProfileOutline.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>
#include <sstream>
#include <string>

namespace support
{

/// Checks the operations of a tool shape against its outline, on random input that also hits the special places: the
/// axis, the mid plane, the rims' heights, the surface and the bisectors; lines and planes that are parallel or square
/// to the axis or to the surface, or nearly so. Set KX_RANDOM_CASES to multiply the number of cases.
///
///     const Kugel ball(2.0, 1.0);
///     ShapeOracle(ball, ProfileOutline(1.0).ArcTo(5.0, 0.0, 3.0, 0.0)).CheckAll();
template <class Shape>
class ShapeOracle
{
public:
    // The shape is held by reference and has to outlive the oracle, while the outline is copied
    // and may be a temporary. The size is the larger of height and widest radius plus one, so
    // tolerances scaled by it do not vanish for a tiny shape.
    ShapeOracle(const Shape& shape, const ProfileOutline& outline, unsigned seed = 1, int cases = 1000)
        : m_shape(shape), m_outline(outline), m_random(seed), m_bottom(outline.GetBottom()), m_top(outline.GetTop()),
          m_size(std::max(m_top - m_bottom, outline.GetLargestRadius()) + 1.0), m_cases(cases)
    {
        // Done once here, so the divisors in the loops apply to the final count: 1000 cases give
        // 250 triangles and 50 edge travels, which cost more because their expected values need
        // nested minimisation.
        m_cases = GetCaseCount(m_cases);
    }

    // The order fixes which random numbers each check gets, so an added draw shifts the input of
    // all that follows. A failure in one check also makes the later random loops end at once.
    void CheckAll()
    {
        CheckExtent();
        CheckPoints();
        CheckLines();
        CheckPlanes();
        CheckTriangles();
        CheckTracks();
        CheckExtremePoints();
        CheckSurfaceSides();
        CheckEdgeTravel();
    }

    /// Bounding radius, heights and radii.
    void CheckExtent()
    {
        // The farthest distance from the origin is the largest support value over all directions.
        // Straight up and down are asked for exactly, since the cosine of a rounded right angle is
        // not quite zero.
        double farthest = std::max(m_outline.Support(1.0, 0.0), m_outline.Support(-1.0, 0.0));
        for (int i = 0; i <= 2000; ++i)
        {
            // Runs from straight down over level, at i = 1000, to straight up. Half turns suffice
            // because the solid is round about its axis.
            const double angle = (i / 2000.0 - 0.5) * M_PI;
            farthest = std::max(farthest, m_outline.Support(std::sin(angle), std::cos(angle)));
        }
        EXPECT_GE(m_shape.GetBoundingRadius(), farthest - 1e-9 * m_size);
        // The bounding radius may be generous but not wasteful: for a farthest point at 5 it may
        // reach 6.5.
        EXPECT_LE(m_shape.GetBoundingRadius(), 1.3 * farthest);
        EXPECT_NEAR(m_shape.GetBottomHeight(), m_bottom, 1e-12 * m_size);
        EXPECT_NEAR(m_shape.GetTopHeight(), m_top, 1e-12 * m_size);
        // Looser than between the ends, since at a round end the radius grows with the root of the
        // height: on a ball of radius 2, a height off by 1e-14 already gives a radius of 2e-7.
        EXPECT_NEAR(m_shape.RadiusAtHeight(m_shape.GetBottomHeight()), m_outline.RadiusAt(m_bottom), 1e-6 * m_size);
        EXPECT_NEAR(m_shape.RadiusAtHeight(m_shape.GetTopHeight()), m_outline.RadiusAt(m_top), 1e-6 * m_size);
        // Beyond either end the radius has to be exactly zero, not merely small.
        EXPECT_EQ(m_shape.RadiusAtHeight(m_bottom - 1e-7), 0.0);
        EXPECT_EQ(m_shape.RadiusAtHeight(m_top + 1e-7), 0.0);
        for (int i = 1; i < 100; ++i)
        {
            const double z = m_bottom + (m_top - m_bottom) * i / 100.0;
            EXPECT_NEAR(m_shape.RadiusAtHeight(z), m_outline.RadiusAt(z), 1e-9 * m_size) << "at " << z;
        }
    }

    // Asks for the distance alone, with one edge vector, with the other and with both, and holds
    // the answers against each other as well as against the outline.
    void CheckPoints()
    {
        for (int i = 0; i < m_cases && !::testing::Test::HasFailure(); ++i)
        {
            // A fresh copy for each case, as the queries with contact store their result in the
            // shape; a contact left from an earlier case cannot pass for the current one.
            Shape shape = m_shape;
            const Vector p = SpecialPoint();
            const Vector first = Direction() * Size();
            const Vector second = Direction() * Size();
            SCOPED_TRACE(Text("point", p) + Text("first", first) + Text("second", second));

            Vector direction;
            double distance;
            const double expected = m_outline.SignedDistance(p.v);
            shape.DistanceToPoint(p.v, nullptr, nullptr, nullptr, nullptr, direction.v, distance);
            ASSERT_NEAR(distance, expected, Tolerance());

            int firstSide = 0;
            int secondSide = 0;
            const bool onlyFirst =
                shape.DistanceToPoint(p.v, first.v, &firstSide, nullptr, nullptr, direction.v, distance);
            const bool onlySecond =
                shape.DistanceToPoint(p.v, nullptr, nullptr, second.v, &secondSide, direction.v, distance);
            // This call overwrites both side codes, the direction and the distance, so what
            // follows judges its results; of the two calls before, only the returned flags are
            // kept.
            const bool both = shape.DistanceToPointWithContact(p.v, first.v, &firstSide, second.v, &secondSide,
                                                               direction.v, distance);
            ASSERT_NEAR(distance, expected, Tolerance());
            const Vector contact = ContactOf(shape);
            // For a point in or on the shape, the contact is the point itself. No outward foot
            // exists then, so the side codes are not compared.
            if (distance <= 0.0)
            {
                EXPECT_LT((contact - p).Length(), Tolerance());
                continue;
            }
            ExpectFoot(p, direction, distance, contact);
            // The side code is the sign of the edge vector against the direction from the contact
            // to the point, with a narrow band around zero counted as neither side.
            EXPECT_EQ(firstSide, Side(direction * first));
            EXPECT_EQ(secondSide, Side(direction * second));
            // The two vectors bound the direction from opposite sides: the first accepts a code of
            // zero or less, the second zero or more, and the joint query accepts only if both do.
            // A zero code passes either way.
            EXPECT_EQ(onlyFirst, firstSide <= 0);
            EXPECT_EQ(onlySecond, secondSide >= 0);
            EXPECT_EQ(both, onlyFirst && onlySecond);
        }
    }

    // A line that misses the shape has a positive distance; one that passes through has the depth
    // of its deepest point as a negative distance. Both come from one minimisation of the signed
    // distance along the line.
    void CheckLines()
    {
        for (int i = 0; i < m_cases && !::testing::Test::HasFailure(); ++i)
        {
            Shape shape = m_shape;
            const Vector through = SpecialPoint();
            const Vector line = SpecialDirection() * Size();
            // The base point slides along the line by up to its own vector, so the special place
            // stays on the line without always being the point handed over.
            const Vector p = through + line * Uniform(-1.0, 1.0);
            SCOPED_TRACE(Text("point", p) + Text("line", line));

            const double expected = LowestOnLine(p, line);
            Vector direction;
            double distance;
            EXPECT_TRUE(shape.DistanceToLine(p.v, line.v, nullptr, nullptr, direction.v, distance));
            ASSERT_NEAR(distance, expected, Tolerance());
            shape.DistanceToLineWithContact(p.v, line.v, nullptr, nullptr, direction.v, distance);
            ASSERT_NEAR(distance, expected, Tolerance());

            const Vector contact = ContactOf(shape);
            const double length = line.Length();
            if (distance <= 0.0)
            {
                // Inside, the contact is the deepest point: it has to lie on the line and be as
                // deep as the distance says.
                EXPECT_LT(Cross(contact - p, line).Length() / length, Tolerance()) << Text("contact", contact);
                EXPECT_NEAR(m_outline.SignedDistance(contact.v), distance, Tolerance()) << Text("contact", contact);
                continue;
            }
            const Vector nearest = contact + direction * distance;
            ExpectFoot(nearest, direction, distance, contact);
            EXPECT_LT(Cross(nearest - p, line).Length() / length, Tolerance());
            // Close to the surface the direction is poorly determined: an error of 1e-9 over a gap
            // of 1e-3 already turns it by 1e-6.
            if (distance > 1e-3)
            {
                EXPECT_NEAR(direction * line / length, 0.0, 1e-6);
            }

            // Any normal square to the line shows whether the direction leans against it.
            const Vector normal = Cross(line, Direction());
            const Vector companion = Cross(line, normal);
            const double lean = direction * normal;
            // With almost no lean, rounding decides the sign, so such cases are left out.
            if (std::abs(lean) > 1e-7)
            {
                EXPECT_EQ(shape.DistanceToLine(p.v, line.v, normal.v, companion.v, direction.v, distance), lean > 0.0);
            }
        }
    }

    // Compares planes by the support values when they miss the shape and by the deepest common
    // point when they cut it. The normal must have unit length, or the offsets would not be
    // distances.
    void CheckPlanes()
    {
        for (int i = 0; i < m_cases && !::testing::Test::HasFailure(); ++i)
        {
            Shape shape = m_shape;
            const Vector p = SpecialPoint();
            const Vector normal = SpecialDirection();
            SCOPED_TRACE(Text("point", p) + Text("normal", normal));

            const double offset = normal * p;
            const double highest = Support(normal);
            const double lowest = -Support(normal * -1.0);
            // Positive when the plane lies beyond either end of the shape. With the shape reaching
            // from -1 to 3 along the normal, a plane at 5 gives max(2, -6) = 2, while one at 2
            // gives -1 and so counts as cutting; that negative value is only a sign and is
            // replaced below.
            double expected = std::max(offset - highest, lowest - offset);
            if (expected < 0.0)
            {
                // The deepest point lies in the plane through the axis and the normal.
                const Vector side =
                    Cross(normal, std::hypot(normal.v[0], normal.v[1]) < 1e-13 ? Vector{{1.0, 0.0, 0.0}}
                                                                               : Vector{{0.0, 0.0, 1.0}});
                // The search line runs in the plane and in the axial plane of the normal, through
                // the foot of the origin. For a normal along the axis any axial plane will do, and
                // the x axis stands in because the cross product with the axis would be zero.
                expected = LowestOnLine(normal * offset, Cross(normal, side));
            }
            Vector direction;
            ASSERT_NEAR(shape.DistanceToPlane(p.v, normal.v, direction.v), expected, Tolerance());
            const double distance = shape.DistanceToPlaneWithContact(p.v, normal.v, direction.v);
            ASSERT_NEAR(distance, expected, Tolerance());
            const Vector contact = ContactOf(shape);
            // Clear of the shape, the direction is the normal or its opposite, pointing from the
            // shape to the plane, and the contact is an extreme point. Otherwise the contact lies
            // in the plane at the expected depth.
            if (distance > Tolerance())
            {
                EXPECT_NEAR(direction * normal, offset > highest ? 1.0 : -1.0, 1e-12);
                EXPECT_NEAR(contact * normal, offset > highest ? highest : lowest, Tolerance());
                EXPECT_LT(m_outline.SignedDistance(contact.v), Tolerance());
            }
            else
            {
                EXPECT_NEAR(contact * normal, offset, Tolerance());
                EXPECT_NEAR(m_outline.SignedDistance(contact.v), distance, Tolerance());
            }

            Vector common;
            // The plane is passed as normal and constant, with normal * x + constant = 0, hence
            // the negated offset.
            const bool meets = shape.IntersectsPlane(normal.v, -offset, common.v);
            // A plane that only touches may be judged either way within the tolerance.
            if (std::abs(expected) > Tolerance())
            {
                ASSERT_EQ(meets, expected < 0.0);
            }
            if (meets)
            {
                EXPECT_NEAR(common * normal, offset, Tolerance());
                EXPECT_LT(m_outline.SignedDistance(common.v), Tolerance());
            }
        }
    }

    /// Triangles and edges, which go by the side codes: small and large ones, on the axis, along it and square to it.
    void CheckTriangles()
    {
        const prof::ToolPlacement placement = AtRest();
        for (int i = 0; i < m_cases / 4 && !::testing::Test::HasFailure(); ++i)
        {
            Shape shape = m_shape;
            Vector a = SpecialPoint();
            Vector b = Pick(2) ? SpecialPoint() : a + SpecialDirection() * Size();
            Vector c = Pick(2) ? SpecialPoint() : a + SpecialDirection() * Size();
            // The special point is a vertex, or lies on an edge or in the face.
            const double along = Pick(2) ? 0.0 : Uniform(0.0, 0.5);
            // Both shares stay at or below one half, so their sum never exceeds one and the
            // special point stays in the triangle. It is a vertex with both at zero, on the edge
            // from a to b with only the first set, and in the face with both.
            const double across = along == 0.0 || Pick(2) ? 0.0 : Uniform(0.0, 0.5);
            // Taken before any vertex moves, so all three shift alike. With shares 0.3 and 0, the
            // special point ends up three tenths of the way from a to b.
            const Vector shift = (b - a) * along + (c - a) * across;
            for (Vector* vertex : {&a, &b, &c})
                *vertex = *vertex - shift;
            // The length is twice the area; a triangle this close to a line has no dependable
            // normal.
            if (Cross(b - a, c - a).Length() < 1e-6)
                continue;
            SCOPED_TRACE(Text("a", a) + Text("b", b) + Text("c", c));

            const auto distanceAt = [&](double u, double v)
            { return m_outline.SignedDistance((a + (b - a) * u + (c - a) * v).v); };
            // The inner search finds the lowest distance across the triangle for a fixed u, the
            // outer one the lowest over u. The nesting is valid because the minimum of a convex
            // function over one variable is still convex in the other.
            const double ofTriangle = MinimizeConvex(
                [&](double u) { return MinimizeConvex([&](double v) { return distanceAt(u, v); }, 0.0, 1.0 - u); }, 0.0,
                1.0);
            // The last argument is the slenderness, the longest side squared over twice the area:
            // 2 for a right triangle with legs of 1, but about 100 with legs of 1 and 0.01.
            const double longest = std::max({(b - a).Length(), (c - b).Length(), (a - c).Length()});
            prof::Dreieck triangle(a.v, b.v, c.v);
            ExpectSimplex(triangle, placement, ofTriangle, longest * longest / Cross(b - a, c - a).Length());
            prof::Kante edge(a.v, b.v);
            ExpectSimplex(edge, placement, MinimizeConvex([&](double u) { return distanceAt(u, 0.0); }, 0.0, 1.0), 0.0);
        }
    }

    /// Travels of points through the shape.
    void CheckTracks()
    {
        // The shape moves along the motion, so seen from the shape the point moves against it;
        // hence the negated vector here and the minus sign when the travels are checked. Travels
        // count in multiples of the motion, not in lengths.
        for (int i = 0; i < m_cases && !::testing::Test::HasFailure(); ++i)
        {
            const Vector p = SpecialPoint();
            const Vector motion = SpecialDirection() * Size();
            SCOPED_TRACE(Text("point", p) + Text("motion", motion));

            double deepest;
            const double lowest = LowestOnLine(p, motion * -1.0, &deepest);
            double travels[2];
            const int count = m_shape.IntersectLine(prof::Punkt(p.v), motion.v, travels);
            // A line that barely grazes the surface may be counted as a crossing or as a miss.
            if (std::abs(lowest) < 1e-7)
                continue;
            ASSERT_EQ(count, lowest < 0.0 ? 2 : 0);
            if (count == 0)
                continue;
            // The deepest point has to lie between entry and exit, which also proves that the
            // travels come in ascending order.
            EXPECT_LE(travels[0], deepest);
            EXPECT_GE(travels[1], deepest);
            for (const double travel : travels)
                EXPECT_NEAR(m_outline.SignedDistance((p - motion * travel).v), 0.0, 1e-7 * m_size) << "at " << travel;
        }
    }

    void CheckExtremePoints()
    {
        for (int i = 0; i < m_cases && !::testing::Test::HasFailure(); ++i)
        {
            // Called only for its side effect: it sets the outward direction that the next special
            // direction may align with. The point itself is not needed.
            SpecialPoint();
            const Vector u = SpecialDirection();
            SCOPED_TRACE(Text("direction", u));
            prof::ExtremePoint ends[2];
            m_shape.ExtremePoints(u.v, ends[0], ends[1]);
            double reached[2];
            for (int end = 0; end < 2; ++end)
            {
                const Vector a = {{ends[end].p[0], ends[end].p[1], ends[end].p[2]}};
                reached[end] = a * u;
                EXPECT_LT(m_outline.SignedDistance(a.v), Tolerance());
                // A segment has two ends, and both must reach equally far along the direction. A
                // circle is given by its centre, which has to lie on the axis, and a radius that
                // matches the outline at that height.
                if (ends[end].kind == prof::ExtremePoint::Segment)
                {
                    const Vector b = {{ends[end].q[0], ends[end].q[1], ends[end].q[2]}};
                    EXPECT_NEAR(b * u, reached[end], Tolerance());
                    EXPECT_LT(m_outline.SignedDistance(b.v), Tolerance());
                }
                else if (ends[end].kind == prof::ExtremePoint::Circle)
                {
                    EXPECT_NEAR(std::hypot(a.v[0], a.v[1]), 0.0, Tolerance());
                    EXPECT_NEAR(ends[end].radius, m_outline.RadiusAt(a.v[2]), 1e-6 * m_size);
                }
            }
            EXPECT_NEAR(m_shape.Support(u.v[2], prof::Length2d(u.v)), Support(u), Tolerance());
            // Either end may come first, so the two are sorted by how far they reach before they
            // are compared.
            EXPECT_NEAR(std::max(reached[0], reached[1]), Support(u), Tolerance());
            EXPECT_NEAR(std::min(reached[0], reached[1]), -Support(u * -1.0), Tolerance());
        }
    }

    /// A surface point leans along an edge when a short step along the edge leads out of the shape.
    void CheckSurfaceSides()
    {
        for (int i = 0; i < m_cases && !::testing::Test::HasFailure(); ++i)
        {
            Shape shape = m_shape;
            const Vector edge = Direction();
            const Vector motion = Direction();
            Vector direction;
            double distance;
            shape.DistanceToPointWithContact(SpecialPoint().v, nullptr, nullptr, nullptr, nullptr, direction.v,
                                             distance);
            // Only a point clearly outside yields a contact that is sure to lie on the surface.
            if (distance <= 1e-3)
                continue;
            const Vector q = ContactOf(shape);
            // A small step in proportion to the smallest dimension, at most 1e-7, so it stays
            // local even on a thin shape.
            const double step = 1e-7 * std::min({1.0, m_top - m_bottom, m_outline.GetLargestRadius()});
            // The contact has distance zero, so this quotient approximates the cosine between edge
            // and outward normal: an edge at 60 degrees to the normal gives about 0.5, one that
            // leads inwards a negative value.
            const double rate = m_outline.SignedDistance((q + edge * step).v) / step;
            // A step from next to a rim leads over it.
            const auto isNextTo = [&](double z)
            {
                // The gap is measured in the profile to the surface point at height z. Points
                // exactly on a rim are kept, those merely near one are not, and near the axis both
                // are dropped.
                const double gap = std::hypot(q.v[2] - z, prof::Length2d(q.v) - m_outline.RadiusAt(z));
                return gap < 1e-4 && (gap > 1e-11 || prof::Length2d(q.v) < 1e-4);
            };
            // A rate close to zero means an edge nearly tangent to the surface, where curvature
            // and rounding decide the sign.
            if (std::abs(rate) < 1e-2 || isNextTo(m_bottom) || isNextTo(m_top) || isNextTo(0.5 * (m_bottom + m_top)))
                continue;
            SCOPED_TRACE(Text("surface point", q) + Text("edge", edge));
            // The expected code is the same for both senses, so the motion must not influence it
            // here.
            for (const int sense : {1, -1})
                EXPECT_EQ(m_shape.ClassifyPoint(q.v, edge.v, motion.v, sense), rate > 0.0 ? 1 : -1);
        }
    }

    /// Travels of the shape between its first and last contact with edges.
    void CheckEdgeTravel()
    {
        const prof::ToolPlacement placement = AtRest();
        for (int i = 0; i < m_cases / 20 && !::testing::Test::HasFailure(); ++i)
        {
            const Vector a = SpecialPoint();
            const Vector motion = SpecialDirection() * Size();
            const Vector edge = SpecialDirection() * Size();
            SCOPED_TRACE(Text("start", a) + Text("edge", edge) + Text("motion", motion));

            // An end that grazes a rim touches several faces at once, and no side code speaks for all of them.
            if (std::abs(LowestOnLine(a, motion)) < 1e-6 || std::abs(LowestOnLine(a + edge, motion)) < 1e-6)
                continue;
            // The distance of the whole edge after the shape has travelled that far. It is convex
            // in the travel, so it can be minimised in turn.
            const auto distanceAt = [&](double travel)
            {
                return MinimizeConvex(
                    [&](double s) { return m_outline.SignedDistance((a + edge * s - motion * travel).v); }, 0.0, 1.0);
            };
            // Turns a length into multiples of the motion. With size 5, an edge of 10 and a motion
            // of 2, the search covers travels from -25 to 25.
            const double reach = (m_size * 8.0 + edge.Length()) / motion.Length();
            double deepest;
            const double lowest = MinimizeConvex(distanceAt, -reach, reach, &deepest);
            if (std::abs(lowest) < 1e-6)
                continue;
            double travels[2];
            int count = 0;
            // An exception is reported as a failure of this case, with its trace, instead of
            // ending the test without one.
            ASSERT_NO_THROW(
                count = prof::Kante(a.v, (a + edge).v).TranslationInterval(placement, m_shape, motion.v, travels));
            ASSERT_EQ(count, lowest < 0.0 ? 2 : 0);
            if (count == 0)
                continue;
            EXPECT_LE(travels[0], deepest);
            EXPECT_GE(travels[1], deepest);
            // At first and last contact the edge just touches, so its lowest signed distance is
            // zero at both travels.
            EXPECT_NEAR(distanceAt(travels[0]), 0.0, 1e-6 * m_size);
            EXPECT_NEAR(distanceAt(travels[1]), 0.0, 1e-6 * m_size);
        }
    }

private:
    // Kept an aggregate so that it can be written with double braces and its array handed straight
    // to the functions that take plain pointers. The star scales by a number but is the dot
    // product between two vectors.
    struct Vector
    {
        double v[3];

        Vector operator+(const Vector& o) const { return {{v[0] + o.v[0], v[1] + o.v[1], v[2] + o.v[2]}}; }
        Vector operator-(const Vector& o) const { return {{v[0] - o.v[0], v[1] - o.v[1], v[2] - o.v[2]}}; }
        Vector operator*(double s) const { return {{v[0] * s, v[1] * s, v[2] * s}}; }
        double operator*(const Vector& o) const { return prof::Dot(v, o.v); }
        double Length() const { return prof::Length(v); }
    };

    static Vector Cross(const Vector& a, const Vector& b)
    {
        Vector out;
        prof::CrossProduct(a.v, b.v, out.v);
        return out;
    }

    // Copies the values out, so they stay valid when the same shape is queried again.
    static Vector ContactOf(const Shape& shape)
    {
        const double* contact = shape.GetContactPoint();
        return {{contact[0], contact[1], contact[2]}};
    }

    // Products within 1e-8 of zero count as no side.
    static int Side(double product) { return product > 1e-8 ? 1 : product < -1e-8 ? -1 : 0; }

    static std::string Text(const char* name, const Vector& v)
    {
        std::ostringstream text;
        // Seventeen digits bring back the exact double, so a failing case can be typed in again.
        text.precision(17);
        text << name << " (" << v.v[0] << ", " << v.v[1] << ", " << v.v[2] << ") ";
        return text.str();
    }

    // A fixed part plus one that grows with the shape: about 3e-9 at size 1 and 6e-9 at size 100.
    double Tolerance() const { return 3e-9 + 3e-11 * m_size; }
    double Uniform(double low, double high) { return std::uniform_real_distribution<double>(low, high)(m_random); }
    // From 0 to count - 1. Used as a condition it is true unless zero is drawn, so Pick(2) holds
    // half the time, Pick(3) in two of three cases and Pick(4) in three of four.
    int Pick(int count) { return std::uniform_int_distribution<int>(0, count - 1)(m_random); }
    // Spread evenly over the orders of magnitude, from about 0.03 to about 32.
    double Size() { return std::pow(10.0, Uniform(-1.5, 1.5)); }

    // Draws from a cube and keeps only what falls in the unit ball, so no direction is favoured
    // towards the corners. Very short vectors are rejected too, since scaling them up would
    // magnify their rounding.
    Vector Direction()
    {
        while (true)
        {
            const Vector v = {{Uniform(-1.0, 1.0), Uniform(-1.0, 1.0), Uniform(-1.0, 1.0)}};
            if (v.Length() > 0.1 && v.Length() < 1.0)
                return v * (1.0 / v.Length());
        }
    }

    /// Nothing, or next to nothing of either sign.
    double Trifle() { return Pick(3) ? std::pow(10.0, Uniform(-13.0, -3.0)) * (Pick(2) ? 1.0 : -1.0) : 0.0; }

    /// Often along or square to the axis or the surface next to the last special point, or nearly so.
    Vector SpecialDirection()
    {
        const Vector up = {{0.0, 0.0, Pick(2) ? 1.0 : -1.0}};
        const Vector any = Direction();
        const Vector round = Cross(m_facing, up);
        // In turn: along the axis, square to it, along the surface normal, tangent to the surface,
        // around the axis, and tangent along the profile.
        const Vector choices[] = {up, Cross(up, any), m_facing, Cross(m_facing, any), round, Cross(m_facing, round)};
        Vector u = Pick(3) ? choices[Pick(6)] : any;
        // A cross product vanishes when its factors are parallel, as the one around the axis does
        // on a flat end. The negated test also catches a value that is not a number.
        if (!(u.Length() > 1e-6))
            return any;
        // Scaled to unit length before the nudge, so that its size is an angle, and again after
        // it, because callers rely on a unit vector.
        u = u * (1.0 / u.Length()) + Direction() * Trifle();
        return u * (1.0 / u.Length());
    }

    /// Around the shape or in it, often at its special places.
    Vector SpecialPoint()
    {
        const double middle = 0.5 * (m_bottom + m_top);
        const double heights[] = {m_bottom, middle, m_top, Uniform(m_bottom, m_top)};
        // Half the heights are free, reaching past both ends; the rest fall on an end, the middle
        // or somewhere between the ends.
        const double z = Pick(2) ? middle + Uniform(-1.0, 1.0) * m_size : heights[Pick(4)];
        const double radii[] = {0.0, m_outline.RadiusAt(z), m_outline.RadiusAt(z) * Uniform(0.0, 2.0)};
        const double r = Pick(2) ? Uniform(0.0, m_size) : radii[Pick(3)];
        // One in four lies on a multiple of a quarter turn, where a coordinate is zero or nearly
        // so.
        const double angle = Pick(4) ? Uniform(0.0, 2.0 * M_PI) : Pick(4) * M_PI / 2.0;
        Vector p = {{r * std::cos(angle), r * std::sin(angle), z}};

        Shape shape = m_shape;
        double distance;
        // Leaves the outward direction in the member for the special directions drawn later.
        shape.DistanceToPointWithContact(p.v, nullptr, nullptr, nullptr, nullptr, m_facing.v, distance);
        // The length test leaves the point alone when the query gave no direction. Otherwise half
        // the points move onto the surface, and half of those go on inwards to where two surface
        // points are equally near.
        if (m_facing.Length() > 0.5 && Pick(2))
        {
            p = p - m_facing * distance;
            if (Pick(2))
                p = p - m_facing * DepthOfBisector(p, m_facing);
        }
        return Pick(2) ? p : p + Direction() * Trifle();
    }

    /// How far below a surface point another one becomes as near.
    double DepthOfBisector(const Vector& surface, const Vector& outward) const
    {
        // While the starting point is the nearest, depth and signed distance cancel out; past the
        // bisector their sum turns positive. In a ball of radius 2 the sum is zero down to depth
        // 2, but at depth 3 the distance is -1 and the sum 2. Halving between the two cases closes
        // in on the change.
        double low = 0.0;
        double high = m_top - m_bottom;
        for (int step = 0; step < 50; ++step)
        {
            const double depth = 0.5 * (low + high);
            (m_outline.SignedDistance((surface - outward * depth).v) + depth < 1e-13 * m_size ? low : high) = depth;
        }
        return low;
    }

    // A round solid needs only the part of the direction along the axis and the part square to it.
    double Support(const Vector& u) const { return m_outline.Support(u.v[2], std::hypot(u.v[0], u.v[1])); }

    /// The lowest signed distance on the line p + t d, which is convex in t.
    double LowestOnLine(const Vector& p, const Vector& d, double* where = nullptr) const
    {
        // The search is centred on the line's nearest point to the origin and reaches well past
        // the solid on both sides. The vector must not be zero, and the place returned counts in
        // multiples of it.
        const double foot = -(p * d) / (d * d);
        const double reach = 3.0 * (m_size + std::abs(m_bottom) + std::abs(m_top)) / d.Length();
        return MinimizeConvex([&](double t) { return m_outline.SignedDistance((p + d * t).v); }, foot - reach,
                              foot + reach, where);
    }

    // Places the tool at the origin with its axis along z, so world coordinates can be fed to the
    // outline unchanged.
    static prof::ToolPlacement AtRest()
    {
        const double origin[3] = {0.0, 0.0, 0.0};
        const double axis[3] = {0.0, 0.0, 1.0};
        return {origin, axis};
    }

    /// The more slender a triangle, the farther beyond its tips it covers points within its tolerance.
    void ExpectSimplex(prof::Simplex& simplex, const prof::ToolPlacement& placement, double expected,
                       double slenderness) const
    {
        Shape shape = m_shape;
        Vector direction;
        Vector contact;
        const double distance = simplex.DistanceToTool(placement, shape, direction.v);
        // A failed assertion leaves only this function; the caller goes on until its loop sees the
        // failure.
        ASSERT_NEAR(distance, expected, 10.0 * Tolerance());
        ASSERT_NEAR(simplex.ContactToTool(placement, shape, contact.v), distance, Tolerance());
        // When shape and simplex overlap the direction is the zero vector, so the last check below
        // then tests the contact itself.
        EXPECT_NEAR(direction.Length(), distance > 0.0 ? 1.0 : 0.0, 1e-12);
        EXPECT_LT(m_outline.SignedDistance(contact.v), 10.0 * Tolerance()) << Text("contact", contact);
        const double tolerance = 10.0 * Tolerance() + 2e-9 * slenderness;
        // The contact belongs to the shape, so it is as far from the simplex as the shape is, or
        // on the simplex when they overlap.
        EXPECT_NEAR(simplex.DistanceToPoint(contact.v), std::max(distance, 0.0), tolerance) << Text("contact", contact);
        EXPECT_LT(simplex.DistanceToPoint((contact + direction * distance).v), tolerance);
    }

    // Only for points outside. With the distance already confirmed, a contact on the surface that
    // leads back to the point along a unit direction must be a nearest one.
    void ExpectFoot(const Vector& p, const Vector& direction, double distance, const Vector& contact) const
    {
        EXPECT_NEAR(direction.Length(), 1.0, 1e-12);
        EXPECT_LT((contact + direction * distance - p).Length(), Tolerance()) << Text("contact", contact);
        EXPECT_NEAR(m_outline.SignedDistance(contact.v), 0.0, Tolerance()) << Text("contact", contact);
    }

    const Shape& m_shape;
    ProfileOutline m_outline;
    std::mt19937 m_random;
    // Declared before the size because members are initialised in this order and the size is
    // computed from both heights.
    double m_bottom;
    double m_top;
    double m_size;
    int m_cases;
    Vector m_facing = {{0.0, 0.0, 1.0}}; ///< outwards, next to the last special point
};

} // namespace support
