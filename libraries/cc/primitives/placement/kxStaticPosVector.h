#pragma once

#include "cc/primitives/kxCollPrimitiveGeo.h"

#include <vector>

namespace cc
{

/// Places of a primitive, in the order of a move.
using kxStaticPosVector = std::vector<kxFrame>;

/// Into how many steps a move is cut so that the origin travels no more than a length in each. Throws
/// kxcollCoreException 7002 when that takes more than a million.
int GetMotionSampleCount(const kxFrameMove& move, double stepLength);

/// The frames at both ends of so many steps that last equally long. Throws the same for none and for too many.
kxStaticPosVector SampleMotionFrames(const kxFrameMove& move, int steps);

/// Checks a primitive at rest at the samples of a move. The result reaches from the first sample in contact to the last
/// one before a free one. Leaves the primitive at the sample that was checked last.
kxCheckRes CheckTriangleAlongMotionBySampling(kxCollPrimitiveGeo& primitive, const collTri& triangle,
                                              const kxFrameMove& move, double stepLength);

} // namespace cc
