#include "cadcam/arcs/kxPolyLineArcFitter.h"

#include "cadcam/arcs/ArcFit.h"
#include "cadcam/geometry/algebra/VectorHelpers.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/measure/kxPlane.h"
#include "cadcam/polylines/PolyLineConversion.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{

using namespace kxPolyLineArcFitterInternal;

namespace
{

using Point = kxTPoint3d<double>;
using Run3d = std::span<const Point>;

constexpr double rounding = GeometryConstants<double>::relativeTolerance;

/// The unit vector nearest to a coordinate axis that is perpendicular to the direction.
Point GetPerpendicular(int axis, const Point& direction)
{
    Point result;
    result[axis] = 1;
    return RejectFromDirection(result, direction).GetNormalized();
}

/// The axis along which the vector is longest, or shortest: 0 to 2.
int FindAxis(const Point& vector, bool isLongest)
{
    const double lengths[] = {std::abs(vector.x), std::abs(vector.y), std::abs(vector.z)};
    return int((isLongest ? std::ranges::max_element(lengths) : std::ranges::min_element(lengths)) - lengths);
}

/// Through the last point, the one farthest from it, and the one farthest from the line through both.
kxPlane<double> FindPlane(Run3d run)
{
    const Point& last = run.back();
    const Point& far = *std::ranges::max_element(run, {}, [&](const Point& x) { return (x - last).SquaredLength(); });
    const Point along = last - far;
    Point normal;
    for (const Point& point : run)
        if (const Point cross = CrossProduct(along, point - far); cross.SquaredLength() > normal.SquaredLength())
            normal = cross;
    // Every plane through a straight run will do, but only some are perpendicular to an axis.
    normal = normal.Length() > rounding ? normal.GetNormalized() : GetPerpendicular(FindAxis(along, false), along);
    return {normal, DotProduct(normal, last)};
}

bool IsSubpolylinePlanar(Run3d run, double tolerance, bool isAnyPlane)
{
    if (run.size() <= 3)
        return true;
    const kxPlane<double> plane = FindPlane(run);
    if (!isAnyPlane && 1 - std::abs(plane.normal[FindAxis(plane.normal, true)]) > tolerance)
        return false;
    return std::ranges::all_of(run, [&](const Point& x) { return std::abs(plane.GetSignedDistance(x)) <= tolerance; });
}

/// The longest planar run from the first point that halving finds.
Run3d FindPlanarRun(Run3d points, double tolerance, bool isAnyPlane)
{
    std::size_t low = std::min<std::size_t>(points.size(), 3), high = points.size();
    while (low < high)
    {
        const std::size_t middle = (low + high + 1) / 2;
        if (IsSubpolylinePlanar(points.first(middle), tolerance, isAnyPlane))
            low = middle;
        else
            high = middle - 1;
    }
    return points.first(low);
}

using Element = misc::kxAutoPointer<kx3dGeometry<double>>;

Element MakeLine(const Point& start, const Point& end)
{
    return Element(new kx3dLine<double>(start, end));
}

/// Fits the run in its plane. The pieces in space start and end in the points themselves.
void AppendFitted(kx3dContour<double>& contour, Run3d run, const kxPlane<double>& plane, double tolerance,
                  double maxRadius, bool joinLines)
{
    const Point x = GetPerpendicular((FindAxis(plane.normal, true) + 1) % 3, plane.normal);
    const Point y = CrossProduct(plane.normal, x);
    const auto toSpace = [&](const kxTPoint2d<double>& vector) { return vector.x * x + vector.y * y; };

    kx2dPolyLine<double> flat;
    std::vector<Point> origins; // of the flat points
    for (const Point& point : run)
    {
        AddPointIfDistinct(flat, kxTPoint2d<double>(DotProduct(point, x), DotProduct(point, y)));
        if (origins.size() < flat.GetPoints().size())
            origins.push_back(point);
        else if (origins.size() > 1)
            origins.back() = point;
    }

    std::size_t start = 0;
    for (const Piece& piece : FitPieces(flat.GetPoints(), tolerance, maxRadius, joinLines))
    {
        const auto addArc =
            [&](const kxTPoint2d<double>& from, const kxTPoint2d<double>& to, const Point& first, const Point& last)
        {
            const kxTPoint2d<double>& center = piece.arc->GetCenter();
            contour.AddGeometry(Element(new kx3dArc<double>(toSpace(center) + plane.offset * plane.normal,
                                                            toSpace(from - center), toSpace(to - center),
                                                            piece.arc->IsClockwise() ? -plane.normal : plane.normal,
                                                            first, last, GeometryConstants<double>::largestRadius)));
        };
        const Point& first = origins[start];
        const Point& last = origins[piece.end];
        if (!piece.arc)
            contour.AddGeometry(MakeLine(first, last));
        else if (std::abs(piece.arc->GetSweepAngle()) < 360)
            addArc(piece.arc->GetStartPoint(), piece.arc->GetEndPoint(), first, last);
        else
        {
            // No single arc in space is a full circle.
            const kxTPoint2d<double> opposite = piece.arc->GetMiddlePoint();
            const Point middle = toSpace(opposite) + plane.offset * plane.normal;
            addArc(piece.arc->GetStartPoint(), opposite, first, middle);
            addArc(opposite, piece.arc->GetStartPoint(), middle, last);
        }
        start = piece.end;
    }
}

} // namespace

kx3dContour<double> kxPolyLineArcFitter::FitPlanarRuns(const kx3dPolyLine<double>& polyLine, double planarityTolerance,
                                                       double arcTolerance, bool isAnyPlane) const
{
    if (arcTolerance == 0 || polyLine.GetPoints().size() <= 3)
        return PolyLineToContour(polyLine);

    kx3dContour<double> contour;
    const std::vector<Point> points = GetDistinctPoints(polyLine);
    for (Run3d rest = points; rest.size() > 1;)
    {
        const Run3d run = FindPlanarRun(rest, planarityTolerance, isAnyPlane);
        rest = rest.subspan(run.size() - 1);
        if (run.size() > 3)
            AppendFitted(contour, run, FindPlane(run), arcTolerance, m_maxRadius, m_joinLines);
        else
            for (std::size_t i = 1; i < run.size(); ++i)
                contour.AddGeometry(MakeLine(run[i - 1], run[i]));
    }
    return contour;
}

kx3dContour<double> kxPolyLineArcFitter::Fit3dPolyline(const kx3dPolyLine<double>& polyLine, double tolerance) const
{
    // A line between two points on either side of the plane may be twice as far across it from a third.
    const double inPlane = tolerance / std::numbers::sqrt2;
    return FitPlanarRuns(polyLine, inPlane / 2, inPlane, true);
}

kx3dContour<double> kxPolyLineArcFitter::Fit3dPolylineInPrincipalPlanes(const kx3dPolyLine<double>& polyLine,
                                                                        double tolerance) const
{
    return FitPlanarRuns(polyLine, rounding, tolerance, false);
}

} // namespace cadcam
