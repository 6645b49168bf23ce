/*
 * Picks the kernel class that suits the proportions of a cylinder, cone, lens or barrel and places
 * its bottom at the axial position. Shapes that degenerate are handed on to a simpler maker: a
 * nearly straight barrel becomes a cone, and a cone with nearly equal radii becomes a cylinder.
 */
#include "cc/primitives/shapes/ToolShapeFactory.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/shapes/AsyTonne.h"
#include "cc/prof/shapes/Konus.h"
#include "cc/prof/shapes/Linse.h"
#include "cc/prof/shapes/Zylinder.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

constexpr double smallestSize = 1e-9;

} // namespace

std::unique_ptr<prof::Werkzeug> MakeCylinderShape(double height, double radius, double axialPosition)
{
    // The size has to be the first argument: std::max then returns a NaN unchanged instead of
    // turning it into 1e-9, which would hide it from the kernel.
    height = std::max(height, smallestSize);
    radius = std::max(radius, smallestSize);
    if (2.0 * radius >= height)
        return std::make_unique<prof::Zylinder_flach>(height, radius, axialPosition);
    return std::make_unique<prof::Zylinder_hoch>(height, radius, axialPosition);
}

std::unique_ptr<prof::Werkzeug> MakeConeShape(double height, double bottomRadius, double topRadius,
                                              double axialPosition)
{
    if (!(height >= smallestSize && bottomRadius >= smallestSize && topRadius >= smallestSize))
        throw prof::WerkzeugFehler();
    if (std::abs(bottomRadius - topRadius) < smallestSize)
        return MakeCylinderShape(height, bottomRadius, axialPosition);

    // A sphere that touches both ends and the side fits a cone of exactly this height. Radii 4 and
    // 9 give 2 * 6 = 12, so a height of 13 is tall and 12 is flat. With equal radii the limit is
    // the diameter, as for cylinders.
    const bool tall = height > 2.0 * std::sqrt(bottomRadius * topRadius);
    if (topRadius > bottomRadius && tall)
        return std::make_unique<prof::Konus_links_hoch>(height, bottomRadius, topRadius, axialPosition);
    if (topRadius > bottomRadius)
        return std::make_unique<prof::Konus_links_flach>(height, bottomRadius, topRadius, axialPosition);
    if (tall)
        return std::make_unique<prof::Konus_rechts_hoch>(height, bottomRadius, topRadius, axialPosition);
    return std::make_unique<prof::Konus_rechts_flach>(height, bottomRadius, topRadius, axialPosition);
}

std::unique_ptr<prof::Werkzeug> MakeLensShape(double height, double diameter, double flatnessRadius,
                                              double axialPosition)
{
    if (flatnessRadius == 0.0)
        return std::make_unique<prof::Linse>(height, diameter, axialPosition);
    return std::make_unique<prof::Linse_flach>(height, diameter, flatnessRadius, axialPosition);
}

std::unique_ptr<prof::Werkzeug> MakeBarrelShape(const ArcProfile& profile, double lower, double upper,
                                                double axialPosition)
{
    // The largest distance between arc and chord that still counts as straight. It is about
    // halfChord^2 / (2 arcRadius): a half chord of 0.004 on a radius of 1000 bulges by 8e-9 and
    // becomes a cone. Ends narrower than 1e-9 stay arcs, since MakeConeShape refuses them.
    constexpr double straight = 1e-8;
    const double lowerRadius = profile.GetRadiusAt(lower);
    const double upperRadius = profile.GetRadiusAt(upper);
    const double halfChord = 0.5 * std::hypot(upper - lower, upperRadius - lowerRadius);
    if (halfChord * halfChord < 2.0 * straight * profile.arcRadius &&
        std::min(lowerRadius, upperRadius) >= smallestSize)
        return MakeConeShape(upper - lower, lowerRadius, upperRadius, axialPosition);

    // Where height 0 of the whole solid lies on the axis. For the part from 2 to 5 placed at 10
    // this is 8, so the part ends at 13.
    const double bottom = axialPosition - lower;
    return std::make_unique<prof::AsyTonne>(bottom + profile.centerHeight, profile.centerRadius, profile.arcRadius,
                                            axialPosition, bottom + upper);
}

} // namespace cc
