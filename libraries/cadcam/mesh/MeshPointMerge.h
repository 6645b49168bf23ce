#pragma once

#include "cadcam/mesh/kxTMesh.h"

namespace cadcam
{

/// Leaves one point for each position that the triangles use, in the order of their first use.
/// Positions that round to the same multiple of the tolerance count as one; with tolerance 0 only
/// equal ones do. misc::kxIdxRangeException for a triangle with a point outside.
template <class T>
void MergeMeshPointsByHash(kxTMesh<T>& mesh, T tolerance);

/// Leaves the point as it is when the step is 0.
template <class T>
kxTPoint3d<T> RoundPointToMultiple(const kxTPoint3d<T>& point, T step);

} // namespace cadcam
