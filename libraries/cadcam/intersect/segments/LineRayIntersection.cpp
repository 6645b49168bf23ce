/*
 * Solves where infinite lines, rays and polyline segments meet in the plane, and whether a ray
 * hits a triangle in space. A plane ray becomes a line from its origin to origin plus direction,
 * so one line solver serves both and a negative parameter lies behind the origin. Polylines go
 * segment by segment: IsSegmentReachingLine decides whether there is a crossing, and only then is
 * its parameter computed. Functions that give one point write it only on success; those that fill
 * a vector append without clearing it.
 */
#include "cadcam/intersect/segments/LineRayIntersection.h"

#include "cadcam/intersect/segments/SegmentIntersection.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace cadcam::kxIsIntersect
{

namespace
{

/// Of the cross product of two directions.
template <class T>
constexpr T parallelTolerance = GeometryConstants<T>::relativeTolerance * 10;

/// Measures both lines in a frame that runs along the first one, where the small angle between
/// them doesn't divide a small cross product.
template <class T>
bool GetNearlyParallelLinesIntersectionParameters(const kx2dGeometry<T>& line1, const kx2dGeometry<T>& line2, T& t1,
                                                  T& t2)
{
    const kxTPoint2d<T> origin = line1.GetStartPoint();
    // Must not be 0, as t1 is divided by it. The caller has already answered a zero cross product,
    // which covers a line1 without length.
    const T length = (line1.GetEndPoint() - origin).Length();
    const kxTPoint2d<T> along = (line1.GetEndPoint() - origin).GetNormalized();
    const kxTPoint2d<T> start = line2.GetStartPoint() - origin;
    const kxTPoint2d<T> end = line2.GetEndPoint() - origin;
    const T startOffset = CrossProduct(along, start);
    const T endOffset = CrossProduct(along, end);
    t1 = t2 = 0;
    if (startOffset == endOffset)
        return false;
    // The offset from line1 changes linearly along line2, and t2 is where it reaches 0: offsets 1
    // and -3 give 0.25. With heights 0 and 8 along line1 that point is at height 2, so a line1 of
    // length 10 gives t1 = 0.2.
    t2 = -startOffset / (endOffset - startOffset);
    const T startHeight = DotProduct(along, start);
    t1 = (startHeight + t2 * (DotProduct(along, end) - startHeight)) / length;
    return true;
}

/// Where the infinite line through a0 and a1 meets the segment b0-b1, on the line.
template <class T>
std::optional<T> GetLineSegmentIntersectionParameter(const kx2dLine<T>& line, const kxTPoint2d<T>& b0,
                                                     const kxTPoint2d<T>& b1)
{
    const kxTPoint2d<T>& a0 = line.GetStartPoint();
    const kxTPoint2d<T>& a1 = line.GetEndPoint();
    if (!IsSegmentReachingLine(a0, a1, b0, b1))
        return {};
    // The bound is absolute for long vectors and shrinks for short ones: at a length product of
    // 0.01 a hundredth of the tolerance is left. Without that, short segments would pass as
    // parallel at any angle.
    const auto areParallel = [](const kxTPoint2d<T>& u, const kxTPoint2d<T>& v)
    {
        return std::abs(CrossProduct(u, v)) <=
               GeometryConstants<T>::relativeTolerance * std::min(T(1), u.Length() * v.Length());
    };
    const bool areCollinear = areParallel(a0 - a1, b0 - b1) && areParallel(a0 - b0, b0 - b1);
    T onLine = 0, onSegment = 0;
    if (!areCollinear && GetLinesIntersectionParameters<T>(line, kx2dLine<T>(b0, b1), onLine, onSegment))
        return onLine;
    // Without a single crossing the middle of the segment stands for it: one that covers 2 to 4 on
    // the line gives 3. A segment without length has zero cross products, so it ends here with its
    // own projection.
    return (kxGeometryEvaluator::GetProjectionPointParameter(a0, a1, b1) +
            kxGeometryEvaluator::GetProjectionPointParameter(a0, a1, b0)) *
           T(0.5);
}

template <class T>
kx2dLine<T> MakeRayLine(const kxTPoint2d<T>& origin, const kxTPoint2d<T>& direction, const wchar_t* caller)
{
    if (!(direction.Length() > GeometryConstants<T>::relativeTolerance))
        throw misc::kxException(0, misc::kxstring(caller) + L": kxIsIntersect: Ray direction vector have zero length.");
    return {origin, origin + direction};
}

/// Whether a point of the ray's line lies on the ray.
template <class T>
bool IsAhead(const kx2dLine<T>& ray, const kxTPoint2d<T>& point)
{
    return DotProduct(point - ray.GetStartPoint(), ray.GetEndPoint() - ray.GetStartPoint()) >= 0;
}

template <class T>
void AppendRayCrossings(const kx2dLine<T>& ray, const kx2dPolyLine<T>& polyLine, std::vector<T>& parameters)
{
    const auto& points = polyLine.GetPoints();
    // A polyline with fewer than two points adds nothing. A crossing at the origin counts, since
    // only parameters below 0 are dropped.
    for (std::size_t i = 1; i < points.size(); ++i)
        if (const auto parameter = GetLineSegmentIntersectionParameter(ray, points[i - 1], points[i]);
            parameter && !(*parameter < 0))
            parameters.push_back(*parameter);
}

// Both polyline overloads pass this name to MakeRayLine for its exception text.
constexpr const wchar_t* rayTemplateName = L"`anonymous-namespace'::CheckRayTemplate";

} // namespace

template <class T>
bool GetLinesIntersectionParameters(const kx2dGeometry<T>& line1, const kx2dGeometry<T>& line2, T& t1, T& t2)
{
    const kxTPoint2d<T> direction1 = line1.GetEndPoint() - line1.GetStartPoint();
    const kxTPoint2d<T> direction2 = line2.GetEndPoint() - line2.GetStartPoint();
    const kxTPoint2d<T> offset = line1.GetStartPoint() - line2.GetStartPoint();
    const T denominator = direction2.x * direction1.y - direction2.y * direction1.x;
    if (denominator == 0)
    {
        // The offset joins the two starts, so it is parallel to line1 just when the lines
        // coincide. There is no tolerance, and on a miss t1 and t2 keep their old values.
        if (CrossProduct(direction1, offset) != 0)
            return false;
        t1 = t2 = 0;
        return true;
    }
    // The cross product also shrinks with the lengths, so short lines at a wide angle take this
    // way too; it solves the same problem.
    if (std::abs(denominator) <= parallelTolerance<T>)
        return GetNearlyParallelLinesIntersectionParameters(line1, line2, t1, t2);
    // Crossing offset + t1 * direction1 = t2 * direction2 with one direction removes that unknown.
    // For (0,0)-(4,0) and (1,-1)-(1,3) the denominator is -16 and both products are 4, so t1 = t2
    // = 0.25, the point (1,0).
    t1 = -(CrossProduct(direction2, offset) / denominator);
    t2 = -(CrossProduct(direction1, offset) / denominator);
    return true;
}

template <class T>
bool GetLinesIntersectionPoint(const kx2dGeometry<T>& line1, const kx2dGeometry<T>& line2, kxTPoint2d<T>& point, T& t1,
                               T& t2)
{
    if (!GetLinesIntersectionParameters(line1, line2, t1, t2))
        return false;
    point = line1.GetStartPoint() + (line1.GetEndPoint() - line1.GetStartPoint()) * t1;
    return true;
}

template <class T>
bool GetLinesIntersectionPoint(const kx2dGeometry<T>& line1, const kx2dGeometry<T>& line2, kxTPoint2d<T>& point)
{
    T t1, t2;
    return GetLinesIntersectionPoint(line1, line2, point, t1, t2);
}

template <class T>
bool CheckRayLine(const kxTPoint2d<T>& origin, const kxTPoint2d<T>& direction, const kxTPoint2d<T>& p,
                  const kxTPoint2d<T>& q, kxTPoint2d<T>& point)
{
    constexpr const wchar_t* name = L"cadcam::kxIsIntersect::CheckRayLine";
    const kx2dLine<T> ray = MakeRayLine(origin, direction, name);
    // Called only for its check: p and q too close together throw just as a zero direction does.
    MakeRayLine(p, q - p, name);
    kxTPoint2d<T> meeting;
    T onRay, onLine;
    if (!GetLinesIntersectionPoint<T>(ray, kx2dLine<T>(p, q), meeting, onRay, onLine) || onRay < 0)
        return false;
    point = meeting;
    return true;
}

template <class T>
bool CheckRays(const kxTPoint2d<T>& origin1, const kxTPoint2d<T>& direction1, const kxTPoint2d<T>& origin2,
               const kxTPoint2d<T>& direction2, kxTPoint2d<T>& point)
{
    constexpr const wchar_t* name = L"cadcam::kxIsIntersect::CheckRays";
    const kx2dLine<T> ray1 = MakeRayLine(origin1, direction1, name);
    const kx2dLine<T> ray2 = MakeRayLine(origin2, direction2, name);
    kxTPoint2d<T> meeting;
    T t1, t2;
    if (!GetLinesIntersectionPoint<T>(ray1, ray2, meeting, t1, t2))
        return false;
    // For coinciding lines the solver answers 0, 0, which says nothing about where the rays point,
    // so their origins decide. Parallel rays on different lines have already returned false.
    const bool areOnOneLine = CrossProduct(ray1.GetEndPoint() - origin1, ray2.GetEndPoint() - origin2) == 0;
    if (areOnOneLine)
    {
        // With origins at 0 and 5 on an axis, rays that both run upwards meet at 5, rays that face
        // each other at origin1, and rays that run apart not at all.
        if (!IsAhead(ray2, origin1) && !IsAhead(ray1, origin2))
            return false;
        point = IsAhead(ray2, origin1) ? origin1 : origin2;
        return true;
    }
    if (t1 < 0 || t2 < 0)
        return false;
    point = meeting;
    return true;
}

template <class T>
bool GetRayPolyLineIntersectionParameters(const kxTPoint2d<T>& origin, const kxTPoint2d<T>& direction,
                                          const kx2dPolyLine<T>& polyLine, std::vector<T>& parameters)
{
    // Returns before the ray is built, so a zero direction doesn't throw here.
    if (polyLine.GetPoints().empty())
        return false;
    const std::size_t before = parameters.size();
    AppendRayCrossings(MakeRayLine(origin, direction, rayTemplateName), polyLine, parameters);
    return parameters.size() > before;
}

template <class T>
bool GetRayPolyLineIntersectionParameters(const kxTPoint2d<T>& origin, const kxTPoint2d<T>& direction,
                                          const std::vector<kx2dPolyLine<T>>& polyLines, std::vector<T>& parameters)
{
    if (polyLines.empty())
        return false;
    // The vector may hold earlier entries, so success is judged by its growth. New ones stay
    // grouped by polyline, not sorted along the ray.
    const std::size_t before = parameters.size();
    const kx2dLine<T> ray = MakeRayLine(origin, direction, rayTemplateName);
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        AppendRayCrossings(ray, polyLine, parameters);
    return parameters.size() > before;
}

template <class T>
bool CheckRayTriangle(const kxTPoint3d<T>& origin, const kxTPoint3d<T>& direction, const kxTPoint3d<T>& a,
                      const kxTPoint3d<T>& b, const kxTPoint3d<T>& c)
{
    const kxTPoint3d<T> edge1 = b - a;
    const kxTPoint3d<T> edge2 = c - a;
    const kxTPoint3d<T> normal = CrossProduct(edge1, edge2);
    const kxTPoint3d<T> offset = origin - a;
    const T determinant = DotProduct(direction, normal);
    const T tolerance = GeometryConstants<T>::relativeTolerance * std::min(T(1), direction.Length() * normal.Length());
    // A determinant near 0 means that the ray runs along the plane, the triangle has no area or
    // the direction has no length. The last gives false here, where the plane functions throw.
    if (!(std::abs(determinant) > tolerance))
        return false;
    // The hit's distance and its coordinates along the edges, all times the determinant.
    const T sign = determinant < 0 ? T(-1) : T(1);
    // The sign keeps the comparisons valid for both facings without a division. For the triangle
    // (0,0,0), (4,0,0), (0,4,0) and a ray from (1,1,5) along (0,0,-1) the determinant is -16, u
    // and v are 4 and the last term is 80: a quarter along each edge, at distance 5.
    const T u = sign * DotProduct(direction, CrossProduct(offset, edge2));
    const T v = sign * DotProduct(direction, CrossProduct(edge1, offset));
    return u >= -tolerance && v >= -tolerance && u + v <= std::abs(determinant) + tolerance &&
           -sign * DotProduct(normal, offset) >= -tolerance;
}

// The templates are defined here and not in the header, so other files can link only what is
// listed, for the types named below.
#define KX_INSTANTIATE(T)                                                                                              \
    template bool GetLinesIntersectionParameters(const kx2dGeometry<T>&, const kx2dGeometry<T>&, T&, T&);              \
    template bool GetLinesIntersectionPoint(const kx2dGeometry<T>&, const kx2dGeometry<T>&, kxTPoint2d<T>&);           \
    template bool GetLinesIntersectionPoint(const kx2dGeometry<T>&, const kx2dGeometry<T>&, kxTPoint2d<T>&, T&, T&);   \
    template bool CheckRayLine(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&, \
                               kxTPoint2d<T>&);                                                                        \
    template bool CheckRays(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&,    \
                            kxTPoint2d<T>&);                                                                           \
    template bool GetRayPolyLineIntersectionParameters(const kxTPoint2d<T>&, const kxTPoint2d<T>&,                     \
                                                       const kx2dPolyLine<T>&, std::vector<T>&);                       \
    template bool GetRayPolyLineIntersectionParameters(const kxTPoint2d<T>&, const kxTPoint2d<T>&,                     \
                                                       const std::vector<kx2dPolyLine<T>>&, std::vector<T>&);          \
    template bool CheckRayTriangle(const kxTPoint3d<T>&, const kxTPoint3d<T>&, const kxTPoint3d<T>&,                   \
                                   const kxTPoint3d<T>&, const kxTPoint3d<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxIsIntersect
