/*
 * Makes random moves of a solid or hollow cone past one triangle and compares the collision
 * primitive's answers with a plain geometric test. MakeCase lays out the triangle in the tube's
 * frame, and PutOnMove then picks a move that brings the tube to just that place at the parameter
 * closest. Check asks the primitive at rest and in motion, while Frame carries the triangle back
 * into the tube's frame for Touches at each sampled parameter. Only the making of cases needs an
 * object, for its random state; the checks are static, so a case can be run by itself.
 */
#pragma once

#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "support/Random.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <sstream>
#include <string>
#include <vector>

namespace support
{

/// Proves hollow and solid cones on moves that come close, with geometry of its own: nothing here asks the kernel.
class TubeOracle
{
public:
    using Point = cadcam::kxTPoint3d<double>;
    using Corners = std::array<Point, 3>;

    /// What comes nearer than this to the surface, from either side, may be answered either way.
    static constexpr double unclear = 1e-6;

    /// Radii are those at the bottom and the top. Without inner ones the cone is solid.
    struct Tube
    {
        // Describe unpacks and prints the members in this order; another order would put its
        // numbers in the wrong places.
        double bottom;
        double height;
        double outer[2];
        double inner[2] = {};

        // Looks at the bottom radius alone, so both inner radii have to be positive or both zero.
        bool IsHollow() const { return inner[0] > 0.0; }
        double RadiusAt(const double* radii, double z) const
        {
            // Goes on past both ends, as Touches may ask slightly above or below the tube. Radii 2
            // and 4, bottom 10 and height 5 give 2 + 2 * 2.5 / 5 = 3 at a z of 12.5.
            return radii[0] + (radii[1] - radii[0]) * (z - bottom) / height;
        }
    };

    // Start and end are places of the tube's origin in the world. The corners are fixed in the
    // world too, once PutOnMove has carried them there.
    struct Case
    {
        Tube tube;
        Point start;
        Point end;
        Point startAxis;
        Point endAxis;
        Corners corners;
        double closest = 0.0; ///< a parameter at which the triangle comes close
    };

    explicit TubeOracle(unsigned seed) : m_random(seed) {}

    /// Whether a triangle of the tube's frame meets the material, with all of its faces moved outwards by the growth.
    static bool Touches(const Tube& tube, const Corners& corners, double growth)
    {
        // Each cut of a convex polygon adds at most one corner, so three become five at most. A
        // triangle wholly above or below the tube leaves none, and the answer is then false for
        // hollow and solid tubes alike.
        Point section[8];
        Point cutOnce[8];
        int count = Clip(corners.data(), 3, tube.bottom - growth, 1.0, cutOnce);
        count = Clip(cutOnce, count, tube.bottom + tube.height + growth, -1.0, section);

        // The section is connected. When it reaches both out of the cavity and into the outer cone it meets the wall.
        const auto beyond = [&](const double* radii, const Point& p)
        {
            // The difference of radii is measured level; the root turns it into the distance
            // square to the slanting wall. With a slope of 0.75, a level distance of 1 becomes 1 /
            // 1.25 = 0.8. Inside the cone it is negative.
            const double slope = (radii[1] - radii[0]) / tube.height;
            return (std::sqrt(p.x * p.x + p.y * p.y) - tube.RadiusAt(radii, p.z)) / std::sqrt(1.0 + slope * slope);
        };
        // The cavity is convex, so when all corners lie in it the whole section does. A negative
        // growth thins the wall and thus widens the cavity.
        if (tube.IsHollow() &&
            std::all_of(section, section + count, [&](const Point& p) { return beyond(tube.inner, p) < -growth; }))
            return false;
        int turnsAboutAxis = 0;
        for (int i = 0; i < count; ++i)
        {
            const Point& from = section[i];
            const Point side = section[(i + 1) % count] - from;
            // Divided by the side's length in the xy plane, this is the distance of the axis from
            // the side's line, and its sign tells on which side the axis lies. A side that passes
            // the axis within the unclear distance isn't counted.
            const double moment = from.x * side.y - from.y * side.x;
            const double run = side.x * side.x + side.y * side.y;
            if (std::abs(moment) > unclear * (std::sqrt(run) + unclear))
                turnsAboutAxis += moment > 0.0 ? 1 : -1;
            const double widening = side.z * (tube.outer[1] - tube.outer[0]) / tube.height;
            double share = 0.0; // where the side moves away from the axis as fast as the cone does
            // The distance from the cone is convex along a side, so it is least where its
            // derivative is zero or at an end. When the radius changes at least as fast as the
            // side can move, only the ends matter, and the far end is the next side's start. On a
            // cylinder, from (3, -4) and side (0, 8) give a share of 32 / 64 = 0.5, the point (3,
            // 0).
            if (run > widening * widening)
                share = (widening * std::abs(moment) / std::sqrt(run - widening * widening) - from.x * side.x -
                         from.y * side.y) /
                        run;
            if (beyond(tube.outer, from) <= growth ||
                beyond(tube.outer, from + std::clamp(share, 0.0, 1.0) * side) <= growth)
                return true;
        }
        // No side comes near the outer cone here, but the tube may still pierce the middle of a
        // large triangle. Then the axis lies on the same hand of every side, and the sum is plus
        // or minus the count.
        return count >= 3 && std::abs(turnsAboutAxis) == count;
    }

