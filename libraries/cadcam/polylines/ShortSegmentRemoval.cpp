/*
 * Thins out points that lie too close together and drops polylines that have no extent left. The
 * work on a single polyline is done in one function; the others run it over a set, derive its
 * tolerance from the longest segment, or wrap it so that closed polylines stay closed. Thinning
 * that returns a list keeps one entry for each input, while the functions that change a list in
 * place may shorten it, which shifts the indices.
 */
#include "cadcam/polylines/ShortSegmentRemoval.h"

#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/polylines/kxPolyLineUtils.h"

#include <algorithm>

namespace cadcam
{

template <class T>
kx2dPolyLine<T> RemoveShortSegments(const kx2dPolyLine<T>& polyLine, T tolerance)
{
    const auto& points = polyLine.GetPoints();
    if (points.size() <= 2)
        return polyLine;
    kx2dPolyLine<T> result({points.front()});
    auto& kept = result.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        // Measured from the last kept point, not the previous one, so short steps add up: with a
        // tolerance of 1, the points 0, 0.4, 0.8, 1.2, 5 lose 0.4 and 0.8, but 1.2 stays.
        const bool isClose = (points[i] - kept.back()).Length() < tolerance;
        const bool isLast = i + 1 == points.size();
        if (isClose && !isLast)
            continue;
        // The last point takes the place of the one that it is close to.
        if (isClose && kept.size() > 1)
            kept.pop_back();
        // With a tolerance of 1, the points 0, 5, 5.3 become 0, 5.3. The first point is never
        // taken out for the last; both stay unless they coincide.
        AddPointIfDistinct(result, points[i]);
    }
    return result;
}

template <class T>
std::vector<kx2dPolyLine<T>> RemoveShortSegments(const std::vector<kx2dPolyLine<T>>& polyLines, T tolerance)
{
    std::vector<kx2dPolyLine<T>> result;
    result.reserve(polyLines.size());
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        result.push_back(RemoveShortSegments(polyLine, tolerance));
    return result;
}

template <class T>
void RemoveShortSegmentsInPlace(kx2dPolyLine<T>& polyLine, T tolerance)
{
    auto& points = polyLine.GetPoints();
    if (points.empty())
        return;
    bool isClosed = polyLine.IsClosed();
    // Ends exactly the tolerance apart still count. The last point goes, as Close() below joins
    // the polyline at its first one.
    if (!isClosed && (points.back() - points.front()).SquaredLength() <= tolerance * tolerance)
    {
        points.pop_back();
        isClosed = true;
    }
    polyLine = RemoveShortSegments(polyLine, tolerance);
    if (!isClosed)
        return;
    const auto isAtStart = [&](const kxTPoint2d<T>& point) { return DoPointsCoincide(point, points.front()); };
    // Also true when no points are left, and then front() isn't called. A closed outline smaller
    // than the tolerance is down to its first point here and gets cleared.
    if (std::ranges::all_of(points, isAtStart))
        points.clear();
    else
        polyLine.Close();
}

template <class T>
void RemoveShortSegmentsInPlace(std::vector<kx2dPolyLine<T>>& polyLines, T tolerance)
{
    for (kx2dPolyLine<T>& polyLine : polyLines)
        RemoveShortSegmentsInPlace(polyLine, tolerance);
    std::erase_if(polyLines, [](const kx2dPolyLine<T>& polyLine) { return polyLine.GetPoints().empty(); });
}

template <class T>
std::vector<kx2dPolyLine<T>> RemoveNegligibleSegments(const std::vector<kx2dPolyLine<T>>& polyLines)
{
    T longest = 0;
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        if (polyLine.GetPoints().size() >= 2)
            longest = std::max(longest, kxPolyLineUtils::GetMaxSegmentLength(polyLine));
    // A longest segment of 1000 gives a limit of 1e-7. If no segment has a length, the limit is 0
    // and no point counts as close, though coinciding ones are still left out when added.
    return RemoveShortSegments(polyLines, longest * T(1e-10));
}

template <class T>
void RemoveDegeneratePolyLines(std::vector<kx2dPolyLine<T>>& polyLines, bool onlyClosed)
{
    // Collected apart and swapped in at the end, so that a throw from GetArea leaves the caller's
    // list as it was.
    std::vector<kx2dPolyLine<T>> kept;
    for (const kx2dPolyLine<T>& polyLine : polyLines)
    {
        if (polyLine.GetPoints().empty())
            continue;
        const bool isMeasured = !onlyClosed || polyLine.IsClosed();
        if (!isMeasured || GetArea(polyLine) > GeometryConstants<T>::relativeTolerance)
            kept.push_back(polyLine);
    }
    polyLines.swap(kept);
}

// The templates are defined in a .cpp file, so other files can link them only for the types
// instantiated here. A new one needs a line in this list.
#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dPolyLine<T> RemoveShortSegments(const kx2dPolyLine<T>&, T);                                           \
    template std::vector<kx2dPolyLine<T>> RemoveShortSegments(const std::vector<kx2dPolyLine<T>>&, T);                 \
    template void RemoveShortSegmentsInPlace(kx2dPolyLine<T>&, T);                                                     \
    template void RemoveShortSegmentsInPlace(std::vector<kx2dPolyLine<T>>&, T);                                        \
    template std::vector<kx2dPolyLine<T>> RemoveNegligibleSegments(const std::vector<kx2dPolyLine<T>>&);               \
    template void RemoveDegeneratePolyLines(std::vector<kx2dPolyLine<T>>&, bool);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
