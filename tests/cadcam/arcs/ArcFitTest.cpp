/*
 * Checks the fitter that replaces runs of short lines with arcs. Its central promise is that
 * result and source stay within the tolerance of each other and share their exact ends; random
 * polylines test this in the plane and in space. Since a fitter that changed nothing would keep
 * that promise too, the tests also count arcs and elements. The remaining cases cover circles at
 * the limits of precision, contours that already hold arcs, the joining of straight lines, and
 * several polylines that must not run into each other.
 */
#include "cadcam/arcs/kxPolyLineArcFitter.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "support/Deviation.h"
#include "support/Exceptions.h"

#include <gtest/gtest.h>

using namespace cadcam;

namespace
{

using PolyLine = kx2dPolyLine<double>;

/// Neither leaves the other by more than the tolerance, and the ends are exact.
template <class Contour, class Source>
void ExpectFitted(const Contour& contour, const Source& source, double tolerance)
{
    EXPECT_TRUE(contour.IsContinuous(0));
    EXPECT_EQ(contour.GetStartPoint(), source.GetStartPoint());
    EXPECT_EQ(contour.GetEndPoint(), source.GetEndPoint());
    // The deviation is measured both ways, so a fit that skips part of the source fails as well as
    // one that strays from it. The 1e-9 allows for rounding.
    EXPECT_LE(GetMutualDeviation(contour, source), tolerance + 1e-9);
}

/// Random corners, arcs in points with and without noise, or a wiggly path.
PolyLine MakePolyLine(RandomGeometry<double>& make, double tolerance)
{
    PolyLine polyLine;
    switch (make.random.Integer(0, 2))
    {
    case 0:
        polyLine = make.PolyLine2d(make.random.Integer(5, 12));
        break;
    case 1:
        // The points are finer than the tolerance asks for, so the original arcs remain within
        // reach of the fitter. The noise added below uses up part of that room.
        polyLine =
            kx2dGeometryPolygonizer<double>::ToPolyLine(make.Contour2d(3), tolerance * make.random.Number(0.1, 1));
        if (make.random.Flip())
            for (auto& point : polyLine.GetPoints())
                point += make.random.Point2d<double>(tolerance * 0.6);
        break;
    default:
        // Small random steps up to 60 points make a path that turns often and may cross itself.
        for (auto point = make.Point2d(); polyLine.GetPoints().size() < 60; point += make.random.Point2d<double>(0.3))
            polyLine.GetPoints().push_back(point);
    }
    if (make.random.Flip())
        polyLine.Close();
    return polyLine;
}

PolyLine MakeCircle(int points, double radius, const kxTPoint2d<double>& center = {})
{
    PolyLine circle;
    // The arc has no sweep and merely serves to compute points at absolute angles. Starting at 20
    // degrees keeps the seam off the axes. Closing adds the last side, so 100 points give 100
    // lines.
    for (int i = 0; i < points; ++i)
        circle.GetPoints().push_back(kx2dArc<double>(center, radius, 20, 0).GetPointAtAngle(20 + 360.0 * i / points));
    circle.Close();
    return circle;
}

} // namespace

TEST(ArcFitTest, StaysWithinTheToleranceInBothDirections)
{
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<double> make(1, onGrid);
        int points = 0, arcs = 0;
        for (int i = 0; i < GetCaseCount(200) && !HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            // Drawing the exponent spreads the tolerances evenly over the magnitudes from 0.001 to
            // 1.
            const double tolerance = std::pow(10, make.random.Number(-3, 0));
            const PolyLine polyLine = MakePolyLine(make, tolerance);
            const kxPolyLineArcFitter fitter(make.random.Flip() ? 1000 : 20, make.random.Flip());
            const kx2dContour<double> contour = fitter.Fit2dPolyline(polyLine, tolerance);
            ExpectFitted(contour, polyLine, tolerance);
            points += int(polyLine.GetPoints().size());
            arcs += CountArcs(contour);
        }
        // Guards against a fitter that passes by doing nothing: there must be many arcs, and they
        // must stand for far more points than there are arcs.
        EXPECT_GT(arcs, 200);
        EXPECT_GT(points, 10 * arcs);
    }
}

TEST(ArcFitTest, FindsACircleAgain)
{
    for (const double radius : {1.0, 20.0})
        for (const double tolerance : {0.1, 0.001, 0.0001})
        {
            // With 1000 points a side strays from the circle by radius · (1 - cos 0.18°). For
            // radius 20 that is 0.0000987, just below the smallest tolerance, so noticeably fewer
            // points would make a single arc impossible.
            const PolyLine circle = MakeCircle(1000, radius, {3, 4});
            const kx2dContour<double> contour = kxPolyLineArcFitter(1000, true).Fit2dPolyline(circle, tolerance);
            EXPECT_EQ(contour.GetElements().size(), 1u);
            EXPECT_EQ(CountArcs(contour), 1);
            EXPECT_TRUE(contour.IsClosed());
            ExpectFitted(contour, circle, tolerance);
        }
}