    /// What is wrong with the primitive's answers, at rest and along the move; empty when nothing is.
    static std::string Check(const Case& next, int samples = 2000)
    {
        const auto primitive = MakePrimitive(next.tube);
        const cc::collTri triangle(&next.corners[0], &next.corners[1], &next.corners[2]);
        const auto touches = [&](double t, double growth)
        { return Touches(next.tube, Frame(next, t).ToTube(next.corners), growth); };

        const Frame closest(next, next.closest);
        primitive->SetPosition(cc::kxFrame(closest.origin, closest.z, closest.x));
        // A reported contact must hold for a tube grown by the unclear distance, and a denied one
        // must not hold even for a tube shrunk by it. What lies between passes either way.
        if (primitive->CheckTriangle(triangle).collides ? !touches(next.closest, unclear)
                                                        : touches(next.closest, -unclear))
            return Describe(next, "wrong at rest", next.closest);

        primitive->SetMotion(GetMove(next));
        // MakeCase may choose neither travel nor turn, and a primitive that isn't moving has only
        // its answer at rest to prove.
        if (!primitive->IsMoving())
            return {};
        const cc::kxCheckRes result = primitive->CheckTriangle(triangle);
        if (result.HasError())
            return Describe(next, "given up", result.begin);
        // Even samples lie 0.0005 apart by default and could step over a short contact just
        // outside the reported interval. So halving steps from 0.1 down to 1e-12 approach its ends
        // from outside as well. Parameters beyond the move are skipped below.
        std::vector<double> parameters = {next.closest};
        for (int i = 0; i <= samples; ++i)
            parameters.push_back(double(i) / samples);
        // Nearly all of a half-turn happens halfway.
        for (double step = 0.1; step > 1e-12; step *= 0.5)
            parameters.insert(parameters.end(), {0.5 - step, 0.5 + step, result.begin - step, result.end + step});
        for (const double t : parameters)
        {
            // One interval has to cover all contacts, so places without contact between its ends
            // are no fault.
            const bool reported = result.collides && result.begin <= t && t <= result.end;
            if (t >= 0.0 && t <= 1.0 && !reported && touches(t, -unclear))
                return Describe(next, "contact missed", t);
        }
        // The ends must be contacts themselves, or an interval that is too wide would pass.
        for (const double t : {result.begin, result.end})
            if (result.collides && !touches(t, unclear))
                return Describe(next, "no contact", t);
        return {};
    }

    static std::unique_ptr<cc::kxCollPrimitiveGeo> MakePrimitive(const Tube& tube)
    {
        const cc::kxTolerance tolerance(measures::Units::METRIC, 0.01);
        std::unique_ptr<cc::kxCollPrimitiveGeo> outer;
        // MakeTube gets equal radii by a factor of exactly 1.0, so a direct comparison finds them.
        if (tube.outer[0] == tube.outer[1])
            outer = std::make_unique<cc::kxCollCylinder>(tube.bottom, tube.outer[0], tube.height, 0, tolerance);
        else
            outer =
                std::make_unique<cc::kxCollCone>(tube.bottom, tube.outer[0], tube.outer[1], tube.height, 0, tolerance);
        if (!tube.IsHollow())
            return outer;
        return std::make_unique<cc::CollisionHollowGeometry>(
            *outer, cc::CollisionInteriorGeometry{tube.inner[0], tube.inner[1], tube.height});
    }

