/*
 * Groups loose polylines into regions by their nesting, and regroups, filters, orients and
 * flattens such regions. Building takes index groups from GetNestingGroups, copies the polylines
 * into regions and orients them all at the end; regrouping runs the same build on the contours of
 * each region. Functions that change the set of regions fill a new vector and swap it in last, so
 * a throw on the way leaves the caller's regions alone.
 */
#include "cadcam/contours/nesting/MultipleClosedPolyLines.h"

#include "cadcam/contours/nesting/ContourSelection.h"
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/intersect/selfintersection/kx2dSelfintersectionResolver.h"

namespace cadcam
{

template <class T>
std::vector<kx2dMultipleClosedPolyLine<T>> BuildMultipleClosedPolyLines(const std::vector<kx2dPolyLine<T>>& polyLines,
                                                                        std::size_t depthStep, bool validate)
{
    std::vector<kx2dMultipleClosedPolyLine<T>> regions;
    for (const auto& [members, depths] : kx2dContourUtils::GetNestingGroups(polyLines, depthStep, validate))
    {
        std::vector<kx2dPolyLine<T>> contours;
        // Copied in the order of the group, so that each contour stands at the same position as
        // its depth.
        for (const std::size_t i : members)
            contours.push_back(polyLines[i]);
        regions.emplace_back(contours, depths);
    }
    OrientMultipleClosedPolyLines(regions);
    return regions;
}

template <class T>
void RegroupMultipleClosedPolyLines(std::vector<kx2dMultipleClosedPolyLine<T>>& regions, std::size_t depthStep)
{
    // Zero means no change here, whereas the build below would take it as whole trees and orient
    // the contours anew.
    if (depthStep == 0)
        return;
    std::vector<kx2dMultipleClosedPolyLine<T>> regrouped;
    // Each region is built from its own contours only, so regions can be split but not merged.
    // With a step of 2, a region with depths 0, 1, 2 gives one of the first two contours and
    // another for the island.
    for (const kx2dMultipleClosedPolyLine<T>& region : regions)
        for (kx2dMultipleClosedPolyLine<T>& part : BuildMultipleClosedPolyLines(region.GetContours(), depthStep, false))
            regrouped.push_back(std::move(part));
    regions.swap(regrouped);
}

// The type of the area isn't deduced, so regions of float also accept a double literal.
template <class T>
void RemoveSmallContours(std::vector<kx2dMultipleClosedPolyLine<T>>& regions, std::type_identity_t<T> minimumArea)
{
    std::vector<kx2dMultipleClosedPolyLine<T>> kept;
    for (const kx2dMultipleClosedPolyLine<T>& region : regions)
    {
        kx2dMultipleClosedPolyLine<T> large;
        // Polylines with fewer than two points go before their area is asked for. The limit itself
        // goes too: with a minimum of 5, an area of 5 is dropped and 5.1 stays. The negated
        // comparison keeps a contour whose area isn't a number.
        for (const kx2dPolyLine<T>& contour : region.GetContours())
            if (contour.GetPoints().size() >= 2 && !(GetArea(contour) <= minimumArea))
                large.AddContour(contour);
        // A region that has lost all its contours goes as well, so the result may have fewer
        // regions than before.
        if (!large.IsEmpty())
            kept.push_back(std::move(large));
    }
    regions.swap(kept);
}

// Which contour belonged to which region, and at what depth, is lost; BuildMultipleClosedPolyLines
// has to find it again from the geometry.
template <class T>
std::vector<kx2dPolyLine<T>> FlattenMultipleClosedPolyLines(const std::vector<kx2dMultipleClosedPolyLine<T>>& regions)
{
    std::vector<kx2dPolyLine<T>> polyLines;
    for (const kx2dMultipleClosedPolyLine<T>& region : regions)
        polyLines.insert(polyLines.end(), region.GetContours().begin(), region.GetContours().end());
    return polyLines;
}

template <class T>
void CalculateInclusionNumbers(std::vector<kx2dMultipleClosedPolyLine<T>>& regions)
{
    for (kx2dMultipleClosedPolyLine<T>& region : regions)
        region.CalculateInclusionNumbers();
}

template <class T>
void OrientMultipleClosedPolyLines(std::vector<kx2dMultipleClosedPolyLine<T>>& regions)
{
    for (kx2dMultipleClosedPolyLine<T>& region : regions)
        region.Orient(true);
}

template <class T>
void ResolvePolyLineSelfIntersection(std::type_identity_t<T> tolerance, kx2dPolyLine<T>& polyLine)
{
    // A polyline that doesn't cross itself keeps its exact points, and the tolerance plays no part
    // for it.
    if (kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(polyLine))
        polyLine = kx2dSelfintersectionResolver::ResolveToPolyLine(polyLine, tolerance);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::vector<kx2dMultipleClosedPolyLine<T>> BuildMultipleClosedPolyLines(                                  \
        const std::vector<kx2dPolyLine<T>>&, std::size_t, bool);                                                       \
    template void RegroupMultipleClosedPolyLines(std::vector<kx2dMultipleClosedPolyLine<T>>&, std::size_t);            \
    template void RemoveSmallContours(std::vector<kx2dMultipleClosedPolyLine<T>>&, T);                                 \
    template std::vector<kx2dPolyLine<T>> FlattenMultipleClosedPolyLines(                                              \
        const std::vector<kx2dMultipleClosedPolyLine<T>>&);                                                            \
    template void CalculateInclusionNumbers(std::vector<kx2dMultipleClosedPolyLine<T>>&);                              \
    template void OrientMultipleClosedPolyLines(std::vector<kx2dMultipleClosedPolyLine<T>>&);                          \
    template void ResolvePolyLineSelfIntersection(T, kx2dPolyLine<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
