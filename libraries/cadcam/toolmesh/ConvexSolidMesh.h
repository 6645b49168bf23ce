#pragma once

#include "cadcam/measure/kxPlane.h"
#include "cadcam/mesh/kxTMesh.h"

#include <vector>

namespace cadcam
{

/// The surface of the solid that lies behind all planes, facing outwards; empty when they enclose none. With omitSeam
/// the face in the seam plane is left out, so that two solids that share it make one surface.
///
/// Every triangle has three points of its own and no normal yet: see MeshCleanUp.h.
template <class T>
misc::kxAutoPointer<kxTMesh<T>> BuildConvexSolidMesh(const std::vector<kxPlane<T>>& planes, const kxPlane<T>& seam,
                                                     measures::Units units, bool omitSeam);

} // namespace cadcam