TEST(ArcFitTest, KeepsItsDigits)
{
    const kxPolyLineArcFitter fitter(1e7, true);
    // The tolerance is a ten-millionth of the radius.
    const PolyLine large = MakeCircle(10000, 900);
    // The sides of this polygon stray from the circle by 0.000044, about half the tolerance, so
    // one arc fits if the computation keeps enough digits.
    EXPECT_EQ(fitter.Fit2dPolyline(large, 9e-5).GetElements().size(), 1u);

    // Seen from the centre of a flat arc, a point beyond its end is all but there.
    const PolyLine overshoot({{0, 0}, {0.005, 0}, {0.0101, 0}, {0.01, 0}, {5, 5}});
    // The path goes 0.0001 too far and comes back, a hundred times the tolerance. An arc from the
    // first point straight to 0.01 would lose that.
    ExpectFitted(fitter.Fit2dPolyline(overshoot, 1e-6), overshoot, 1e-6);

    // Only rounding parts the ends.
    for (const double miss : {-2e-16, 2e-16})
    {
        PolyLine circle;
        for (int i = 0; i < 1000; ++i)
            circle.GetPoints().push_back(kx2dArc<double>({0, 0}, 1, 0, 0).GetPointAtAngle(0.36 * i));
        // The last point lies a hair before or beyond the first, so the sweep may come out as
        // nearly nothing or as a full turn. One or two arcs are fine, but no line may be left
        // over.
        circle.GetPoints().emplace_back(1, miss);
        const kx2dContour<double> contour = fitter.Fit2dPolyline(circle, 1e-3);
        EXPECT_LE(contour.GetElements().size(), 2u);
        EXPECT_EQ(CountArcs(contour), int(contour.GetElements().size()));
        ExpectFitted(contour, circle, 1e-3);
    }
}

TEST(ArcFitTest, StaysWithinTheToleranceInSpace)
{
    for (const bool onGrid : {false, true})
    {
        RandomGeometry<double> make(1, onGrid);
        int arcs[2] = {};
        for (int i = 0; i < GetCaseCount(60) && !HasFailure(); ++i)
        {
            SCOPED_TRACE(i);
            const double tolerance = std::pow(10, make.random.Number(-3, 0));
            // Plane figures, each in a plane of its own.
            kx3dPolyLine<double> polyLine({make.Point3d()});
            // Appends one to three figures. On the grid the normals are the coordinate axes, as
            // adding the flag sets one component of a zero vector to 1. Otherwise the flag adds 0
            // and the random direction stays.
            for (int axis = make.random.Integer(0, 2); axis >= 0; --axis)
            {
                kxTPoint3d<double> normal = onGrid ? kxTPoint3d<double>() : make.random.Direction3d<double>();
                normal[axis] += onGrid;
                // The start is a copy, because the end point of the polyline moves with every
                // point added below. A figure's first point repeats the end of the one before it.
                const auto x = normal.GetOrthogonal(), y = CrossProduct(normal, x), start = polyLine.GetEndPoint();
                const PolyLine figure = MakePolyLine(make, tolerance);
                for (const auto& point : figure.GetPoints())
                    polyLine.GetPoints().push_back(start + (point - figure.GetStartPoint()).x * x +
                                                   (point - figure.GetStartPoint()).y * y);
            }
            const kxPolyLineArcFitter fitter(1000, make.random.Flip());
            const kx3dContour<double> contours[] = {fitter.Fit3dPolyline(polyLine, tolerance),
                                                    fitter.Fit3dPolylineInPrincipalPlanes(polyLine, tolerance)};
            for (int k : {0, 1})
            {
                ExpectFitted(contours[k], polyLine, tolerance);
                arcs[k] += CountArcs(contours[k]);
            }
        }
        EXPECT_GT(arcs[0], 100);
        // Planes at an angle to the axes don't count.
        EXPECT_EQ(arcs[1] > 0, onGrid);
    }
    const kx3dPolyLine<double> corner({{0, 0, 0}, {1, 2, 3}, {4, 4, 4}});
    // The tolerance is larger than the whole figure, yet three points are not turned into an arc.
    EXPECT_EQ(kxPolyLineArcFitter(1000, true).Fit3dPolyline(corner, 9).GetElements().size(), 2u);
}

