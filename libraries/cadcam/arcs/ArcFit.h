#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <optional>
#include <span>
#include <vector>

/// Fits lines and arcs to runs of points, no two neighbours of which may be equal.
namespace cadcam::kxPolyLineArcFitterInternal
{

/// Without those that coincide with the one before. The first and the last point stay.
template <class PolyLine>
typename PolyLine::Points GetDistinctPoints(const PolyLine& polyLine)
{
    PolyLine distinct;
    for (const auto& point : polyLine.GetPoints())
        AddPointIfDistinct(distinct, point);
    auto& points = distinct.GetPoints();
    while (points.size() > 1 && DoPointsCoincide(points.back(), polyLine.GetEndPoint()))
        points.pop_back();
    points.push_back(polyLine.GetEndPoint());
    return points;
}

using Run = std::span<const kxTPoint2d<double>>;

/// An arc from exactly the first point to exactly the last, such that no point of the arc is further than
/// the tolerance from the segments between the points, and none of these from the arc. Nothing when there
/// is none, or only one that is much longer than the run.
std::optional<kx2dArc<double>> FitArc(Run run, double tolerance, double maxRadius);

/// Whether all segments, seen from the centre, lie within the sweep of the arc, and their ends near its
/// circle.
bool IsArcAlongSubpolyline(const kx2dArc<double>& arc, Run run, double tolerance);

[[noreturn]] void ThrowUnfitted(const wchar_t* reason);

/// A line, or an arc, up to the point with this index. It starts where the piece before it ends.
struct Piece
{
    std::size_t end;
    std::optional<kx2dArc<double>> arc;
};
/// All points as few pieces. A negative tolerance throws kxException. Without joinLines no line passes a point.
std::vector<Piece> FitPieces(Run points, double tolerance, double maxRadius, bool joinLines);

} // namespace cadcam::kxPolyLineArcFitterInternal
