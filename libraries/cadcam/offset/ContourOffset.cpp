/*
 * Offsets contours and polylines by a distance and returns the result in either form. Polylines
 * are cleaned and turned into contours, kx2dContourOffsetterImpl does the offset, and where lines
 * are wanted the outcome is polygonized within a tolerance. Several functions skip the offset when
 * the distance is next to nothing, but they differ in what counts as that: a constant of the
 * number type or the caller's tolerance.
 */
#include "cadcam/offset/ContourOffset.h"

#include "cadcam/contours/nesting/MultipleClosedPolyLines.h"
#include "cadcam/contours/pieces/CheckFinite.h"
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/contours/repair/kxPolygonizerUtils.h"
#include "cadcam/offset/kx2dContourOffsetterImpl.h"
#include "cadcam/polylines/PolyLineConversion.h"

#include <cmath>

namespace cadcam
{

namespace
{

template <class T>
bool IsNothing(T distance)
{
    return std::abs(distance) <= GeometryConstants<T>::relativeTolerance;
}

template <class T>
std::vector<kx2dPolyLine<T>> ToPolyLines(const std::vector<kx2dContour<T>>& contours, T tolerance)
{
    // Checked ahead of the early return, so that a bad tolerance doesn't go unnoticed just because
    // the offset left no contours.
    CheckFinite(tolerance);
    if (contours.empty())
        return {};
    return kxPolygonizerUtils::PolygonizeIntersectionFree(contours, tolerance, false, true);
}

} // namespace

// The distance takes no part in deducing T, so contours in float accept a distance in double.
template <class T>
std::vector<kx2dContour<T>> Offset2dContour(const std::vector<kx2dContour<T>>& contours,
                                            std::type_identity_t<T> distance)
{
    return IsNothing(distance) ? contours : kx2dContourOffsetterImpl::OffsetContours(contours, distance);
}

// Has no shortcut for a tiny distance: even zero goes to the offsetter. Offset2dPolyLinesLeft
// makes that test itself.
template <class T>
std::vector<kx2dContour<T>> Offset2dContourLeft(const std::vector<kx2dContour<T>>& contours,
                                                std::type_identity_t<T> distance)
{
    return kx2dContourOffsetterImpl::OffsetContoursLeft(contours, distance);
}

template <class T>
std::vector<kx2dPolyLine<T>> Offset2dContourToPolyLines(const std::vector<kx2dContour<T>>& contours,
                                                        std::type_identity_t<T> distance,
                                                        std::type_identity_t<T> tolerance)
{
    return ToPolyLines(Offset2dContour(contours, distance), tolerance);
}

template <class T>
std::vector<kx2dContour<T>> Reoffset2dContours(const std::vector<kx2dContour<T>>& contours,
                                               std::type_identity_t<T> distance)
{
    // A distance of 2 goes by -2 first, then by 2. The second pass sees only what the first has
    // left, so a contour that vanished doesn't come back.
    return Offset2dContour(Offset2dContour(contours, -distance), distance);
}

template <class T>
std::vector<kx2dContour<T>> Offset2dPolyLines(const std::vector<kx2dPolyLine<T>>& polyLines,
                                              std::type_identity_t<T> distance)
{
    // Without an offset the lines are converted as they are, with no cleaning that could change
    // their points.
    return IsNothing(distance) ? PolyLinesToContours(polyLines)
                               : Offset2dContour(CleanPolyLinesToContours(polyLines), distance);
}

template <class T>
std::vector<kx2dPolyLine<T>> Offset2dPolyLinesToPolyLines(const std::vector<kx2dPolyLine<T>>& polyLines,
                                                          std::type_identity_t<T> distance,
                                                          std::type_identity_t<T> tolerance)
{
    // Has to come before the comparison: under an infinite tolerance each finite distance would
    // count as nothing, and the lines would come back without their offset.
    CheckFinite(tolerance);
    // The limit here is the tolerance itself: at 0.01, a distance of -0.01 returns the lines as
    // they came, while 0.02 offsets them.
    return std::abs(distance) <= tolerance
               ? polyLines
               : Offset2dContourToPolyLines(CleanPolyLinesToContours(polyLines), distance, tolerance);
}

template <class T>
std::vector<kx2dMultipleClosedPolyLine<T>>
Offset2dMultipleClosedPolyLines(const std::vector<kx2dMultipleClosedPolyLine<T>>& regions,
                                std::type_identity_t<T> distance, std::type_identity_t<T> tolerance)
{
    CheckFinite(tolerance);
    // The call below makes the same test, but its result would still have been flattened and built
    // up again. Leaving here keeps the regions as they came.
    if (std::abs(distance) <= tolerance)
        return regions;
    // The lines of all regions are offset in one call. What comes back is a flat list that doesn't
    // tell which lines belong together, so the regions are built anew from it.
    return BuildMultipleClosedPolyLines(
        Offset2dPolyLinesToPolyLines(FlattenMultipleClosedPolyLines(regions), distance, tolerance), 2, false);
}

template <class T>
std::vector<kx2dPolyLine<T>> Offset2dPolyLinesLeft(const std::vector<kx2dPolyLine<T>>& polyLines,
                                                   std::type_identity_t<T> distance, std::type_identity_t<T> tolerance)
{
    // Unlike in Offset2dPolyLinesToPolyLines, a distance below the tolerance is still offset
    // unless IsNothing holds. In that case the tolerance isn't checked either.
    return IsNothing(distance)
               ? polyLines
               : ToPolyLines(Offset2dContourLeft(CleanPolyLinesToContours(polyLines), distance), tolerance);
}

template <class T>
std::vector<kx2dContour<T>> CleanPolyLinesToContours(const std::vector<kx2dPolyLine<T>>& polyLines)
{
    // This is where the functions that clean get their coordinates checked. Where they return
    // early for a tiny distance, the lines pass unchecked.
    CheckFinite(polyLines);
    // A float has about seven digits: next to 1000 its neighbouring values are some 6e-5 apart,
    // far too coarse for 1e-7.
    constexpr T tolerance = std::is_same_v<T, float> ? T(1e-4) : T(1e-7);
    std::vector<kx2dPolyLine<T>> cleaned = polyLines;
    for (kx2dPolyLine<T>& polyLine : cleaned)
        kxParallelSegmentsEliminator::EliminateOnPolyLine(polyLine, tolerance, false);
    return PolyLinesToContours(cleaned);
}

// The templates have their bodies here, so a new one needs its line in this list before other
// sources can link to it.
#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<kx2dContour<T>> Offset2dContour(const std::vector<kx2dContour<T>>&, T);                       \
    template std::vector<kx2dContour<T>> Offset2dContourLeft(const std::vector<kx2dContour<T>>&, T);                   \
    template std::vector<kx2dPolyLine<T>> Offset2dContourToPolyLines(const std::vector<kx2dContour<T>>&, T, T);        \
    template std::vector<kx2dContour<T>> Reoffset2dContours(const std::vector<kx2dContour<T>>&, T);                    \
    template std::vector<kx2dContour<T>> Offset2dPolyLines(const std::vector<kx2dPolyLine<T>>&, T);                    \
    template std::vector<kx2dPolyLine<T>> Offset2dPolyLinesToPolyLines(const std::vector<kx2dPolyLine<T>>&, T, T);     \
    template std::vector<kx2dMultipleClosedPolyLine<T>> Offset2dMultipleClosedPolyLines(                               \
        const std::vector<kx2dMultipleClosedPolyLine<T>>&, T, T);                                                      \
    template std::vector<kx2dPolyLine<T>> Offset2dPolyLinesLeft(const std::vector<kx2dPolyLine<T>>&, T, T);            \
    template std::vector<kx2dContour<T>> CleanPolyLinesToContours(const std::vector<kx2dPolyLine<T>>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
