#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <algorithm>
#include <cstddef>
#include <vector>

/// The areas of two regions of the plane, each bounded by closed polylines by the even-odd rule.
struct StripAreas
{
    double both = 0;
    double onlyFirst = 0;
    double onlySecond = 0;

    double GetFirst() const { return both + onlyFirst; }
    double GetSecond() const { return both + onlySecond; }
};

/// Cuts the plane into horizontal strips in which no edges cross and no edge ends, so the regions are
/// trapezoids there.
template <class T>
StripAreas MeasureByStrips(const std::vector<cadcam::kx2dPolyLine<T>>& first,
                           const std::vector<cadcam::kx2dPolyLine<T>>& second = {})
{
    using Point = cadcam::kxTPoint2d<double>;
    struct Edge
    {
        Point start;
        Point along;
        bool isOfSecond;
    };
    std::vector<Edge> edges;
    for (const auto* region : {&first, &second})
        for (const auto& polyLine : *region)
            for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
            {
                const auto a = polyLine.GetPoints()[i - 1], b = polyLine.GetPoints()[i];
                edges.push_back({Point(a.x, a.y), Point(b.x, b.y) - Point(a.x, a.y), region == &second});
            }

    std::vector<double> heights;
    for (std::size_t i = 0; i < edges.size(); ++i)
    {
        heights.push_back(edges[i].start.y);
        for (std::size_t j = 0; j < i; ++j)
        {
            const double determinant = CrossProduct(edges[i].along, edges[j].along);
            const Point between = edges[j].start - edges[i].start;
            const double onFirst = CrossProduct(between, edges[j].along) / determinant;
            const double onSecond = CrossProduct(between, edges[i].along) / determinant;
            if (0 <= onFirst && onFirst <= 1 && 0 <= onSecond && onSecond <= 1)
                heights.push_back(edges[i].start.y + edges[i].along.y * onFirst);
        }
    }
    std::sort(heights.begin(), heights.end());

    StripAreas areas;
    for (std::size_t i = 1; i < heights.size(); ++i)
    {
        const double middle = (heights[i] + heights[i - 1]) / 2;
        std::vector<std::pair<double, bool>> sides;
        for (const auto& [start, along, isOfSecond] : edges)
            if ((start.y < middle) != (start.y + along.y < middle))
                sides.emplace_back(start.x + along.x * (middle - start.y) / along.y, isOfSecond);
        std::sort(sides.begin(), sides.end());
        bool isInside[2] = {};
        for (std::size_t k = 1; k < sides.size(); ++k)
        {
            isInside[sides[k - 1].second] ^= true;
            const double area = (sides[k].first - sides[k - 1].first) * (heights[i] - heights[i - 1]);
            if (isInside[0] || isInside[1])
                (!isInside[1] ? areas.onlyFirst : isInside[0] ? areas.both : areas.onlySecond) += area;
        }
    }
    return areas;
}
