/*
 * Rounds corners in two steps that share point indices: CreateArcs works out a tangent arc for
 * each corner from its two neighbours, and Build walks along the polyline, putting arcs in place
 * of the chosen corners and lines between them. Build must therefore get the arcs of the same
 * polyline. BuildRoundedContour runs both steps.
 */
#include "cadcam/turning/Polyline2dCornerSmoother.h"

#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/turning/ContourPen.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{

using Point = kxTPoint2d<double>;

constexpr double epsilon = GeometryConstants<double>::relativeTolerance;

// The centre lies on the bisector of the two edges, radius / sin(half angle) from the corner, and
// the arc's ends lie radius / tan(half angle) from it. A right angle with radius 1 gives 1.414 and
// 1.
misc::kxAutoPointer<kx2dArc<double>> CreateArc(const Point& previous, const Point& corner, const Point& next,
                                               double radius)
{
    const Point back = (previous - corner).GetNormalized();
    const Point ahead = (next - corner).GetNormalized();
    // Edges that go straight on would have no bisector, and edges that fold back would give a zero
    // sine to divide by.
    if (std::abs(CrossProduct(back, ahead)) <= epsilon)
        return {};
    const Point bisector = (back + ahead).GetNormalized();
    // Positive for a left turn, which the arc follows counter-clockwise.
    const double halfSine = CrossProduct(bisector, back);
    const double toCenter = radius / std::abs(halfSine);
    const double toTangent = toCenter * DotProduct(bisector, back);
    return misc::kxAutoPointer<kx2dArc<double>>(new kx2dArc<double>(
        corner + toCenter * bisector, corner + toTangent * back, corner + toTangent * ahead, halfSine < 0));
}

} // namespace

Polyline2dCornerSmoother::Arcs Polyline2dCornerSmoother::CreateArcs(const kx2dPolyLine<double>& polyLine, double radius)
{
    const auto& points = polyLine.GetPoints();
    if (points.empty())
        return {};
    if (points.size() < 3)
        throw misc::kxException(0, L"Polyline2dCornerSmoother::CreateArcs: Unexpected input polyline's points count.");
    if (!polyLine.IsClosed())
        throw misc::kxException(0, L"Polyline2dCornerSmoother::CreateArcs: Input polyline is not closed.");
    // Written as a negation so that NaN is refused, too.
    if (!(std::abs(radius) > epsilon))
        throw misc::kxException(0, L"Polyline2dCornerSmoother::CreateArcs: Corner radius must be greater than zero.");

    // The last point repeats the first, so the neighbour before point 0 is last - 1: point 3 of
    // the five that make a square.
    const std::size_t last = points.size() - 1;
    Arcs arcs(points.size());
    for (std::size_t i = 0; i < last; ++i)
        arcs[i] = CreateArc(points[(i == 0 ? last : i) - 1], points[i], points[i + 1], radius);
    arcs[last] = arcs[0];
    return arcs;
}

kx2dContour<double> Polyline2dCornerSmoother::Build(const kx2dPolyLine<double>& polyLine, const Arcs& arcs,
                                                    const Corners& corners)
{
    const auto& points = polyLine.GetPoints();
    if (arcs.size() != points.size())
        throw misc::kxException(0, L"Polyline2dCornerSmoother::Build: Can't build contour. Invalid input data.");
    if (points.empty())
        return {};

    // An empty list selects each point, so then a straight corner, having no arc, throws as well.
    const auto findArc = [&](std::size_t i) -> const kx2dArc<double>*
    {
        if (!corners.empty() && std::ranges::find(corners, i) == corners.end())
            return nullptr;
        if (!arcs[i])
            throw misc::kxException(0, L"Polyline2dCornerSmoother::Build: Unexpected arc found.");
        return &*arcs[i];
    };
    const auto getEntry = [&](std::size_t i) { return findArc(i) ? arcs[i]->GetStartPoint() : points[i]; };

    // The outline starts at the entry of point 0 and ends at that of the last point. They coincide
    // only if both points are selected or neither is.
    ContourPen pen(getEntry(0));
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        if (const kx2dArc<double>* const arc = findArc(i - 1))
            pen.ArcTo(arc->GetCenter(), arc->GetEndPoint(), arc->IsClockwise());
        pen.LineTo(getEntry(i));
    }
    return pen.GetContour();
}

kx2dContour<double> BuildRoundedContour(const kx2dPolyLine<double>& polyLine, double radius,
                                        const Polyline2dCornerSmoother::Corners& corners)
{
    // Has to come first, as CreateArcs throws for such a radius.
    if (std::abs(radius) <= epsilon)
        return kx2dContourUtils::MakeContourFromPolyLine(polyLine);
    return Polyline2dCornerSmoother::Build(polyLine, Polyline2dCornerSmoother::CreateArcs(polyLine, radius), corners);
}

} // namespace cadcam
