#pragma once

#include "cadcam/intersect/regions/PointLocation.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

/// Locates a point by counting how often a closed boundary of many points turns about it, and by its
/// distance to the boundary.
template <class T>
cadcam::PointLocation LocateByTurns(const cadcam::kxTPoint2d<T>& point,
                                    const std::vector<cadcam::kxTPoint2d<double>>& boundary, double tolerance)
{
    const cadcam::kxTPoint2d<double> center(point.x, point.y);
    double turned = 0;
    for (std::size_t i = 1; i < boundary.size(); ++i)
    {
        const auto a = boundary[i - 1] - center, b = boundary[i] - center;
        const auto along = b - a;
        const double t = std::clamp(-DotProduct(a, along) / std::max(along.SquaredLength(), 1e-300), 0.0, 1.0);
        if ((a + t * along).Length() <= tolerance)
            return cadcam::PointLocation::OnBoundary;
        turned += std::atan2(CrossProduct(a, b), DotProduct(a, b));
    }
    return std::lround(turned / (2 * std::numbers::pi)) % 2 == 0 ? cadcam::PointLocation::Outside
                                                                 : cadcam::PointLocation::Inside;
}
