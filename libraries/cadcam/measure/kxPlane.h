#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

namespace cadcam
{

/// The points whose dot product with the unit normal is the offset.
template <class T>
struct kxPlane
{
    kxTPoint3d<T> normal;
    T offset = 0;

    /// Positive on the side that the normal points to.
    T GetSignedDistance(const kxTPoint3d<T>& point) const { return DotProduct(normal, point) - offset; }
    kxTPoint3d<T> Project(const kxTPoint3d<T>& point) const { return point - GetSignedDistance(point) * normal; }
};

/// The normal may have any length that isn't next to 0, else "Can't build plane."
template <class T>
kxPlane<T> MakePlaneFromNormalAndPoint(const kxTPoint3d<T>& normal, const kxTPoint3d<T>& point);

} // namespace cadcam
