#pragma once

#include "cadcam/geometry/kinds/GeometryKinds.h"

namespace cadcam
{

/// How close a point lies to a geometry, as the square of the distance. On request also where the
/// nearest point lies: the point itself and its parameter, 0 at the start and 1 at the end.
///
/// Of parts that are equally near the first counts. Nothing is near a polyline or contour without
/// parts: they throw.
class kxMinSquaredDistance
{
    template <class Point>
    using Coordinate = decltype(Point::x);
    template <class PolyLine>
    using SegmentPosition = typename kxPolyLineBase<SpaceOf<PolyLine>>::Points::const_iterator;
    template <class Contour>
    using ElementPosition = typename kxContourBase<SpaceOf<Contour>>::Elements::const_iterator;

public:
    template <class Point>
    static Coordinate<Point> CalculatePointToPoint(const Point& p, const Point& q)
    {
        return (q - p).SquaredLength();
    }

    template <class Point>
    static Coordinate<Point> CalculatePointToSegment(const Point& p, const Point& a, const Point& b,
                                                     Coordinate<Point>& t, Point& closest)
    {
        const Point d = b - a;
        const Coordinate<Point> along = DotProduct(p - a, d);
        const Coordinate<Point> whole = d.SquaredLength();
        if (along <= 0)
        {
            t = 0;
            closest = a;
        }
        else if (along >= whole)
        {
            t = 1;
            closest = b;
        }
        else
        {
            t = along / whole;
            closest = a + t * d;
        }
        return (closest - p).SquaredLength();
    }

    /// To the infinite line through a and b, which must differ. The parameter is 0 at a and 1 at b.
    template <class Point>
    static Coordinate<Point> CalculateToLine(const Point& p, const Point& a, const Point& b, Coordinate<Point>& t,
                                             Point& foot)
    {
        const Point d = b - a;
        const Coordinate<Point> whole = d.SquaredLength();
        if (whole == 0)
            ThrowDegenerateLine();
        t = DotProduct(p - a, d) / whole;
        foot = a + t * d;
        return (foot - p).SquaredLength();
    }

    /// To the plane through a, b and c, which must not be collinear.
    template <class T>
    static T CalculateToPlane(const kxTPoint3d<T>& p, const kxTPoint3d<T>& a, const kxTPoint3d<T>& b,
                              const kxTPoint3d<T>& c);

    /// For geometries of every kind, of the plane or of space.
    template <class Geometry>
    static ScalarOf<Geometry> CalculateToGeometry(const PointOf<Geometry>& p, const Geometry& geometry);
    /// The parameter is the one that kxGeometryEvaluator takes. Only of a polyline that is known as
    /// one it is the parameter on the nearest segment.
    template <class Geometry>
    static ScalarOf<Geometry> CalculateToGeometry(const PointOf<Geometry>& p, const Geometry& geometry,
                                                  ScalarOf<Geometry>& t, PointOf<Geometry>& closest);
    template <class Geometry>
    static ScalarOf<Geometry> CalculateToGeometry(const PointOf<Geometry>& p, const Geometry& geometry,
                                                  PointOf<Geometry>& closest)
    {
        ScalarOf<Geometry> t;
        return CalculateToGeometry(p, geometry, t, closest);
    }

    /// Names the first point of the nearest segment, and the parameter on that segment.
    template <class PolyLine>
    static ScalarOf<PolyLine> CalculateToGeometry(const PointOf<PolyLine>& p, const PolyLine& polyLine,
                                                  SegmentPosition<PolyLine>& segment, ScalarOf<PolyLine>& t);
    /// Names the nearest element, and the parameter on it. An empty contour of the plane doesn't throw
    /// here: it is infinitely far, 3e38 or 1e308, and nothing is named.
    template <class Contour>
    static ScalarOf<Contour> CalculateToGeometry(const PointOf<Contour>& p, const Contour& contour,
                                                 ElementPosition<Contour>& element, ScalarOf<Contour>& t);

    /// The nearest of several polylines or contours, by its index.
    template <class Chain>
    static ScalarOf<Chain> CalculateToGeometry(const PointOf<Chain>& p, const std::vector<Chain>& chains);
    template <class Chain>
    static ScalarOf<Chain> CalculateToGeometry(const PointOf<Chain>& p, const std::vector<Chain>& chains,
                                               std::size_t& member, PointOf<Chain>& closest);
    template <class PolyLine>
    static ScalarOf<PolyLine> CalculateToGeometry(const PointOf<PolyLine>& p, const std::vector<PolyLine>& polyLines,
                                                  std::size_t& member, SegmentPosition<PolyLine>& segment,
                                                  ScalarOf<PolyLine>& t);

    // Between two geometries, 0 where they meet.

    template <IsLine Line>
    static ScalarOf<Line> CalculateToGeometry(const Line& line1, const Line& line2)
    {
        PointOf<Line> closest1, closest2;
        return CalculateToGeometry(line1, line2, closest1, closest2);
    }
    template <IsLine Line>
    static ScalarOf<Line> CalculateToGeometry(const Line& line1, const Line& line2, PointOf<Line>& closest1,
                                              PointOf<Line>& closest2);
    template <IsLine Line, IsPolyLine PolyLine>
    static ScalarOf<Line> CalculateToGeometry(const Line& line, const PolyLine& polyLine);
    /// Polylines of space that have no points are infinitely far: 3e38 or 1e308, and no point is
    /// written.
    template <IsPolyLine PolyLine>
    static ScalarOf<PolyLine> CalculateToGeometry(const PolyLine& polyLine1, const PolyLine& polyLine2)
    {
        PointOf<PolyLine> closest1, closest2;
        return CalculateToGeometry(polyLine1, polyLine2, closest1, closest2);
    }
    template <IsPolyLine PolyLine>
    static ScalarOf<PolyLine> CalculateToGeometry(const PolyLine& polyLine1, const PolyLine& polyLine2,
                                                  PointOf<PolyLine>& closest1, PointOf<PolyLine>& closest2);
    template <class T>
    static T CalculateToGeometry(const kx2dLine<T>& line, const kx2dArc<T>& arc);
    template <class T>
    static T CalculateToGeometry(const kx2dArc<T>& arc, const kx2dPolyLine<T>& polyLine);

    /// Whether the arc passes in the direction that a point of its plane has from the centre. If so,
    /// where.
    template <class T>
    static bool IsWithinSweepAngle(const kxTPoint3d<T>& p, const kx3dArc<T>& arc, kxTPoint3d<T>& closest, T& t);

private:
    [[noreturn]] static void ThrowDegenerateLine();
};

} // namespace cadcam
