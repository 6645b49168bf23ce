/*
 * Narrows a range of directions from one fixed point to those that pass through a row of discs,
 * and finds where the rays that bound it cross a disc. NarrowCone builds the tangents to the next
 * disc with MakeTangentCone and overlaps them with the cone so far, using IsInsideCone on the
 * edges. CrossConeWithDisc then gives the crossings of both edges. Nothing is stored between
 * calls; the cone that the caller passes on holds the state.
 */
#include "cadcam/polylines/DirectionCone.h"

#include "misc/errors/kxException.h"

#include <algorithm>
#include <utility>

namespace cadcam
{

namespace
{

// An absolute slack, for lengths and for cross and dot products alike, though the products grow
// with the vectors.
template <class T>
constexpr T epsilon = GeometryConstants<T>::relativeTolerance;

} // namespace

template <class T>
DirectionCone<T> MakeTangentCone(const kxTPoint2d<T>& apex, const kxTPoint2d<T>& direction, T sine)
{
    // The sine must not exceed 1, or the root is not a number; NarrowCone caps its quotient for
    // that.
    const T cosine = std::sqrt(1 - sine * sine);
    const kxTPoint2d<T> across(-direction.y, direction.x);
    DirectionCone<T> cone{apex, cosine * direction + sine * across, cosine * direction - sine * across};
    // The first edge was built on the left. For direction (1, 0) and sine 0.6 the edges are (0.8,
    // 0.6) and (0.8, -0.6) with cross product -0.96, so they swap.
    if (CrossProduct(cone.edge1, cone.edge2) < -epsilon<T>)
        std::swap(cone.edge1, cone.edge2);
    return cone;
}

template <class T>
bool IsInsideCone(const DirectionCone<T>& cone, const kxTPoint2d<T>& point)
{
    const kxTPoint2d<T> way = point - cone.apex;
    const T side1 = CrossProduct(cone.edge1, way);
    const T side2 = CrossProduct(cone.edge2, way);
    if (side1 > epsilon<T> && side2 < -epsilon<T>)
        return true;
    // The cross product is also about 0 behind the apex; the dot product rules that out. The apex
    // itself counts as inside.
    if (std::abs(side1) <= epsilon<T> && DotProduct(way, cone.edge1) >= -epsilon<T>)
        return true;
    return std::abs(side2) <= epsilon<T> && DotProduct(way, cone.edge2) >= -epsilon<T>;
}

template <class T>
bool NarrowCone(DirectionCone<T>& cone, const kxTPoint2d<T>& center, T radius)
{
    const kxTPoint2d<T> way = center - cone.apex;
    const T distance = way.Length();
    if (radius + epsilon<T> >= distance)
        return true;

    const DirectionCone<T> other = MakeTangentCone(cone.apex, way, std::min<T>(1, radius / distance));
    const auto isInside = [](const DirectionCone<T>& in, const kxTPoint2d<T>& edge)
    { return IsInsideCone(in, in.apex + edge); };
    if (isInside(other, cone.edge1) && isInside(other, cone.edge2))
        return true;
    // Both tests need the cone as it came, so they run before either edge changes. From -30 to 30
    // degrees, overlapped with 10 to 50, 10 to 30 remains.
    const bool takesEdge1 = isInside(cone, other.edge1);
    const bool takesEdge2 = isInside(cone, other.edge2);
    if (takesEdge1)
        cone.edge1 = other.edge1;
    if (takesEdge2)
        cone.edge2 = other.edge2;
    return takesEdge1 || takesEdge2;
}

template <class T>
DiscCrossing<T> CrossRayWithDisc(const kxTPoint2d<T>& origin, const kxTPoint2d<T>& direction,
                                 const kxTPoint2d<T>& center, T radius)
{
    if (direction.SquaredLength() == 0)
        throw misc::kxException(0, L"Can`t use zero length crossing ray");
    const kxTPoint2d<T> unit = direction / direction.Length();
    const kxTPoint2d<T> way = center - origin;
    const T distance = way.Length();
    if (radius > distance)
        return {origin, origin + radius * unit};

    // Signed distance of the center from the line of the ray. For origin (0, 0), direction (1, 0),
    // center (10, 3) and radius 5 it is -3, so half is 4 and the crossing runs from (6, 0) to (14,
    // 0).
    const T height = CrossProduct(way, unit);
    if (std::abs(height) > radius + epsilon<T>)
        return {};
    if (std::abs(height) <= epsilon<T>)
    {
        const kxTPoint2d<T> toCenter = way.GetNormalized();
        return {origin + (distance - radius) * toCenter, origin + (distance + radius) * toCenter};
    }
    const kxTPoint2d<T> foot = DotProduct(way, unit) * unit;
    const T toFoot = foot.Length();
    if (toFoot <= epsilon<T>)
        return {};
    // The height may exceed the radius by the tolerance; without the 0 the root would then be
    // taken of a negative number.
    const T half = std::sqrt(std::max<T>(0, radius * radius - height * height));
    return {origin + (toFoot - half) * (foot / toFoot), origin + (toFoot + half) * (foot / toFoot)};
}

template <class T>
std::array<DiscCrossing<T>, 2> CrossConeWithDisc(const DirectionCone<T>& cone, const kxTPoint2d<T>& center, T radius)
{
    return {CrossRayWithDisc(cone.apex, cone.edge1, center, radius),
            CrossRayWithDisc(cone.apex, cone.edge2, center, radius)};
}

#define KX_INSTANTIATE(T)                                                                                              \
    template DirectionCone<T> MakeTangentCone(const kxTPoint2d<T>&, const kxTPoint2d<T>&, T);                          \
    template bool IsInsideCone(const DirectionCone<T>&, const kxTPoint2d<T>&);                                         \
    template bool NarrowCone(DirectionCone<T>&, const kxTPoint2d<T>&, T);                                              \
    template DiscCrossing<T> CrossRayWithDisc(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&, T);    \
    template std::array<DiscCrossing<T>, 2> CrossConeWithDisc(const DirectionCone<T>&, const kxTPoint2d<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
