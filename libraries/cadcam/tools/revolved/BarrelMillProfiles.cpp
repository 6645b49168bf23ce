#include "cadcam/tools/revolved/BarrelMillProfiles.h"

#include "cadcam/tools/revolved/RevolvedToolRules.h"

#include <algorithm>

namespace cadcam
{

using namespace rules;

namespace
{

constexpr int maximumBisections = 1000;
/// In degrees.
constexpr double taperAngleTolerance = 1e-5;

/// The other leg of a right triangle, or 0.
double GetLeg(double hypotenuse, double leg)
{
    return std::sqrt(std::max(0.0, hypotenuse * hypotenuse - leg * leg));
}

/// Half the angle, in degrees, that the barrel's arc spans between the ball and the tool's radius.
double FindHalfArcAngle(double radius, double taperAngle, double cornerRadius, double profileRadius)
{
    const auto excess = [&](double half)
    {
        return (radius - cornerRadius * Cos(taperAngle + half)) * Cos(half) / (profileRadius * Sin(2 * half)) -
               Sin(taperAngle);
    };

    double lower = roundingTolerance;
    double upper = 0;
    do
        Require(++upper <= 89 - taperAngle && upper < 180, noBarrelTaperProfile);
    while (!(excess(upper) <= roundingTolerance));

    for (int round = 0; round < maximumBisections; ++round)
    {
        const double middle = (lower + upper) / 2;
        const double value = excess(middle);
        if (std::abs(value) <= roundingTolerance)
            return middle;
        (value > 0 ? lower : upper) = middle;
    }
    throw kxcadcamException(noBarrelTaperProfile);
}

} // namespace

kxBarrelFillet GetBarrelMillFilletParameters(double maximumRadius, double profileRadius, double cornerRadius,
                                             double centerHeight)
{
    const double between = profileRadius - cornerRadius;
    Require(std::abs(between) > roundingTolerance, barrelFilletFailed);
    const double sine = (cornerRadius - centerHeight) / between;
    Require(sine < 1 - roundingTolerance, barrelFilletFailed);

    const double cosine = GetLeg(1, sine);
    const double centerRadius = maximumRadius - profileRadius;
    const double flatRadius = between * cosine + centerRadius;
    return {{flatRadius, cornerRadius},
            {centerRadius, centerHeight},
            {flatRadius, 0},
            {profileRadius * cosine + centerRadius, profileRadius * sine + centerHeight}};
}

kxBarrelFillet GetBarrelAdvancedMillFilletParameters(double profileRadius, double cornerRadius, double centerHeight,
                                                     double centerRadius)
{
    const double between = profileRadius - cornerRadius;
    Require(cornerRadius >= -roundingTolerance && centerHeight <= profileRadius + roundingTolerance &&
                std::abs(between) > roundingTolerance,
            advancedBarrelFilletFailed);

    const double flatRadius = centerRadius + GetLeg(between, centerHeight - cornerRadius);
    return {{flatRadius, cornerRadius},
            {centerRadius, centerHeight},
            {flatRadius, 0},
            {flatRadius + (flatRadius - centerRadius) * cornerRadius / between,
             centerHeight - (centerHeight - cornerRadius) * profileRadius / between}};
}

kxBarrelTaperProfile GetBarrelTaperMillProfileParameters(double diameter, double taperAngle, double cornerRadius,
                                                         double profileRadius, double upperCornerRadius)
{
    const double radius = diameter / 2;
    const double tilt = taperAngle + FindHalfArcAngle(radius, taperAngle, cornerRadius, profileRadius);
    const double between = profileRadius - cornerRadius;
    const kxTPoint2d<double> center(-between * Cos(tilt), between * Sin(tilt) + cornerRadius);
    const kxTPoint2d<double> tipTangent(cornerRadius * Cos(tilt), (1 - Sin(tilt)) * cornerRadius);

    const double halfChord = GetLeg(profileRadius, radius - center.x);
    const double reachedAngle =
        std::atan2(radius - tipTangent.x, center.y - halfChord - tipTangent.y) * measures::degreesPerRadian<double>;
    Require(std::abs(reachedAngle - taperAngle) <= taperAngleTolerance, noBarrelTaperProfile);
    Require(profileRadius * profileRadius - center.y * center.y >= 0, profileRadiusNotAboveAxialDistance);

    const double upperBetween = profileRadius - upperCornerRadius;
    const double toUpperCenter = radius - center.x - upperCornerRadius;
    const double toUpperTangent = toUpperCenter * profileRadius / upperBetween;
    return {.tipCenter = {0, cornerRadius},
            .arcCenter = center,
            .tipPlanePoint = {GetLeg(profileRadius, center.y) + center.x, 0},
            .tipTangentPoint = tipTangent,
            .upperTangentPoint = {center.x + toUpperTangent, center.y - GetLeg(profileRadius, toUpperTangent)},
            .upperCenter = {radius - upperCornerRadius, center.y - GetLeg(upperBetween, toUpperCenter)},
            .upperCrossingHeight = center.y + halfChord};
}

} // namespace cadcam
