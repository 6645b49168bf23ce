/*
 * Applies a 3x3 placement to flat points, lines, arcs and polylines. Everything rests on the point
 * transformation; lines and polylines are rebuilt from their moved points. For an arc, radius and
 * start angle are measured again from the moved centre and start, and the sign of the determinant
 * decides the sense. How strictly its ends are checked depends on whether the matrix keeps circles
 * round.
 */
#include "cadcam/transform/Transform2dGeometry.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <cmath>

namespace cadcam
{

namespace
{

/// Whether the matrix turns, mirrors, scales evenly and moves, and nothing else.
template <class T>
bool KeepsCircles(const kxMatrix<T, 3, 3>& m)
{
    // The limit grows with the elements, so a matrix that scales by 0.001 is judged like one that
    // scales by 1000.
    const T size = std::abs(m[0]) + std::abs(m[1]) + std::abs(m[3]) + std::abs(m[4]);
    const auto isNothing = [&](T value) { return std::abs(value) <= size * GeometryConstants<T>::relativeTolerance; };
    // The first pair of conditions fits turns, such as 2, 0, 0, 2, the second mirrorings, such as
    // 1, 0, 0, -1. Stretching by 2, 0, 0, 1 fails both.
    return (isNothing(m[0] - m[4]) && isNothing(m[1] + m[3])) || (isNothing(m[0] + m[4]) && isNothing(m[1] - m[3]));
}

} // namespace

template <class T>
kxTPoint2d<T> Transform2dPoint(const kxTPoint2d<T>& point, const kxMatrix<T, 3, 3>& m)
{
    // A quarter turn with a move by (5, 0) has the rows 0, -1, 5 and 1, 0, 0: it takes (2, 0) to
    // (5, 2).
    return {m[0] * point.x + m[1] * point.y + m[2], m[3] * point.x + m[4] * point.y + m[5]};
}

template <class T>
kx2dLine<T> Transform2dLine(const kx2dLine<T>& line, const kxMatrix<T, 3, 3>& matrix)
{
    return {Transform2dPoint(line.GetStartPoint(), matrix), Transform2dPoint(line.GetEndPoint(), matrix)};
}

template <class T>
kx2dArc<T> Transform2dArc(const kx2dArc<T>& arc, const kxMatrix<T, 3, 3>& m)
{
    const kxTPoint2d<T> center = Transform2dPoint(arc.GetCenter(), m);
    const kxTPoint2d<T> start = Transform2dPoint(arc.GetStartPoint(), m);
    const kxTPoint2d<T> end = Transform2dPoint(arc.GetEndPoint(), m);
    // A negative determinant turns counter-clockwise into clockwise, so the sweep has to change
    // its sign.
    const bool mirrors = m[0] * m[4] < m[1] * m[3];
    // An arc brought from far away to the origin keeps the rounding of its large coordinates, which
    // the arc's own check, made for the small ones, would take for a wrong end point.
    const T tolerance = KeepsCircles(m) ? GeometryConstants<T>::largestRadius : T(0);
    // Measuring the radius on the moved points includes the scale: radius 3 under a scaling by 2
    // gives 6.
    return kx2dArc<T>(center, (start - center).Length(), GetPolarAngleDeg2d(start - center),
                      mirrors ? -arc.GetSweepAngle() : arc.GetSweepAngle(), start, end, tolerance);
}

template <class T>
kx2dPolyLine<T> Transform2dPolyLine(const kx2dPolyLine<T>& polyLine, const kxMatrix<T, 3, 3>& matrix)
{
    // A polyline without points passes and gives an empty one.
    if (polyLine.GetPoints().size() == 1)
        ThrowNotImplemented();
    kx2dPolyLine<T> result;
    for (const kxTPoint2d<T>& point : polyLine.GetPoints())
        AddPointIfDistinct(result, Transform2dPoint(point, matrix));
    // Points may have merged on the way. If just one is left there is nothing to close.
    if (result.GetPoints().size() > 1 && polyLine.IsClosed())
        result.Close();
    return result;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kxTPoint2d<T> Transform2dPoint(const kxTPoint2d<T>&, const kxMatrix<T, 3, 3>&);                           \
    template kx2dLine<T> Transform2dLine(const kx2dLine<T>&, const kxMatrix<T, 3, 3>&);                                \
    template kx2dArc<T> Transform2dArc(const kx2dArc<T>&, const kxMatrix<T, 3, 3>&);                                   \
    template kx2dPolyLine<T> Transform2dPolyLine(const kx2dPolyLine<T>&, const kxMatrix<T, 3, 3>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
