/*
 * Decides whether two segments touch, and where, from the signs and sizes of cross products.
 * GetSegmentsIntersectionNumerators feeds both IsSegmentReachingLine, which compares without
 * dividing, and GetSegmentsIntersectionParameter, which divides. CheckSegments puts the cases
 * together: bounding boxes, segments without length, then each segment against the other's line.
 * AppendSegmentsIntersectionPoint asks it first, because the parameter has a meaning only for
 * segments that meet.
 */
#include "cadcam/intersect/segments/SegmentIntersection.h"

#include "cadcam/measure/kxGeometryEvaluator.h"

#include <algorithm>

namespace cadcam::kxIsIntersect
{

namespace
{

/// Where a segment meets the line through another one, without a division: toStart / determinant
/// is the parameter from the segment's start, -toEnd / determinant the one back from its end. The
/// determinant of parallel segments is 0.
template <class T>
struct Numerators
{
    T determinant;
    T toStart;
    T toEnd;
};

template <class T>
Numerators<T> GetSegmentsIntersectionNumerators(const kxTPoint2d<T>& a0, const kxTPoint2d<T>& a1,
                                                const kxTPoint2d<T>& b0, const kxTPoint2d<T>& b1)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    const kxTPoint2d<T> db = b1 - b0;
    const T determinant = (a1.y - a0.y) * db.x - (a1.x - a0.x) * db.y;
    const Numerators<T> atStart{determinant, 0, -determinant};
    const Numerators<T> atEnd{determinant, determinant, 0};
    // Shared end points are set exactly, so that rounding can't move the contact off the segment.
    if (a1 == b0 || a1 == b1)
        return atEnd;
    if (a0 == b0 || a0 == b1)
        return atStart;

