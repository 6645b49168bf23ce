/*
 * Turns contours into cleaned polylines and, where chords make them cross, moves them apart until
 * a check passes. PolygonizeIntersectionFree first settles whether crossings between contours may
 * stay, then takes the result of ContoursToPolyLines as it is if the check finds nothing.
 * Otherwise it has the crossings resolved to touching points and tries growing shifts of these,
 * with the same check after each.
 */
#include "cadcam/contours/repair/kxPolygonizerUtils.h"

#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/geometry/generic/kxGeometryUtils.h"
#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/intersect/selfintersection/kx2dSelfintersectionResolver.h"
#include "cadcam/polylines/ShortSegmentRemoval.h"
#include "misc/errors/kxException.h"

#include <algorithm>

namespace cadcam
{

template <class T>
std::vector<kx2dPolyLine<T>> ContoursToPolyLines(const std::vector<kx2dContour<T>>& contours,
                                                 const PolyLineCleaning<T>& cleaning)
{
    std::vector<kx2dPolyLine<T>> polyLines;
    for (const kx2dContour<T>& contour : contours)
    {
        kx2dPolyLine<T> polyLine = kx2dGeometryPolygonizer<T>::ToPolyLine(contour, cleaning.chordTolerance);
        if (polyLine.GetPoints().size() < 2)
            continue;
        // Closing comes before the cleaning, and the size test below depends on it.
        if (kxGeometryUtils::IsGeometryClosed(contour, GeometryConstants<T>::relativeTolerance))
            polyLine.Close();
        polyLine = RemoveShortSegments(polyLine, cleaning.shortestSegment);
        if (cleaning.removeParallelSegments)
            kxParallelSegmentsEliminator::EliminateOnPolyLine(polyLine, cleaning.shortestSegment, false);
        const std::size_t size = polyLine.GetPoints().size();
        // Counted after the cleaning, which can drop points. A closed polyline repeats its start,
        // so A, B, A has three points and bounds nothing, while a triangle A, B, C, A has four and
        // stays.
        if (size > 3 || (size > 1 && !polyLine.IsClosed()))
            polyLines.push_back(std::move(polyLine));
    }
    return polyLines;
}

template <class T>
bool AnyContoursIntersect(const std::vector<kx2dContour<T>>& contours)
{
    // Starting behind the contour compares a pair once and no contour with itself, so one that
    // crosses only itself doesn't count.
    for (auto contour = contours.begin(); contour != contours.end(); ++contour)
        if (std::any_of(std::next(contour), contours.end(),
                        [&](const kx2dContour<T>& other) { return kxIsIntersect::CheckContours(*contour, other); }))
            return true;
    return false;
}

template <class T>
std::vector<kx2dPolyLine<T>> kxPolygonizerUtils::PolygonizeIntersectionFree(const std::vector<kx2dContour<T>>& contours,
                                                                            std::type_identity_t<T> tolerance,
                                                                            bool removeParallelSegments,
                                                                            bool allowCrossingContours)
{
    // One meeting pair drops the check between polylines for the whole set. If the contours don't
    // meet, a crossing between polylines comes from the chords and is still refused.
    const bool mayCross = allowCrossingContours && AnyContoursIntersect(contours);
    const auto isIntersecting = [mayCross](const std::vector<kx2dPolyLine<T>>& polyLines)
    {
        return mayCross
                   ? std::ranges::any_of(polyLines, [](const kx2dPolyLine<T>& polyLine)
                                         { return kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(polyLine); })
                   : kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(polyLines);
    };
    const std::vector<kx2dPolyLine<T>> plain =
        ContoursToPolyLines<T>(contours, {tolerance / 2, tolerance / 1000, removeParallelSegments});
    if (!isIntersecting(plain))
        return plain;
    std::vector<kx2dPolyLine<T>> touching;
    kx2dSelfintersectionResolver::ResolveToTouching(plain, touching);
    // The smallest shift comes first. A tolerance of 0.128 gives 0.001, 0.002 and so on up to
    // 0.032, which together with the chord tolerance of 0.064 makes 0.096 and stays below the
    // whole.
    for (const T share : {128, 64, 32, 16, 8, 4})
    {
        // A fresh copy for each try keeps the shifts from adding up. If resolving left nothing,
        // the loop runs out and the exception follows.
        std::vector<kx2dPolyLine<T>> resolved = touching;
        if (!resolved.empty() && kx2dSelfintersectionResolver::ShiftTouchingPoints(resolved, tolerance / share) &&
            !isIntersecting(resolved))
            return resolved;
    }
    throw misc::kxException(0, L"cadcam::kxPolygonizerUtils::PolygonizeIntersectionFree: "
                               L"Unable to produce non-self-intersecting polyline");
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<kx2dPolyLine<T>> ContoursToPolyLines(const std::vector<kx2dContour<T>>&,                      \
                                                              const PolyLineCleaning<T>&);                             \
    template bool AnyContoursIntersect(const std::vector<kx2dContour<T>>&);                                            \
    template std::vector<kx2dPolyLine<T>> kxPolygonizerUtils::PolygonizeIntersectionFree(                              \
        const std::vector<kx2dContour<T>>&, T, bool, bool);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
