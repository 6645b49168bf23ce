#pragma once

#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cc/primitives/kxCollPrimitiveGeo.h"

namespace cc
{

/// Pulls a primitive from its last position along a direction until its last contact with a triangle is over, and
/// leaves it there. Returns the travel in multiples of the direction, 0 when both don't touch at the start. Fails like
/// CheckTriangle, and for a direction without a length.
double RetractFromTriangle(kxCollPrimitiveGeo& primitive, const kxCollPrimitiveGeo::Point& direction,
                           const collTri& triangle);

/// The same for a mesh primitive and the whole of its counterpart, which lies within a box. The direction is a unit
/// vector.
double RetractMesh(kxCollMesh& mesh, const kxCollPrimitiveGeo::Point& direction,
                   const cadcam::kx3dBoundingBox<double>& obstacleBox);

} // namespace cc
