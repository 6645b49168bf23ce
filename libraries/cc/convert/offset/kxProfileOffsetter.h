#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

namespace cc
{

/// Grows the profile of a revolved part by a POSITIVE distance, or shrinks it by a negative one. x is the distance from
/// the axis and y the height. What is offset is the whole section through the axis; its right half comes back.
///
/// The results become primitives. So arcs stay arcs, and corners stay sharp where that doesn't take them far beyond the
/// distance. A grown profile never comes closer than the distance. cadcam::OffsetToolProfile makes outlines for meshes
/// in the same way, and has the opposite sign.
class kxProfileOffsetter
{
public:
    /// Appends the pieces from the lowest to the highest, or clears the result when nothing is left. Gaps up to the
    /// tolerance are closed first. Throws kxcadcamException for an empty profile.
    static void OffsetByExtendingLines(const cadcam::kx2dContour<double>& profile, double offset,
                                       cadcam::kx2dContour<double>& result, double closeTolerance);

    /// The same by a distance that goes evenly from the lower one at height 0 to the upper one at the top. Arcs that
    /// remain are cut into chords within the tolerance. Where the profile falls apart, level lines and the axis connect
    /// the pieces. Throws kxcollCoreException 7004 when fewer than two points are left of one.
    static void OffsetPolyLineProfile(const cadcam::kx2dPolyLine<double>& profile, cadcam::kx2dPolyLine<double>& result,
                                      double lower, double upper, double joinTolerance);
};

} // namespace cc
