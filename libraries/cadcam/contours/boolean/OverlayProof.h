#pragma once

#include "cadcam/contours/boolean/PolygonOverlay.h"

namespace cadcam
{

/// Whether the result of an overlay, by whatever algorithm, is right up to rounding and no polyline in it
/// meets itself. Regions and rule are those of OverlayPolygons. Regions that overlap themselves prove
/// nothing.
///
/// The proof compares the areas that the regions share. It takes them without looking for intersections, as
/// sums over pairs of edges, so they change no more than the edges do.
template <class T>
bool IsOverlayProven(const std::vector<kx2dPolyLine<T>>& first, const std::vector<kx2dPolyLine<T>>& second,
                     const OverlayRule& rule, const std::vector<kx2dPolyLine<T>>& result);

} // namespace cadcam
