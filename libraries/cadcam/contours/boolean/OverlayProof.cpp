#include "cadcam/contours/boolean/OverlayProof.h"

#include "cadcam/geometry/bounds/ForItemsNear.h"
#include "cadcam/intersect/selfintersection/SweepOrder.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>

namespace cadcam
{

namespace
{

/// What lies under an edge, down to a level line. A region is what lies under the edges that run to the right, less
/// what lies under the others.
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

/// Cuts regions into level bands, so that few strips lie above one another. In a band a region is bounded by the pieces
/// of its polylines there, and by the top of the band from where they leave it upwards to where they come back.
class Bands
{
    using Point = kxTPoint2d<double>;

public:
    Bands(double bottom, double top, std::size_t count)
        : m_bottom(bottom), m_height((top - bottom) / double(count)), m_strips(count), m_exits(count)
    {
    }

    std::vector<std::vector<Strip>>& GetStrips() { return m_strips; }

    template <class T>
    void Add(std::size_t region, const kx2dPolyLine<T>& polyLine)
    {
        const auto& points = polyLine.GetPoints();
        if (points.size() < 2)
            return;
        // From its lowest point on, a polyline only comes down to bands that it has left upwards.
        const auto lowest = std::ranges::min_element(points, {}, &kxTPoint2d<T>::y);
        std::size_t band = 0;
        while (IsAbove(lowest->y, band))
            ++band;
        const auto follow = [&](auto from, auto last)
        {
            for (; from != last; ++from)
                Follow(region, {from[0].x, from[0].y}, {from[1].x, from[1].y}, band);
        };
        follow(lowest, points.end() - 1);
        follow(points.begin(), lowest);
    }

private:
    double GetBottom(std::size_t band) const { return m_bottom + m_height * double(band); }
    bool IsAbove(double y, std::size_t band) const { return band + 1 < m_strips.size() && y > GetBottom(band + 1); }

    void Follow(std::size_t region, Point from, const Point& to, std::size_t& band)
    {
        // The same wherever the edge is used, and whichever way.
        const Point low = from.y < to.y ? from : to, high = from.y < to.y ? to : from;
        const auto getPoint = [&](double y)
        { return Point(low.x + (high.x - low.x) * ((y - low.y) / (high.y - low.y)), y); };
        while (IsAbove(to.y, band))
        {
            const Point exit = getPoint(GetBottom(band + 1));
            AddStrip(region, from, exit, band);
            m_exits[band] = from = exit;
            ++band;
        }
        while (band > 0 && to.y < GetBottom(band))
        {
            const Point entry = getPoint(GetBottom(band));
            AddStrip(region, from, entry, band);
            --band;
            AddStrip(region, m_exits[band], entry, band);
            from = entry;
        }
        AddStrip(region, from, to, band);
    }

    void AddStrip(std::size_t region, const Point& from, const Point& to, std::size_t band)
    {
        const bool isToRight = from.x < to.x;
        const Point& left = isToRight ? from : to;
        const Point& right = isToRight ? to : from;
        const double bottom = GetBottom(band);
        if (left.x != right.x)
            m_strips[band].push_back({region, isToRight ? 1 : -1, left.x, right.x, left.y - bottom, right.y - bottom});
    }

    double m_bottom;
    double m_height;
    std::vector<std::vector<Strip>> m_strips;
    std::vector<Point> m_exits;
};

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

    Areas& operator+=(const Areas& other)
    {
        for (std::size_t a = 0; a < Count; ++a)
        {
            own[a] += other.own[a];
            for (std::size_t b = 0; b < Count; ++b)
                common[a][b] += other.common[a][b];
        }
        return *this;
    }
};

/// Nothing when so many edges lie above one another that it would take too long.
std::optional<Areas> MeasureAreas(std::vector<Strip>& strips)
{
    Areas areas;
    constexpr std::size_t mostOpen = 1000;
    std::sort(strips.begin(), strips.end(), [](const Strip& a, const Strip& b) { return a.left < b.left; });
    std::vector<const Strip*> open; // those that reach to the right of the current left end
    for (const Strip& strip : strips)
    {
        std::erase_if(open, [&](const Strip* other) { return other->right <= strip.left; });
        // What one strip shares is summed up first. It is much less than the strips have, and rounded so much less.
        std::array<double, Count> common{};
        for (const Strip* other : open)
            common[other->region] += GetCommonArea(strip, *other);
        for (std::size_t region = 0; region < Count; ++region)
        {
            areas.common[strip.region][region] += common[region];
            areas.common[region][strip.region] += common[region];
        }
        open.push_back(&strip);
        if (open.size() > mostOpen)
            return {};
        areas.common[strip.region][strip.region] += std::abs(strip.GetArea());
        areas.own[strip.region] += strip.GetArea();
    }
    return areas;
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

template <class T>
struct Edge
{
    kxTPoint2d<T> start;
    kxTPoint2d<T> end;

    kx2dBoundingBox<T> GetBoundingBox() const { return {start, end}; }
    T GetSquaredDistance(const kxTPoint2d<T>& point) const
    {
        T place;
        kxTPoint2d<T> closest;
        return kxMinSquaredDistance::CalculatePointToSegment(point, start, end, place, closest);
    }
};

/// Whether a point lies next to an edge that doesn't end there: what is too close for the difference to mean
/// anything, also where a polyline runs back over itself.
template <class T>
bool AreTooClose(const std::vector<kx2dPolyLine<T>>& polyLines, T distance)
{
    std::vector<Edge<T>> edges;
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
            edges.push_back({polyLine.GetPoints()[i - 1], polyLine.GetPoints()[i]});
    using Tree = kxBoundingBoxesTree<const Edge<T>, std::add_pointer_t>;
    typename Tree::Items addresses;
    for (const Edge<T>& edge : edges)
        addresses.push_back(&edge);
    const Tree tree(std::move(addresses));
    const auto isNearEdge = [&](const kxTPoint2d<T>& point)
    {
        kx2dBoundingBox<T> box(point, point);
        return ForItemsNear(tree, box.Inflate(distance, distance),
                            [&](const Edge<T>& edge) {
                                return !(edge.start == point) && !(edge.end == point) &&
                                       edge.GetSquaredDistance(point) <= distance * distance;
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

    double length = 0, climb = 0;
    std::size_t edgeCount = 0;
    for (const auto* region : regions)
        for (const kx2dPolyLine<T>& polyLine : *region)
            for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
            {
                const kxTPoint2d<T> edge = polyLine.GetPoints()[i] - polyLine.GetPoints()[i - 1];
                length += edge.Length();
                climb += std::abs(edge.y);
                ++edgeCount;
            }
    // More bands would cut the edges into many more pieces, or hardly hold any.
    const double height = double(box.max.y) - box.min.y;
    const double bandCount = std::min(std::sqrt(double(edgeCount)) / 4, height / climb * double(edgeCount));
    Bands bands(box.min.y, box.max.y, bandCount > 1 ? std::size_t(bandCount) : 1);
    for (std::size_t region = 0; region < Count; ++region)
        for (const kx2dPolyLine<T>& polyLine : *regions[region])
            bands.Add(region, polyLine);
    Areas areas;
    for (std::vector<Strip>& strips : bands.GetStrips())
    {
        const std::optional<Areas> inBand = MeasureAreas(strips);
        if (!inBand)
            return false;
        areas += *inBand;
    }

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
