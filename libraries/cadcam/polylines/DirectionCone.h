#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"

#include <array>

/// The directions in which one straight segment can pass a row of points closely enough.
namespace cadcam
{

/// From the first edge counter-clockwise to the second. The edges are of any length.
template <class T>
struct DirectionCone
{
    kxTPoint2d<T> apex;
    kxTPoint2d<T> edge1;
    kxTPoint2d<T> edge2;
};

/// Where a ray enters and leaves a disc.
template <class T>
struct DiscCrossing
{
    kxTPoint2d<T> entry{noPoint, noPoint};
    kxTPoint2d<T> exit{noPoint, noPoint};

    /// The coordinates that stand for no crossing.
    static constexpr T noPoint = GeometryConstants<T>::noDistance;

    bool Exists() const { return !(entry.x == noPoint && exit.x == noPoint); }
};

/// Around a direction, given the sine of the angle between it and the edges. For a disc of this radius
/// in this distance, radius / distance makes the edges tangents.
template <class T>
DirectionCone<T> MakeTangentCone(const kxTPoint2d<T>& apex, const kxTPoint2d<T>& direction, T sine);

template <class T>
bool IsInsideCone(const DirectionCone<T>& cone, const kxTPoint2d<T>& point);

/// Leaves the directions that also meet the disc. False, and the cone as it was, when there is none.
template <class T>
bool NarrowCone(DirectionCone<T>& cone, const kxTPoint2d<T>& center, T radius);

/// From inside the disc the ray counts from its origin, for the length of a radius. kxException for
/// a ray without direction.
template <class T>
DiscCrossing<T> CrossRayWithDisc(const kxTPoint2d<T>& origin, const kxTPoint2d<T>& direction,
                                 const kxTPoint2d<T>& center, T radius);
/// Of the rays along both edges.
template <class T>
std::array<DiscCrossing<T>, 2> CrossConeWithDisc(const DirectionCone<T>& cone, const kxTPoint2d<T>& center, T radius);

/// 1e-6 in float and 1e-12 in double count as nothing.
template <class T>
bool IsPointWithinDistance(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, T distance)
{
    return (a - b).Length() <= distance + GeometryConstants<T>::relativeTolerance;
}

} // namespace cadcam
