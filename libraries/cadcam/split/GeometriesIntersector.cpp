/*
 * Finds where one geometry of a list meets the later ones, and collects the points that bound a
 * geometry's extent. For a pair, the plain intersection points come first, then the ends that lie
 * inside the other geometry or the middle of an overlap. The caller's lists are shared by all
 * walks, and one meeting is noted for both geometries, each with its own parameter.
 */
#include "cadcam/split/GeometriesIntersector.h"

#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/intersect/points/IntersectionPoints.h"
#include "cadcam/measure/LengthComparison.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <algorithm>
#include <cmath>
#include <memory>

namespace cadcam::kxSplitGeometries
{

namespace
{

template <class T>
using Meetings = kxIsIntersect::IntersectionPoints<T>;

/// Whether the point lies on the geometry, within a tolerance relative to the size of both.
template <class T>
bool IsOnGeometry(const kxTPoint2d<T>& point, const kx2dGeometry<T>& geometry, T relativeTolerance, T& parameter)
{
    // Rounding errors grow with the coordinates, and so does the tolerance: for the point (200,
    // 50) and a geometry of scale 120 it is 200 times the relative one.
    const T scale = std::max({std::abs(point.x), std::abs(point.y), kxScaleCalculator<T>::GetScale(geometry)});
    const T tolerance = scale * relativeTolerance;
    kxTPoint2d<T> closest;
    return kxMinSquaredDistance::CalculateToGeometry(point, geometry, parameter, closest) <= tolerance * tolerance;
}

/// The ends of either geometry that lie inside the other one.
template <class T>
Meetings<T> GetEndsInside(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b)
{
    constexpr T relativeTolerance = 100 * GeometryConstants<T>::relativeTolerance;
    Meetings<T> ends;
    T parameter = 0;
    // The strict bounds leave out an end that only meets an end of the other geometry. The four
    // tests share one parameter, so each result is stored before the next test overwrites it.
    const auto isInside = [&](const kxTPoint2d<T>& end, const kx2dGeometry<T>& geometry)
    { return IsOnGeometry(end, geometry, relativeTolerance, parameter) && 0 < parameter && parameter < 1; };
    if (isInside(a.GetStartPoint(), b))
        ends.push_back({0, parameter, a.GetStartPoint()});
    if (isInside(a.GetEndPoint(), b))
        ends.push_back({1, parameter, a.GetEndPoint()});
    if (isInside(b.GetStartPoint(), a))
        ends.push_back({parameter, 0, b.GetStartPoint()});
    if (isInside(b.GetEndPoint(), a))
        ends.push_back({parameter, 1, b.GetEndPoint()});
    return ends;
}

/// Adds what an intersection leaves out: the ends that lie inside the other geometry, or the middle of
/// the overlap when these ends bound one.
template <class T>
void AddOverlapMiddles(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b, Meetings<T>& meetings)
{
    const Meetings<T> ends = GetEndsInside(a, b);
    // Two ends inside bound an overlap only between lines: an arc can have both ends on a line
    // without running along it.
    if (ends.size() < 2 || !kxGeometryUtils::Is2dLine(a) || !kxGeometryUtils::Is2dLine(b))
    {
        meetings.insert(meetings.end(), ends.begin(), ends.end());
        return;
    }
    const auto [first, last] =
        std::minmax_element(ends.begin(), ends.end(),
                            [](const auto& left, const auto& right) { return left.firstParam < right.firstParam; });
    // Lines on the x axis, a from 0 to 10 and b from 4 to 14, give the parameter pairs (1, 0.6)
    // and (0.4, 0). The means 0.7 on a and 0.3 on b both name x = 7.
    const T onA = (first->firstParam + last->firstParam) / 2;
    const T onB = (first->secondParam + last->secondParam) / 2;
    const kxTPoint2d<T> middle = kxGeometryEvaluator::GetPointFromParameter(a, onA);
    T parameter;
    if (IsOnGeometry(middle, b, 10 * GeometryConstants<T>::relativeTolerance, parameter))
        meetings.push_back({onA, onB, middle});
}

} // namespace

template <class T, template <class> class Pointer>
GeometriesIntersector<T, Pointer>::GeometriesIntersector(const Item& current, SplitPointLists<T>& lists, T margin)
    : m_current(current), m_lists(lists), m_queryBox(current.GetBoundingBox())
{
    m_queryBox.Inflate(margin, margin);
}

// The index test also skips the geometry itself. m_current isn't tested for zero length, so the
// caller has to leave such geometries out.
template <class T, template <class> class Pointer>
void GeometriesIntersector<T, Pointer>::Process(Item& other)
{
    // The earlier one of a pair does the work for both.
    if (other.index <= m_current.index || IsZeroLengthGeometry(*other.geometry))
        return;
    Meetings<T> meetings = kxIsIntersect::GetIntersectionPoints(*m_current.geometry, *other.geometry);
    AddOverlapMiddles(*m_current.geometry, *other.geometry, meetings);
    for (const auto& [onCurrent, onOther, point] : meetings)
    {
        // The current index must have a list, or at() throws. The other index may lie beyond the
        // lists, and then only the current geometry notes the point.
        m_lists.at(m_current.index).push_back({onCurrent, point});
        if (other.index < m_lists.size())
            m_lists[other.index].push_back({onOther, point});
    }
}

template <class T>
void ExtremumPointsVisitor<T>::Visit(const kx2dArc<T>& arc)
{
    points = {arc.GetStartPoint(), arc.GetEndPoint()};
    const T start = arc.GetStartAngle();
    const T end = start + arc.GetSweepAngle();
    // Covers start and sweep angles of up to 360 degrees either way: a start of 300 with a sweep
    // of 120 spans 300 to 420 and yields the point at 360.
    for (int angle = -720; angle <= 720; angle += 90)
        if (std::min(start, end) <= angle && angle <= std::max(start, end))
            points.push_back(arc.GetPointAtAngle(static_cast<T>(angle)));
}

template <class T>
void ExtremumPointsVisitor<T>::Visit(const kx2dLine<T>& line)
{
    points = {line.GetStartPoint(), line.GetEndPoint()};
}

template <class T>
void ExtremumPointsVisitor<T>::Visit(const kx2dPoint<T>& point)
{
    points = {point.GetStartPoint()};
}

template class GeometriesIntersector<float>;
template class GeometriesIntersector<double>;
template class GeometriesIntersector<float, std::shared_ptr>;
template class GeometriesIntersector<double, std::shared_ptr>;
template class ExtremumPointsVisitor<float>;
template class ExtremumPointsVisitor<double>;

} // namespace cadcam::kxSplitGeometries