    static cc::kxFrameMove GetMove(const Case& next)
    {
        // The last two fix the turn about the axis. Touches asks only for heights and distances
        // from the axis, so they don't change what is expected.
        return {next.start, next.end, next.startAxis, next.endAxis, Across(next.startAxis), Across(next.endAxis)};
    }

    /// A triangle that at some moment lies next to a wall, a rim or a face, and a move that may slide along it.
    Case MakeCase(bool hollow)
    {
        Case next{MakeTube(hollow), {}, {}, {}, {}, {}};
        const Tube& tube = next.tube;
        const double size = tube.outer[0] + tube.height;
        // A negative gap sinks the triangle into the material. Sizes from 1e-9 to 1e-3 fall on
        // both sides of the unclear distance.
        const double gap = OneIn(8) ? 0.0 : (OneIn(4) ? -1.0 : 1.0) * Magnitude(-9.0, -3.0);
        const bool inside = hollow && !OneIn(5);
        const double* radii = inside ? tube.inner : tube.outer;
        const double away = inside ? -1.0 : 1.0;
        // In the tube's frame, where it comes close on the positive x side.
        const Point upWall = Point(radii[1] - radii[0], 0.0, tube.height).GetNormalized();
        // Points out of the material: away from the axis at the outer wall, towards it at the
        // inner one. Outer radii 1 and 2 with a height of 1 give about (0.71, 0, -0.71).
        const Point offWall = away * Point(upWall.z, 0.0, -upWall.x);
        const auto onWall = [&](double share)
        {
            const double z = tube.bottom + share * tube.height;
            return Point(tube.RadiusAt(radii, z), 0.0, z);
        };
        const auto nearAxis = [&](double beyondEnds)
        {
            const double z = tube.bottom + tube.height * m_random.Number(-beyondEnds, 1.0 + beyondEnds);
            // With x and y both within 0.7 of the smaller radius, the point is at most 0.7 * 1.415
            // = 0.99 of that radius from the axis.
            const double reach = OneIn(4) ? 0.0 : 0.7 * std::min(radii[0], radii[1]);
            return Point(reach * m_random.Number(-1.0, 1.0), reach * m_random.Number(-1.0, 1.0), z);
        };
        const double spread = size * Magnitude(-2.0, 1.5);
        const double up = m_random.Flip() ? 1.0 : -1.0;
        const Point rim = onWall(up > 0.0 ? 1.0 : 0.0);
        Point normal = offWall;
        Corners& corners = next.corners;
        // Both 3 and 4 lead to the default, so edges across a rim come up more often than the
        // other kinds.
        switch (m_random.Integer(0, 4))
        {
        case 0: // anywhere
            for (Point& corner : corners)
                corner = nearAxis(0.5) + m_random.Point3d<double>(m_random.Flip() ? 0.0 : spread);
            break;
        case 1: // with a corner or an edge at the wall, or flat against it
            for (int i = 0, atWall = m_random.Integer(1, 3); i < 3; ++i)
            {
                corners[i] = onWall(m_random.Number(0.0, 1.0)) + gap * offWall;
                // In a cavity the last corner always goes near the axis, because a triangle flat
                // against a concave wall would cut into it; 2 and 3 both lay an edge along the
                // wall. Outside, 3 spreads all corners in the tangent plane.
                if (inside && (i >= atWall || i == 2))
                    corners[i] = nearAxis(1.0);
                else if (!inside && (i > 0 || atWall == 3))
                    corners[i] += InPlane(offWall, spread) + (i >= atWall ? spread : 0.0) * offWall;
            }
            break;
        case 2: // flat before a face
            normal = Point(0.0, 0.0, up);
            for (Point& corner : corners)
                corner = rim + gap * normal + InPlane(normal, spread);
            if (inside && m_random.Flip())
                corners[0] = nearAxis(0.0);
            break;
        default: // with an edge across a rim
        {
            // 0 turns the normal along the axis and 1 square to the wall. In between, the plane
            // leans over the rim.
            const double lean = OneIn(3) ? Magnitude(-6.0, 0.0) : m_random.Number(0.0, 1.0);
            normal = (lean * offWall + Point(0.0, 0.0, (1.0 - lean) * up)).GetNormalized();
            const Point along = Point(-normal.z, m_random.Number(-0.5, 0.5), normal.x) * (away * up);
            corners[0] = rim + gap * normal + spread * m_random.Number(0.1, 1.0) * along;
            // At an inner rim this end reaches into the cavity; the limit stops it at about the
            // axis in x.
            corners[1] = rim + gap * normal - std::min(spread, radii[up > 0.0]) * m_random.Number(0.1, 1.0) * along;
            corners[2] = m_random.Flip() ? corners[0] + spread * normal : 0.5 * (corners[1] + nearAxis(0.0));
        }
        }
        std::swap(corners[0], corners[m_random.Integer(0, 2)]);
        PutOnMove(next, normal, upWall, size);
        return next;
    }

private:
    struct Frame
    {
        // The axis follows the chord between its two directions. Opposite ones would cancel out to
        // zero at 0.5, so PutOnMove keeps each turn short of a half-turn.
        Frame(const Case& next, double t)
            : origin(next.start + t * (next.end - next.start)),
              z((next.startAxis + t * (next.endAxis - next.startAxis)).GetNormalized()), x(Across(z)),
              y(CrossProduct(z, x))
        {
        }

        Corners ToTube(Corners corners) const
        {
            for (Point& p : corners)
                p = Point(DotProduct(p - origin, x), DotProduct(p - origin, y), DotProduct(p - origin, z));
            return corners;
        }
        // Leaves the origin out, so PutOnMove can use a frame before the start is known.
        Point ToWorld(const Point& direction) const { return direction.x * x + direction.y * y + direction.z * z; }

        // The members are initialized in this order: x needs z, and y needs both.
        Point origin;
        Point z;
        Point x;
        Point y;
    };

    static Point Across(const Point& axis)
    {
        // A helper nearly parallel to the axis would give a product near zero, so y serves only
        // while the axis leans little towards it.
        return CrossProduct(axis, std::abs(axis.y) < 0.7 ? Point(0.0, 1.0, 0.0) : Point(1.0, 0.0, 0.0)).GetNormalized();
    }

    /// Keeps what lies above a height, or with a negative sense below it.
    static int Clip(const Point* polygon, int count, double height, double sense, Point* kept)
    {
        int size = 0;
        for (int i = 0; i < count; ++i)
        {
            const Point& from = polygon[i];
            const Point& to = polygon[(i + 1) % count];
            if (sense * (from.z - height) >= 0.0)
                kept[size++] = from;
            // A corner on the plane is kept above and makes no crossing here, so it isn't doubled.
            // An edge from z = 1 to z = 5 cut at 2 gets its new corner at 1 / 4 of its length.
            if ((from.z - height) * (to.z - height) < 0.0)
                kept[size++] = from + (height - from.z) / (to.z - from.z) * (to - from);
        }
        return size;
    }

    static std::string Describe(const Case& next, const char* fault, double t)
    {
        const auto& [bottom, height, outer, inner] = next.tube;
        std::ostringstream text;
        // 17 digits bring a double back exactly, so what follows the colon can be used as the
        // initializer of a Case.
        text.precision(17);
        text << fault << " at " << t << ": {{" << bottom << ", " << height << ", {" << outer[0] << ", " << outer[1]
             << "}, {" << inner[0] << ", " << inner[1] << "}}";
        const auto add = [&](const char* before, const Point& p)
        { text << before << "{" << p.x << ", " << p.y << ", " << p.z << "}"; };
        for (const Point& point : {next.start, next.end, next.startAxis, next.endAxis})
            add(", ", point);
        for (int i = 0; i < 3; ++i)
            add(i == 0 ? ", {{" : ", ", next.corners[i]);
        text << "}}, " << next.closest << "}";
        return text.str();
    }

