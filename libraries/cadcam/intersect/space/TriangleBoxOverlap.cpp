/*
 * Tests a triangle against a box by looking for a direction along which their shadows don't meet.
 * One template holds the whole test and gets the box's axes as a policy type, so that the aligned
 * box runs through the same steps with cheaper arithmetic. It stops at the first direction that
 * separates the two; only when none of the thirteen does is the answer an overlap.
 */
#include "cadcam/intersect/space/TriangleBoxOverlap.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

/// What the test asks of the box's axes. Those of an aligned box need no multiplications.
template <class T>
struct OrientedAxes
{
    const kxBoxAxes3d<T>& axes;

    kxTPoint3d<T> GetAxis(int index) const { return axes[index]; }
    kxTPoint3d<T> Cross(const kxTPoint3d<T>& edge, int index) const { return CrossProduct(edge, axes[index]); }
    kxTPoint3d<T> GetCoordinates(const kxTPoint3d<T>& vector) const
    {
        return {DotProduct(vector, axes[0]), DotProduct(vector, axes[1]), DotProduct(vector, axes[2])};
    }
};

template <class T>
struct AlignedAxes
{
    static kxTPoint3d<T> GetAxis(int index) { return {T(index == 0), T(index == 1), T(index == 2)}; }
    static kxTPoint3d<T> Cross(const kxTPoint3d<T>& edge, int index)
    {
        // These are the cross products of the edge and the axis with the zeros and ones worked
        // out: (x, y, z) and (1, 0, 0) give (0, z, -y).
        if (index == 0)
            return {0, edge.z, -edge.y};
        return index == 1 ? kxTPoint3d<T>(-edge.z, 0, edge.x) : kxTPoint3d<T>(edge.y, -edge.x, 0);
    }
    static kxTPoint3d<T> GetCoordinates(const kxTPoint3d<T>& vector) { return vector; }
};

/// A triangle and a box are apart exactly when they are so along the triangle's normal, an axis of the
/// box, or a vector perpendicular to an edge of each.
template <class T, class Axes>
bool DoOverlap(const kxTriangle3d<T>& triangle, const kxTPoint3d<T>& center, const Axes& axes,
               const kxTPoint3d<T>& halfExtents)
{
    // The direction needs no unit length, since all the values compared grow with it. An edge
    // parallel to an axis gives a zero direction, for which they are all 0 and nothing is
    // separated, so it needs no special case.
    const auto areApartAlong = [&](const kxTPoint3d<T>& direction)
    {
        const kxTPoint3d<T> share = axes.GetCoordinates(direction);
        // Half the width of the box's shadow. For an aligned box with half extents (1, 2, 3) and
        // the direction (1, 1, 0) it is 1 + 2 = 3.
        const T reach =
            std::abs(share.x) * halfExtents.x + std::abs(share.y) * halfExtents.y + std::abs(share.z) * halfExtents.z;
        const T middle = DotProduct(direction, center);
        // The list form of minmax returns values; the form with two arguments would return
        // references.
        const auto [low, high] = std::minmax({DotProduct(direction, triangle[0]), DotProduct(direction, triangle[1]),
                                              DotProduct(direction, triangle[2])});
        // Both comparisons are strict, so shadows that just touch don't separate.
        return low > middle + reach || middle - reach > high;
    };

    const kxTPoint3d<T> edges[] = {triangle[1] - triangle[0], triangle[2] - triangle[0], triangle[2] - triangle[1]};
    if (areApartAlong(CrossProduct(edges[0], edges[1])))
        return false;
    for (int i = 0; i < 3; ++i)
        if (areApartAlong(axes.GetAxis(i)))
            return false;
    for (const kxTPoint3d<T>& edge : edges)
        for (int i = 0; i < 3; ++i)
            if (areApartAlong(axes.Cross(edge, i)))
                return false;
    return true;
}

} // namespace

template <class T>
bool kxTriangleBoxOverlap(const kxTriangle3d<T>& triangle, const kxTPoint3d<T>& center, const kxBoxAxes3d<T>& axes,
                          const kxTPoint3d<T>& halfExtents)
{
    // Only axes in this order and direction take the shorter way; the same box with swapped or
    // reversed axes gets its answer from the oriented test.
    const bool isAligned = axes == kxBoxAxes3d<T>{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    return isAligned ? kxTriangleAlignedBoxOverlap(triangle, center, halfExtents)
                     : kxTriangleOrientedBoxOverlap(triangle, center, axes, halfExtents);
}

template <class T>
bool kxTriangleAlignedBoxOverlap(const kxTriangle3d<T>& triangle, const kxTPoint3d<T>& center,
                                 const kxTPoint3d<T>& halfExtents)
{
    return DoOverlap(triangle, center, AlignedAxes<T>(), halfExtents);
}

template <class T>
bool kxTriangleOrientedBoxOverlap(const kxTriangle3d<T>& triangle, const kxTPoint3d<T>& center,
                                  const kxBoxAxes3d<T>& axes, const kxTPoint3d<T>& halfExtents)
{
    return DoOverlap(triangle, center, OrientedAxes<T>{axes}, halfExtents);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool kxTriangleBoxOverlap(const kxTriangle3d<T>&, const kxTPoint3d<T>&, const kxBoxAxes3d<T>&,            \
                                       const kxTPoint3d<T>&);                                                          \
    template bool kxTriangleAlignedBoxOverlap(const kxTriangle3d<T>&, const kxTPoint3d<T>&, const kxTPoint3d<T>&);     \
    template bool kxTriangleOrientedBoxOverlap(const kxTriangle3d<T>&, const kxTPoint3d<T>&, const kxBoxAxes3d<T>&,    \
                                               const kxTPoint3d<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
