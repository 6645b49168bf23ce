#pragma once

#include <algorithm>
#include <cmath>

namespace cc
{

/// The side of a solid of revolution with a flat bottom and top: an arc that bulges outwards. Heights count from the
/// solid's bottom. The arc's centre can lie at any of them, so the solid can also be widest at an end.
struct ArcProfile
{
    double height;
    double arcRadius;
    double centerRadius; ///< distance of the arc's centre from the axis; negative when it lies beyond the axis
    double centerHeight;

    static ArcProfile OfSphere(double radius) { return {2.0 * radius, radius, 0.0, radius}; }
    static ArcProfile OfTorus(double outerRadius, double cornerRadius)
    {
        return {2.0 * cornerRadius, cornerRadius, outerRadius - cornerRadius, cornerRadius};
    }
    /// A barrel that isn't widest above its top. The centre offset is what the arc's radius has beyond the largest
    /// radius.
    static ArcProfile OfBarrel(double topRadius, double largestRadius, double height, double centerOffset)
    {
        const double arcRadius = largestRadius + centerOffset;
        const double fromCenter = topRadius + centerOffset;
        return {height, arcRadius, -centerOffset,
                height - std::sqrt((arcRadius - fromCenter) * (arcRadius + fromCenter))};
    }

    /// Of the full arc, whether the solid reaches it or not.
    double GetLargestRadius() const { return centerRadius + arcRadius; }
    /// Where the solid is widest: level with the arc's centre, or at the end that is nearest to it.
    double GetMaxRadiusHeight() const { return std::clamp(centerHeight, 0.0, height); }
    double GetMaxRadiusDistanceToTop() const { return height - GetMaxRadiusHeight(); }
    double GetBottomRadius() const { return GetRadiusAt(0.0); }
    double GetTopRadius() const { return GetRadiusAt(height); }

    /// NaN where the arc has ended.
    double GetRadiusAt(double z) const
    {
        constexpr double beyondEnd = 1e-9;
        const double fromCenter = std::abs(z - centerHeight);
        const double square = (arcRadius - fromCenter) * (arcRadius + fromCenter);
        return centerRadius + std::sqrt(fromCenter <= arcRadius + beyondEnd ? std::max(square, 0.0) : square);
    }
};

} // namespace cc
