/*
 * Builds the solid between two cuts and keeps the whole solid's profile; cuts at 2 and 5 with
 * axial position 10 span 10 to 13.
 */
#include "cc/primitives/shapes/kxCollPrimitiveTruncatedGeo.h"

#include "cc/primitives/shapes/ToolShapeFactory.h"

namespace cc
{

kxCollPrimitiveTruncatedGeo::kxCollPrimitiveTruncatedGeo(const ArcProfile& profile, double axialPosition,
                                                         const TruncationCuts& cuts, const kxTolerance& tolerance)
    : kxCollAnalyticGeo(
          axialPosition, axialPosition + (cuts.upper - cuts.lower), tolerance,
          TranslateKernelFailures([&] { return MakeBarrelShape(profile, cuts.lower, cuts.upper, axialPosition); })),
      m_profile(profile), m_cuts(cuts)
{
    // Runs after the base has built its shape, so MakeBarrelShape can meet a height that isn't
    // finite.
    if (!std::isfinite(profile.height))
        throw CollCoreException(kxcollCoreException::toolDefinedWrong, L"tool is defined wrong");
}

} // namespace cc
