/*
 * Decides whether points, lines, polylines and contours of the plane share a point, and collects
 * where a line or an arc meets the segments of a tree. Polylines are compared segment by segment
 * with CheckSegments, contours element by element through GetIntersectionPoints, where only an
 * empty or non-empty result matters. The overloads for vectors reduce to single pairs and stop at
 * the first hit. The tree functions hand a box to ForItemsNear with a callback that returns true
 * to stop at a hit, or false to go on collecting. Collected results are appended to the caller's
 * vector.
 */
#include "cadcam/intersect/regions/FigureContact.h"

#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/geometry/bounds/ForItemsNear.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "cadcam/intersect/points/IntersectionPoints.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/intersect/segments/SegmentIntersection.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <algorithm>

namespace cadcam::kxIsIntersect
{

namespace
{

/// The box of a geometry and of what touches it but for rounding.
template <class T>
kx2dBoundingBox<T> GetTouchBox(const kx2dGeometry<T>& geometry)
{
    // The margin follows the size of the geometry but has a floor: a scale of 0.2 gives 1 *
    // relativeTolerance, a scale of 500 gives 500 * relativeTolerance.
    const T reach = GeometryConstants<T>::relativeTolerance * std::max(T(1), kxScaleCalculator<T>::GetScale(geometry));
    kx2dBoundingBox<T> box = geometry.GetBoundingBox();
    // A box that was never initialized has no extents to widen, so it goes back unchanged.
    return box.IsInitialized() ? box.Inflate(reach, reach) : box;
}

// Both arc functions below take their results from here, so the parameters and the points come
// from the same hits.
template <class T>
IntersectionPoints<T> GetArcTreeIntersections(const kx2dArc<T>& arc, const kxBoundingBoxesTree<kx2dLine<T>>& segments)
{
    IntersectionPoints<T> points;
    // The widened box lets a segment that misses the arc's own box by rounding still reach the
    // exact test.
    ForItemsNear(segments, GetTouchBox<T>(arc),
                 [&](const kx2dLine<T>& segment)
                 {
                     // The segment goes first and the arc second. Swapping them would make
                     // secondParam in GetArcTreeIntersectionParameters belong to the segment.
                     AppendIntersectionPoints(segment, arc, points);
                     // False keeps the search going, since every hit is wanted and not just the
                     // first.
                     return false;
                 });
    return points;
}

} // namespace

// Stops at the first segment that is close enough. A polyline without points has no segments and
// gives false.
template <class T>
bool IsPointOnPolyLine(const kxTPoint2d<T>& point, const kx2dPolyLine<T>& polyLine)
{
    const auto& points = polyLine.GetPoints();
    // One point forms no segment, so the loop below would never run for it.
    if (points.size() == 1)
        return points.front() == point;
    T parameter;
    kxTPoint2d<T> closest;
    // The squared distance is held against a squared limit, which saves a root. The parameter and
    // the closest point are outputs that the call demands and nobody reads here.
    for (std::size_t i = 1; i < points.size(); ++i)
        if (kxMinSquaredDistance::CalculatePointToSegment(point, points[i - 1], points[i], parameter, closest) <
            GeometryConstants<T>::squaredCoincidence)
            return true;
    return false;
}

// Settles the cases without segments first, then rejects by box, and only then tries the pairs of
// segments, whose number is the product of both sizes.
template <class T>
bool CheckPolyLines(const kx2dPolyLine<T>& a, const kx2dPolyLine<T>& b)
{
    const auto& pointsA = a.GetPoints();
    const auto& pointsB = b.GetPoints();
    // Polylines of one point have no segments to pair, so they turn into a point test against the
    // other side. If both have one point, this first branch handles them.
    if (pointsA.size() == 1)
        return IsPointOnPolyLine(pointsA.front(), b);
    if (pointsB.size() == 1)
        return IsPointOnPolyLine(pointsB.front(), a);

    const kx2dBoundingBox<T>& boxB = b.GetBoundingBox();
    // No segment can meet another when the boxes of the whole polylines are apart.
    if (!a.GetBoundingBox().Overlaps(boxB))
        return false;
    for (std::size_t i = 1; i < pointsA.size(); ++i)
    {
        // A segment of a that misses the box of all of b can skip the inner loop. With 100
        // segments against 200, of which 5 come near, 1000 pairs are tested and not 20000.
        if (!boxB.Overlaps({pointsA[i - 1], pointsA[i]}))
            continue;
        for (std::size_t j = 1; j < pointsB.size(); ++j)
            if (CheckSegments(pointsA[i - 1], pointsA[i], pointsB[j - 1], pointsB[j]))
                return true;
    }
    return false;
}

// An empty vector gives false, as any_of finds nothing in it.
template <class T>
bool CheckPolyLines(const kx2dPolyLine<T>& a, const std::vector<kx2dPolyLine<T>>& b)
{
    return std::any_of(b.begin(), b.end(), [&](const kx2dPolyLine<T>& other) { return CheckPolyLines(a, other); });
}

// Each polyline of a goes through the overload above, so the search ends with the first pair that
// meets.
template <class T>
bool CheckPolyLines(const std::vector<kx2dPolyLine<T>>& a, const std::vector<kx2dPolyLine<T>>& b)
{
    return std::any_of(a.begin(), a.end(), [&](const kx2dPolyLine<T>& first) { return CheckPolyLines(first, b); });
}

// Tries the segments in order without a box test ahead of them.
template <class T>
bool CheckLinePolyLine(const kx2dLine<T>& line, const kx2dPolyLine<T>& polyLine)
{
    const auto& points = polyLine.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
        if (CheckSegments(line.GetStartPoint(), line.GetEndPoint(), points[i - 1], points[i]))
            return true;
    return false;
}

template <class T>
bool CheckLinePolyLine(const kx2dLine<T>& line, const std::vector<kx2dPolyLine<T>>& polyLines)
{
    return std::any_of(polyLines.begin(), polyLines.end(),
                       [&](const kx2dPolyLine<T>& polyLine) { return CheckLinePolyLine(line, polyLine); });
}

// Filters by box twice, for the whole contour and then for each element of a, before it calculates
// intersections. Widening the box of b alone is enough to keep pairs that touch but for rounding.
template <class T>
bool CheckContours(const kx2dContour<T>& a, const kx2dContour<T>& b)
{
    const kx2dBoundingBox<T> boxB = GetTouchBox(b);
    if (!a.GetBoundingBox().Overlaps(boxB))
        return false;
    for (const auto& elementA : a.GetElements())
    {
        // The same widened box serves here, so an element is not dropped by a stricter test than
        // the one its contour passed.
        if (!elementA->GetBoundingBox().Overlaps(boxB))
            continue;
        for (const auto& elementB : b.GetElements())
            if (!GetIntersectionPoints(*elementA, *elementB).empty())
                return true;
    }
    return false;
}

template <class T>
bool CheckContours(const kx2dContour<T>& a, const std::vector<kx2dContour<T>>& b)
{
    return std::any_of(b.begin(), b.end(), [&](const kx2dContour<T>& other) { return CheckContours(a, other); });
}

template <class T>
bool CheckContours(const std::vector<kx2dContour<T>>& a, const std::vector<kx2dContour<T>>& b)
{
    return std::any_of(a.begin(), a.end(), [&](const kx2dContour<T>& first) { return CheckContours(first, b); });
}

template <class T>
bool CheckGeometryContours(const kx2dGeometry<T>& geometry, const std::vector<kx2dContour<T>>& contours)
{
    return std::any_of(contours.begin(), contours.end(),
                       [&](const kx2dContour<T>& contour)
                       { return !GetIntersectionPoints<T>(geometry, contour).empty(); });
}

// Without a contact all of a lies on one side of b, so its start point speaks for the whole. The
// relation isn't symmetric: a circle of radius 1 within a concentric one of radius 5 gives true,
// the reverse gives false.
template <class T>
bool IsContourMeetingOrInside(const kx2dContour<T>& a, const kx2dContour<T>& b)
{
    return CheckContours(a, b) ||
           GetPointLocation(a.GetStartPoint(), b, GeometryConstants<T>::relativeTolerance) == PointLocation::Inside;
}

// Each element makes its own search of the tree with its own touch box, and the first item that
// meets it ends both loops.
template <class T>
bool CheckContourWithTree(const kx2dContour<T>& contour, const kxBoundingBoxesTree<kx2dGeometry<T>>& tree)
{
    const auto& elements = contour.GetElements();
    return std::any_of(elements.begin(), elements.end(),
                       [&](const auto& element)
                       {
                           return ForItemsNear(tree, GetTouchBox(*element),
                                               [&](const kx2dGeometry<T>& item)
                                               { return !GetIntersectionPoints(item, *element).empty(); });
                       });
}

template <class T>
bool CheckContoursWithTree(const std::vector<kx2dContour<T>>& contours,
                           const kxBoundingBoxesTree<kx2dGeometry<T>>& tree)
{
    return std::any_of(contours.begin(), contours.end(),
                       [&](const kx2dContour<T>& contour) { return CheckContourWithTree(contour, tree); });
}

// The parameters run along the line, not along the segments. They come in the order of the search,
// unsorted, and a line through a corner that two segments share may get the same value twice.
template <class T>
bool GetSegmentTreeIntersectionParameters(const kx2dLine<T>& line, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                                          std::vector<T>& parameters)
{
    const kxTPoint2d<T>& a = line.GetStartPoint();
    const kxTPoint2d<T>& b = line.GetEndPoint();
    // The vector may hold earlier results, so only its growth tells whether this call found
    // something: 3 values before and 3 after mean false.
    const std::size_t before = parameters.size();
    ForItemsNear(segments, line.GetBoundingBox(),
                 [&](const kx2dLine<T>& segment)
                 {
                     const kxTPoint2d<T>& start = segment.GetStartPoint();
                     const kxTPoint2d<T>& end = segment.GetEndPoint();
                     // The parameter is asked for only after the segments are known to meet.
                     if (CheckSegments(a, b, start, end))
                         parameters.push_back(GetSegmentsIntersectionParameter(a, b, start, end));
                     return false;
                 });
    return parameters.size() > before;
}

// Like the segment version it appends without sorting, and it returns true only for hits of this
// call.
template <class T>
bool GetArcTreeIntersectionParameters(const kx2dArc<T>& arc, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                                      std::vector<T>& parameters)
{
    const IntersectionPoints<T> found = GetArcTreeIntersections(arc, segments);
    for (const IntersectionPoint<T>& point : found)
        parameters.push_back(point.secondParam);
    return !found.empty();
}

// The same search as for the parameters, but it keeps the points themselves.
template <class T>
bool GetArcTreeIntersectionPoints(const kx2dArc<T>& arc, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                                  std::vector<kxTPoint2d<T>>& points)
{
    const IntersectionPoints<T> found = GetArcTreeIntersections(arc, segments);
    for (const IntersectionPoint<T>& point : found)
        points.push_back(point.point);
    return !found.empty();
}

template <class T>
bool CheckIntersection(const kx2dGeometry<T>& geometry, const kxBoundingBoxesTree<kx2dLine<T>>& segments,
                       std::vector<T>& parameters)
{
    // The visitor has to be accepted before its pointers are read. It leaves the line or the arc
    // set, so no line means an arc.
    kx2dArcOrLineConstVisitor<T> kind;
    geometry.AcceptConstVisitor(kind);
    return kind.visitedLine ? GetSegmentTreeIntersectionParameters(*kind.visitedLine, segments, parameters)
                            : GetArcTreeIntersectionParameters(*kind.visitedArc, segments, parameters);
}

// The templates are defined in this source file, so other sources can link only to what is
// instantiated here. A new function or overload needs its own entry in this list.
#define KX_INSTANTIATE(T)                                                                                              \
    template bool IsPointOnPolyLine(const kxTPoint2d<T>&, const kx2dPolyLine<T>&);                                     \
    template bool CheckPolyLines(const kx2dPolyLine<T>&, const kx2dPolyLine<T>&);                                      \
    template bool CheckPolyLines(const kx2dPolyLine<T>&, const std::vector<kx2dPolyLine<T>>&);                         \
    template bool CheckPolyLines(const std::vector<kx2dPolyLine<T>>&, const std::vector<kx2dPolyLine<T>>&);            \
    template bool CheckLinePolyLine(const kx2dLine<T>&, const kx2dPolyLine<T>&);                                       \
    template bool CheckLinePolyLine(const kx2dLine<T>&, const std::vector<kx2dPolyLine<T>>&);                          \
    template bool CheckContours(const kx2dContour<T>&, const kx2dContour<T>&);                                         \
    template bool CheckContours(const kx2dContour<T>&, const std::vector<kx2dContour<T>>&);                            \
    template bool CheckContours(const std::vector<kx2dContour<T>>&, const std::vector<kx2dContour<T>>&);               \
    template bool CheckGeometryContours(const kx2dGeometry<T>&, const std::vector<kx2dContour<T>>&);                   \
    template bool IsContourMeetingOrInside(const kx2dContour<T>&, const kx2dContour<T>&);                              \
    template bool CheckContourWithTree(const kx2dContour<T>&, const kxBoundingBoxesTree<kx2dGeometry<T>>&);            \
    template bool CheckContoursWithTree(const std::vector<kx2dContour<T>>&,                                            \
                                        const kxBoundingBoxesTree<kx2dGeometry<T>>&);                                  \
    template bool GetSegmentTreeIntersectionParameters(const kx2dLine<T>&, const kxBoundingBoxesTree<kx2dLine<T>>&,    \
                                                       std::vector<T>&);                                               \
    template bool GetArcTreeIntersectionParameters(const kx2dArc<T>&, const kxBoundingBoxesTree<kx2dLine<T>>&,         \
                                                   std::vector<T>&);                                                   \
    template bool GetArcTreeIntersectionPoints(const kx2dArc<T>&, const kxBoundingBoxesTree<kx2dLine<T>>&,             \
                                               std::vector<kxTPoint2d<T>>&);                                           \
    template bool CheckIntersection(const kx2dGeometry<T>&, const kxBoundingBoxesTree<kx2dLine<T>>&, std::vector<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxIsIntersect
