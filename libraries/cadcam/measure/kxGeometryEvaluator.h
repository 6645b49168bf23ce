#pragma once

#include "cadcam/geometry/generic/GeometrySpace.h"

#include <cstddef>

namespace cadcam
{

/// Maps between positions along a geometry and points on it, for every kind of the plane and of
/// space. A position is a parameter: 0 at the start, 1 at the end, in proportion to the length.
///
/// "Impossible to evaluate zero-length geometry." refuses a geometry that came by its base, a
/// polyline or a contour without length.
class kxGeometryEvaluator
{
public:
    /// Lines and arcs go on beyond their ends. Polylines and contours throw for a parameter outside
    /// [0, 1], and measure from their nearer end.
    template <class Geometry>
    static PointOf<Geometry> GetPointFromParameter(const Geometry& geometry, ScalarOf<Geometry> t);
    /// The arc turned on from its start, or back from its end by the parameter u.
    template <class Arc>
    static PointOf<Arc> GetPointFromParameterFromStart(const Arc& arc, ScalarOf<Arc> t);
    template <class Arc>
    static PointOf<Arc> GetPointFromParameterFromEnd(const Arc& arc, ScalarOf<Arc> u);

    /// The parameter of a point that lies on the geometry, else "Point is not on the given geometry."
    /// On a line it may lie beyond an end by as little as the point may lie off the line. Where a
    /// chain passes twice, a point within its first half counts from the start, others from the end.
    template <class Geometry>
    static ScalarOf<Geometry> GetParameterFromPoint(const Geometry& geometry, const PointOf<Geometry>& point);
    template <class Geometry>
    static ScalarOf<Geometry> GetLengthFromStartToPoint(const Geometry& geometry, const PointOf<Geometry>& point)
    {
        return GetParameterFromPoint(geometry, point) * geometry.GetLength();
    }

    /// The parameter along a polyline or contour of a place on one of its segments or elements. 0 on a
    /// chain without length.
    template <class Chain>
    static ScalarOf<Chain> GetParameterFromPart(const Chain& chain, std::size_t part, ScalarOf<Chain> t);

    /// Of any point, the parameter of its projection: onto the infinite line through a and b, onto the
    /// infinite line of a line, onto the circle of an arc as it is travelled on from the start, or the
    /// parameter of the nearest point of a polyline or contour.
    template <class Point>
    static decltype(Point::x) GetProjectionPointParameter(const Point& a, const Point& b, const Point& point)
    {
        const Point d = b - a;
        const auto squaredLength = d.SquaredLength();
        return squaredLength == 0 ? 0 : DotProduct(point - a, d) / squaredLength;
    }
    template <class Geometry>
    static ScalarOf<Geometry> GetProjectionPointParameter(const Geometry& geometry, const PointOf<Geometry>& point);
    template <class Line>
    static PointOf<Line> GetProjectionPoint(const Line& line, const PointOf<Line>& point)
    {
        const PointOf<Line>& a = line.GetStartPoint();
        const PointOf<Line>& b = line.GetEndPoint();
        return a + GetProjectionPointParameter(a, b, point) * (b - a);
    }

    /// The tolerance is relative to the largest coordinate of the point, but not below itself.
    template <class Geometry>
    static bool IsPointOnGeometry(const Geometry& geometry, const PointOf<Geometry>& point,
                                  ScalarOf<Geometry> tolerance);

    /// Whether the point is exactly the start (0) or the end (1).
    template <class Geometry>
    static bool GetParameterFromEndPoint(const Geometry& geometry, const PointOf<Geometry>& point,
                                         ScalarOf<Geometry>& t)
    {
        const bool isStart = point == geometry.GetStartPoint();
        if (!isStart && !(point == geometry.GetEndPoint()))
            return false;
        t = isStart ? 0 : 1;
        return true;
    }
    template <class Geometry>
    static bool GetEndPointFromParameter(const Geometry& geometry, ScalarOf<Geometry> t, PointOf<Geometry>& point)
    {
        if (t != 0 && t != 1)
            return false;
        point = t == 0 ? geometry.GetStartPoint() : geometry.GetEndPoint();
        return true;
    }

    template <class PolyLine>
    static std::size_t GetSegmentCount(const PolyLine& polyLine)
    {
        return polyLine.GetPoints().empty() ? 0 : polyLine.GetPoints().size() - 1;
    }
};

} // namespace cadcam
