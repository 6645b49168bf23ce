/*
 * Makes GLU quadrics ready for filled, smooth drawing and computes the rotation that lays their z
 * axis along a direction.
 */
#include "mmedia/scene/compiler/Quadrics.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "mmedia/scene/OpenGL.h"

#include <numbers>

namespace mmedia
{

void QuadricDeleter::operator()(GLUquadric* quadric) const
{
    gluDeleteQuadric(quadric);
}

Quadric MakeQuadric(Normals normals)
{
    Quadric quadric(gluNewQuadric());
    // GLU returns null when memory runs out.
    if (!quadric)
        throw std::bad_alloc();
    gluQuadricDrawStyle(quadric.get(), GLU_FILL);
    gluQuadricOrientation(quadric.get(), normals == Normals::Outwards ? GLU_OUTSIDE : GLU_INSIDE);
    gluQuadricNormals(quadric.get(), GLU_SMOOTH);
    return quadric;
}

Matrix GetRotationFromZ(const Point3d& direction)
{
    constexpr double degreesPerRadian = 180 / std::numbers::pi;
    const double azimuth = std::atan2(direction.y, direction.x) * degreesPerRadian;
    const double tilt = std::atan2(std::hypot(direction.x, direction.y), direction.z) * degreesPerRadian;
    // The tilt about y acts first, then the turn about z. For (0,1,0) both are 90 degrees: z goes
    // to x, then x to y.
    return cadcam::MakeRotationMatrix<float>({0, 0, 1}, azimuth) * cadcam::MakeRotationMatrix<float>({0, 1, 0}, tilt);
}

} // namespace mmedia
