#include "cc/primitives/contact/StandingCone.h"

#include <algorithm>
#include <cmath>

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

/// Whether the z axis goes through the triangle at a height between two others. A triangle that is upright but for
/// rounding hides it, but not the edges near it.
bool AxisPierces(const Point& a, const Point& b, const Point& c, double bottom, double top)
{
    const double ofA = b.x * c.y - b.y * c.x;
    const double ofB = c.x * a.y - c.y * a.x;
    const double ofC = a.x * b.y - a.y * b.x;
    const double sum = ofA + ofB + ofC;
    const double rounding = 1e-12 * (a.x * a.x + a.y * a.y + b.x * b.x + b.y * b.y + c.x * c.x + c.y * c.y);
    if (!(std::abs(sum) > rounding) || ofA * sum < 0.0 || ofB * sum < 0.0 || ofC * sum < 0.0)
        return false;
    const double height = (ofA * a.z + ofB * b.z + ofC * c.z) / sum;
    return height >= bottom && height <= top;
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

/// The axis goes through the triangle, or an edge of the triangle touches the cone once it is cut to the cone's
/// heights.
bool StandingCone::TouchesTriangle(const Point& a, const Point& b, const Point& c) const
{
    if (AxisPierces(a, b, c, bottom, top))
        return true;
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
    for (int i = 0; i < count; ++i)
    {
        const Point& from = polygon[i];
        const Point edge = polygon[i + 1 < count ? i + 1 : 0] - from;
        const double radius = bottomRadius + slope * (from.z - bottom);
        const double widening = slope * edge.z;

        // The squared distance from the axis less the squared radius is outside + 2 linear t + quadratic t^2. That it
        // has roots is written without squares of large numbers that all but cancel, which would blur a thin cone.
        const double outside = from.x * from.x + from.y * from.y - radius * radius;
        const double linear = from.x * edge.x + from.y * edge.y - radius * widening;
        const double quadratic = edge.x * edge.x + edge.y * edge.y - widening * widening;
        const double past = from.x * edge.y - from.y * edge.x;
        const double acrossX = from.x * widening - radius * edge.x;
        const double acrossY = from.y * widening - radius * edge.y;
        if (outside <= 0.0 ||
            (linear < 0.0 && linear > -quadratic && past * past <= acrossX * acrossX + acrossY * acrossY))
            return true;
    }
    return false;
}

} // namespace cc
