/*
 * Halves the longest edge of a triangle until its parts are small compared with the reach,
 * dropping on the way those that lie too far off. The visitor gets the remaining parts depth
 * first, and its Stop ends the whole recursion.
 */
#include "solid/convex/math/TriangleNearby.h"

#include <algorithm>

namespace convex
{

namespace
{

/// Of the longest edge of a part: fewer parts would be larger, and less exact.
constexpr double largestPart = 16;
/// Below this a part is exact enough, however little is near it.
constexpr double leastReach = 100;

SearchControl VisitParts(const Triangle& triangle, const Vector& place, double reach,
                         const std::function<SearchControl(const Triangle&)>& visitor)
{
    const auto length2 = [](const Vector& v) { return Dot(v, v); };
    double longest2 = -1;
    std::size_t first = 0;
    for (std::size_t i = 0; i < 3; ++i)
    {
        if (const double edge2 = length2(triangle[(i + 1) % 3] - triangle[i]); edge2 > longest2)
        {
            longest2 = edge2;
            first = i;
        }
    }
    const Vector& start = triangle[first];
    const Vector& end = triangle[(first + 1) % 3];
    const Vector& apex = triangle[(first + 2) % 3];
    // The sum is the same from either end, so a neighbour that runs along this edge the other way
    // is cut at the same point.
    const Vector middle = start * 0.5 + end * 0.5;

    constexpr double rounding = 1e-12;
    // A sphere around the middle with this radius holds all three corners, and so the whole part.
    const double radius = std::sqrt(std::max(longest2 / 4, length2(apex - middle)));
    if (Length(middle - place) > reach + radius * (1 + rounding))
        return SearchControl::Continue;
    // At a reach of 100, an edge of 5000 is halved to 2500 and then 1250, which is below 1600. A
    // reach that is NaN ends here too.
    if (!(longest2 > largestPart * largestPart * reach * reach))
        return visitor(triangle);
    return VisitParts({start, middle, apex}, place, reach, visitor) == SearchControl::Stop
               ? SearchControl::Stop
               : VisitParts({middle, end, apex}, place, reach, visitor);
}

} // namespace

SearchControl VisitNearbyParts(const Triangle& triangle, const Vector& place, double reach,
                               const std::function<SearchControl(const Triangle&)>& visitor)
{
    return VisitParts(triangle, place, std::max(reach, leastReach), visitor);
}

} // namespace convex
