#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"

namespace cadcam
{

/// Whether two geometries are one and the same way: of one kind, with the same start, the same end, and the same arc
/// between them, within a tolerance that suits their coordinates. Contours need twins in the same order. A point has no
/// twin. Polylines throw "Not implemented".
template <class T>
bool AreTwins(const kx2dGeometry<T>& first, const kx2dGeometry<T>& second);

} // namespace cadcam
