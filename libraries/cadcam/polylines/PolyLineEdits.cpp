/*
 * Finds and removes points that run back on horizontal stretches, turns a polyline about the
 * origin, and tests whether it is convex. The functions are independent, except that the removal
 * takes its indices from the search and relies on their ascending order. Removal and rotation
 * change the points in place.
 */
#include "cadcam/polylines/PolyLineEdits.h"

#include "misc/math/FastTrigonometry.h"
#include "misc/units/Angles.h"

#include <algorithm>

namespace cadcam
{

namespace
{

template <class T>
constexpr T epsilon = GeometryConstants<T>::relativeTolerance;

} // namespace

template <class T>
std::vector<std::size_t> FindHorizontalBacktrackPoints(const kx2dPolyLine<T>& polyLine)
{
    const auto& points = polyLine.GetPoints();
    std::vector<std::size_t> found;
    for (std::size_t first = 0, end = 0; first < points.size(); first = end)
    {
        // Compares with the first point of the run, not with the neighbor, so small steps can't
        // add up to a slope.
        for (end = first + 1; end < points.size() && std::abs(points[end].y - points[first].y) <= epsilon<T>;)
            ++end;
        // The list form of minmax returns copies; the form with two arguments would leave
        // references to temporaries that are gone.
        const auto [low, high] = std::minmax({std::abs(points[first].x), std::abs(points[end - 1].x)});
        for (std::size_t i = first + 1; i + 1 < end; ++i)
        {
            const T distance = std::abs(points[i].x);
            // Between ends at x = 1 and x = 3 a point at 2 stays and one at 5 is found, as is one
            // level with an end.
            if (!(low < distance - epsilon<T> && distance < high - epsilon<T>))
                found.push_back(i);
        }
    }
    return found;
}

template <class T>
bool RemoveHorizontalBacktrackPoints(kx2dPolyLine<T>& polyLine)
{
    const std::vector<std::size_t> found = FindHorizontalBacktrackPoints(polyLine);
    auto& points = polyLine.GetPoints();
    auto next = found.begin();
    std::size_t kept = 0;
    // Kept points move forward over the gaps. The write index never passes i, so no point is
    // overwritten before it is read.
    for (std::size_t i = 0; i < points.size(); ++i)
        if (next != found.end() && *next == i)
            ++next;
        else
            points[kept++] = points[i];
    points.resize(kept);
    return !found.empty();
}

template <class T>
void RotatePolyLine(kx2dPolyLine<T>& polyLine, T angle)
{
    if (std::abs(angle) <= epsilon<T>)
        return;
    const double radians = angle * measures::radiansPerDegree<T>;
    const T cosine = static_cast<T>(mathdef::FastCos(radians));
    const T sine = static_cast<T>(mathdef::FastSin(radians));
    for (kxTPoint2d<T>& point : polyLine.GetPoints())
        point = {point.x * cosine - point.y * sine, point.y * cosine + point.x * sine};
}

template <class T>
bool IsConvex(const kx2dPolyLine<T>& polyLine)
{
    const auto& points = polyLine.GetPoints();
    if (points.size() < 4)
        return true;
    // A closed polyline repeats its first point at the end. Counted twice, it would make an edge
    // without length and hide the corner there.
    const std::size_t count = points.size() - (polyLine.IsClosed() ? 1 : 0);
    bool isTurning = false, isLeft = false;
    for (std::size_t i = 0; i < count; ++i)
    {
        const T turn = Orientation(points[i], points[(i + 1) % count], points[(i + 2) % count]);
        if (turn == 0)
            continue;
        if (isTurning && isLeft != (turn > 0))
            return false;
        isTurning = true;
        isLeft = turn > 0;
    }
    return true;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<std::size_t> FindHorizontalBacktrackPoints(const kx2dPolyLine<T>&);                           \
    template bool RemoveHorizontalBacktrackPoints(kx2dPolyLine<T>&);                                                   \
    template void RotatePolyLine(kx2dPolyLine<T>&, T);                                                                 \
    template bool IsConvex(const kx2dPolyLine<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
