/*
 * Describes a cylinder as a StandingCone with two equal radii, next to its kernel shape. The
 * height reaches both as given, without a minimum.
 */
#include "cc/primitives/kxCollCylinder.h"

#include "cc/primitives/ToolShapeFactory.h"

namespace cc
{

kxCollCylinder::kxCollCylinder(double axialPosition, double radius, double height, std::uint32_t mode,
                               const kxTolerance& tolerance)
    : kxCollKind(StandingCone{axialPosition, axialPosition + height, radius, radius}, mode, tolerance,
                 TranslateKernelFailures([&] { return MakeCylinderShape(height, radius, axialPosition); }))
{
}

} // namespace cc