    bool OneIn(int count) { return m_random.Integer(1, count) == 1; }
    // Draws the exponent instead of the value, so that tiny sizes come up as well as large ones.
    double Magnitude(double from, double to) { return std::pow(10.0, m_random.Number(from, to)); }
    // The product is square to the normal, so adding it to a corner keeps the corner's gap.
    Point InPlane(const Point& normal, double size) { return CrossProduct(normal, m_random.Point3d<double>(size)); }

    Tube MakeTube(bool hollow)
    {
        Tube tube{m_random.Flip() ? 0.0 : m_random.Number(-20.0, 200.0), Magnitude(-1.0, 2.0), {}};
        tube.outer[0] = Magnitude(-0.5, 1.7);
        tube.outer[1] = tube.outer[0] * (m_random.Flip() ? 1.0 : Magnitude(-0.7, 0.7));
        if (!hollow)
            return tube;
        // The wall takes from 0.09% to 90% of the outer radius, which keeps the inner one positive
        // and smaller.
        for (int end = 0; end < 2; ++end)
            tube.inner[end] = tube.outer[end] * (1.0 - 0.9 * Magnitude(-3.0, 0.0));
        // The smaller radius for both ends keeps a straight bore within the narrow end of a cone.
        if (m_random.Flip())
            tube.inner[0] = tube.inner[1] = std::min(tube.inner[0], tube.inner[1]);
        return tube;
    }

    /// Carries the triangle into the world, where a move passes it. The normal parts it from the tube.
    void PutOnMove(Case& next, const Point& normal, const Point& upWall, double size)
    {
        const Point axis = OneIn(3) ? Point(0.0, 0.0, 1.0) : m_random.Direction3d<double>();
        // With both axes equal, the frame below is the one at the closest moment; the real axes
        // are set afterwards.
        next.startAxis = next.endAxis = axis;
        const Frame frame(next, 0.0);
        const double turns[] = {0.0, Magnitude(-9.0, -4.0), Magnitude(-4.0, -1.0), m_random.Number(0.0, 3.0),
                                M_PI - Magnitude(-5.7, -1.0)};
        const double half = 0.5 * turns[m_random.Integer(0, 4)];
        const Point towards = OneIn(3) ? (m_random.Flip() ? frame.x : frame.y) : InPlane(axis, 1.0).GetNormalized();
        const double before = m_random.Flip() ? half : OneIn(3) ? 0.0 : m_random.Number(0.0, 2.0 * half);
        const double after = 2.0 * half - before;
        next.startAxis = std::cos(before) * axis - std::sin(before) * towards;
        next.endAxis = std::cos(after) * axis + std::sin(after) * towards;
        // The axis at t is parallel to the chosen one when (1 - t) * sin(before) = t * sin(after).
        // 30 degrees before and 90 after give 0.5 / 1.5 = 1/3. Without a turn this would be 0 / 0,
        // so any parameter will do.
        next.closest = half > 0.0 ? std::sin(before) / (std::sin(before) + std::sin(after)) : m_random.Number(0.0, 1.0);

        const Point directions[] = {m_random.Direction3d<double>(), InPlane(normal, 1.0), upWall, {0.0, 0.0, 1.0}};
        const double lengths[] = {0.0, Magnitude(-8.0, -3.0), size * Magnitude(-3.0, 0.0), size * Magnitude(-1.0, 1.0),
                                  Magnitude(2.0, 4.0)};
        const Point travel = (m_random.Flip() ? 1.0 : -1.0) * lengths[m_random.Integer(0, 4)] *
                             frame.ToWorld(directions[m_random.Integer(0, 3)]);
        const Point origin = m_random.Point3d<double>(OneIn(3) ? 1e4 : 10.0);
        // Going back by this share of the travel puts the tube at the origin when t is closest,
        // and the corners are placed around that point.
        next.start = origin - next.closest * travel;
        next.end = next.start + travel;
        for (Point& corner : next.corners)
            corner = origin + frame.ToWorld(corner);
    }

    Random m_random;
};

} // namespace support
