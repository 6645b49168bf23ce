/*
 * Keeps an axis with a half-width at each end and derives the outline of the region from them. The
 * sides are computed anew by OffsetLine at each call, while the bounding box is fixed in the
 * constructor, so axis and half-widths must not change without a new box.
 */
#include "cadcam/cutters/kx2dPolygonBasedCutter.h"

#include "cadcam/intersect/points/kx2dGeometryEqualityChecker.h"

#include <cmath>

namespace intersect
{

using namespace cadcam;

template <class T>
void OffsetLine(kx2dLine<T>& line, std::type_identity_t<T> startDistance, std::type_identity_t<T> endDistance)
{
    const kxTPoint2d<T> direction = (line.GetEndPoint() - line.GetStartPoint()).GetNormalized();
    // The direction turned by 90 degrees counter-clockwise: a line from (0, 0) to (4, 0) with
    // distances 1 and 2 ends up from (0, 1) to (4, 2).
    const kxTPoint2d<T> left(-direction.y, direction.x);
    line.SetPoints(line.GetStartPoint() + startDistance * left, line.GetEndPoint() + endDistance * left);
}

template <class T>
kx2dPolygonBasedCutter<T>::kx2dPolygonBasedCutter(const kx2dLine<T>& axis, T startHalfWidth, T endHalfWidth)
    : m_axis(axis), m_startHalfWidth(startHalfWidth), m_endHalfWidth(endHalfWidth)
{
    const kxTPoint2d<T> vector = axis.GetEndPoint() - axis.GetStartPoint();
    const T length = vector.Length();
    // Without a direction the sides could be anywhere at that distance.
    const kxTPoint2d<T> across =
        length == 0 ? kxTPoint2d<T>(1, 1) : kxTPoint2d<T>(std::abs(vector.y / length), std::abs(vector.x / length));
    // Only the size of a half-width matters for the box. An axis from (0, 0) to (4, 0) with
    // half-width 1 has across = (0, 1) and a box from (0, -1) to (4, 1).
    const auto extend = [&](const kxTPoint2d<T>& point, T halfWidth)
    {
        m_box.Extend(point - std::abs(halfWidth) * across);
        m_box.Extend(point + std::abs(halfWidth) * across);
    };
    extend(axis.GetStartPoint(), startHalfWidth);
    extend(axis.GetEndPoint(), endHalfWidth);
}

template <class T>
kx2dLine<T> kx2dPolygonBasedCutter<T>::GetSide(T sign) const
{
    kx2dLine<T> side = m_axis;
    OffsetLine(side, sign * m_startHalfWidth, sign * m_endHalfWidth);
    return side;
}

template <class T>
bool kx2dPolygonBasedCutter<T>::IsOnBoundary(const kx2dLine<T>& line) const
{
    return AreLinesEqual(line, GetRightSide()) || AreLinesEqual(line, GetLeftSide());
}

template <class T>
std::vector<T> kx2dPolygonBasedCutter<T>::GetIntersectionParameters(const kx2dGeometry<T>& geometry) const
{
    const kx2dLine<T> left = GetLeftSide();
    kx2dLine<T> right = GetRightSide();
    // Turned round so that the four pieces form a ring and each starts in a different corner, as
    // GetParametersOnPieces needs: left start, left end, right end, right start.
    right.Reverse();
    const kx2dLine<T> endCap(left.GetEndPoint(), right.GetStartPoint());
    const kx2dLine<T> startCap(right.GetEndPoint(), left.GetStartPoint());
    return this->GetParametersOnPieces(geometry, {&left, &endCap, &right, &startCap});
}

template class kx2dPolygonBasedCutter<float>;
template class kx2dPolygonBasedCutter<double>;
template void OffsetLine(kx2dLine<float>&, float, float);
template void OffsetLine(kx2dLine<double>&, double, double);

} // namespace intersect
