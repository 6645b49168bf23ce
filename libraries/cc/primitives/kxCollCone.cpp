/*
 * Builds a truncated cone twice from the same sizes, as a StandingCone and as a kernel shape. Both
 * take the raised height, so they agree on where the top lies.
 */
#include "cc/primitives/kxCollCone.h"

#include "cc/primitives/ToolShapeFactory.h"

#include <cmath>

namespace cc
{

namespace
{

double RaiseFlatHeight(double height)
{
    return height >= 0.0 && height < 1e-9 ? 1e-9 : height;
}

} // namespace

kxCollCone::kxCollCone(double axialPosition, double bottomRadius, double topRadius, double height, std::uint32_t mode,
                       const kxTolerance& tolerance)
    : kxCollKind(StandingCone{axialPosition, axialPosition + RaiseFlatHeight(height), bottomRadius, topRadius}, mode,
                 tolerance,
                 TranslateKernelFailures(
                     [&] { return MakeConeShape(RaiseFlatHeight(height), bottomRadius, topRadius, axialPosition); }))
{
}

double kxCollCone::GetHalfAngle() const
{
    // Bottom radius 2, top radius 1 and height 1 give atan2(-1, 1), which is -45 degrees in
    // radians.
    return std::atan2(GetTopRadius() - GetBottomRadius(), GetHeight());
}

} // namespace cc
