/*
 * Checks where lines meet spheres, tori, capsules, cylinders, boxes and planes. Most tests
 * describe the solid by a function that is negative inside and 0 on the surface, sample it along
 * the line and compare the sign changes, or the lowest value, with the points that the
 * intersection function returns. Adder and small lambdas bring functions of different signatures
 * into the one form that ExpectSurfacePoints takes. Further tests aim at the rim of a cylinder, at
 * float input from far away, and at fixed cases with known points and error codes.
 */
#include "cadcam/wildmagic/WMIntersections3d.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

using namespace cadcam;
using namespace WMAdapter;

namespace
{

using Point = kxTPoint3d<double>;
using Line = kx3dLine<double>;
using Points = std::vector<Point>;

// Also hands back how far along the axis the foot of the perpendicular lies. This is negative
// before the axis starts and exceeds its length beyond the end, so callers can cut or clamp it
// themselves to get flat or round ends.
double GetDistanceToAxis(const Point& p, const Line& axis, double& along)
{
    const Point direction = (axis.GetEndPoint() - axis.GetStartPoint()).GetNormalized();
    along = DotProduct(p - axis.GetStartPoint(), direction);
    return (p - axis.GetStartPoint() - direction * along).Length();
}

/// Runs random lines through a solid that is given by a function: negative inside, 0 on the surface.
/// Each must meet the surface as often as the function changes its sign on the way.
void ExpectSurfacePoints(const std::function<double(const Point&)>& surface,
                         const std::function<Points(const Line&)>& intersect)
{
    // The samples cover 10 units to either side of the line's start point.
    constexpr double step = 0.01;
    constexpr int reach = 1000;
    Random random(1);
    int hits = 0;
    for (int i = 0; i < 300; ++i)
    {
        const Line line(random.Point3d<double>(2), random.Point3d<double>(2));
        const Point unit = (line.GetEndPoint() - line.GetStartPoint()).GetNormalized();
        std::vector<double> values;
        for (int k = -reach; k <= reach; ++k)
            values.push_back(surface(line.GetStartPoint() + unit * (k * step)));
        std::size_t changes = 0;
        bool isGrazing = false;
        for (std::size_t k = 2; k < values.size(); ++k)
        {
            changes += values[k] * values[k - 1] < 0;
            // A turn close to the surface may hide two crossings between neighbouring samples, or
            // show none where the line just touches. The count is then unreliable, so such a line
            // is not counted below.
            const bool isTurning = (values[k] - values[k - 1]) * (values[k - 1] - values[k - 2]) <= 0;
            isGrazing = isGrazing || (isTurning && std::abs(values[k - 1]) < 2 * step);
        }

        Points points = intersect(line);
        // This holds even for grazing lines and for points beyond the sampled stretch, so it comes
        // before both are sorted out.
        for (const Point& point : points)
            EXPECT_NEAR(surface(point), 0, 1e-5);
        // Crossings further away than the samples reach are not among the changes, so they must
        // not be counted either.
        std::erase_if(points, [&](const Point& p) { return (p - line.GetStartPoint()).Length() > reach * step; });
        if (isGrazing)
            continue;
        EXPECT_EQ(points.size(), changes);
        hits += !points.empty();
    }
    EXPECT_GT(hits, 100);
}

// The argument types are named at the call and are not deduced from the values, which lets a plain
// 2 stand for a double. The returned function holds copies of the arguments, also of those
// declared as references, and checks that the result is true exactly when there are points.
template <class... Arguments>
auto Adder(bool (*intersect)(const Line&, Arguments..., Points&), std::type_identity_t<Arguments>... arguments)
{
    return [=](const Line& line)
    {
        Points points;
        const bool meet = intersect(line, arguments..., points);
        EXPECT_EQ(meet, !points.empty());
        return points;
    };
}

} // namespace

