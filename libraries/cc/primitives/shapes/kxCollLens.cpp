/*
 * Derives a lens's height from its arc, then builds the kernel shape and the base's height range
 * from that same value. The sizes are kept beside the shape, since the base knows only the solid.
 */
#include "cc/primitives/shapes/kxCollLens.h"

#include "cc/primitives/shapes/ToolShapeFactory.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

double ComputeHeight(double profileRadius, double diameter, double flatnessRadius)
{
    constexpr double tolerance = 1e-12;
    const double capRadius = 0.5 * diameter - flatnessRadius;
    // Negated comparisons also refuse NaN, which would slip through a plain less-than test.
    if (!(capRadius >= -tolerance))
        throw misc::kxException(0, L"Lens flatnessRadius exceed Lens actual radius");
    // The square is that of the distance from the ball's centre to the rim plane. Profile radius 5
    // and diameter 8 without discs give 9, so the height is 2 * 4 * 4 / (5 + 3) = 4.
    const double square = profileRadius * profileRadius - capRadius * capRadius;
    if (!(square >= -tolerance * std::max(profileRadius * profileRadius, 1.0)))
        throw misc::kxException(0, L"Lens radius(0.5 * H) exceed max possible value.");
    // Rounding mustn't make a ball higher than it is wide.
    return 2.0 * capRadius * std::min(capRadius / (profileRadius + std::sqrt(std::max(square, 0.0))), 1.0);
}

} // namespace

kxCollLens::kxCollLens(double profileRadius, double diameter, double axialPosition, std::uint32_t mode,
                       const kxTolerance& tolerance, double flatnessRadius, double radiusReserve, double shrinkLimit)
    : kxCollKind(axialPosition, axialPosition + ComputeHeight(profileRadius, diameter, flatnessRadius), tolerance,
                 TranslateKernelFailures(
                     [&]
                     {
                         return MakeLensShape(ComputeHeight(profileRadius, diameter, flatnessRadius), diameter,
                                              flatnessRadius, axialPosition);
                     })),
      m_diameter(diameter), m_profileRadius(profileRadius), m_flatnessRadius(flatnessRadius), m_mode(mode),
      m_radiusReserve(radiusReserve), m_shrinkLimit(shrinkLimit)
{
    // The shape doesn't use these two, so they are tested here; an infinity or NaN in either
    // spoils the sum.
    if (!std::isfinite(radiusReserve + shrinkLimit))
        throw CollCoreException(kxcollCoreException::toolDefinedWrong, L"tool is defined wrong");
}

} // namespace cc
