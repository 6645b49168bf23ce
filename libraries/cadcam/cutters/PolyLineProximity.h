#pragma once

#include "cadcam/cutters/CutterContainment.h"
#include "cadcam/cutters/kx2dArcStripCutter.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

#include <algorithm>
#include <type_traits>
#include <vector>

/// Whether geometries are within a distance of each other.
namespace intersect
{

/// Whether all of a, also between its points, is within the distance of b, but not the other way round. a
/// is a line or arc, a polyline, a contour, or several of these, b what AddCutters takes.
template <class A, class B, class T>
bool IsWithinDistance(const A& a, const B& b, T distance)
{
    CutterList<T> cutters;
    AddCutters(cutters, b, distance);
    return IsGeometryWithinCutters(a, CutterTree<T>(std::move(cutters)));
}
/// What reaches beyond the ends of the arc, as seen from its centre, is not within any distance.
template <class T>
bool IsWithinDistance(const cadcam::kx2dPolyLine<T>& a, const cadcam::kx2dArc<T>& b, T distance)
{
    const misc::kxAutoPointer<kx2dCutter<T>> strip(new kx2dArcStripCutter<T>(b, distance));
    return IsGeometryWithinCutters(a, CutterList<T>{strip});
}

// The rest is for polylines of the plane and of space.

/// Of any segment.
template <class PolyLine>
bool IsPointWithinDistance(const cadcam::PointOf<PolyLine>& point, const PolyLine& polyLine,
                           cadcam::ScalarOf<PolyLine> distance);
template <class PolyLine>
bool IsPointWithinDistance(const cadcam::PointOf<PolyLine>& point, const std::vector<PolyLine>& polyLines,
                           cadcam::ScalarOf<PolyLine> distance)
{
    return std::ranges::any_of(polyLines, [&](const PolyLine& polyLine)
                               { return IsPointWithinDistance(point, polyLine, distance); });
}

/// Says nothing about what is between the points of a. Both a and b are a polyline or several.
template <class PolyLine, class B>
bool AreVerticesWithinDistance(const PolyLine& a, const B& b, cadcam::ScalarOf<PolyLine> distance)
{
    return std::ranges::all_of(a.GetPoints(),
                               [&](const auto& point) { return IsPointWithinDistance(point, b, distance); });
}
template <class PolyLine, class B>
bool AreVerticesWithinDistance(const std::vector<PolyLine>& a, const B& b, cadcam::ScalarOf<PolyLine> distance)
{
    return std::ranges::all_of(a, [&](const PolyLine& polyLine)
                               { return AreVerticesWithinDistance(polyLine, b, distance); });
}
template <class PolyLines, class T>
bool AreVerticesMutuallyWithinDistance(const PolyLines& a, const PolyLines& b, T distance)
{
    return AreVerticesWithinDistance(a, b, distance) && AreVerticesWithinDistance(b, a, distance);
}

/// Whether some point of a is near b. One that lies straight above, below or beside the box of a segment
/// must be nearer than the distance.
template <class T>
bool HasVertexWithinDistance(const cadcam::kx2dPolyLine<T>& a, const cadcam::kx2dPolyLine<T>& b,
                             std::type_identity_t<T> distance);

/// Whether they come that close anywhere.
template <class T>
bool ArePolyLinesWithinDistance(const cadcam::kx2dPolyLine<T>& a, const cadcam::kx2dPolyLine<T>& b,
                                std::type_identity_t<T> distance);
template <class T>
bool ArePolyLinesWithinDistance(const cadcam::kx3dPolyLine<T>& a, const cadcam::kx3dPolyLine<T>& b,
                                std::type_identity_t<T> distance);

} // namespace intersect
