/*
 * Draws the markers that help with orientation: origins of groups and scene, the coordinate cross,
 * the rotation centre and the recording dot. DrawOriginsAndCross handles the groups first, since
 * their result decides whether the scene's origin still needs a marker, and then puts the cross at
 * its place in the viewport. Origin markers are sized in model units from the camera, the cross in
 * pixels under a projection of its own. The methods share one GLU quadric, which has to be left in
 * fill style.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>

namespace mmedia
{

namespace
{

constexpr int slices = 10;
constexpr RgbColor black{};
constexpr RgbColor white{1, 1, 1};

/// How far the cross moves in from its corner for what else stands there, and the height that both take.
struct CrossPlace
{
    int inwardsX;
    int inwardsY;
    int height;
};

// The values are the column numbers of crossPlaces, so their order must match the table.
enum Company
{
    Alone,
    WithBar,
    WithGrid,
    WithGridAndBadge
};

// clang-format off
constexpr CrossPlace crossPlaces[6][4] = {
    {{0, 0, 130},  {33, 55, 170}, {40, 40, 170}, {80, 80, 170}},
    {{0, 0, 130},  {33, 55, 170}, {40, 40, 170}, {80, 80, 170}},
    {{0, 20, 130}, {0, 20, 140},  {0, 40, 140},  {110, 40, 140}},
    {{0, 0, 155},  {33, 40, 190}, {40, 25, 190}, {80, 65, 190}},
    {{0, 0, 155},  {33, 40, 250}, {40, 25, 250}, {80, 65, 250}},
    {{0, 20, 160}, {0, 20, 170},  {0, 20, 160},  {110, 20, 170}}};
// clang-format on

/// Three perpendicular discs in quarters.
void DrawQuarteredDiscs(GLUquadric* quadric, float radius, const RgbColor& first, const RgbColor& second)
{
    const SavedMatrix matrix;
    // The turns add up: the discs lie in the XY, YZ and XZ planes. The third turn has no disc
    // after it and is undone with the saved matrix.
    for (const Point3d& nextTurn : {Point3d(0, 1, 0), Point3d(1, 0, 0), Point3d(0, 0, 1)})
    {
        for (int quarter = 0; quarter < 4; ++quarter)
        {
            glColor3fv((quarter % 2 ? second : first).data());
            gluPartialDisk(quadric, 0, radius, slices, slices, 90 * quarter, 90);
        }
        glRotatef(90, nextTurn.x, nextTurn.y, nextTurn.z);
    }
}

/// Dots that thin out along the axes: in their colours forwards, inverting the picture backwards.
void DrawRays(float radius)
{
    constexpr int dotCount = 150;
    // Both stay enabled on return; the caller's saved attributes put them back.
    SetEnabled({GL_COLOR_LOGIC_OP, GL_POINT_SMOOTH}, true);
    for (const bool isForwards : {true, false})
    {
        // Has to be set before the primitive is opened, since OpenGL rejects state changes like
        // this one between glBegin and glEnd.
        glLogicOp(isForwards ? GL_COPY : GL_XOR);
        const Primitive dots(GL_POINTS);
        float distance = 0;
        // The gap grows by 2 percent with each dot. For a radius of 10 the distances are 0, 3.06,
        // 6.18, 9.36 and so on.
        for (int dot = 0; dot < dotCount; ++dot, distance = (0.3f * radius + distance) * 1.02f)
            for (const Point3d& axis : {Point3d(1, 0, 0), Point3d(0, 1, 0), Point3d(0, 0, 1)})
            {
                glColor3fv(isForwards ? axis.GetCoordinates() : white.data());
                // White under XOR flips every colour bit, so these dots stand out against whatever
                // is behind them.
                Vertex(axis * (isForwards ? distance : -distance));
            }
    }
}

} // namespace

void kxOpenGLInteractiveArena::DrawOriginsAndCross()
{
    // The groups are drawn in any case, as the call stands first. The scene's origin is skipped
    // when a group's marker already lies on it.
    if (!DrawObjectOrigins() && AreOriginMarkersShown())
        DrawWorldOrigin();
    if (IsCoordinateCrossShown())
        DrawCoordinateCross();
}

void kxOpenGLInteractiveArena::DrawCoordinateCross()
{
    const CrossPosition position = GetCoordinateCrossPosition();
    // As an unsigned number a negative position becomes huge, so one comparison catches both ends
    // of the range.
    const auto index = static_cast<std::uint32_t>(position);
    if (index >= std::size(crossPlaces))
        ThrowViewError(L"Unknown cross position setting!");
    // With the grid shown, an equal position is enough for the last column; without it the scale
    // bar itself must be shown too.
    const bool isAtScale = GetScaleBarPosition() == position;
    const Company company = IsMeasurementGridShown() ? (isAtScale ? WithGridAndBadge : WithGrid)
                                                     : (isAtScale && IsScaleBarShown() ? WithBar : Alone);
    const CrossPlace& place = crossPlaces[index][company];
    ReserveAnchor(position, place.height, 15);

    const int width = m_viewport.width, height = m_viewport.height;
    const int margin = int(ToPixels(20)), extent = int(ToPixels(100)), halfExtent = int(ToPixels(38)),
              size = int(ToPixels(80));
    // The index modulo 3 picks left, right or middle; indices below 3 are at the bottom, the
    // others at the top. If ToPixels changed nothing, index 4 beside a scale bar in an 800 by 600
    // viewport would give x = 800 - 100 - 33 = 667 and y = 600 - 100 - 40 = 460.
    const std::array columns{margin + place.inwardsX, width - extent - place.inwardsX,
                             width / 2 - halfExtent + place.inwardsX};
    const int x = columns[index % 3];
    const int y = index < 3 ? place.inwardsY : height - extent - place.inwardsY;

    const SavedAttributes attributes;
    glDepthRange(0, 0.5);
    // In pixels and mirrored along all three axes, so the arrows are drawn backwards.
    const SavedMatrix projection(GL_PROJECTION);
    glLoadIdentity();
    // The cross stands at the origin, x + size units from the left edge. The span is width + size,
    // so a unit is slightly less than a pixel: 800 pixels for 880 units with a size of 80.
    glOrtho(x + size, x - width, y + size, y - height, 1e6, -1e7);
    // Turned like the scene, but at one depth however far the eye is.
    const Matrix view = GetRotationPart(GetModelViewMatrix());
    const SavedMatrix modelView;
    glLoadIdentity();
    MultiplyMatrix(view * GetRotationPart(GetCombinedMatrix()));
    DrawCoordinateCrossAxes();
}

void kxOpenGLInteractiveArena::DrawCoordinateCrossAxes()
{
    const SavedAttributes attributes(GL_ENABLE_BIT);
    glEnable(GL_COLOR_MATERIAL);
    for (const std::size_t axis : {2, 1, 0})
    {
        Point3d direction;
        // Negative because the projection mirrors the axes; on the screen the arrow points along
        // the positive axis.
        direction[axis] = -1;
        const SavedMatrix matrix;
        MultiplyMatrix(GetRotationFromZ(direction));
        glColor3fv(m_crossColors[axis].data());
        DrawArrow();
    }
    glColor3fv(black.data());
    gluSphere(GetQuadric(), ToPixels(5), slices, slices);

    SetEnabled({GL_COLOR_MATERIAL, GL_LIGHTING}, false);
    // The arrows end at 50 + 15 = 65, so the letters at 75 stand just beyond their tips.
    const float away = -ToPixels(75), aside = ToPixels(5);
    const std::array<Point3d, 3> places{{{away, aside, 0}, {aside, away, 0}, {aside, aside, away}}};
    for (std::size_t axis = 0; axis < 3; ++axis)
    {
        glColor3fv(m_crossColors[axis].data());
        DrawText3D(places[axis], ToPixels(20), {180, axis == 2 ? 180.f : 0, 0}, true, true, "%c", "XYZ"[axis]);
    }

    m_viewCube.SetEnabled(IsViewCubeShown());
    // The cube is drawn under the projection and rotation set up for the cross, and so turns with
    // it.
    if (IsViewCubeShown())
        m_viewCube.Draw();
}

// Runs along positive Z, which the caller has turned to the axis: a shaft of 50, then a cone of 15
// that narrows to a point.
void kxOpenGLInteractiveArena::DrawArrow()
{
    const SavedMatrix matrix;
    gluCylinder(GetQuadric(), ToPixels(3), ToPixels(3), ToPixels(50), slices, slices);
    glTranslatef(0, 0, ToPixels(50));
    gluCylinder(GetQuadric(), ToPixels(7), 0, ToPixels(15), slices, slices);
}

bool kxOpenGLInteractiveArena::DrawObjectOrigins()
{
    const kxstring tool = L"tool";
    bool isAnyCoincident = false;
    for (const auto& [name, group] : m_groups)
    {
        if (!group.Frame.AxesAtGroupFrame || name == tool)
            continue;
        const DoubleMatrix placement = GetGroupPlacement(group);
        // When the tool shows its axes, a group whose placement is the identity gets no marker of
        // its own.
        if (IsAxesAtGroupFrame(tool) && IsIdentity(placement, 1e-5))
            continue;
        // Compares positions exactly and ignores rotation. While origin markers are off nothing
        // counts as coincident.
        const bool isCoincident =
            AreOriginMarkersShown() && GetTranslation(placement) == GetTranslation(DoubleMatrix(m_sceneMatrixB));
        isAnyCoincident |= isCoincident;
        const SavedMatrix matrix;
        MultiplyMatrix(GetCombinedMatrix());
        MultiplyMatrix(placement);
        DrawOriginMarker({0, 0, 1}, isCoincident);
    }
    return isAnyCoincident;
}

void kxOpenGLInteractiveArena::DrawWorldOrigin()
{
    const SavedMatrix matrix;
    MultiplyMatrix(GetCombinedMatrix());
    DrawOriginMarker(black, false);
}

float kxOpenGLInteractiveArena::GetMarkerRadius() const
{
    constexpr double pixels = 10;
    // GetRight is half the visible width, so the first part is the model length of a pixel. With
    // 40 and a viewport of 800 that is 0.1, which gives a radius of 1 at marker scale 1. The
    // marker thus keeps its screen size when zooming, and the lower bound of 1 avoids a division
    // by zero.
    return static_cast<float>(2.0 * m_camera.GetRight() / std::max(m_viewport.width, 1) * pixels * GetMarkerScale());
}

void kxOpenGLInteractiveArena::DrawOriginMarker(const RgbColor& color, bool isCoincident)
{
    const SavedAttributes attributes;
    glDisable(GL_LIGHTING);
    const float radius = GetMarkerRadius();
    // Black in place of white tells a group origin that coincides with the scene's from the
    // others.
    DrawQuarteredDiscs(GetQuadric(), radius, color, isCoincident ? black : white);
    gluQuadricDrawStyle(GetQuadric(), GLU_SILHOUETTE);
    DrawQuarteredDiscs(GetQuadric(), radius, black, black);
    // The draw style belongs to the quadric and isn't covered by the saved attributes. Without
    // this reset the next arrows and spheres would be drawn as outlines.
    gluQuadricDrawStyle(GetQuadric(), GLU_FILL);
    glPointSize(std::max(static_cast<float>(GetMarkerScale()), 1.f));
    DrawRays(radius);
}

void kxOpenGLInteractiveArena::DrawRotationCenterPoint()
{
    constexpr float dark = 0.2f, grey = 0.4f;
    const Point2d pixel = ProjectPointXY(m_rotationCenter);
    const Point2d inViewport = pixel - Point2d(float(m_viewport.x), float(m_viewport.y));
    // Written as a negation so that NaN coordinates, which fail every comparison, are turned away
    // as well.
    if (!(inViewport.x >= 0 && inViewport.y >= 0 && inViewport.x < float(m_viewport.width) &&
          inViewport.y < float(m_viewport.height)))
        return;
    // Stays white off screen, which leads to a black point.
    RgbColor behind = white;
    // Off screen the samples can't be read one by one.
    if (!m_isOffscreen)
        glReadPixels(int(pixel.x), int(pixel.y), 1, 1, GL_RGB, GL_FLOAT, behind.data());
    // Black, unless the brightest channel behind is below 0.2: on (0.1, 0.1, 0.15) the point
    // becomes grey, on pure blue it stays black.
    const float shade = std::ranges::max(behind) < dark ? grey : 0;

    const Overlay2D overlay(*this);
    glColor3f(shade, shade, shade);
    glPointSize(float(m_dpi) * 0.05f);
    DrawFlat(GL_POINTS, {inViewport});
}

void kxOpenGLInteractiveArena::DrawRotationCenterCross()
{
    const SavedAttributes attributes(GL_ENABLE_BIT);
    // Without the depth test the cross shows through the model around the centre.
    SetEnabled({GL_LIGHTING, GL_DEPTH_TEST}, false);
    glColor3f(1, 0, 0);
    const float length = GetMarkerRadius();
    const Primitive lines(GL_LINES);
    for (const Point3d& arm : {Point3d(length, 0, 0), Point3d(0, length, 0), Point3d(0, 0, length)})
    {
        Vertex(m_rotationCenter - arm);
        Vertex(m_rotationCenter + arm);
    }
}

void kxOpenGLInteractiveArena::DrawRecordingIndicator()
{
    constexpr int inset = 20;
    const Overlay2D overlay(*this);
    // The dot grows with the resolution, 19.2 pixels at 96 dpi, while its centre stays 20 pixels
    // from the top and right edges.
    glPointSize(float(m_dpi) * 0.2f);
    glColor3f(1, 0, 0);
    DrawFlat(GL_POINTS, {{float(m_viewport.width - inset), float(m_viewport.height - inset)}});
}

} // namespace mmedia
