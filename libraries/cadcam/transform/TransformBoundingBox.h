#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/bounds/kx3dBoundingBox.h"

#include <cmath>

namespace cadcam
{

/// The box round the transformed corners; kxException for the empty box. A box without end along an axis stays without
/// end along every axis that this one is turned towards.
template <class T>
kx3dBoundingBox<T> TransformBoundingBox(const kx3dBoundingBox<T>& box, const kxMatrix<T, 4, 4>& matrix)
{
    box.CheckInitialized();
    kx3dBoundingBox<T> result;
    for (int corner = 0; corner < 8; ++corner)
    {
        const T point[] = {corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y,
                           corner & 4 ? box.max.z : box.min.z, 1};
        T image[4] = {};
        for (std::size_t row = 0; row < 4; ++row)
            for (std::size_t column = 0; column < 4; ++column)
                if (matrix(row, column) != 0) // 0 times infinity is no number
                    image[row] += matrix(row, column) * point[column];
        result.Extend(kxTPoint3d<T>(image[0], image[1], image[2]) / image[3]);
    }
    return result;
}

} // namespace cadcam
