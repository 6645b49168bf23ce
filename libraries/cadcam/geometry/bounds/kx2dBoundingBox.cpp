/*
 * Answers how a plane box lies to another box, a point, a segment and the region inside a
 * polyline. The segment and polyline tests first settle what plain comparisons or one corner can
 * settle, and try edges or outlines last. GetOutCode supplies the side bits by which
 * IntersectsSegment rejects, accepts and picks its edges.
 */
#include "cadcam/geometry/bounds/kx2dBoundingBox.h"

#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "cadcam/intersect/regions/SimpleShapeOverlap.h"
#include "cadcam/polylines/BoxOutline.h"

namespace cadcam
{

template <class T>
BoxRelation kx2dBoundingBox<T>::GetRelation(const kx2dBoundingBox& other) const
{
    const IntervalRelation x = GetIntervalRelation(this->min.x, this->max.x, other.min.x, other.max.x);
    const IntervalRelation y = GetIntervalRelation(this->min.y, this->max.y, other.min.y, other.max.y);
    if (x == IntervalRelation::Apart || y == IntervalRelation::Apart)
        return BoxRelation::Apart;
    // Neither axis is apart, so the boxes touch along one and overlap along the other: x 0 to 2
    // against 2 to 4, with y 0 to 2 against 1 to 3, share a piece of the edge x = 2.
    if (x != y)
        return BoxRelation::TouchingAlongEdge;
    return x == IntervalRelation::Touching ? BoxRelation::TouchingInPoint : BoxRelation::Overlapping;
}

template <class T>
unsigned kx2dBoundingBox<T>::GetOutCode(const kxTPoint2d<T>& point) const
{
    unsigned code = 0;
    if (point.y < this->min.y)
        code = Below;
    else if (point.y > this->max.y)
        code = Above;
    // Adds to the bit from y, so a point below and to the left gets 1 | 2 = 3.
    if (point.x < this->min.x)
        code |= Left;
    else if (point.x > this->max.x)
        code |= Right;
    return code;
}

template <class T>
bool kx2dBoundingBox<T>::IntersectsSegment(const kx2dLine<T>& segment) const
{
    const kxTPoint2d<T>& start = segment.GetStartPoint();
    const kxTPoint2d<T>& end = segment.GetEndPoint();
    const unsigned startCode = GetOutCode(start);
    const unsigned endCode = GetOutCode(end);
    if ((startCode & endCode) != 0)
        return false;
    if (startCode == 0 || endCode == 0)
        return true;

    const kxTPoint2d<T> rightBelow(this->max.x, this->min.y);
    const kxTPoint2d<T> leftAbove(this->min.x, this->max.y);
    // Both ends are outside, so a segment that reaches the box enters through a side that its
    // start lies beyond. For a box from 0 to 2, ends (-1, 1) and (1, 4) have codes 2 and 4, so
    // just the left and upper edges are tried.
    const unsigned sides = startCode | endCode;
    const auto isCrossed = [&](OutCode side, const kxTPoint2d<T>& p0, const kxTPoint2d<T>& p1)
    { return (sides & side) != 0 && IsAxisEdgeCrossedBySegment(p0, p1, start, end); };
    return isCrossed(Below, rightBelow, this->min) || isCrossed(Above, leftAbove, this->max) ||
           isCrossed(Right, this->max, rightBelow) || isCrossed(Left, this->min, leftAbove);
}

template <class T>
bool kx2dBoundingBox<T>::OverlapsPolyLine(const kx2dPolyLine<T>& boundary) const
{
    constexpr T tolerance = T(1e-12);
    if (!this->Overlaps(boundary.GetBoundingBox()))
        return false;
    if (GetPointLocation(this->min, boundary, tolerance) != PointLocation::Outside)
        return true;
    // A box of a single point is settled by the corner test above.
    if (DoPointsCoincide(this->min, this->max))
        return false;
    // The corner is outside, so the boundary can't enclose the box. Either it lies within the box,
    // which its start point shows, or the outlines must meet.
    const kx2dPolyLine<T> outline = kx2dContourUtils::BoxToPolyLine(*this);
    return GetPointLocation(boundary.GetStartPoint(), outline, tolerance) == PointLocation::Inside ||
           kxIsIntersect::CheckPolyLines(outline, boundary);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template BoxRelation kx2dBoundingBox<T>::GetRelation(const kx2dBoundingBox&) const;                                \
    template unsigned kx2dBoundingBox<T>::GetOutCode(const kxTPoint2d<T>&) const;                                      \
    template bool kx2dBoundingBox<T>::IntersectsSegment(const kx2dLine<T>&) const;                                     \
    template bool kx2dBoundingBox<T>::OverlapsPolyLine(const kx2dPolyLine<T>&) const;
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
