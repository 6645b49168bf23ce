#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <vector>

namespace cadcam
{

/// Finds what a band of twice the tolerance around a polyline would swallow: corners sharper than 10
/// degrees at which it turns left, so those that a counter-clockwise outline sticks out with. Marks the
/// points that a simplified polyline must keep exactly, which are the tips, the ends of their arms and
/// the ends of an open polyline. The tolerances tell how closely it must pass each point: 0 for a marked
/// one, less than the tolerance along the arms.
template <class T>
std::vector<bool> MarkSpikes(const kx2dPolyLine<T>& polyLine, std::vector<T>& pointTolerances, T tolerance);

} // namespace cadcam
