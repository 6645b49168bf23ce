#pragma once

#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cc/primitives/kxCollPrimitiveGeo.h"

namespace cc
{

/// Axis-aligned boxes that hold a primitive, in the world's coordinates. Where the primitive itself is placed doesn't
/// matter. Nothing is allocated. Both throw misc::kxException for a kind without a slot in the visitors.
class BoundingBoxFactory
{
public:
    using Box = cadcam::kx3dBoundingBox<double>;

    /// Exact for cylinders, cones, balls and tori; for the others that of the cylinder around them.
    static Box CreateStatic(const kxCollPrimitiveGeo& primitive, const kxFrame& frame);
    /// Holds it all along the move: the boxes at both ends and halfway, and as much more as a turn can bulge between
    /// them.
    static Box CreateDynamic(const kxCollPrimitiveGeo& primitive, const kxFrameMove& move);

private:
    class CreatorStatic;
};

} // namespace cc
