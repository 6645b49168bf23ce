#include "cc/primitives/StandingCone.h"

#include <algorithm>

namespace cc
{

namespace
{

using Point = StandingCone::Point;

/// The part of a polygon on one side of the plane z = height. Returns its number of corners.
int CutPolygon(const Point* corners, int count, double height, double side, Point* kept)
{
    int keptCount = 0;
    for (int i = 0; i < count; ++i)
    {
        const Point& from = corners[i];
        const Point& to = corners[i + 1 < count ? i + 1 : 0];
        const double fromInside = side * (from.z - height);
        const double toInside = side * (to.z - height);
        if (fromInside >= 0.0)
            kept[keptCount++] = from;
        if (fromInside * toInside < 0.0)
        {
            const double share = fromInside / (fromInside - toInside);
            kept[keptCount++] = {from.x + share * (to.x - from.x), from.y + share * (to.y - from.y), height};
        }
    }
    return keptCount;
}

} // namespace

double StandingCone::GetRadiusAt(double height) const
{
    const double range = top - bottom;
    return range > 0.0 ? bottomRadius + (topRadius - bottomRadius) * (height - bottom) / range : bottomRadius;
}

bool StandingCone::Contains(const Point& point) const
{
    const double radius = GetRadiusAt(point.z);
    return point.z >= bottom && point.z <= top && point.x * point.x + point.y * point.y <= radius * radius;
}

/// Cut to the heights of the cone, the triangle touches it with an edge or spans the axis.
bool StandingCone::TouchesTriangle(const Point& a, const Point& b, const Point& c) const
{
    Point polygon[5] = {a, b, c};
    int count = 3;
    if (std::min({a.z, b.z, c.z}) < bottom)
    {
        Point kept[5];
        count = CutPolygon(polygon, count, bottom, 1.0, kept);
        std::copy(kept, kept + count, polygon);
    }
    if (std::max({a.z, b.z, c.z}) > top)
    {
        Point kept[5];
        count = CutPolygon(polygon, count, top, -1.0, kept);
        std::copy(kept, kept + count, polygon);
    }

    const double slope = top > bottom ? (topRadius - bottomRadius) / (top - bottom) : 0.0;
    const double smallest = std::min(bottomRadius, topRadius);
    bool spansAxis = true;
    double turn = 0.0;
    for (int i = 0; i < count; ++i)
    {
        const Point& from = polygon[i];
        const Point edge = polygon[i + 1 < count ? i + 1 : 0] - from;
        const double radius = bottomRadius + slope * (from.z - bottom);
        const double widening = slope * edge.z;

        // The squared distance from the axis less the squared radius is outside + 2 linear t + quadratic t^2.
        const double outside = from.x * from.x + from.y * from.y - radius * radius;
        const double linear = from.x * edge.x + from.y * edge.y - radius * widening;
        const double squaredLength = edge.x * edge.x + edge.y * edge.y;
        const double quadratic = squaredLength - widening * widening;
        if (outside <= 0.0)
            return true;
        if (linear < 0.0 && linear > -quadratic && linear * linear >= outside * quadratic)
            return true;

        // Edges that don't touch the cone pass the axis at a distance, all on the same side if they go round it.
        const double side = from.x * edge.y - from.y * edge.x;
        if (squaredLength == 0.0)
            continue;
        if (side * turn < 0.0 || side * side < 0.25 * smallest * smallest * squaredLength)
            spansAxis = false;
        turn = side;
    }
    return spansAxis && turn != 0.0;
}

} // namespace cc
