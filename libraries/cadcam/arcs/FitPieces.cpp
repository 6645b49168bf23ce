#include "cadcam/arcs/ArcFit.h"

#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <cmath>

namespace cadcam::kxPolyLineArcFitterInternal
{

namespace
{

using Point = kxTPoint2d<double>;

constexpr double rounding = GeometryConstants<double>::relativeTolerance;

double GetDistanceToSegment(const Point& point, const Point& a, const Point& b)
{
    double t;
    Point closest;
    return std::sqrt(kxMinSquaredDistance::CalculatePointToSegment(point, a, b, t, closest));
}

bool ArePointsNearSegment(Run run, double tolerance)
{
    return std::ranges::all_of(run,
                               [&](const Point& point) {
                                   return GetDistanceToSegment(point, run.front(), run.back()) <= tolerance + rounding;
                               });
}

/// Of a run that ends where it starts.
std::optional<kx2dArc<double>> FitFullCircle(Run run, double tolerance, double maxRadius)
{
    if (run.size() < 4 || run.front() != run.back())
        return {};
    const Point& start = run.front();
    const Point& last = run[run.size() - 2];
    const auto arc = FitArc(run.first(run.size() - 1), tolerance, maxRadius);
    // The last segment has to run on in the same sense, and not too far inside.
    if (!arc || std::abs(arc->GetSweepAngle()) < 180 ||
        GetDistanceToSegment(arc->GetCenter(), last, start) < arc->GetRadius() - tolerance)
        return {};
    return kx2dArc<double>(arc->GetCenter(), arc->GetRadius(), arc->GetStartAngle(), arc->IsClockwise() ? -360 : 360,
                           start, start);
}

/// Finds a point up to which one arc may reach, or a little before which it ends.
std::size_t FindArcEnd(Run points, std::size_t start, double tolerance, double maxRadius)
{
    const Point direction = (points[start + 1] - points[start]).GetNormalized();
    std::size_t end = start + 2;
    while (end < points.size() && std::abs(CrossProduct(points[end] - points[start], direction)) <= rounding)
        ++end;

    std::optional<kx2dArc<double>> arc;
    const auto fit = [&]
    {
        const auto next = FitArc(points.subspan(start, end - start + 1), tolerance, maxRadius);
        if (next)
            arc = next;
        return next.has_value();
    };
    for (int probe = 0; probe < 5 && end < points.size(); ++probe, ++end)
        fit();
    // Fitting anew at every point would take too long.
    const auto isNearCircle = [&]
    { return std::abs((points[end] - arc->GetCenter()).Length() - arc->GetRadius()) <= 2 * tolerance; };
    while (arc && end < points.size() && (isNearCircle() || fit()))
        ++end;
    return end - 1;
}

/// Whether one piece can take the place of the whole run: the arc, if there is one then, or a line.
bool FitRun(Run run, double tolerance, double maxRadius, std::optional<kx2dArc<double>>& arc)
{
    arc = FitFullCircle(run, tolerance, maxRadius);
    if (arc || ArePointsNearSegment(run, tolerance))
        return true;
    arc = FitArc(run, tolerance, maxRadius);
    return arc.has_value();
}

/// Two arcs for a run that comes round to its start, but not exactly. Through such ends no single arc can be found:
/// rounding decides how their chord lies.
bool AddHalves(Run points, std::size_t start, std::size_t end, double tolerance, double maxRadius,
               std::vector<Piece>& pieces)
{
    if (end - start < 4 || !((points[end] - points[start]).Length() <= tolerance))
        return false;
    const std::size_t middle = (start + end) / 2;
    const auto first = FitArc(points.subspan(start, middle - start + 1), tolerance, maxRadius);
    const auto second = first ? FitArc(points.subspan(middle, end - middle + 1), tolerance, maxRadius) : first;
    if (second)
        pieces.insert(pieces.end(), {{middle, first}, {end, second}});
    return second.has_value();
}

} // namespace

void ThrowUnfitted(const wchar_t* reason)
{
    throw misc::kxException(0, misc::kxstring(L"cadcam::kxPolyLineArcFitter::Fit2dPolyline: ") + reason);
}

std::vector<Piece> FitPieces(Run points, double tolerance, double maxRadius, bool joinLines)
{
    std::vector<Piece> pieces;
    for (std::size_t start = 0; start + 1 < points.size(); start = pieces.back().end)
    {
        const std::size_t farthest =
            start + 2 < points.size() ? FindArcEnd(points, start, tolerance, maxRadius) : start + 1;
        std::size_t end = farthest;
        std::optional<kx2dArc<double>> arc;
        while (!FitRun(points.subspan(start, end - start + 1), tolerance, maxRadius, arc))
            if (--end == start)
                ThrowUnfitted(L"Can't fit polyline!");
        if (arc && end < farthest && farthest + 1 == points.size() &&
            AddHalves(points, start, farthest, tolerance, maxRadius, pieces))
            break;
        if (!arc && !joinLines)
            for (std::size_t point = start + 1; point < end; ++point)
                pieces.push_back({point, {}});
        pieces.push_back({end, arc});
    }
    return pieces;
}

} // namespace cadcam::kxPolyLineArcFitterInternal