    // On which side of the line the ends lie, seen from either of its points.
    const T start0 = CrossProduct(a0 - b0, db);
    const T start1 = CrossProduct(a0 - b1, db);
    const T end0 = CrossProduct(a1 - b0, db);
    const T end1 = CrossProduct(a1 - b1, db);
    // Seen from both points of the line, a0 lies exactly on it, and the other end agrees with the
    // determinant, so the contact is put at a0 exactly.
    if (start0 == 0 && start1 == 0 &&
        (std::abs(end0 + determinant) <= tolerance || std::abs(end1 + determinant) <= tolerance))
        return atStart;
    if (end0 == 0 && end1 == 0 &&
        (std::abs(start0 - determinant) <= tolerance || std::abs(start1 - determinant) <= tolerance))
        return atEnd;
    // The mean treats b0 and b1 alike: swapping them flips the sign of all three values and leaves
    // the quotients as they are. For a = (0,0)-(4,0) and b = (1,-1)-(1,3) they are -16, -4 and 12,
    // so the contact is 0.25 from a0 and 0.75 back from a1.
    return {determinant, (start0 + start1) * T(0.5), (end0 + end1) * T(0.5)};
}

template <class T>
bool IsPointOnSegment(const kxTPoint2d<T>& point, const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
{
    const T parameter = kxGeometryEvaluator::GetProjectionPointParameter(start, end, point);
    return 0 <= parameter && parameter <= 1 &&
           (start + parameter * (end - start) - point).SquaredLength() < GeometryConstants<T>::squaredCoincidence;
}

/// The contact of segments of which at least one is a point. False leaves the question open.
template <class T>
bool CheckDegenerateSegments(const kxTPoint2d<T>& a0, const kxTPoint2d<T>& a1, const kxTPoint2d<T>& b0,
                             const kxTPoint2d<T>& b1)
{
    const bool aIsPoint = DoPointsCoincide(a0, a1);
    const bool bIsPoint = DoPointsCoincide(b0, b1);
    if (aIsPoint && bIsPoint)
        return DoPointsCoincide(a0, b0);
    return (aIsPoint && IsPointOnSegment(a0, b0, b1)) || (bIsPoint && IsPointOnSegment(b0, a0, a1));
}

template <class T>
bool AreIntervalsApart(T a0, T a1, T b0, T b1)
{
    // Strict, so intervals that only touch, such as 0 to 2 and 2 to 5, are not apart.
    return std::min(b0, b1) > std::max(a0, a1) || std::min(a0, a1) > std::max(b0, b1);
}

} // namespace

template <class T>
bool IsSegmentReachingLine(const kxTPoint2d<T>& p0, const kxTPoint2d<T>& p1, const kxTPoint2d<T>& q0,
                           const kxTPoint2d<T>& q1)
{
    // The segment goes first, as the numerators measure the first pair against the line of the
    // second. A determinant of 0 leaves only 0 for both numerators, so a parallel segment has to
    // lie on the line.
    const auto [determinant, toStart, toEnd] = GetSegmentsIntersectionNumerators(q0, q1, p0, p1);
    if (determinant >= 0)
        return 0 <= toStart && toStart <= determinant && 0 <= -toEnd && -toEnd <= determinant;
    return determinant <= toStart && toStart <= 0 && determinant <= -toEnd && -toEnd <= 0;
}

template <class T>
bool CheckSegments(const kxTPoint2d<T>& a0, const kxTPoint2d<T>& a1, const kxTPoint2d<T>& b0, const kxTPoint2d<T>& b1)
{
    // Needed for more than speed: (0,0)-(1,0) and (2,0)-(3,0) have only zero numerators and would
    // pass both line tests below.
    if (AreIntervalsApart(a0.x, a1.x, b0.x, b1.x) || AreIntervalsApart(a0.y, a1.y, b0.y, b1.y))
        return false;
    if (CheckDegenerateSegments(a0, a1, b0, b1))
        return true;
    return IsSegmentReachingLine(a0, a1, b0, b1) && IsSegmentReachingLine(b0, b1, a0, a1);
}

template <class T>
T GetSegmentsIntersectionParameter(const kxTPoint2d<T>& a0, const kxTPoint2d<T>& a1, const kxTPoint2d<T>& b0,
                                   const kxTPoint2d<T>& b1)
{
    const auto [determinant, toStart, toEnd] = GetSegmentsIntersectionNumerators(a0, a1, b0, b1);
    const T u = kxGeometryEvaluator::GetProjectionPointParameter(a0, a1, b0);
    const T v = kxGeometryEvaluator::GetProjectionPointParameter(a0, a1, b1);
    // The part of a that b covers.
    const T from = std::max(std::min(u, v), T(0));
    const T to = std::min(std::max(u, v), T(1));
    // If a runs from 0 to 10 and b from 4 to 14 on one line, the projections are 0.4 and 1.4, the
    // latter cut to 1, and the middle is 0.7.
    if (determinant == 0)
        return (from + to) * T(0.5);
    // The mean of toStart / determinant and 1 + toEnd / determinant, the same place measured from
    // either end; contacts set at an end give exactly 0 or 1. For nearly parallel segments the
    // quotient is imprecise, and the limits below keep it on the part that b covers.
    const T parameter = (toEnd + determinant + toStart) / (2 * determinant);
    if (from > parameter)
        return from;
    return to < parameter ? to : parameter;
}

template <class T>
bool AppendSegmentsIntersectionPoint(const kx2dLine<T>& line1, const kx2dLine<T>& line2,
                                     std::vector<kxTPoint2d<T>>& points)
{
    const kxTPoint2d<T>& start = line1.GetStartPoint();
    const kxTPoint2d<T>& end = line1.GetEndPoint();
    if (!CheckSegments(start, end, line2.GetStartPoint(), line2.GetEndPoint()))
        return false;
    const T parameter = GetSegmentsIntersectionParameter(start, end, line2.GetStartPoint(), line2.GetEndPoint());
    // An overlap adds a single point, its middle.
    points.push_back(start + (end - start) * parameter);
    return true;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool IsSegmentReachingLine(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&,              \
                                        const kxTPoint2d<T>&);                                                         \
    template bool CheckSegments(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&,                      \
                                const kxTPoint2d<T>&);                                                                 \
    template T GetSegmentsIntersectionParameter(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&,      \
                                                const kxTPoint2d<T>&);                                                 \
    template bool AppendSegmentsIntersectionPoint(const kx2dLine<T>&, const kx2dLine<T>&, std::vector<kxTPoint2d<T>>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxIsIntersect
