#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

/// The convex hull of points in the plane, and the rectangle of least area about it.
namespace cadcam
{

/// The halves of the hull, both counter-clockwise: the lower one runs from the first point in the
/// order of x and y to the last, the upper one back. No three points of a half lie on one line.
/// misc::kxException 3514 for a point that isn't finite.
template <class T>
void ConvexHullChains(const std::vector<kxTPoint2d<T>>& points, std::vector<kxTPoint2d<T>>& lower,
                      std::vector<kxTPoint2d<T>>& upper);

/// The closed hull, counter-clockwise from its first point in the order of x and y.
/// kxcadcamException 2216 when all points are one.
template <class T>
void ConvexHullPolyLine(const std::vector<kxTPoint2d<T>>& points, kx2dPolyLine<T>& hull);

/// Removes points within 1e-6 of the one before. The ends of the chain stay.
template <class T>
void RemoveNearDuplicateHullPoints(std::vector<kxTPoint2d<T>>& chain);

/// All points corner + a * firstAxis + b * secondAxis with a and b from 0 to the lengths.
template <class T>
struct kxMinAreaRectangle
{
    kxTPoint2d<T> firstAxis; ///< unit vectors, the second a quarter turn further
    kxTPoint2d<T> secondAxis;
    kxTPoint2d<T> corner;
    T firstLength = 0;
    T secondLength = 0;

    T GetArea() const { return firstLength * secondLength; }
};

/// Its first axis points into the first quadrant, and along the x axis when no other is better. All
/// zero for halves of fewer than two points; kxcadcamException 2189 when these are equal.
template <class T>
kxMinAreaRectangle<T> MinAreaRectangle(const std::vector<kxTPoint2d<T>>& lower,
                                       const std::vector<kxTPoint2d<T>>& upper);

} // namespace cadcam
