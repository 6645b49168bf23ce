#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"

namespace cadcam
{

/// Data that was rounded gives an arc ends off its circle. This is the arc through these ends about the nearest
/// possible centre, which needs no tolerance to be built, so a stream can hold it. Any other arc comes back as it is.
/// Almost a full circle can't reach its ends without moving far, so it gets others.
template <class T>
kx2dArc<T> FitArcToEnds(const kx2dArc<T>& arc);

/// Does so with all arcs of a contour. One that is almost a full circle becomes two, so that it keeps its ends.
template <class T>
void FitArcsToEnds(kx2dContour<T>& contour);

} // namespace cadcam
