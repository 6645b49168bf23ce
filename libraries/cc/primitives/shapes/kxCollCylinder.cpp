/*
 * Describes a cylinder as a cone with equal radii. The closed-form solid takes a negative radius
 * as 0, while the shape factory gets the radius as given.
 */
#include "cc/primitives/shapes/kxCollCylinder.h"

#include "cc/primitives/shapes/ToolShapeFactory.h"

#include <algorithm>

namespace cc
{

kxCollCylinder::kxCollCylinder(double axialPosition, double radius, double height, std::uint32_t mode,
                               const kxTolerance& tolerance)
    : kxCollKind(StandingCone{axialPosition, axialPosition + height, std::max(radius, 0.0), std::max(radius, 0.0)},
                 mode, tolerance,
                 TranslateKernelFailures([&] { return MakeCylinderShape(height, radius, axialPosition); }))
{
}

} // namespace cc