TEST(ArcFitTest, FitsBetweenTheArcsOfAContour)
{
    using Make = RandomGeometry<double>;
    const PolyLine circle = MakeCircle(100, 10);
    kx2dContour<double> contour = PolyLineToContour(circle);
    const kxPolyLineArcFitter fitter(1000, true);
    EXPECT_EQ(fitter.Fit2dPolyline(contour, 0.1).GetElements().size(), 1u);
    // A tolerance of zero leaves no room for the sides of the polygon, so all the lines stay.
    EXPECT_EQ(fitter.Fit2dPolyline(contour, 0).GetElements().size(), 100u);

    // The arc starts and ends where the circle does, so the contour remains continuous and has
    // lines before and after it.
    const auto arc = Make::Share2d(kx2dArc<double>(circle.GetEndPoint() + kxTPoint2d<double>(1, 0),
                                                   circle.GetEndPoint(), circle.GetEndPoint(), true));
    contour.AddGeometry(arc);
    contour.AppendContour(PolyLineToContour(circle));
    const kx2dContour<double> fitted = fitter.Fit2dPolyline(contour, 0.1);
    EXPECT_EQ(fitted.GetElements().size(), 3u);
    // Compares pointers: an arc already in the contour is handed on as the same object, with the
    // lines on either side fitted separately.
    EXPECT_EQ(*std::next(fitted.GetElements().begin()), arc);
    EXPECT_TRUE(fitted.IsContinuous(0));

    contour.AddGeometry(Make::Share2d(kx2dPoint<double>(1, 2)));
    EXPECT_MESSAGE(fitter.Fit2dPolyline(contour, 0.1), L"cadcam::kxPolyLineArcFitter::Fit2dPolyline: Can't process "
                                                       L"anything other than arc or line");
}

TEST(ArcFitTest, JoinsLinesOnRequest)
{
    kxPolyLineArcFitter fitter(1000, false);
    // The fitter is captured by reference, so the change made by SetJoinLines further down reaches
    // later counts.
    const auto count = [&](const PolyLine& polyLine, double tolerance)
    { return fitter.Fit2dPolyline(polyLine, tolerance).GetElements().size(); };
    const PolyLine straight({{0, 0}, {1, 0}, {2, 0}, {2, 0}, {3, 0}, {4, 0}});
    // Six points make five lines, of which the one between the equal points has no length and is
    // dropped. With a tolerance of zero, below, even that one stays.
    EXPECT_EQ(count(straight, 0.1), 4u);
    fitter.SetJoinLines(true);
    EXPECT_EQ(count(straight, 0.1), 1u);
    EXPECT_EQ(count(straight, 0), 5u);
    // Four points are too few to be joined, even though they lie on one line.
    EXPECT_EQ(count(PolyLine({{0, 0}, {1, 0}, {2, 0}, {3, 0}}), 0.1), 3u);
    EXPECT_EQ(count(PolyLine(), 0.1), 0u);
    // A spike stays, though all points lie on one line.
    EXPECT_EQ(count(PolyLine({{0, 0}, {1, 0}, {9, 0}, {8, 0}, {4, 0}}), 0.1), 2u);
    EXPECT_MESSAGE(count(straight, -1), L"cadcam::kxPolyLineArcFitter::Fit2dPolyline: Can't fit polyline!");
}

TEST(ArcFitTest, KeepsNeighboursApart)
{
    // The tolerance would let the roof sink onto the post.
    const std::vector<PolyLine> house{
        PolyLine({{0, -0.2}, {2, -0.08}, {4, 0.04}, {5, 0.1}, {6, 0.04}, {8, -0.08}, {10, -0.2}}),
        PolyLine({{5, -1}, {5, 0}})};
    // The roof passes 0.1 above the post, a quarter of the tolerance. Fitted alone it becomes a
    // single arc; fitted together with the post it still gets an arc, but one that doesn't touch
    // its neighbour.
    const kxPolyLineArcFitter fitter(1000, true);
    EXPECT_EQ(fitter.Fit2dPolyline(house[0], 0.4).GetElements().size(), 1u);
    const std::vector<kx2dContour<double>> contours = fitter.Fit2dPolylines(house, 0.4);
    EXPECT_FALSE(kx2dSelfIntersectionChecker::IsContourSelfIntersecting(contours));
    ASSERT_EQ(contours.size(), 2u);
    EXPECT_EQ(CountArcs(contours[0]), 1);

    std::vector<PolyLine> repeating = house;
    // Doubles the first two points. The second goes first, as doubling the first would shift it: a
    // b becomes a b b and then a a b b.
    for (PolyLine& polyLine : repeating)
        for (const int i : {1, 0})
            polyLine.GetPoints().insert(polyLine.GetPoints().begin() + i, polyLine.GetPoints()[i]);
    // Has no length, so it yields no contour: three polylines go in and two come out.
    repeating.push_back(PolyLine({{7, 7}, {7, 7}}));
    const auto fromRepeating = fitter.Fit2dPolylines(repeating, 0.4);
    ASSERT_EQ(fromRepeating.size(), 2u);
    EXPECT_EQ(CountArcs(fromRepeating[0]), 1);

    const std::vector<PolyLine> crossing{house[0], PolyLine({{5, -1}, {5, 1}})};
    // The post already crosses the roof, so no fit can keep them apart. The roof then keeps its
    // six lines.
    EXPECT_EQ(fitter.Fit2dPolylines(crossing, 0.4)[0].GetElements().size(), 6u);
}
