#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

namespace cadcam
{

/// The polyline with the fewest of its own points that halving finds: the first and the last stay, and
/// between two that stay the one farthest from their chord, as long as it is farther away than the
/// tolerance. Repeated points go.
///
/// Computes in double. A closed polyline loses also the point where it closes when the edges beside it
/// are alike. A negative tolerance keeps every point.
template <class T>
kx2dPolyLine<T> ReducePolyLine(const kx2dPolyLine<T>& polyLine, T tolerance);

/// Computes in T, keeps the point where a closed polyline closes, and takes the size of a negative
/// tolerance.
template <class T>
kx2dPolyLine<T> ReducePolyLineIteratively(const kx2dPolyLine<T>& polyLine, T tolerance);

} // namespace cadcam