TEST(WildMagic3d, LinesPierceRoundSolids)
{
    const Line axis({0.5, 0, -1}, {1, 1, 1});
    const double length = axis.GetLength();
    // The inside of a cylinder is where three conditions hold at once, so the largest of the three
    // values is the one that counts: beyond the radius of 1, below the low cap, above the high
    // cap.
    const auto cylinder = [&](double low, double high)
    {
        return [=](const Point& p)
        {
            double along;
            const double distance = GetDistanceToAxis(p, axis, along);
            return std::max({distance - 1, low - along, along - high});
        };
    };

    ExpectSurfacePoints([](const Point& p) { return (p - Point(1, 0, 0)).Length() - 1.5; },
                        Adder<const Point&, double>(IntersectLineWithSphere<double>, Point(1, 0, 0), 1.5));
    ExpectSurfacePoints([](const Point& p) { return std::hypot(std::hypot(p.x, p.y) - 2, p.z) - 0.7; },
                        Adder<double, double>(IntersectLineWithTorus<double>, 2, 0.7));
    ExpectSurfacePoints(
        [&](const Point& p)
        {
            double along;
            const double distance = GetDistanceToAxis(p, axis, along);
            return std::hypot(distance, along - std::clamp(along, 0.0, length)) - 1;
        },
        Adder<const Line&, double>(IntersectLineWithCapsule<double>, axis, 1));
    // The height is spread evenly around the start of the axis, so a height of 2 goes from -1 to
    // 1. The end of the axis gives just the direction.
    ExpectSurfacePoints(cylinder(-1, 1),
                        Adder<const Line&, double, double>(IntersectLineWithCylinder<double>, axis, 1, 2));

    // An axis without length makes the capsule a sphere.
    ExpectSurfacePoints([](const Point& p) { return p.Length() - 2; },
                        Adder<const Line&, double>(IntersectLineWithCapsule<double>, Line({0, 0, 0}, {0, 0, 0}), 2));
    // A cylinder without radius is a piece of its axis, here from x = -3 to 1.
    const Line thin({-1, 1, -2}, {1, 1, -2});
    // Each line hits the axis at (x, 1, -2). For -2 and 1 that is on the piece, and a reported
    // point must be there, though none is accepted too. For 1.5 it is past the end: the added 0.5
    // makes any reported point fail.
    for (const double x : {-2., 1., 1.5})
    {
        Points touches;
        IntersectLineWithCylinder(Line({x - 2, 0, 0}, {x, 1, -2}), thin, 0., 4., touches);
        for (const Point& point : touches)
            EXPECT_LE((point - Point(x, 1, -2)).Length() + std::max(x - 1, 0.), 1e-6);
    }

    const kxCylinder<double> shape(axis.GetStartPoint(), 1, axis.GetEndPoint());
    const auto intersectShape = [&](bool isInfinite)
    {
        return [&shape, isInfinite](const Line& line)
        {
            // For this shape the kind equals the number of points, which does not hold for planes.
            const auto result = IntersectLineWithCylinderShape(line, shape, isInfinite);
            EXPECT_EQ(std::size_t(result.kind), result.points.size());
            return result.points;
        };
    };
    // Unlike the height above, the shape runs from one end of its axis to the other. Taken as
    // infinite it has no caps, which bounds of 1e9 stand in for, far beyond the sampled stretch.
    ExpectSurfacePoints(cylinder(0, length), intersectShape(false));
    ExpectSurfacePoints(cylinder(-1e9, 1e9), intersectShape(true));
    ExpectSurfacePoints([](const Point& p) { return p.Length() - 2; },
                        [](const Line& line) {
                            return IntersectLineWithSphereShape(line, kxSphere<double>({0, 0, 0}, 2)).points;
                        });
}

TEST(WildMagic3d, LinesPassTheRimOfACylinder)
{
    Random random(2);
    for (int i = 0; i < 20000; ++i)
    {
        const Point up = random.Flip() ? Point(0, 0, 1) : random.Direction3d<double>(), x = up.GetOrthogonal(),
                    y = CrossProduct(up, x), center(random.Integer(-3, 3), random.Integer(-3, 3), 0);
        // Steps of 30 degrees, centres on whole numbers and often an exactly vertical axis produce
        // many ties that free random values would hardly hit.
        const double radius = random.Number(0.1, 5), angle = std::numbers::pi / 6 * random.Integer(0, 12);
        const Point outwards = std::cos(angle) * x + std::sin(angle) * y, along = CrossProduct(up, outwards);
        // The line is tangent to the side in the very point where side and upper cap meet.
        // Rounding may decide whether anything is reported, so no point at all is accepted, but a
        // reported one has to be at the rim.
        const Point rim = center + up + radius * outwards, direction = along + random.Number(-1, 1) * up;
        Points points;
        IntersectLineWithCylinder(Line(rim - random.Integer(0, 2) * direction, rim + direction),
                                  Line(center, center + up), radius, 2., points);
        for (const Point& point : points)
            EXPECT_LE((point - rim).Length(), 1e-4);
    }
}

