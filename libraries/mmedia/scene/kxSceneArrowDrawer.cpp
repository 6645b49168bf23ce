/*
 * Draws arrows and a rotation symbol from GLU cylinders, cones and spheres. Each part is built
 * along the z axis and turned into place by the matrix, which is restored afterwards together with
 * the colour. The public methods first turn the requested size into model units; DrawArrow and the
 * offset pieces then work in those units alone.
 */
#include "mmedia/scene/kxSceneArrowDrawer.h"

#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/kxOpenGLScene.h"

#include <algorithm>
#include <numbers>

namespace mmedia
{

namespace
{

// In units of the arrow's size.
constexpr float headLength = 2.307f;
// At size 1 the shaft is 6.921 long and the whole arrow, with its head, 9.228.
constexpr float shaftLength = 3 * headLength;
// At this length the head takes exactly half of the arrow.
constexpr float shortestArrow = 2 * headLength;
constexpr float shaftRadius = 0.3125f;
constexpr float headRadius = 3 * shaftRadius;
constexpr float ballRadius = 2 * shaftRadius;
constexpr float circleRadius = 8 * shaftRadius;

constexpr int slices = 16;

// Moves start and end themselves towards the reference, by one shaft radius at right angles to the
// piece. The two must differ and the reference must lie off their line, or there is no direction
// to go by.
void DrawOffsetPiece(GLUquadric* quadric, Point3d& start, Point3d& end, const Point3d& reference, float size,
                     float startRadius, float endRadius)
{
    const Point3d along = (end - start).GetNormalized();
    // The point of the line nearest to the reference. From (0,0,0) to (4,0,0) with the reference
    // (1,3,0) it is (1,0,0), so at size 1 both ends move by 0.3125 along y.
    const Point3d foot = start + along * DotProduct(reference - start, along);
    const Point3d offset = (reference - foot).GetNormalized() * (shaftRadius * size);
    start += offset;
    end += offset;
    const SavedMatrix saved;
    Translate(start);
    MultiplyMatrix(GetRotationFromZ(along));
    gluCylinder(quadric, startRadius * size, endRadius * size, (end - start).Length(), slices, slices);
}

} // namespace

float kxSceneArrowDrawer::GetModelSize(bool isPixelSized, float size) const
{
    if (!isPixelSized)
        return size;
    const kxOpenGLCamera camera = m_scene.GetCamera();
    // Model units per pixel, times ten: a view 8 units wide on 800 pixels gives 0.1 for size 1,
    // and so a head about 23 pixels long.
    return (camera.GetRight() - camera.GetLeft()) / static_cast<float>(GetGLViewport()[2]) * 10 * size;
}

// The shaft length is in model units already, while radii and head grow with the size. The tip
// lies at shaft plus headLength * size from the start.
void kxSceneArrowDrawer::DrawArrow(const Point3d& start, const Point3d& direction, const RgbColor& color, float size,
                                   float shaft) const
{
    const SavedAttributes attributes(GL_CURRENT_BIT);
    const SavedMatrix matrix;
    glColor3fv(color.data());
    Translate(start);
    MultiplyMatrix(GetRotationFromZ(direction));
    gluCylinder(m_scene.GetQuadric(), shaftRadius * size, shaftRadius * size, shaft, slices, slices);
    glTranslatef(0, 0, shaft);
    gluCylinder(m_scene.GetQuadric(), headRadius * size, 0, headLength * size, slices, slices);
}

void kxSceneArrowDrawer::DrawArrowBetween(const Point3d& from, const Point3d& to, const RgbColor& color,
                                          bool isPixelSized, float size) const
{
    if (from == to)
        return;
    const float length = (to - from).Length();
    // Shrinks the arrow if the points are too close: over a distance of 2.307, size 1 becomes 0.5,
    // and head and shaft take half each. The shaft is what the head leaves, so the tip meets the
    // second point.
    size = std::min(GetModelSize(isPixelSized, size), length / shortestArrow);
    DrawArrow(from, to - from, color, size, length - headLength * size);
}

void kxSceneArrowDrawer::DrawArrowAlong(const Point3d& origin, const Point3d& direction, const RgbColor& color,
                                        bool isPixelSized, float size) const
{
    if (direction.IsZero())
        ThrowViewError(L"kxOpenGLScene (946): KX_ASSERT failed (direction != Point3d(0,0,0))");
    size = GetModelSize(isPixelSized, size);
    DrawArrow(origin, direction, color, size, shaftLength * size);
}

void kxSceneArrowDrawer::DrawRotationGizmo(const Point3d& origin, const Point3d& axis, const RgbColor& color,
                                           bool isPixelSized, float size) const
{
    constexpr int segments = 16;
    constexpr float quarterTurn = std::numbers::pi_v<float> / 2;
    constexpr float shaftAngle = 0.75f * quarterTurn;

    size = GetModelSize(isPixelSized, size);
    // The size is converted by now, so false keeps it from being scaled twice. A zero axis throws
    // here, before anything is drawn.
    DrawArrowAlong(origin, axis, color, false, size);
    const SavedAttributes attributes(GL_CURRENT_BIT);
    const SavedMatrix matrix;
    glColor3fv(color.data());
    Translate(origin);
    MultiplyMatrix(GetRotationFromZ(axis));
    gluSphere(m_scene.GetQuadric(), ballRadius * size, slices, slices);

    // In the turned frame the axis is z, so the circle surrounds the arrow at two thirds of its
    // shaft.
    const Point3d center(0, 0, shortestArrow * size);
    const auto at = [&](float angle)
    { return center + Point3d(std::cos(angle), std::sin(angle), 0) * (circleRadius * size); };
    // Three arrows of 90 degrees, set 120 apart, leave gaps of 30. Each has 16 shaft pieces up to
    // 67.5 degrees and a head for the rest.
    for (int arrow = 0; arrow < 3; ++arrow)
    {
        for (int segment = 0; segment <= segments; ++segment)
        {
            const bool isHead = segment == segments;
            // Computed anew for each piece, since drawing shifts both points and the shifts would
            // otherwise add up.
            Point3d start = at(shaftAngle * float(segment) / segments);
            Point3d end = at(isHead ? quarterTurn : shaftAngle * float(segment + 1) / segments);
            (isHead ? DrawOffsetCone : DrawOffsetCylinder)(m_scene.GetQuadric(), start, end, center, size);
        }
        glRotatef(120, 0, 0, 1);
    }
}

void kxSceneArrowDrawer::DrawOffsetCylinder(GLUquadric* quadric, Point3d& start, Point3d& end, const Point3d& reference,
                                            float size)
{
    // Half the radius of a straight arrow's shaft, though the shift towards the reference stays a
    // full one.
    DrawOffsetPiece(quadric, start, end, reference, size, shaftRadius / 2, shaftRadius / 2);
}

void kxSceneArrowDrawer::DrawOffsetCone(GLUquadric* quadric, Point3d& start, Point3d& end, const Point3d& reference,
                                        float size)
{
    DrawOffsetPiece(quadric, start, end, reference, size, headRadius / 2, 0);
}

} // namespace mmedia
