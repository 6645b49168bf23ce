/*
 * Makes random lines, arcs, polylines and contours from one seeded generator, and samples
 * geometries into points with travelled lengths. The grid flag steers the basic draws of
 * coordinate, radius, angle and sweep, from which the shapes are put together. Sample descends
 * through contours and polylines to single lines and arcs and appends their points in order, so
 * its result can serve as a plain reference.
 */
#pragma once

#include "cadcam/geometry/kinds/GeometryKinds.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "support/Random.h"

#include <numbers>

/// Random geometries of every kind. On the grid coordinates are small whole numbers and angles right
/// ones, so that parts touch, overlap and run on collinearly all the time.
template <class T>
class RandomGeometry
{
public:
    RandomGeometry(unsigned seed, bool onGrid) : random(seed), m_onGrid(onGrid) {}

    T Coordinate() { return m_onGrid ? T(random.Integer(-4, 4)) : T(random.Number(-10, 10)); }
    cadcam::kxTPoint2d<T> Point2d() { return {Coordinate(), Coordinate()}; }
    cadcam::kxTPoint3d<T> Point3d() { return {Coordinate(), Coordinate(), Coordinate()}; }

    cadcam::kx2dLine<T> Line2d() { return {Point2d(), Point2d()}; }
    cadcam::kx3dLine<T> Line3d() { return {Point3d(), Point3d()}; }

    cadcam::kx2dArc<T> Arc2d()
    {
        cadcam::kx2dArc<T> arc(Point2d(), Radius(), Angle(0, 4), Sweep());
        if (random.Flip())
            arc.Reverse();
        return arc;
    }

    /// Starts in exactly this point.
    cadcam::kx2dArc<T> Arc2dFrom(const cadcam::kxTPoint2d<T>& start)
    {
        // A model arc about the origin shows where the start lies from the centre: radius 2 at 90
        // degrees gives about (0, 2), so a start at (1, 2) puts the centre at (1, 0). Rounding may
        // shift a start computed from that centre, so the final arc is handed the given one.
        const T angle = Angle(0, 4);
        const T sweep = Sweep();
        const T radius = Radius();
        const cadcam::kx2dArc<T> model({0, 0}, radius, angle, sweep);
        const cadcam::kxTPoint2d<T> center = start - model.GetStartPoint();
        const cadcam::kx2dArc<T> arc(center, radius, angle, sweep);
        return {center, radius, angle, sweep, start, arc.GetEndPoint()};
    }

    cadcam::kx3dArc<T> Arc3dFrom(const cadcam::kxTPoint3d<T>& start)
    {
        using Vector = cadcam::kxTPoint3d<double>;
        // Computed in double and narrowed to T at the end. Normal (0, 0, 1), vector (2, 0, 0) and
        // 90 degrees turn the vector into (0, 2, 0); a start at (1, 1, 0) then has its centre at
        // (-1, 1, 0) and its end at (-1, 3, 0). The angle keeps clear of 0 and 360 degrees, where
        // both ends would coincide.
        const Vector normal = m_onGrid ? Vector(0, 0, random.Flip() ? 1 : -1) : random.Direction3d<double>();
        const Vector vector = double(Radius()) * normal.GetOrthogonal();
        const double angle = double(m_onGrid ? Angle(1, 3) : T(random.Number(5, 355))) * std::numbers::pi / 180;
        const Vector turned = vector * std::cos(angle) + CrossProduct(normal, vector) * std::sin(angle);
        const Vector center = Vector(start) - vector;
        cadcam::kx3dArc<T> arc(cadcam::kxTPoint3d<T>(center), cadcam::kxTPoint3d<T>(vector),
                               cadcam::kxTPoint3d<T>(turned), cadcam::kxTPoint3d<T>(normal), start,
                               cadcam::kxTPoint3d<T>(center + turned), 0);
        return arc;
    }

    cadcam::kx2dPolyLine<T> PolyLine2d(int points)
    {
        return Fill<cadcam::kx2dPolyLine<T>>(points, [&] { return Point2d(); });
    }
    cadcam::kx3dPolyLine<T> PolyLine3d(int points)
    {
        return Fill<cadcam::kx3dPolyLine<T>>(points, [&] { return Point3d(); });
    }

    /// Lines and arcs that meet exactly.
    cadcam::kx2dContour<T> Contour2d(int elements)
    {
        cadcam::kx2dContour<T> contour;
        // The next start is read back from the contour, so no rounding opens a gap. On the grid a
        // line may end where it starts. With no elements asked for, the contour stays empty.
        for (cadcam::kxTPoint2d<T> start = Point2d(); elements > 0; --elements, start = contour.GetEndPoint())
            if (random.Flip())
                contour.AddGeometry(Share2d(cadcam::kx2dLine<T>(start, Point2d())));
            else
                contour.AddGeometry(Share2d(Arc2dFrom(start)));
        return contour;
    }
    cadcam::kx3dContour<T> Contour3d(int elements)
    {
        cadcam::kx3dContour<T> contour;
        for (cadcam::kxTPoint3d<T> start = Point3d(); elements > 0; --elements, start = contour.GetEndPoint())
            if (random.Flip())
                contour.AddGeometry(Share3d(cadcam::kx3dLine<T>(start, Point3d())));
            else
                contour.AddGeometry(Share3d(Arc3dFrom(start)));
        return contour;
    }

    template <class G>
    static misc::kxAutoPointer<cadcam::kx2dGeometry<T>> Share2d(G geometry)
    {
        return misc::kxAutoPointer<cadcam::kx2dGeometry<T>>(new G(std::move(geometry)));
    }
    template <class G>
    static misc::kxAutoPointer<cadcam::kx3dGeometry<T>> Share3d(G geometry)
    {
        return misc::kxAutoPointer<cadcam::kx3dGeometry<T>>(new G(std::move(geometry)));
    }

    T Radius() { return m_onGrid ? T(random.Integer(1, 3)) : T(random.Number(0.1, 10)); }

    // Draws made from outside shift the geometries that come after them.
    Random random;

private:
    T Angle(int from, int to)
    {
        return m_onGrid ? T(90 * random.Integer(from, to)) : T(random.Number(90 * from, 90 * to));
    }
    // At least 1 degree in size, so an arc does not vanish, and up to a full circle, in either
    // direction.
    T Sweep() { return (random.Flip() ? 1 : -1) * (m_onGrid ? Angle(1, 4) : T(random.Number(1, 360))); }

    template <class PolyLine, class Point>
    static PolyLine Fill(int points, Point point)
    {
        PolyLine polyLine;
        while (points-- > 0)
            polyLine.GetPoints().push_back(point());
        return polyLine;
    }

    bool m_onGrid;
};

/// Points along a geometry in double, evenly spread over every segment and arc, taken from the plain
/// definition of the kinds. They come with the length travelled up to them.
template <class Point>
struct Samples
{
    std::vector<Point> points;
    std::vector<double> lengths;
    double step = 0; ///< the largest distance between neighbours on one part
};

template <class Geometry>
auto Sample(const Geometry& geometry, int perPart)
{
    using namespace cadcam;
    // Tells plane from space by whether the point type can be made from two numbers.
    constexpr bool inPlane = requires
    {
        PointOf<Geometry>(0, 0);
    };
    using Point = std::conditional_t<inPlane, kxTPoint2d<double>, kxTPoint3d<double>>;
    Samples<Point> samples;

    const auto add = [&](double partLength, const auto& at)
    {
        // A part adds perPart + 1 points, both ends included, so a joint comes twice with the same
        // length. Lines of 4 and 2 with perPart = 2 give the lengths 0, 2, 4, 4, 5, 6 and a step
        // of 2. perPart divides, so it must be at least 1.
        const double before = samples.lengths.empty() ? 0 : samples.lengths.back();
        for (int i = 0; i <= perPart; ++i)
        {
            samples.points.push_back(at(double(i) / perPart));
            samples.lengths.push_back(before + partLength * i / perPart);
        }
        samples.step = std::max(samples.step, partLength / perPart);
    };
    const auto widen = [](const auto& point)
    {
        if constexpr (inPlane)
            return Point(point.x, point.y);
        else
            return Point(point);
    };
    const auto addLine = [&](const auto& from, const auto& to)
    {
        const Point a = widen(from), b = widen(to);
        add((b - a).Length(), [&](double share) { return a + share * (b - a); });
    };
    // A lambda cannot name itself, so it is passed in as self; the recursion needs the return type
    // spelled out.
    const auto visit = [&](const auto& self, const auto& kind) -> void
    {
        using Kind = std::remove_cvref_t<decltype(kind)>;
        // A polyline with fewer than two points adds no samples.
        if constexpr (IsPoint<Kind> || IsLine<Kind>)
            addLine(kind.GetStartPoint(), kind.GetEndPoint());
        else if constexpr (IsPolyLine<Kind>)
            for (std::size_t i = 1; i < kind.GetPoints().size(); ++i)
                addLine(kind.GetPoints()[i - 1], kind.GetPoints()[i]);
        else if constexpr (IsContour<Kind>)
            for (const auto& element : kind.GetElements())
                self(self, *element);
        else if constexpr (IsOfAnyKind<Kind>)
            VisitKind(kind, [&](const auto& known) { self(self, known); });
        else
        {
            // The remaining kinds are arcs. across is vector a quarter-turn on, so cosine and sine
            // of the partial sweep blend them into points of the arc. Radius 2, start 0 and sweep
            // 180 give (2, 0) and (0, 2); halfway lies the centre plus (0, 2), and the length is 2
            // * pi. A negative sweep turns the other way but adds a positive length.
            const Point center = widen(kind.GetCenter());
            const double sweep = kind.GetSweepAngle() * std::numbers::pi / 180;
            Point vector, across;
            if constexpr (inPlane)
            {
                const double start = kind.GetStartAngle() * std::numbers::pi / 180;
                vector = double(kind.GetRadius()) * Point(std::cos(start), std::sin(start));
                across = {-vector.y, vector.x};
            }
            else
            {
                vector = widen(kind.GetStartVector());
                across = CrossProduct(widen(kind.GetNormal()).GetNormalized(), vector);
            }
            add(std::abs(sweep) * vector.Length(), [&](double share)
                { return center + std::cos(sweep * share) * vector + std::sin(sweep * share) * across; });
        }
    };
    visit(visit, geometry);
    return samples;
}