TEST(WildMagic3d, LinesFromFarAwayKeepTheirPrecisionInFloat)
{
    using Narrow = kxTPoint3d<float>;
    Random random(3);
    for (int i = 0; i < GetCaseCount(1000); ++i)
    {
        const Narrow target = random.Point3d<float>(6), center = random.Point3d<float>(1);
        // The start is between 1 and 10000 away. At that distance neighbouring floats are about
        // 0.001 apart, and the points still have to be within 0.01 of the surface.
        const float distance = float(std::pow(10, random.Number(0, 4))), radius = float(random.Number(0.5, 3));
        const kx3dLine<float> line(target - distance * random.Direction3d<float>(), target),
            axis(center, center + random.Direction3d<float>());
        // The reference is computed in double, but from the coordinates already rounded to float,
        // so it follows the line that the functions are given.
        const Point end(target), unit = (end - Point(line.GetStartPoint())).GetNormalized();
        const Line wideAxis{Point(axis.GetStartPoint()), Point(axis.GetEndPoint())};

        const auto expectPoints = [&](const std::vector<Narrow>& points, const auto& surface)
        {
            double deepest = HUGE_VAL;
            for (double way = -20; way <= 20; way += 0.05)
                deepest = std::min(deepest, surface(end + way * unit));
            // If the lowest sample is clearly above 0, the line misses and there must be no
            // points; if it is clearly below, there must be some. In between, the samples cannot
            // tell.
            EXPECT_TRUE(std::abs(deepest) < 0.05 || points.empty() == (deepest > 0)) << distance;
            for (const Narrow& point : points)
                EXPECT_NEAR(surface(Point(point)), 0, 0.01) << distance;
        };
        std::vector<Narrow> onCylinder, onCapsule, onSphere, onTorus;
        double along;
        IntersectLineWithCylinder(line, axis, radius, 4.f, onCylinder);
        expectPoints(onCylinder,
                     [&](const Point& p)
                     {
                         const double beside = GetDistanceToAxis(p, wideAxis, along);
                         // A height of 4 around the start of the axis, hence 2 to either side.
                         return std::max(beside - radius, std::abs(along) - 2);
                     });
        IntersectLineWithCapsule(line, axis, radius, onCapsule);
        expectPoints(onCapsule,
                     [&](const Point& p)
                     {
                         const double beside = GetDistanceToAxis(p, wideAxis, along);
                         return std::hypot(beside, along - std::clamp(along, 0.0, 1.0)) - radius;
                     });
        IntersectLineWithSphere(line, center, radius, onSphere);
        expectPoints(onSphere, [&](const Point& p) { return (p - Point(center)).Length() - radius; });
        IntersectLineWithTorus(line, 4.f, radius, onTorus);
        expectPoints(onTorus, [&](const Point& p) { return std::hypot(std::hypot(p.x, p.y) - 4, p.z) - radius; });
    }
}

TEST(WildMagic3d, LinesPierceBoxes)
{
    const kx3dBoundingBox<double> box({-1, -2, -1}, {1, 2, 0.5});
    ExpectSurfacePoints(
        [](const Point& p) {
            // The box reaches from -1 to 0.5 in z, so its middle is at -0.25 and half its height
            // is 0.75.
            return std::max({std::abs(p.x) - 1, std::abs(p.y) - 2, std::abs(p.z + 0.25) - 0.75});
        },
        [&](const Line& line) { return IntersectLineWithBox(line, box, false).points; });

    const Line inside({-0.5, 0, 0}, {0.5, 0, 0});
    // As a line it is extended to the faces of the box; as a segment that lies inside it keeps its
    // own ends.
    EXPECT_EQ(IntersectLineWithBox(inside, box, false).points, Points({{-1, 0, 0}, {1, 0, 0}}));
    EXPECT_EQ(IntersectLineWithBox(inside, box, true).points, Points({{-0.5, 0, 0}, {0.5, 0, 0}}));
    EXPECT_EQ(IntersectLineWithBox(Line({2, 0, 0}, {3, 0, 0}), box, true).kind, 0);
    for (const bool isSegment : {false, true})
        EXPECT_EQ(IntersectLineWithBox(inside, kx3dBoundingBox<double>(), isSegment).kind, 0);
    // Without length there is no direction, and this is refused with an error instead of being
    // reported as a miss.
    EXPECT_CODE(IntersectLineWithBox(Line({1, 1, 1}, {1, 1, 1}), box, false), 2189);
}

TEST(WildMagic3d, LinesMeetPlanes)
{
    const Point up(0, 0, 1);
    // The plane consists of the points whose product with the normal is 8, here z = 8. The line
    // climbs 4 per length, so it gets there at twice its length, in (1, 6, 8), beyond its end
    // point.
    const auto result = IntersectLineWithPlane(Line({1, 0, 0}, {1, 3, 4}), up, 8.0);
    EXPECT_EQ(result.kind, 1);
    EXPECT_LE((result.points.at(0) - Point(1, 6, 8)).Length(), 1e-12);
    EXPECT_EQ(IntersectLineWithPlane(Line({1, 0, 7}, {1, 3, 7}), up, 8.0).kind, 0);
    const auto inPlane = IntersectLineWithPlane(Line({1, 0, 8}, {1, 3, 8}), up, 8.0);
    // A line within the plane has a kind of its own and yields its start point alone, so the kind
    // must not be read as a count here.
    EXPECT_EQ(inPlane.kind, 3);
    EXPECT_EQ(inPlane.points, Points({{1, 0, 8}}));
}
