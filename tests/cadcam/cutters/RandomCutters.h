/*
 * Makes a random circle, arc strip, rectangle or trapeze cutter together with a reference for its
 * region. The constructor draws the shape once and builds three things from the same values: the
 * cutter under test, a depth function that works in double from the plain definition, and pieces
 * of the border along which tests can lay awkward geometry. Tests compare what the cutter keeps
 * with the sign of the depth.
 */
#pragma once

#include "cadcam/cutters/kx2dArcStripCutter.h"
#include "cadcam/cutters/kx2dCircleCutter.h"
#include "cadcam/cutters/kx2dRectangleCutter.h"
#include "cadcam/cutters/kx2dTrapezeCutter.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "support/RandomGeometry.h"

#include <functional>

/// A cutter of any kind beside its region as the plain definition gives it.
template <class T>
struct RandomCutter
{
    explicit RandomCutter(RandomGeometry<T>& make)
    {
        using namespace cadcam;
        using namespace intersect;
        const T width = make.Radius();
        const int kind = make.random.Integer(0, 3);
        if (kind == 0)
        {
            const auto center = make.Point2d();
            cutter = Pointer(new kx2dCircleCutter<T>(center, width));
            // The function captures its values by copy and nothing of this object, so it stays
            // valid when a vector moves the RandomCutter elsewhere.
            depth = [=](const Point& p) { return width - (p - Widen(center)).Length(); };
            border = {make.Share2d(kx2dArc<T>(center, width, 0, 360))};
        }
        else if (kind == 1)
        {
            const auto arc = make.Arc2d();
            cutter = Pointer(new kx2dArcStripCutter<T>(arc, width));
            depth = [=](const Point& p) { return GetStripDepth(arc, width, p); };
            // Twice the radius from the centre through the arc's start gives a line along the
            // strip's end and past it.
            const auto radial = arc.GetStartPoint() - arc.GetCenter();
            border = {make.Share2d(kx2dArc<T>(arc.GetCenter(), arc.GetRadius() + width, 0, 360)),
                      make.Share2d(kx2dLine<T>(arc.GetCenter(), arc.GetCenter() + radial * T(2)))};
            // A strip as wide as the radius or wider reaches the centre and has no inner border.
            if (width < arc.GetRadius())
                border.push_back(make.Share2d(kx2dArc<T>(arc.GetCenter(), arc.GetRadius() - width, 0, 360)));
        }
        else
        {
            kx2dLine<T> axis = make.Line2d();
            // An axis without length has no direction, and GetTrapezeDepth would divide by zero.
            while (axis.GetLength() == 0)
                axis = make.Line2d();
            // A rectangle is a trapeze with equal widths, so one depth function serves both kinds.
            const T endWidth = kind == 2 ? width : make.Radius();
            cutter = kind == 2 ? Pointer(new kx2dRectangleCutter<T>(axis, width))
                               : Pointer(new kx2dTrapezeCutter<T>(axis, width, endWidth));
            depth = [=](const Point& p) { return GetTrapezeDepth(axis, width, endWidth, p); };
            auto left = axis, right = axis;
            OffsetLine(left, width, endWidth);
            OffsetLine(right, -width, -endWidth);
            border = {make.Share2d(left), make.Share2d(kx2dLine<T>(left.GetStartPoint(), right.GetStartPoint()))};
        }
    }

    using Point = cadcam::kxTPoint2d<double>;
    using Pointer = misc::kxAutoPointer<intersect::kx2dCutter<T>>;

    Pointer cutter;
    /// How deep a point lies inside the region, negative outside. Far from the border only the sign counts.
    std::function<double(const Point&)> depth;
    /// Some pieces of the border.
    std::vector<misc::kxAutoPointer<cadcam::kx2dGeometry<T>>> border;

private:
    static Point Widen(const cadcam::kxTPoint2d<T>& point) { return {point.x, point.y}; }

    static double GetStripDepth(const cadcam::kx2dArc<T>& arc, double width, const Point& p)
    {
        const Point vector = p - Widen(arc.GetCenter());
        const double distance = vector.Length(), radius = arc.GetRadius();
        const double toOuter = radius + width - distance;
        // For a width of at least the radius the inner limit would be a circle of negative radius,
        // so only the outer one counts.
        const double band = width >= radius ? toOuter : std::min(toOuter, distance - (radius - width));
        const double sweep = std::abs(arc.GetSweepAngle());
        if (sweep == 360)
            return band;
        // The angle in degrees from the middle of the sweep, which holds for negative sweeps too.
        // For a start of 350 and a sweep of 20 the middle is 360; a point at 5 degrees gives -355,
        // folded below to 5, and so is 5 degrees from the nearer end.
        const double turn =
            std::atan2(vector.y, vector.x) * 180 / std::numbers::pi - (arc.GetStartAngle() + arc.GetSweepAngle() / 2);
        const double toCap = sweep / 2 - std::abs(std::remainder(turn, 360.0));
        // Turns the angle into a length along the circle, comparable with the band's.
        return std::min(band, toCap * std::numbers::pi / 180 * distance);
    }
    static double GetTrapezeDepth(const cadcam::kx2dLine<T>& axis, double width, double endWidth, const Point& p)
    {
        const Point start = Widen(axis.GetStartPoint()), along = Widen(axis.GetEndPoint()) - start;
        const double length = along.Length(), passed = DotProduct(p - start, along) / length;
        // The half width at this place less the distance from the axis: widths 1 and 3 over a
        // length of 4 give 2 halfway. It is measured across the axis, not square to the slanting
        // side, which leaves the sign right.
        const double toSide =
            width + (endWidth - width) * passed / length - std::abs(CrossProduct(along, p - start)) / length;
        return std::min({passed, length - passed, toSide});
    }
};
