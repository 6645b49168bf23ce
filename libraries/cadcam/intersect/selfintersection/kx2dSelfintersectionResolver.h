#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

#include <vector>

namespace cadcam
{

/// Turns closed polylines whose edges cross, overlap or run back on themselves, in one polyline or
/// between several, into polylines that don't. By the even-odd rule they bound the same region.
///
/// PolyLine is kx2dPolyLine of float or double, or kx3dPolyLine<double>, which is resolved as seen
/// along z. Every point of a result comes from an edge, with its z. An open or empty polyline throws.
class kx2dSelfintersectionResolver
{
public:
    /// Appends polylines that don't cross, but may pass a point more than once. Each runs around the
    /// region that it encloses with this region on its left. False, and only cleaned copies of the
    /// input, when there was nothing to resolve.
    template <class PolyLine>
    static bool ResolveToTouching(const std::vector<PolyLine>& input, std::vector<PolyLine>& output);

    /// Moves points that polylines pass together into the corners of their edges, by the shift distance
    /// or, where many meet, less. False, and all as it was, when two can't be separated. Nothing moves
    /// by 0.
    template <class PolyLine>
    static bool ShiftTouchingPoints(std::vector<PolyLine>& polyLines, typename PolyLine::T shift);

    /// Resolves and shifts. "Cannot shift touching points" when the points are too close to others.
    template <class PolyLine>
    static std::vector<PolyLine> Resolve(const std::vector<PolyLine>& input, typename PolyLine::T shift);
    template <class PolyLine>
    static std::vector<PolyLine> Resolve(const PolyLine& input, typename PolyLine::T shift)
    {
        return Resolve(std::vector{input}, shift);
    }
    /// Only the first one of the results, empty when there is none.
    template <class PolyLine>
    static PolyLine ResolveToPolyLine(const PolyLine& input, typename PolyLine::T shift)
    {
        const std::vector<PolyLine> polyLines = Resolve(input, shift);
        return polyLines.empty() ? PolyLine() : polyLines.front();
    }

    /// Contours that don't intersect come back as they are, others as lines within 0.01 of their arcs.
    template <class T>
    static std::vector<kx2dContour<T>> Resolve(const std::vector<kx2dContour<T>>& contours, T shift);
};

} // namespace cadcam
