#pragma once

#include "cadcam/cutters/kx2dCutter.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <algorithm>
#include <type_traits>

/// Tells whether geometry lies inside the union of cutters. Those of AddCutters together cover exactly what
/// is nearer to a chain than the radius.
namespace intersect
{

/// Around every element and vertex. An empty contour throws kxException.
template <class T>
void AddCutters(CutterList<T>& cutters, const cadcam::kx2dContour<T>& contour, std::type_identity_t<T> radius);
/// Around every segment and point, if there is any.
template <class T>
void AddCutters(CutterList<T>& cutters, const cadcam::kx2dPolyLine<T>& polyLine, std::type_identity_t<T> radius);
template <class T, class Chain>
void AddCutters(CutterList<T>& cutters, const std::vector<Chain>& chains, std::type_identity_t<T> radius)
{
    for (const Chain& chain : chains)
        AddCutters(cutters, chain, radius);
}

/// The parts of a line or arc that no cutter covers, as ParameterIntervals.h describes them. Other kinds
/// throw "Not implemented".
template <class T>
std::vector<T> GetIntervalsOutsideCutters(const cadcam::kx2dGeometry<T>& geometry, const CutterList<T>& cutters);
/// Looks only at the cutters nearby.
template <class T>
std::vector<T> GetIntervalsOutsideCutters(const cadcam::kx2dGeometry<T>& geometry, const CutterTree<T>& cutters);

/// Of a line or arc, a polyline, a contour, or several of these; the cutters are a list or a tree.
template <class T, class Cutters>
bool IsGeometryWithinCutters(const cadcam::kx2dGeometry<T>& geometry, const Cutters& cutters)
{
    return GetIntervalsOutsideCutters(geometry, cutters).empty();
}
template <class T, class Cutters>
bool IsGeometryWithinCutters(const cadcam::kx2dContour<T>& contour, const Cutters& cutters)
{
    return std::ranges::all_of(contour.GetElements(),
                               [&](const auto& element) { return IsGeometryWithinCutters(*element, cutters); });
}
template <class T, class Cutters>
bool IsGeometryWithinCutters(const cadcam::kx2dPolyLine<T>& polyLine, const Cutters& cutters)
{
    const auto& points = polyLine.GetPoints();
    if (points.size() == 1)
        return IsGeometryWithinCutters(cadcam::kx2dLine<T>(points[0], points[0]), cutters);
    return std::all_of(polyLine.LinesBegin(), polyLine.LinesEnd(),
                       [&](const auto& segment) { return IsGeometryWithinCutters(segment, cutters); });
}
template <class Chain, class Cutters>
bool IsGeometryWithinCutters(const std::vector<Chain>& chains, const Cutters& cutters)
{
    return std::ranges::all_of(chains, [&](const Chain& chain) { return IsGeometryWithinCutters(chain, cutters); });
}

} // namespace intersect
