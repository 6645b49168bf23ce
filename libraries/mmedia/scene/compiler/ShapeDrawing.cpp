/*
 * Draws boxes, cylinders, truncated cones and spheres for the compiler. Boxes are sent as
 * triangles with normals taken from their placement. Round shapes go through GLU quadrics under a
 * saved matrix, with a number of slices that follows from the radius; cylinders and cones share
 * one path along their centreline.
 */
#include "mmedia/scene/compiler/kxOpenGLCompiler.h"

#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/shapes/kxTruncatedCone.h"
#include "misc/math/SafeTrigonometry.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/compiler/Quadrics.h"

#include <algorithm>

namespace mmedia
{

namespace
{

int GetSliceCount(float radius)
{
    constexpr double fewest = 25;
    // GLU itself stops at 239.
    constexpr double most = 1000;
    if (!(radius > 0))
        return static_cast<int>(fewest);
    // A chord spanning twice this angle strays from the circle by the tolerance. A radius of 1000
    // tolerances gives acos(0.999), about 0.0447, and so 70 slices; one of 100 tolerances would
    // need 22 and gets 25. The inner maximum also keeps the divisor above zero.
    const double halfAngle = mathdef::SafeAcos(1 - double(kxOpenGLCompiler::tessellationTolerance) / radius, 1e-10);
    return static_cast<int>(std::max(std::numbers::pi / std::max(halfAngle, std::numbers::pi / most), fewest));
}

void DrawAlongCenterline(const cadcam::kxCenterlineShape<float>& shape)
{
    const int slices = GetSliceCount(std::max(shape.GetRadius1(), shape.GetRadius2()));
    const Quadric outwards = MakeQuadric(Normals::Outwards);
    const SavedMatrix saved;
    Translate(shape.GetCenter1());
    // The matrix multiplied last acts first: the body is turned about the origin and only then
    // moved to its first centre.
    MultiplyMatrix(GetRotationFromZ(shape.GetCenter2() - shape.GetCenter1()));
    if (shape.GetSurfaceMask() & cadcam::kxLateralSurface)
        gluCylinder(outwards.get(), shape.GetRadius1(), shape.GetRadius2(), shape.GetLength(), slices, 1);
    // The outside of a disc is that towards +z.
    if (shape.GetSurfaceMask() & cadcam::kxDisc1)
        gluDisk(MakeQuadric(Normals::Inwards).get(), 0, shape.GetRadius1(), slices, 1);
    // Lateral surface and first disc start at z = 0, so this shift to the far end has to follow
    // them.
    glTranslatef(0, 0, shape.GetLength());
    if (shape.GetSurfaceMask() & cadcam::kxDisc2)
        gluDisk(outwards.get(), 0, shape.GetRadius2(), slices, 1);
}

} // namespace

void kxOpenGLCompiler::DrawBox(const cadcam::kxBox<float>& box)
{
    const Matrix placement = box.GetPlacement();
    const Primitive primitive(GL_TRIANGLES);
    for (const int side : {0, 1})
        for (std::size_t axis = 0; axis < 3; ++axis)
        {
            const float sign = side ? 1 : -1;
            Normal(Point3d(placement(0, axis), placement(1, axis), placement(2, axis)) * sign);
            for (const auto& [u, v] : {std::pair{0, 0}, {1, 0}, {0, 1}, {1, 1}, {0, 1}, {1, 0}})
            {
                std::array<int, 3> corner;
                corner[axis] = side;
                // Swapping u and v on the low side reverses the winding, so that with a
                // right-handed placement both faces of an axis run counterclockwise seen from
                // outside.
                corner[(axis + 1) % 3] = side ? u : v;
                corner[(axis + 2) % 3] = side ? v : u;
                Vertex(box.GetCorner(corner[0], corner[1], corner[2]));
            }
        }
}

void kxOpenGLCompiler::DrawCylinder(const cadcam::kxCylinder<float>& cylinder)
{
    DrawAlongCenterline(cylinder);
}

void kxOpenGLCompiler::DrawTruncatedCone(const cadcam::kxTruncatedCone<float>& cone)
{
    DrawAlongCenterline(cone);
}

void kxOpenGLCompiler::DrawSphere(const cadcam::kxSphere<float>& sphere)
{
    const int stacks = GetSliceCount(sphere.GetRadius());
    const SavedMatrix saved;
    Translate(sphere.GetCenter());
    // Twice as many slices as stacks give equal angles both ways: 25 stacks of 7.2 degrees from
    // pole to pole, 50 slices of 7.2 degrees around.
    gluSphere(MakeQuadric(Normals::Outwards).get(), sphere.GetRadius(), 2 * stacks, stacks);
}

} // namespace mmedia
