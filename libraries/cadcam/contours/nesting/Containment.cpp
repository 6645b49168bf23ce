/*
 * Decides whether one closed contour, polygon or set of polygons lies inside another. The tests
 * for a single pair first refuse what they can't judge, then locate the start point of the inner
 * one, and look at the boundaries only as far as that leaves the answer open. The test for sets
 * asks whether any boundaries meet, and then lets start points speak for whole polylines.
 */
#include "cadcam/contours/nesting/Containment.h"

#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/regions/PartsInRegion.h"
#include "cadcam/intersect/selfintersection/SegmentSweep.h"
#include "cadcam/polylines/kxPolyLineUtils.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

/// Points this close to a boundary lie on it, as for the stretches between two contacts.
template <class T>
T GetTolerance(const kxTPoint2d<T>& point)
{
    // Rounding grows with the coordinates, and so does the tolerance, but near the origin it gets
    // no smaller than for 10. For (3, -250) the factor is 250, for (3, 4) it is 10.
    return GeometryConstants<T>::relativeTolerance * std::max({T(10), std::abs(point.x), std::abs(point.y)});
}

/// Of many segments a sweep is the quicker test. It also notices when one of the polygons meets itself there.
template <class T>
bool MayMeet(const kx2dPolyLine<T>& inner, const kx2dPolyLine<T>& outer)
{
    constexpr std::size_t manyPoints = 200;
    const auto& points = outer.GetPoints();
    if (inner.GetPoints().size() + points.size() < manyPoints)
        return kxIsIntersect::CheckPolyLines(inner, outer);
    // All segments of the inner one, but of the outer only those whose boxes overlap the inner
    // one's box. The others can't meet it.
    std::vector<kx2dLine<T>> segments = kxPolyLineUtils::PolyLinesToLines(std::vector{inner});
    const kx2dBoundingBox<T> box = inner.GetBoundingBox();
    for (std::size_t i = 1; i < points.size(); ++i)
        if (box.Overlaps({points[i - 1], points[i]}))
            segments.emplace_back(points[i - 1], points[i]);
    // A true too many costs the caller only the slower test. False must be certain, as the caller
    // then asks no further.
    return DoSegmentsMeet(segments);
}

} // namespace

template <class T>
bool IsContourInsideContour(const kx2dContour<T>& outer, const kx2dContour<T>& inner)
{
    const auto refuse = [](const wchar_t* text)
    { throw misc::kxException(0, misc::kxstring(L"IsContourInsideContour: ") + text); };
    // Comes before the other checks, so an empty outer contour gives false even when the inner one
    // is empty too.
    if (outer.GetElements().empty())
        return false;
    if (inner.GetElements().empty())
        refuse(L"empty inner contour isn't supported.");
    if (!outer.IsClosed())
        refuse(L"provided outer contour must be closed.");
    if (!inner.IsClosed())
        refuse(L"provided inner contour must be closed.");

    const kxTPoint2d<T>& start = inner.GetStartPoint();
    const PointLocation location = GetPointLocation(start, outer, GetTolerance(start));
    if (location == PointLocation::Outside)
        return false;
    // A boundary that starts inside and doesn't meet the other can't get out.
    if (location == PointLocation::Inside && !kxIsIntersect::CheckContours(inner, outer))
        return true;
    // Touching is allowed, so a meeting decides nothing yet: only a part that is really outside
    // does.
    return !kxIsIntersect::IsSomeOfContourOut(inner, outer);
}

template <class T>
bool IsPolygonInsidePolygon(const kx2dPolyLine<T>& outer, const kx2dPolyLine<T>& inner)
{
    const auto refuse = [](const wchar_t* text)
    {
        throw misc::kxException(
            0,
            misc::kxstring(L"`anonymous-namespace'::IsPolygonInsidePolygonCalculate: IsPolygonInsidePolygon: ") + text);
    };
    if (outer.GetPoints().empty())
        return false;
    if (inner.GetPoints().empty())
        refuse(L"empty inner polygon isn't supported.");
    if (!outer.IsClosed())
        refuse(L"provided outer polygon is open.");
    // A single point has no inside to locate anything in, so the points themselves are compared.
    if (outer.GetPoints().size() == 1)
        return IsPolyLineEqual(inner, outer);

    const kxTPoint2d<T>& start = inner.GetStartPoint();
    const PointLocation location = GetPointLocation(start, outer, GetTolerance(start));
    if (location == PointLocation::Outside)
        return false;
    if (location == PointLocation::Inside && !MayMeet(inner, outer))
        return true;
    return !kxIsIntersect::IsSomeOfPolyLineOut(inner, outer);
}

template <class T>
bool IsPolygonSetInsidePolygonSet(const std::vector<kx2dPolyLine<T>>& outer, const std::vector<kx2dPolyLine<T>>& inner)
{
    // As no boundaries meet, each polyline lies wholly where it starts. Take a square from 0 to 10
    // with a hole from 4 to 6, and an inner square from 3 to 7. The inner one starts inside the
    // region, but the hole starts inside the inner square, so the second test gives false.
    return !kxIsIntersect::CheckPolyLines(outer, inner) &&
           AreStartPointsLocatedAs(outer, inner, PointLocation::Outside) &&
           AreStartPointsLocatedAs(inner, outer, PointLocation::Inside);
}

template <class T>
bool AreStartPointsLocatedAs(const std::vector<kx2dPolyLine<T>>& polyLines, const std::vector<kx2dPolyLine<T>>& region,
                             PointLocation location)
{
    // True for an empty set.
    return std::all_of(polyLines.begin(), polyLines.end(),
                       [&](const kx2dPolyLine<T>& polyLine) {
                           return GetPointLocation(polyLine.GetStartPoint(), region,
                                                   GeometryConstants<T>::relativeTolerance) == location;
                       });
}

// The templates are defined here and not in the header, so each needs its line in this list for
// other files to link to it.
#define KX_INSTANTIATE(T)                                                                                              \
    template bool IsContourInsideContour(const kx2dContour<T>&, const kx2dContour<T>&);                                \
    template bool IsPolygonInsidePolygon(const kx2dPolyLine<T>&, const kx2dPolyLine<T>&);                              \
    template bool IsPolygonSetInsidePolygonSet(const std::vector<kx2dPolyLine<T>>&,                                    \
                                               const std::vector<kx2dPolyLine<T>>&);                                   \
    template bool AreStartPointsLocatedAs(const std::vector<kx2dPolyLine<T>>&, const std::vector<kx2dPolyLine<T>>&,    \
                                          PointLocation);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
