#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cc/primitives/kxPrimitiveVector.h"

namespace cc
{

/// Turns the profile of a revolved part into primitives. x is the distance from the axis and y the height along it; the
/// material lies to the left of the way. What rises is an outer wall: lines become cones, arcs that bulge outwards tori
/// or bands of them. What falls is the wall of a cavity, and makes the primitives around it hollow. All other arcs are
/// followed by chords, within the tolerance of the output.
///
/// Both append to the output, with the axial offset added to all heights and with the attribute as OffsetMode. They
/// throw misc::kxException for points, for chords without a tolerance and, where asked to, for arcs of more than half a
/// circle.
class kxContour2PrimitiveConversion
{
public:
    static void ConvertGeometry(const cadcam::kx2dGeometry<double>& profile, double axialOffset,
                                std::uint32_t attribute, kxPrimitiveVector* output, double fitTolerance,
                                bool rejectWideArcs);
    /// First fits arcs to a polyline that never falls, so that it takes few primitives.
    static void ConvertPolyline(const cadcam::kx2dPolyLine<double>& profile, double axialOffset,
                                std::uint32_t attribute, kxPrimitiveVector* output, double fitTolerance,
                                bool rejectWideArcs);
};

} // namespace cc
