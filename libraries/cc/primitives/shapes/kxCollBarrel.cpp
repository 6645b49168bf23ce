/*
 * Builds the kernel shape over the whole profile, from height 0 to its full height, and hands it
 * to the base with matching bottom and top.
 */
#include "cc/primitives/shapes/kxCollBarrel.h"

#include "cc/primitives/shapes/ToolShapeFactory.h"

namespace cc
{

kxCollBarrelGeo::kxCollBarrelGeo(const ArcProfile& profile, double axialPosition, const kxTolerance& tolerance)
    : kxCollAnalyticGeo(
          axialPosition, axialPosition + profile.height, tolerance,
          TranslateKernelFailures([&] { return MakeBarrelShape(profile, 0.0, profile.height, axialPosition); })),
      m_profile(profile)
{
}

} // namespace cc
