#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "misc/memory/kxAutoPointer.h"

#include <cstddef>

namespace cadcam
{

/// A geometry that remembers its place in a list, as an item of a kxBoundingBoxesTree.
template <class T, template <class> class Pointer = misc::kxAutoPointer>
struct kx2dGeometryWithIndex
{
    Pointer<kx2dGeometry<T>> geometry;
    std::size_t index = 0;

    const kx2dBoundingBox<T>& GetBoundingBox() const
    {
        if (!geometry)
            misc::ThrowNullPointerAccess();
        return geometry->GetBoundingBox();
    }
};

} // namespace cadcam
