/*
 * Builds arcs from two radius vectors about a known centre, or first finds that centre where the
 * normals of two tangents meet. An arc is made from centre, radius, start angle and signed sweep
 * in degrees, negative when clockwise, so picking one of the two possible arcs means picking
 * between the counter-clockwise turn and that turn less 360. The arc with an end tangent chains
 * both parts: centre first, then the directed arc about it. Cases without an answer give an empty
 * pointer here instead of an exception.
 */
#include "cadcam/arcs/ArcsFromCenter.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/intersect/kxIsIntersect.h"

#include <algorithm>

namespace cadcam
{

namespace
{

using misc::kxAutoPointer;

template <class T>
kx2dLine<T> GetNormalLine(const kxTPoint2d<T>& point, const kxTPoint2d<T>& direction)
{
    return {point, point + kxTPoint2d<T>(-direction.y, direction.x)};
}

/// Counter-clockwise, in [0, 360).
template <class T>
T GetTurn(const kxTPoint2d<T>& from, const kxTPoint2d<T>& to)
{
    // The clockwise angle back equals the counter-clockwise angle there. Folding 360 to 0 leaves
    // one value for equal directions, which the callers test for.
    const T turn = GetClockwiseAngleDeg2d(to, from);
    return turn == 360 ? 0 : turn;
}

} // namespace

template <class T>
kxAutoPointer<kx2dPoint<T>> GetArcCenterFromTangents(const kxTPoint2d<T>& direction1, const kxTPoint2d<T>& direction2,
                                                     const kxTPoint2d<T>& point1, const kxTPoint2d<T>& point2)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    if (direction1 == kxTPoint2d<T>() || direction2 == kxTPoint2d<T>())
        return {};
    const kxTPoint2d<T> unit1 = direction1.GetNormalized();
    const kxTPoint2d<T> unit2 = direction2.GetNormalized();
    const kxTPoint2d<T> way = point2 - point1;
    const T distance = way.Length();
    kxTPoint2d<T> center = (point1 + point2) * T(0.5);
    bool isFound;
    // Parallel directions have parallel normals that don't cross in one point, so the middle of
    // the two points is the only candidate for the centre.
    if (std::abs(CrossProduct(unit1, unit2)) <= tolerance)
    {
        // Half a turn, if the way leads straight across.
        const T along = std::abs(DotProduct(unit1, way));
        const T rounding = std::max<T>(1, point1.Length() + point2.Length()) * tolerance;
        // The second bound is for points so close together that the rounding alone would let them
        // pass. When the way runs along the direction, along equals the distance and exceeds its
        // half, so a straight run gets no centre.
        isFound = along <= rounding && along <= distance / 2;
    }
    else
        isFound = kxIsIntersect::GetLinesIntersectionPoint<T>(GetNormalLine(point1, distance * unit1),
                                                              GetNormalLine(point2, distance * unit2), center);
    return isFound ? kxAutoPointer(new kx2dPoint<T>(center)) : nullptr;
}

template <class T>
kxAutoPointer<kx2dArc<T>> CreateMinorArcFromCenter(const kxTPoint2d<T>& from, const kxTPoint2d<T>& to, T radius,
                                                   const kxTPoint2d<T>& center)
{
    const T turn = GetTurn(from, to);
    if (turn == 0)
        return {};
    // In float a half turn is exact enough to be told.
    const T halfTurn = std::is_same_v<T, float> ? T(180) : T(180 + 1e-12);
    // A turn of 270 becomes a sweep of -90, the shorter way round.
    return kxAutoPointer(new kx2dArc<T>(center, radius, GetPolarAngleDeg2d(from), turn > halfTurn ? turn - 360 : turn));
}

template <class T>
kxAutoPointer<kx2dArc<T>> CreateDirectedArcFromCenter(const kxTPoint2d<T>& from, const kxTPoint2d<T>& to, T radius,
                                                      const kxTPoint2d<T>& center, bool clockwise)
{
    const T turn = GetTurn(from, to);
    // Checked for both senses: without it a clockwise arc between equal directions would come out
    // as a full circle of -360.
    if (turn <= GeometryConstants<T>::relativeTolerance)
        return {};
    return kxAutoPointer(new kx2dArc<T>(center, radius, GetPolarAngleDeg2d(from), clockwise ? turn - 360 : turn));
}

template <class T>
kxAutoPointer<kx2dArc<T>> CreateArcThroughTwoPointsAndEndTangent(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2,
                                                                 const kxTPoint2d<T>& tangent)
{
    const kxTPoint2d<T> middle = (p1 + p2) * T(0.5);
    const kxTPoint2d<T> chord = p2 - p1;
    // The chord serves as the tangent at its own middle, so its normal there is the bisector. From
    // (0, 0) to (2, 0) with tangent (1, 1) the normals meet in (1, 1), and the sweep is 90.
    const kxAutoPointer<kx2dPoint<T>> found = GetArcCenterFromTangents(chord, tangent, middle, p2);
    if (!found)
        return {};
    const kxTPoint2d<T> center = *found;
    if (DoPointsCoincide(p1, center) || DoPointsCoincide(p2, center))
        return {};

    const kxTPoint2d<T> from = p1 - center;
    // A tangent to the left of the chord means that the arc bulges to the right, which is
    // counter-clockwise.
    const bool clockwise = CrossProduct(chord, tangent) <= 0;
    if (!DoPointsCoincide(center, middle))
        return CreateDirectedArcFromCenter(from, p2 - center, from.Length(), center, clockwise);
    // With the centre on the chord the sweep is half a turn, so it is set exactly and not
    // measured.
    return kxAutoPointer(new kx2dArc<T>(center, from.Length(), GetPolarAngleDeg2d(from), clockwise ? T(-180) : T(180)));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kxAutoPointer<kx2dPoint<T>> GetArcCenterFromTangents(const kxTPoint2d<T>&, const kxTPoint2d<T>&,          \
                                                                  const kxTPoint2d<T>&, const kxTPoint2d<T>&);         \
    template kxAutoPointer<kx2dArc<T>> CreateMinorArcFromCenter(const kxTPoint2d<T>&, const kxTPoint2d<T>&, T,         \
                                                                const kxTPoint2d<T>&);                                 \
    template kxAutoPointer<kx2dArc<T>> CreateDirectedArcFromCenter(const kxTPoint2d<T>&, const kxTPoint2d<T>&, T,      \
                                                                   const kxTPoint2d<T>&, bool);                        \
    template kxAutoPointer<kx2dArc<T>> CreateArcThroughTwoPointsAndEndTangent(                                         \
        const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
