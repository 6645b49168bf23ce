/*
 * Reduces intersections to parameters, the places along one geometry where another meets it, and
 * appends them to the caller's lists. General pairs go through GetIntersectionPoints and keep just
 * the parameters of what it returns. An arc against a polyline takes its own path, which also
 * tests the first point of each segment by distance. A line against a polyline skips the points
 * and works on the segment checks directly. The lists are never cleared, so results of several
 * calls pile up, while the return value speaks for the current call alone.
 */
#include "cadcam/intersect/points/IntersectionParameters.h"

#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/intersect/points/IntersectionPoints.h"
#include "cadcam/intersect/segments/SegmentIntersection.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <cmath>

namespace cadcam::kxIsIntersect
{

// The order of the arguments decides whose parameters are returned.
// GetContourIntersectionParameters passes the contour's element first for that reason.
template <class T>
bool GetIntersectionParameters(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b, std::vector<T>& parametersOfA)
{
    const IntersectionPoints<T> points = GetIntersectionPoints(a, b);
    for (const IntersectionPoint<T>& point : points)
        parametersOfA.push_back(point.firstParam);
    return !points.empty();
}

// One loop fills both lists, so entries added in the same step describe the same point. They match
// by index only if both lists had the same length before the call.
template <class T>
bool GetIntersectionParameters(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b, std::vector<T>& parametersOfA,
                               std::vector<T>& parametersOfB)
{
    const IntersectionPoints<T> points = GetIntersectionPoints(a, b);
    for (const IntersectionPoint<T>& point : points)
    {
        parametersOfA.push_back(point.firstParam);
        parametersOfB.push_back(point.secondParam);
    }
    return !points.empty();
}

template <class T>
bool GetPolyLineIntersectionParameters(const kx2dGeometry<T>& geometry, const kx2dPolyLine<T>& polyLine,
                                       std::vector<T>& parameters)
{
    // An arc needs the distance check of the polyline's points. The contacts that come with it are
    // dropped here.
    if (kxGeometryUtils::Is2dArc(geometry))
    {
        std::vector<PolyLineContact<T>> contacts;
        return GetArcPolyLineIntersectionParameters(static_cast<const kx2dArc<T>&>(geometry), polyLine, parameters,
                                                    contacts);
    }
    bool found = false;
    // The |= keeps the loop going after a hit, so the later segments are still searched.
    for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
        found |= GetIntersectionParameters<T>(geometry, *segment, parameters);
    return found;
}

template <class T>
bool GetArcPolyLineIntersectionParameters(const kx2dArc<T>& arc, const kx2dPolyLine<T>& polyLine,
                                          std::vector<T>& parameters, std::vector<PolyLineContact<T>>& contacts)
{
    const std::size_t before = contacts.size();
    for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
    {
        // Contacts keep the address of this point, not a copy, so they are usable only while the
        // polyline's points stay in place.
        const kxTPoint2d<T>& start = polyLine.GetPoints()[segment.GetPosition()];
        bool isStartFound = false;
        for (const IntersectionPoint<T>& point : GetIntersectionPoints<T>(arc, *segment))
        {
            parameters.push_back(point.firstParam);
            contacts.push_back({&start, point.secondParam});
            // A hit this close to parameter 0 is the segment's first point, and the distance check
            // below must not add it again.
            isStartFound |= std::abs(point.secondParam) <= GeometryConstants<T>::relativeTolerance;
        }
        T onArc;
        kxTPoint2d<T> closest;
        // Catches a first point within the coincidence distance of the arc for which the search
        // above gave no hit. It is recorded at parameter 0 of its segment.
        if (!isStartFound && kxMinSquaredDistance::CalculateToGeometry(start, arc, onArc, closest) <=
                                 GeometryConstants<T>::squaredCoincidence)
        {
            parameters.push_back(onArc);
            contacts.push_back({&start, 0});
        }
    }
    // Parameters and contacts grow in pairs, so either count would tell whether something was
    // added.
    return contacts.size() > before;
}

template <class T>
bool GetLinePolyLineIntersectionParameters(const kx2dLine<T>& line, const kx2dPolyLine<T>& polyLine,
                                           std::vector<T>& parameters)
{
    const kxTPoint2d<T>& start = line.GetStartPoint();
    const kxTPoint2d<T>& end = line.GetEndPoint();
    const auto& points = polyLine.GetPoints();
    const std::size_t before = parameters.size();
    // Starting at 1 leaves polylines of no or one point without a result. The parameter is asked
    // for only once the check has found a contact. For the line (0,0)-(10,0) and the points
    // (4,-1), (4,1), (8,-1) the crossings at x = 4 and x = 6 add 0.4 and 0.6.
    for (std::size_t i = 1; i < points.size(); ++i)
        if (CheckSegments(start, end, points[i - 1], points[i]))
            parameters.push_back(GetSegmentsIntersectionParameter(start, end, points[i - 1], points[i]));
    return parameters.size() > before;
}

template <class T>
bool GetLinePolyLineIntersectionParameters(const kx2dLine<T>& line, const std::vector<kx2dPolyLine<T>>& polyLines,
                                           std::vector<T>& parameters)
{
    bool found = false;
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        found |= GetLinePolyLineIntersectionParameters(line, polyLine, parameters);
    return found;
}

template <class T>
bool GetContourIntersectionParameters(const kx2dGeometry<T>& geometry, const kx2dContour<T>& contour,
                                      std::vector<std::size_t>& indices, std::vector<T>& parameters)
{
    bool found = false;
    std::size_t index = 0;
    for (const auto& element : contour.GetElements())
    {
        const std::size_t before = parameters.size();
        found |= GetIntersectionParameters(*element, geometry, parameters);
        // Repeats the element's index once for each parameter it added, so both lists stay in
        // step. Two hits on element 0, none on element 1 and one on element 2 add the indices 0,
        // 0, 2. The index advances even without a hit.
        indices.insert(indices.end(), parameters.size() - before, index++);
    }
    return found;
}

// The definitions live in this source file, so callers can link only against the types
// instantiated here.
#define KX_INSTANTIATE(T)                                                                                              \
    template bool GetIntersectionParameters(const kx2dGeometry<T>&, const kx2dGeometry<T>&, std::vector<T>&);          \
    template bool GetIntersectionParameters(const kx2dGeometry<T>&, const kx2dGeometry<T>&, std::vector<T>&,           \
                                            std::vector<T>&);                                                          \
    template bool GetPolyLineIntersectionParameters(const kx2dGeometry<T>&, const kx2dPolyLine<T>&, std::vector<T>&);  \
    template bool GetArcPolyLineIntersectionParameters(const kx2dArc<T>&, const kx2dPolyLine<T>&, std::vector<T>&,     \
                                                       std::vector<PolyLineContact<T>>&);                              \
    template bool GetLinePolyLineIntersectionParameters(const kx2dLine<T>&, const kx2dPolyLine<T>&, std::vector<T>&);  \
    template bool GetLinePolyLineIntersectionParameters(const kx2dLine<T>&, const std::vector<kx2dPolyLine<T>>&,       \
                                                        std::vector<T>&);                                              \
    template bool GetContourIntersectionParameters(const kx2dGeometry<T>&, const kx2dContour<T>&,                      \
                                                   std::vector<std::size_t>&, std::vector<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxIsIntersect
