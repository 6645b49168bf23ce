#include "cadcam/wildmagic/Triangulation.h"

#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/intersect/segments/ExactSide.h"
#include "cadcam/wildmagic/kxWMException.h"

#include <libwildmagic/Wm5TriangulateEC.h>

#include <algorithm>
#include <cmath>
#include <ranges>

namespace WMAdapter
{

using namespace cadcam;

namespace
{

using Outline = kx2dPolyLine<double>;
using Point = kxTPoint2d<double>;
/// The corners of a closed outline, each once.
using Ring = std::vector<Point>;

/// Wild Magic's exact numbers have a fixed length. It ends the process on a coordinate that overflows them.
double Widen(double coordinate)
{
    if (!(std::abs(coordinate) < 1e30))
        throw kxWMException(7053);
    return std::abs(coordinate) < 1e-25 ? 0 : coordinate;
}

template <class T>
Outline Widen(const kx2dPolyLine<T>& source)
{
    Outline outline;
    for (const kxTPoint2d<T>& point : source.GetPoints())
        outline.GetPoints().emplace_back(Widen(point.x), Widen(point.y));
    return outline;
}

template <class T>
kxTPoint2d<T> Narrow(const Point& point)
{
    return {T(point.x), T(point.y)};
}

/// Whether the way turns straight back in the second point, or stands still there.
bool IsSpike(const Point& a, const Point& b, const Point& c)
{
    return DotProduct(b - a, c - b) <= 0 && GetExactSide(a, b, c) == 0;
}

/// The corners of the outline but for the tips of its spikes.
Ring GetBluntCorners(const Outline& outline)
{
    Ring ring;
    for (const Point& point : outline.GetPoints())
    {
        while (ring.size() >= 2 && IsSpike(ring.end()[-2], ring.back(), point))
            ring.pop_back();
        ring.push_back(point);
    }
    while (ring.size() >= 3)
        if (IsSpike(ring.end()[-2], ring.back(), ring[0]))
            ring.pop_back();
        else if (IsSpike(ring.back(), ring[0], ring[1]))
            ring.erase(ring.begin());
        else
            break;
    return ring;
}

/// With the region on its left, and without spikes.
Ring MakeRing(const Outline& outline, bool isHole)
{
    Ring ring = GetBluntCorners(outline);
    if ((GetSignedArea(outline) > 0) == isHole)
        std::ranges::reverse(ring);
    return ring;
}

/// Whether the way from a corner to the point sets out into the region.
bool IsInsideCorner(const Ring& ring, std::size_t corner, const Point& point)
{
    const Point& before = ring[(corner + ring.size() - 1) % ring.size()];
    const Point& behind = ring[(corner + 1) % ring.size()];
    const bool isLeftOfFirst = GetExactSide(before, ring[corner], point) > 0;
    const bool isLeftOfSecond = GetExactSide(ring[corner], behind, point) > 0;
    return GetExactSide(before, ring[corner], behind) > 0 ? isLeftOfFirst && isLeftOfSecond
                                                          : isLeftOfFirst || isLeftOfSecond;
}

/// Whether an edge that doesn't end in the target is in the way there.
bool IsHidden(const Ring& ring, const Point& from, const Point& target)
{
    for (std::size_t i = 0; i < ring.size(); ++i)
    {
        const Point &a = ring[i], &b = ring[(i + 1) % ring.size()];
        if (a != target && b != target && GetExactSide(from, target, a) != GetExactSide(from, target, b) &&
            GetExactSide(a, b, from) != GetExactSide(a, b, target))
            return true;
    }
    return false;
}

/// The nearest corner further right that can be seen from the point. Each point inside the ring has one.
std::size_t FindVisibleCorner(const Ring& ring, const Point& from)
{
    std::vector<std::size_t> corners;
    for (std::size_t i = 0; i < ring.size(); ++i)
        if (ring[i].x > from.x && IsInsideCorner(ring, i, from))
            corners.push_back(i);
    std::ranges::sort(corners, {}, [&](std::size_t i) { return std::pair((ring[i] - from).SquaredLength(), i); });
    const auto visible = std::ranges::find_if(corners, [&](std::size_t i) { return !IsHidden(ring, from, ring[i]); });
    if (visible == corners.end())
        throw kxWMException(7053);
    return *visible;
}

/// Leads the border to each hole, round it, and back the same way. Wild Magic would do that with rounded rays, which
/// slip between two edges where a corner is level with a hole; then it ends the process.
Ring JoinHoles(Ring border, std::vector<Ring> holes)
{
    for (Ring& hole : holes)
        std::ranges::rotate(hole, std::ranges::max_element(hole, {}, &Point::x));
    // From right to left, so that those still to come are in nobody's way.
    std::ranges::stable_sort(holes, std::greater(), [](const Ring& hole) { return hole.front().x; });
    for (Ring& hole : holes)
    {
        const auto corner = border.begin() + FindVisibleCorner(border, hole.front());
        hole.insert(hole.end(), {hole.front(), *corner});
        border.insert(corner + 1, hole.begin(), hole.end());
    }
    return border;
}

/// Whether the region at the start of one edge also lies on the left of another edge that passes there.
bool IsCornerOverlapped(const Ring& ring, std::size_t corner, std::size_t edge)
{
    const Point &point = ring[corner], &a = ring[edge], &b = ring[(edge + 1) % ring.size()];
    if (point == b || GetExactSide(a, b, point) != 0 || DotProduct(a - point, b - point) > 0)
        return false;
    const Point& next = ring[(corner + 1) % ring.size()];
    // Two angles overlap when one begins within the other, or both begin alike.
    return IsInsideCorner(ring, corner, b) || IsSpike(next, point, b) ||
           (point == a ? IsInsideCorner(ring, edge, next) : GetExactSide(a, b, next) > 0);
}

/// Whether the ring crosses itself or pinches the region in two. It may touch itself from outside. Wild Magic runs out
/// of ears on such a ring, and then beyond its arrays.
bool OverlapsItself(const Ring& ring)
{
    const auto parts = [](const Point& a, const Point& b, const Point& c, const Point& d)
    { return GetExactSide(a, b, c) * GetExactSide(a, b, d) < 0; };
    for (std::size_t i = 0; i < ring.size(); ++i)
    {
        const Point &a = ring[i], &b = ring[(i + 1) % ring.size()];
        const kx2dBoundingBox<double> box(a, b);
        for (std::size_t j = 0; j < i; ++j)
            if (const Point& c = ring[j], &d = ring[j + 1];
                box.Overlaps(kx2dBoundingBox<double>(c, d)) &&
                ((parts(a, b, c, d) && parts(c, d, a, b)) || IsCornerOverlapped(ring, i, j) ||
                 IsCornerOverlapped(ring, j, i)))
                return true;
    }
    return false;
}

/// Throws for a figure of eight whose loops cancel: it has an area, but no inside.
bool HasArea(const Outline& outline, double thinnest)
{
    const auto& box = outline.GetBoundingBox();
    if (outline.GetPoints().size() < 3 || !(std::min(box.GetSizeX(), box.GetSizeY()) > thinnest))
        return false;
    if (GetSignedArea(outline) != 0)
        return true;
    if (const Ring ring = GetBluntCorners(outline); ring.size() >= 3 && OverlapsItself(ring))
        throw kxWMException(7053);
    return false;
}

std::vector<Triangle2d<double>> Triangulate(const std::vector<Outline>& polygon)
{
    double area = GetArea(polygon[0]);
    std::vector<Ring> holes;
    for (const Outline& hole : polygon | std::views::drop(1))
    {
        area -= GetArea(hole);
        if (Ring ring = MakeRing(hole, true); ring.size() >= 3)
            holes.push_back(std::move(ring));
    }
    const Ring border = MakeRing(polygon[0], false);
    if (border.size() < 3)
        return {};
    const Ring ring = JoinHoles(border, std::move(holes));
    if (OverlapsItself(ring))
        throw kxWMException(7053);
    std::vector<Wm5::Vector2<double>> positions;
    for (const Point& point : ring)
        positions.emplace_back(point.x, point.y);

    // Plain floating point can't tell when corners lie on one line, and then fills holes. With this, what is
    // nearly so is decided by exact arithmetic.
    constexpr double uncertainty = 1e-10;
    std::vector<int> corners;
    Wm5::TriangulateEC<double>(positions, Wm5::Query::QT_FILTERED, uncertainty, corners);

    std::vector<Triangle2d<double>> triangles(corners.size() / 3);
    double covered = 0;
    for (std::size_t i = 0; i < 3 * triangles.size(); ++i)
    {
        const Wm5::Vector2<double>& position = positions.at(corners[i]);
        triangles[i / 3][i % 3] = {position.X(), position.Y()};
    }
    for (const auto& [a, b, c] : triangles)
        covered += GetArea(a, b, c);
    // Wild Magic doesn't notice when the outlines are not what it needs.
    if (!(std::abs(covered - area) <= 1e-6 * GetArea(polygon[0])))
        throw kxWMException(7053);
    return triangles;
}

} // namespace

template <class T>
std::vector<Triangle2d<T>> TriangulatePolygon(const std::vector<kx2dPolyLine<T>>& polygon)
{
    std::vector<Outline> outlines;
    for (const kx2dPolyLine<T>& source : polygon)
    {
        Outline outline = Widen(source);
        if (HasArea(outline, GeometryConstants<T>::relativeTolerance))
            outlines.push_back(std::move(outline));
        else if (outlines.empty())
            return {};
    }
    if (outlines.empty())
        return {};

    std::vector<Triangle2d<T>> triangles;
    try
    {
        for (const auto& [a, b, c] : Triangulate(outlines))
            triangles.push_back({Narrow<T>(a), Narrow<T>(b), Narrow<T>(c)});
    }
    catch (...)
    {
        throw kxWMException(7053);
    }
    return triangles;
}

template <class T>
kx2dPolyLine<T> GetTriangulatedBorder(const kx2dPolyLine<T>& outline)
{
    kx2dPolyLine<T> border;
    const Ring ring = GetBluntCorners(Widen(outline));
    if (ring.size() >= 3)
        for (std::size_t i = 0; i <= ring.size(); ++i)
            border.GetPoints().push_back(Narrow<T>(ring[i % ring.size()]));
    return border;
}

template kx2dPolyLine<float> GetTriangulatedBorder(const kx2dPolyLine<float>&);
template kx2dPolyLine<double> GetTriangulatedBorder(const kx2dPolyLine<double>&);
template std::vector<Triangle2d<float>> TriangulatePolygon(const std::vector<kx2dPolyLine<float>>&);
template std::vector<Triangle2d<double>> TriangulatePolygon(const std::vector<kx2dPolyLine<double>>&);

} // namespace WMAdapter
