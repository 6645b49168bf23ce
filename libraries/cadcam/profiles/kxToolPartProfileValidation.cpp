/*
 * Turns a tool part's profile into a polyline of distinct points and tests its height, its side of
 * the axis and its direction on that, while self-intersection is asked of the contour itself. Each
 * failed test ends in a virtual Report method; those defined here throw, so the first failure ends
 * the validation, while an override that returns lets the later tests run.
 */
#include "cadcam/profiles/kxToolPartProfileValidation.h"

#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{

using Point = kxTPoint2d<double>;
using Points = std::vector<Point>;

// Slack for the bounding box in Validate. The far tighter epsilon decides whether two coordinates
// count as equal.
constexpr double boxTolerance = 1e-6;
constexpr double epsilon = 1e-12;

bool AreSame(const Point& a, const Point& b)
{
    return std::abs(a.x - b.x) <= epsilon && std::abs(a.y - b.y) <= epsilon;
}

kx2dPolyLine<double> RemoveRepeatedPoints(const Points& points)
{
    kx2dPolyLine<double> cleaned;
    // Compares with the preceding input point, not with the last one kept, so a run of tiny steps
    // shrinks to its first point.
    for (std::size_t i = 0; i < points.size(); ++i)
        if (i == 0 || !AreSame(points[i - 1], points[i]))
            AddPointIfDistinct(cleaned, points[i]);
    return cleaned;
}

/// Whether one of the segments between two indices crosses the horizontal from the point to the axis.
bool CrossesLevel(const Points& points, std::size_t first, std::size_t last, const Point& level)
{
    const auto isBetween = [](double value, double a, double b)
    { return value >= std::min(a, b) - epsilon && value <= std::max(a, b) + epsilon; };
    for (std::size_t i = first; i < last; ++i)
    {
        const Point& p = points[i];
        const Point& q = points[i + 1];
        // The product rules out horizontal segments, by whose height the next line would divide,
        // and a level on the axis, which has no horizontal to cross. With level (5, 2) and a
        // segment from (3, 0) to (3, 4), it is 20, and the crossing lies at x = 3, between 0 and
        // 5.
        if (std::abs((q.y - p.y) * level.x) > epsilon && isBetween(level.y, p.y, q.y) &&
            isBetween(p.x + (q.x - p.x) * (level.y - p.y) / (q.y - p.y), 0, level.x))
            return true;
    }
    return false;
}

/// Names the reason of a self-intersection that came about when the ends were carried to the axis.
void CheckEndHorizontals(const Points& points)
{
    if (points.size() < 4 || points.front() == points.back())
        return;
    // Points on the axis need no horizontal, so the outermost points off the axis count as ends.
    // If all lie on the axis, the indices meet and the equal heights below end the check.
    std::size_t first = 0;
    std::size_t last = points.size() - 1;
    while (first < last && std::abs(points[first].x) <= epsilon)
        ++first;
    while (last > first && std::abs(points[last].x) <= epsilon)
        --last;
    if (std::abs(points[first].y - points[last].y) <= epsilon)
        return;
    // The segment that leaves the first point touches its level anyway, so the search starts one
    // later. For the last point it stops one earlier.
    if (CrossesLevel(points, first + 1, points.size() - 1, points[first]))
        throw kxcadcamException(kxcadcamException::firstLevelCrossesContour);
    if (last >= first + 3 && CrossesLevel(points, first, last - 1, points[last]))
        throw kxcadcamException(kxcadcamException::lastLevelCrossesContour);
}

bool IsPointOrderWrong(const kx2dPolyLine<double>& profile)
{
    // A single segment counts as clockwise already when it is upright.
    const Points& points = profile.GetPoints();
    // Needs at least one point for front and back; Validate has already returned for fewer than
    // two.
    return points.size() > 2 ? kxRevolvedProfileValidation::IsClockwise(profile)
                             : points.front().y - epsilon > points.back().y;
}

} // namespace

void kxToolPartProfileValidation::Validate(const kx2dContour<double>& profile)
{
    using namespace kxRevolvedProfileValidation;
    if (profile.GetElements().empty())
        return;
    const kx2dPolyLine<double> polyLine =
        RemoveRepeatedPoints(kx2dGeometryPolygonizer<double>::ToPolyLine(profile, polygonizingTolerance).GetPoints());
    if (polyLine.GetPoints().size() < 2)
        return;

    const kx2dBoundingBox<double>& box = polyLine.GetBoundingBox();
    // Heights from 2 to 5 fail by their minimum, and a flat profile at height 0 fails by its
    // maximum.
    if (box.min.y > boxTolerance || box.max.y < boxTolerance)
        ReportInvalidStartHeight();
    if (box.min.x < -boxTolerance)
        ReportNegativeX();
    try
    {
        if (polyLine.GetPoints().size() > 2 && IsSelfIntersecting(profile))
        {
            // Must come before the general error, since it throws the more specific one if an
            // end's horizontal is to blame. The handler below wraps either as the cause.
            CheckEndHorizontals(polyLine.GetPoints());
            throw kxcadcamException(kxcadcamException::profileSelfIntersects);
        }
    }
    catch (const kxcadcamException& cause)
    {
        ReportInvalidContour(cause);
    }
    if (IsPointOrderWrong(polyLine))
        ReportWrongPointOrder();
}

void kxToolPartProfileValidation::ReportInvalidRadius()
{
    throw kxcadcamException(kxcadcamException::invalidPartProfileRadius);
}

void kxToolPartProfileValidation::ReportWrongPointOrder()
{
    throw kxcadcamException(kxcadcamException::profilePointsOutOfOrder);
}

void kxToolPartProfileValidation::ReportInvalidStartHeight()
{
    throw kxcadcamException(kxcadcamException::partProfileStartsAboveZero);
}

void kxToolPartProfileValidation::ReportNegativeX()
{
    throw kxcadcamException(kxcadcamException::partProfileHasNegativeX);
}

void kxToolPartProfileValidation::ReportInvalidContour(const kxcadcamException& cause)
{
    throw kxcadcamException(kxcadcamException::invalidPartContour, &cause);
}

} // namespace cadcam
