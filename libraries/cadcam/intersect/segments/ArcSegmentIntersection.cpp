/*
 * Finds where an arc and a straight segment meet, in three narrowing steps. The segment's infinite
 * line is met with the arc's full circle, the roots are limited to the segment, and the append
 * step drops points outside the sweep. Only that step fills the result, so kind and points agree.
 */
#include "cadcam/intersect/segments/ArcSegmentIntersection.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/algebra/kxScaleCalculator.h"
#include "cadcam/intersect/segments/LineCircle.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

template <class T>
bool IsWithinSweep(const kx2dArc<T>& arc, const kxTPoint2d<T>& point)
{
    const T sweep = arc.GetSweepAngle();
    // A negative sweep is turned into the positive one over the same angles: start 10 with sweep
    // -20 becomes 350 to 370, and a point at 5 is then tested as 365.
    const T from = sweep > 0 ? arc.GetStartAngle() : measures::FloorModulo<T>(arc.GetStartAngle() + sweep, 360);
    const T to = from + std::abs(sweep);
    const T angle = GetPolarAngleDeg2d(point - arc.GetCenter());
    return angle < from ? angle + 360 <= to : angle <= to;
}

} // namespace

template <class T>
kxArcSegmentIntersectionResult<T> kxArcSegmentIntersection(const kx2dArc<T>& arc, const kx2dGeometry<T>& segment)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    const kx2dLine<T> line(segment.GetStartPoint(), segment.GetEndPoint());
    const kxTPoint2d<T>& start = line.GetStartPoint();
    const T radius = arc.GetRadius();

    kxArcSegmentIntersectionResult<T> result;
    const auto append = [&](const kxTPoint2d<T>& point)
    {
        if (!IsWithinSweep(arc, point))
            return;
        result.kind = 1;
        result.points.push_back(point);
    };
    // Line parameters are divided by the length, so a segment this short is tested as its start
    // point instead.
    if (!((line.GetEndPoint() - start).SquaredLength() > tolerance))
    {
        if (std::abs((start - arc.GetCenter()).Length() - radius) <= tolerance)
            append(start);
        return result;
    }

    LineCircle<T> meeting(line, arc);
    const T scale = std::max(kxScaleCalculator<T>::GetScale(line), kxScaleCalculator<T>::GetScale(arc));
    const T touch = tolerance * radius * radius + GetTouch(radius, GetRounding(scale));
    if (!(meeting.squaredHalfChord >= -touch))
        return result;
    // A line that nearly touches, on either side of the circle's edge, gets two equal roots, and
    // the second is not appended.
    if (meeting.squaredHalfChord <= touch)
        meeting.squaredHalfChord = 0;
    const auto [root1, root2] = meeting.GetRoots();
    const auto isOnSegment = [](T root) { return -tolerance <= root && root <= 1 + tolerance; };
    const auto getPoint = [&](T root) { return start + root * (line.GetEndPoint() - start); };
    if (isOnSegment(root1))
        append(getPoint(root1));
    if (isOnSegment(root2) && std::abs(root1 - root2) > tolerance)
        append(getPoint(root2));
    return result;
}

template kxArcSegmentIntersectionResult<float> kxArcSegmentIntersection(const kx2dArc<float>&,
                                                                        const kx2dGeometry<float>&);
template kxArcSegmentIntersectionResult<double> kxArcSegmentIntersection(const kx2dArc<double>&,
                                                                         const kx2dGeometry<double>&);

} // namespace cadcam
