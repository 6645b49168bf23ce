#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

namespace cadcam
{

/// Rounds the corners of a closed polyline with tangent arcs of one radius. The caller sees to it that neighbouring
/// arcs fit on their edge. Bad input throws kxException.
class Polyline2dCornerSmoother
{
public:
    /// One for each point, so the last is the first again; none for a straight corner.
    using Arcs = std::vector<misc::kxAutoPointer<kx2dArc<double>>>;
    /// Indices of points, in any order; none means all. Who names the first point names the last, too.
    using Corners = std::vector<std::size_t>;

    static Arcs CreateArcs(const kx2dPolyLine<double>& polyLine, double radius);
    /// Each of the corners must have its arc.
    static kx2dContour<double> Build(const kx2dPolyLine<double>& polyLine, const Arcs& arcs, const Corners& corners);
};

/// Without a radius just the lines.
kx2dContour<double> BuildRoundedContour(const kx2dPolyLine<double>& polyLine, double radius,
                                        const Polyline2dCornerSmoother::Corners& corners = {});

} // namespace cadcam
