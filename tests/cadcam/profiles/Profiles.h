/*
 * Builds revolved cross-sections for tests, with x as the radius and y as the height, and judges a
 * computed profile by sampling points. RandomProfile draws an outline and RoundNumbers coarsens
 * it. RegionOf closes a profile into an area, and ExpectUnionOf compares one such area with the
 * union of several others. The drawing and the sampling use the Random the caller passes in, so
 * how much one call draws affects what the next one gets. ProfileTest gathers debug lines while a
 * test runs, so that a test can check them.
 */
#pragma once

#include "cadcam/arcs/ArcsThroughPoints.h"
#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "platform/Messages.h"
#include "support/DrawnHolders.h"
#include "support/OutlineOracle.h"

#include <gtest/gtest.h>

using Point = cadcam::kxTPoint2d<double>;
using Points = std::vector<Point>;
using Contour = cadcam::kx2dContour<double>;

inline constexpr double tolerance = 1e-5;

inline Contour Lines(const Points& points)
{
    return cadcam::kx2dContourUtils::MakeContourFromPolyLine(cadcam::kx2dPolyLine<double>(points));
}

inline Contour Rectangle(double inner, double bottom, double outer, double top)
{
    // Counter-clockwise from the inner bottom corner and closed by repeating it. ExpectUnionOf
    // needs this direction, as it demands a positive area.
    return Lines({{inner, bottom}, {outer, bottom}, {outer, top}, {inner, top}, {inner, bottom}});
}

/// The start, and the end of every element.
inline Points Joints(const Contour& profile)
{
    // A profile of n elements gives n + 1 points, so a closed one lists its first point twice.
    Points joints{profile.GetStartPoint()};
    for (const auto& element : profile.GetElements())
        joints.push_back(element->GetEndPoint());
    return joints;
}

namespace cadcam
{
// It stands in the namespace of the point type because GoogleTest finds PrintTo by
// argument-dependent lookup.
inline void PrintTo(const Point& point, std::ostream* out)
{
    *out << '(' << point.x << ", " << point.y << ')';
}
} // namespace cadcam

/// Steps, cones and arcs between two heights, from the radius of the bore back to it. Closed if there is a bore.
inline Contour RandomProfile(Random& random, double bore, double bottom, double top)
{
    Contour profile;
    Point end(bore, bottom);
    // The exchange hands out the old end while storing the new one, so each element starts exactly
    // where the last one stopped.
    const auto lineTo = [&](const Point& point)
    { profile.AddGeometry(cadcam::MakeLine(std::exchange(end, point), point)); };
    const auto radius = [&] { return bore + random.Number(3, 9); };
    const int count = random.Integer(1, 4);
    for (int i = 1; i <= count; ++i)
    {
        // Above a bore the first step is always a level line outwards. Without one the profile may
        // also leave the axis as a cone or an arc.
        if (i == 1 ? bore > 0 || random.Flip() : random.Flip())
            lineTo({radius(), end.y});
        // A vertical wall is drawn only off the axis. The last height is top itself, since the
        // division could miss it by a rounding error.
        const Point next(end.x > 0 && random.Flip() ? end.x : radius(),
                         i == count ? top : bottom + (top - bottom) * i / count);
        if (random.Flip())
        {
            lineTo(next);
            continue;
        }
        // The middle moves outwards by 2 to 10% of the height, or inwards by half as much: for a
        // height of 5, by 0.1 to 0.5 or by 0.05 to 0.25. An arc that starts on the axis doesn't
        // bend inwards, where it would cross the axis.
        const Point middle =
            (end + next) / 2.0 +
            Point(random.Number(0.02, 0.1) * (next.y - end.y) * (end.x > 0 && random.Flip() ? -0.5 : 1), 0);
        profile.AddGeometry(cadcam::CreateArcOrLineThroughThreePoints(std::exchange(end, next), middle, next));
    }
    lineTo({bore, top});
    if (bore > 0)
        lineTo({bore, bottom});
    return profile;
}

/// As a file with so many decimals holds it: the ends of its arcs lie a little off their circles.
inline Contour RoundNumbers(const Contour& profile, int decimals)
{
    const auto round = [&](double value) { return Round(value, decimals); };
    const auto roundPoint = [&](const Point& point) { return Point(round(point.x), round(point.y)); };
    Contour rounded;
    for (const auto& element : profile.GetElements())
    {
        const Point start = roundPoint(element->GetStartPoint()), end = roundPoint(element->GetEndPoint());
        // The last argument is the slack for the ends, 100 units of the last decimal: 0.1 for 3
        // decimals. Lines that shrink to a point are left out.
        if (const auto* const arc = dynamic_cast<const cadcam::kx2dArc<double>*>(&*element))
            rounded.AddGeometry(Contour::Element(new cadcam::kx2dArc<double>(
                roundPoint(arc->GetCenter()), round(arc->GetRadius()), round(arc->GetStartAngle()),
                round(arc->GetSweepAngle()), start, end, std::pow(10, 2 - decimals))));
        else if (start != end)
            rounded.AddGeometry(cadcam::MakeLine(start, end));
    }
    return rounded;
}

inline OutlineOracle RegionOf(const Contour& profile)
{
    Contour closed(profile);
    closed.AddGeometry(cadcam::MakeLine(profile.GetEndPoint(), profile.GetStartPoint()));
    return OutlineOracle(std::vector{closed});
}

inline void ExpectUnionOf(const std::vector<Contour>& parts, const Contour& profile, Random& random,
                          double margin = 10 * tolerance)
{
    ASSERT_TRUE(profile.IsContinuous(0));
    const OutlineOracle whole = RegionOf(profile);
    EXPECT_GT(whole.GetArea(), 0) << "runs clockwise";
    std::vector<OutlineOracle> regions;
    cadcam::kx2dBoundingBox<double> box;
    for (const Contour& part : parts)
    {
        regions.push_back(RegionOf(part));
        box.Extend(part.GetBoundingBox());
    }
    for (int i = 0; i < 200; ++i)
    {
        const Point point(random.Number(-1, box.max.x + 1), random.Number(box.min.y - 1, box.max.y + 1));
        // Distances are negative inside, so the least one decides for the union: -0.5 and 2 give
        // -0.5, which is inside. Points closer to a border than the margin are not judged.
        double distance = 1e300;
        for (const OutlineOracle& region : regions)
            distance = std::min(distance, region.GetSignedDistance(point));
        if (std::abs(distance) > margin)
        {
            ASSERT_EQ(whole.IsInside(point), distance < 0) << testing::PrintToString(point);
        }
    }
}

/// Collects the debug output.
class ProfileTest : public testing::Test
{
protected:
    ProfileTest()
    {
        platform::SetDebugOutput([this](const std::wstring& line) { warnings += line; });
    }
    // The callback holds this, so it must be gone before the fixture is.
    ~ProfileTest() override { platform::SetDebugOutput({}); }

    std::wstring warnings;
};
