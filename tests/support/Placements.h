#pragma once

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "support/Random.h"

/// A random rotation, often a right or a half turn, with a translation; mirrored as well on request.
template <class T>
cadcam::kxMatrix<T, 4, 4> MakeRandomPlacement(Random& random, double distance, bool mirrored = false)
{
    using namespace cadcam;
    const double angle = random.Flip() ? 90 * random.Integer(0, 4) : random.Number(0, 360);
    kxMatrix<double, 4, 4> placement = MakeRotationMatrix(random.Direction3d<double>(), angle);
    if (mirrored)
        placement *= MakeReflectionMatrix(random.Direction3d<double>());
    SetTranslation(placement, random.Point3d<double>(distance));
    return kxMatrix<T, 4, 4>(placement);
}
