#include "cadcam/contours/boolean/OverlayProof.h"

#include "cadcam/geometry/bounds/ForItemsNear.h"
#include "cadcam/intersect/regions/kx2dPolyLinesWithSegmentsTree.h"
#include "cadcam/intersect/selfintersection/SweepOrder.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace cadcam
{

namespace
{

/// What lies under an edge, down to a line below all regions. A region is what lies under the edges that
/// run to the right, less what lies under the others.
struct Strip
{
    std::size_t region;
    int sign;
    double left;
    double right;
    double leftHeight;
    double rightHeight;

    double GetHeight(double x) const { return leftHeight + (rightHeight - leftHeight) * (x - left) / (right - left); }
    double GetArea() const { return sign * (right - left) * (leftHeight + rightHeight) / 2; }
};

double GetCommonArea(const Strip& a, const Strip& b)
{
    const double left = std::max(a.left, b.left);
    const double right = std::min(a.right, b.right);
    const double leftA = a.GetHeight(left), leftB = b.GetHeight(left);
    const double rightA = a.GetHeight(right), rightB = b.GetHeight(right);
    const double atLeft = leftA - leftB, atRight = rightA - rightB;
    // The mean distance of the edges, which may cross.
    const double sum = std::abs(atLeft) + std::abs(atRight);
    const double distance = atLeft * atRight >= 0 ? sum / 2 : (atLeft * atLeft + atRight * atRight) / (2 * sum);
    return a.sign * b.sign * (right - left) * ((leftA + leftB + rightA + rightB) / 4 - distance / 2);
}

enum Region
{
    First,
    Second,
    Result,
    Count
};

struct Areas
{
    std::array<double, Count> own{};
    /// Where a region overlaps itself it counts several times, so it shares more with itself than it has.
    std::array<std::array<double, Count>, Count> common{};
};

/// False when so many edges lie above one another that it would take too long.
bool MeasureAreas(std::vector<Strip> strips, Areas& areas)
{
    constexpr std::size_t mostOpen = 1000;
    std::sort(strips.begin(), strips.end(), [](const Strip& a, const Strip& b) { return a.left < b.left; });
    std::vector<const Strip*> open; // those that reach to the right of the current left end
    for (const Strip& strip : strips)
    {
        std::erase_if(open, [&](const Strip* other) { return other->right <= strip.left; });
        for (const Strip* other : open)
        {
            const double area = GetCommonArea(strip, *other);
            areas.common[strip.region][other->region] += area;
            areas.common[other->region][strip.region] += area;
        }
        open.push_back(&strip);
        if (open.size() > mostOpen)
            return false;
        areas.common[strip.region][strip.region] += std::abs(strip.GetArea());
        areas.own[strip.region] += strip.GetArea();
    }
    return true;
}

/// Whether a polyline passes a point twice.
template <class T>
bool IsTouchingItself(const kx2dPolyLine<T>& polyLine)
{
    auto points = polyLine.GetPoints();
    points.pop_back();
    std::sort(points.begin(), points.end(), IsPassedBefore<T>);
    return std::adjacent_find(points.begin(), points.end()) != points.end();
}

/// Whether a point lies next to an edge that doesn't end there: what is too close for the difference to mean
/// anything, also where a polyline runs back over itself.
template <class T>
bool AreTooClose(const std::vector<kx2dPolyLine<T>>& polyLines, T distance)
{
    const kx2dPolyLinesWithSegmentsTree<T> edges(polyLines);
    const auto isNearEdge = [&](const kxTPoint2d<T>& point)
    {
        kx2dBoundingBox<T> box(point, point);
        return ForItemsNear(edges.GetSegmentsTree(), box.Inflate(distance, distance),
                            [&](const kx2dLine<T>& edge)
                            {
                                return !(edge.GetStartPoint() == point) && !(edge.GetEndPoint() == point) &&
                                       kxMinSquaredDistance::CalculateToGeometry(point, edge) <= distance * distance;
                            });
    };
    return std::any_of(polyLines.begin(), polyLines.end(),
                       [&](const kx2dPolyLine<T>& polyLine)
                       { return std::any_of(polyLine.GetPoints().begin(), polyLine.GetPoints().end(), isNearEdge); });
}

} // namespace

template <class T>
bool IsOverlayProven(const std::vector<kx2dPolyLine<T>>& first, const std::vector<kx2dPolyLine<T>>& second,
                     const OverlayRule& rule, const std::vector<kx2dPolyLine<T>>& result)
{
    const std::array regions{&first, &second, &result};
    kx2dBoundingBox<T> box;
    for (const auto* region : regions)
        for (const kx2dPolyLine<T>& polyLine : *region)
            box.Extend(polyLine.GetBoundingBox());

    std::vector<Strip> strips;
    double length = 0;
    for (std::size_t region = 0; region < Count; ++region)
        for (const kx2dPolyLine<T>& polyLine : *regions[region])
            for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
            {
                const kxTPoint2d<T>& from = polyLine.GetPoints()[i - 1];
                const kxTPoint2d<T>& to = polyLine.GetPoints()[i];
                length += (to - from).Length();
                const bool isToRight = from.x < to.x;
                const kxTPoint2d<T>& left = isToRight ? from : to;
                const kxTPoint2d<T>& right = isToRight ? to : from;
                if (left.x != right.x)
                    strips.push_back({region, isToRight ? 1 : -1, left.x, right.x, double(left.y) - box.min.y,
                                      double(right.y) - box.min.y});
            }
    Areas areas;
    if (!MeasureAreas(std::move(strips), areas))
        return false;

    // Rounding moves the edges, which changes an area by their length.
    const T scale = std::max({-box.min.x, -box.min.y, box.max.x, box.max.y});
    const double tolerance = 4 * double(std::numeric_limits<T>::epsilon()) * scale * length;
    const auto areEqual = [&](double a, double b) { return std::abs(a - b) <= tolerance; };

    const double both = areas.common[First][Second];
    const double keptBoth = rule(true, true) ? both : 0;
    const double keptFirst = rule(true, false) ? areas.own[First] - both : 0;
    const double keptSecond = rule(false, true) ? areas.own[Second] - both : 0;
    for (const Region region : {First, Second, Result})
        if (!areEqual(areas.common[region][region], areas.own[region]))
            return false;
    return areEqual(areas.own[Result], keptBoth + keptFirst + keptSecond) &&
           areEqual(areas.common[Result][First], keptBoth + keptFirst) &&
           areEqual(areas.common[Result][Second], keptBoth + keptSecond) &&
           std::none_of(result.begin(), result.end(), IsTouchingItself<T>) &&
           !AreTooClose(result, 10 * GeometryConstants<T>::relativeTolerance * scale);
}

template bool IsOverlayProven(const std::vector<kx2dPolyLine<float>>&, const std::vector<kx2dPolyLine<float>>&,
                              const OverlayRule&, const std::vector<kx2dPolyLine<float>>&);
template bool IsOverlayProven(const std::vector<kx2dPolyLine<double>>&, const std::vector<kx2dPolyLine<double>>&,
                              const OverlayRule&, const std::vector<kx2dPolyLine<double>>&);

} // namespace cadcam
