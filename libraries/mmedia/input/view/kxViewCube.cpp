/*
 * Draws a small cube that turns with the scene, finds the face or corner under a pixel, and on a
 * click turns the camera to look from there. Draw records the matrices and which faces are turned
 * to the viewer, and picking reads both, so a hit test answers for the cube as last drawn. The
 * hover state links the parts: picking fills it while the mouse is tracked, drawing highlights it
 * and Click applies it. Labels are drawn from display lists, which exist only once a font has been
 * created.
 */
#include "mmedia/input/view/kxViewCube.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/intersect/regions/PointLocation.h"
#include "mmedia/arena/kxOpenGLInteractiveArena.h"
#include "mmedia/scene/OpenGL.h"

#include <algorithm>
#include <numbers>

namespace mmedia
{

namespace
{

struct Face
{
    const wchar_t* label;
    /// Its direction is the face's normal.
    StandardView view;
    // In the unit cube, in order around the face, because they are drawn as a quad and a line loop
    // and picked as a polygon.
    std::array<Point3d, 4> corners;
    // In degrees. DrawLabel issues the rotations as x, y, z, so the one about z acts on the glyphs
    // first.
    Point3d labelAngles;
};

// The position in this table is the face number used by the labels, the facing flags and the hover
// state. The coordinates must be exactly 0 or 1, as BuildCorners compares them for equality.
constexpr Face faces[kxViewCube::faceCount] = {
    {L"Front", standardView::front, {{{0, 0, 0}, {1, 0, 0}, {1, 0, 1}, {0, 0, 1}}}, {-90, 180, 180}},
    {L"Back", standardView::back, {{{0, 1, 0}, {1, 1, 0}, {1, 1, 1}, {0, 1, 1}}}, {-90, 0, 180}},
    {L"Top", standardView::top, {{{0, 0, 1}, {0, 1, 1}, {1, 1, 1}, {1, 0, 1}}}, {0, 0, 0}},
    {L"Bottom", standardView::bottom, {{{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}}}, {180, 0, 0}},
    {L"Left", standardView::left, {{{0, 0, 0}, {0, 1, 0}, {0, 1, 1}, {0, 0, 1}}}, {0, -90, -90}},
    {L"Right", standardView::right, {{{1, 0, 0}, {1, 1, 0}, {1, 1, 1}, {1, 0, 1}}}, {0, 90, 90}}};

// In pixels.
constexpr Point3d origin(3, 3, 3);
constexpr float cornerPickRadius = 10;
constexpr float labelMargins = 10;

constexpr float faceAlpha = 0.35f;
constexpr float highlightAlpha = 0.7f;
constexpr RgbColor faceColor{0.65f, 0.65f, 0.65f};
constexpr RgbColor highlightFaceColor{0.5f, 0.5f, 0.5f};
constexpr RgbColor backLabelColor{0.35f, 0.35f, 0.35f};
constexpr RgbColor highlightLabelColor{191 / 255.f, 179 / 255.f, 153 / 255.f};
constexpr RgbColor edgeColor{0.4f, 0.4f, 0.4f};

void DrawCorners(GLenum mode, const Face& face)
{
    const Primitive primitive(mode);
    std::ranges::for_each(face.corners, Vertex);
}

// Gives the signed axis nearest to the vector: (0.1, -0.9, 0.3) becomes (0, -1, 0). Components
// that tie with the same sign are all kept, so (0.5, 0.5, 0) becomes (1, 1, 0).
Point3d SnapToLargestComponent(const Point3d& vector)
{
    const float largest =
        std::max({vector.x, vector.y, vector.z}, [](float a, float b) { return std::abs(a) < std::abs(b); });
    const auto snap = [&](float component) { return component != largest ? 0.f : largest >= 0 ? 1.f : -1.f; };
    return {snap(vector.x), snap(vector.y), snap(vector.z)};
}

} // namespace

kxViewCube::kxViewCube(kxOpenGLInteractiveArena* arena) : m_arena(arena)
{
    SetupFaces();
    BuildCorners();
}

// The cube is 50 pixels wide at 96 dpi and 75 at 144. This also puts the default labels back, so
// other labels have to be set again afterwards.
void kxViewCube::UpdateForDpi()
{
    m_size = float(m_arena->GetDpi()) * 50 / 96;
    SetupFaces();
}

void kxViewCube::SetupFaces()
{
    std::array<kxstring, faceCount> labels;
    std::ranges::transform(faces, labels.begin(), &Face::label);
    SetLabels(labels);
}

void kxViewCube::BuildCorners()
{
    for (int index = 0; index < 8; ++index)
    {
        kxViewCubeCorner& corner = m_corners.emplace_back();
        // The bits of the index are the coordinates: 6 is (1, 1, 0), which lies on the back,
        // bottom and right faces. Corners are appended, so this may run only once per cube.
        corner.point = {float(index / 4), float(index / 2 % 2), float(index % 2)};
        for (int face = 0; face < faceCount; ++face)
            if (std::ranges::count(faces[face].corners, corner.point) != 0)
                corner.faces.push_back(face);
    }
}

void kxViewCube::SetLabels(const std::array<kxstring, faceCount>& labels)
{
    m_labels = labels;
    BuildLabelGlyphs();
}

void kxViewCube::CreateLabelFont()
{
    m_font = std::make_unique<platform::Font>(L"Arial Unicode MS", 0, platform::Font::bold);
    BuildLabelGlyphs();
}

// Runs after a change of labels and after a change of font. Without a font it does nothing, so
// either may come first.
void kxViewCube::BuildLabelGlyphs()
{
    if (!m_font)
        return;
    // Display lists belong to a context, so the arena's must be current both for deleting the old
    // ones and for making the new.
    const kxOpenGLScene::ContextScope scope(*m_arena);
    ReleaseLabelGlyphs();
    for (const kxstring& label : m_labels)
        for (const wchar_t unit : label)
            if (!m_glyphs.contains(unit))
            {
                const GLuint list = glGenLists(1);
                m_glyphs[unit] = {list, BuildOutlineList(*m_font, unit, list).advanceX};
            }
}

void kxViewCube::ReleaseLabelGlyphs()
{
    // Empties the map before the lists are deleted, so no entry is left that names a deleted list.
    for (const auto& [unit, glyph] : std::exchange(m_glyphs, {}))
        glDeleteLists(glyph.list, 1);
}

void kxViewCube::SetMirrorAxis(int axis, bool isMirrored)
{
    // Any other axis is ignored.
    if (axis >= 0 && axis < 3)
        m_mirror[static_cast<std::size_t>(axis)] = isMirrored ? -1 : 1;
}

void kxViewCube::Draw()
{
    const SavedAttributes attributes(GL_ENABLE_BIT | GL_COLOR_BUFFER_BIT);
    BlendBySourceAlpha();
    const SavedMatrix matrix;
    glScalef(m_mirror.x, m_mirror.y, m_mirror.z);
    const Point3d half = Point3d(m_size, m_size, m_size) / 2;
    Translate(origin + half);
    // The frame of the cross turns with the scene matrices. The faces go by the camera, so they turn back.
    Matrix back = GetRotationPart(m_arena->GetCombinedMatrix());
    // The transpose of a rotation is its inverse.
    back.Transpose();
    MultiplyMatrix(back);
    Translate(-half);
    {
        const SavedMatrix unitCube;
        glScalef(m_size, m_size, m_size);
        // Taken with the scale of the unit cube applied, because picking projects the corners of
        // that cube and not pixel sizes.
        m_matrices = GetGLMatrices();
    }
    for (int face = 0; face < faceCount; ++face)
        m_isFacing[face] = GetSeenNormal(face).z < -1e-6f * m_size;
    // Blending needs this order: the labels at the back come first and show through the
    // translucent faces, and those in front end up on top.
    DrawLabels(false);
    DrawBody();
    DrawLabels(true);
}

Point3d kxViewCube::GetSeenNormal(int face) const
{
    Matrix modelView{DoubleMatrix(m_matrices.ModelView)};
    modelView.Transpose();
    Point3d normal = faces[face].view.direction;
    normal.Transform(modelView, true);
    return normal;
}

void kxViewCube::DrawBody()
{
    constexpr float hoveredCornerSize = 5;
    const SavedMatrix unitCube;
    glScalef(m_size, m_size, m_size);
    // Far faces first, as the near ones are blended over them.
    for (const bool isFacing : {false, true})
        for (int face = 0; face < faceCount; ++face)
            if (m_isFacing[face] == isFacing)
                DrawFace(face);
    if (!m_hover.active || m_hover.onFace)
        return;
    // Keeps the dot of a hovered corner visible in front of the faces that meet there.
    glDisable(GL_DEPTH_TEST);
    glPointSize(hoveredCornerSize);
    glColor3f(0, 0, 0);
    const Primitive point(GL_POINTS);
    Vertex(m_corners.at(static_cast<std::size_t>(m_hover.corner)).point);
}

void kxViewCube::DrawFace(int face) const
{
    // A hovered face ignores depth, so its highlight isn't hidden by faces drawn earlier.
    mmedia::SetEnabled({GL_DEPTH_TEST}, !IsHovered(face));
    SetColor(IsHovered(face) ? highlightFaceColor : faceColor, IsHovered(face) ? highlightAlpha : faceAlpha);
    DrawCorners(GL_QUADS, faces[face]);
    SetColor(edgeColor, faceAlpha);
    glLineWidth(1);
    DrawCorners(GL_LINE_LOOP, faces[face]);
}

void kxViewCube::DrawLabels(bool ofFacing) const
{
    for (int face = 0; face < faceCount; ++face)
        if (m_isFacing[face] == ofFacing)
        {
            mmedia::SetEnabled({GL_DEPTH_TEST}, !IsHovered(face));
            SetColor(IsHovered(face) ? highlightLabelColor : ofFacing ? m_arena->GetOverlayColor() : backLabelColor, 1);
            DrawLabel(face);
        }
}

// Characters without a glyph count as zero, so the width is zero until a font has been created.
float kxViewCube::GetLabelWidth(int face) const
{
    float width = 0;
    for (const wchar_t unit : m_labels[face])
        if (const auto glyph = m_glyphs.find(unit); glyph != m_glyphs.end())
            width += glyph->second.advance;
    return width;
}

void kxViewCube::DrawLabel(int face) const
{
    float widest = 0;
    // The widest label sets the scale for all faces, so that their lettering has one size.
    for (int other = 0; other < faceCount; ++other)
        widest = std::max(widest, GetLabelWidth(other));
    // Also protects the lookup of glyphs below, which would throw if none had been built.
    if (widest == 0)
        return;
    float scale = float(m_arena->GetDpi()) * 0.13f;
    // At 96 dpi the scale starts at 12.48. A widest label of 4 units needs 59.92 of 50 pixels, so
    // the scale falls in steps of 1 to 9.48, which needs 47.92.
    while (widest * scale + labelMargins > m_size && scale > 1)
        scale -= 1;

    const SavedMatrix matrix;
    // One pixel outside the face, so that the label doesn't share its depth.
    Translate(Point3d(m_size, m_size, m_size) / 2 + faces[face].view.direction * (m_size / 2 + 1));
    glScalef(scale, scale, scale);
    glRotatef(faces[face].labelAngles.x, 1, 0, 0);
    glRotatef(faces[face].labelAngles.y, 0, 1, 0);
    glRotatef(faces[face].labelAngles.z, 0, 0, 1);
    glTranslatef(-GetLabelWidth(face) / 2, 0, 0);
    for (const wchar_t unit : m_labels[face])
        glCallList(m_glyphs.at(unit).list);
}

bool kxViewCube::PickCorner(const Point2d& pixel)
{
    std::optional<std::pair<float, int>> nearest;
    for (int index = 0; index < std::ssize(m_corners); ++index)
    {
        const std::pair candidate((ProjectPoint(m_corners[index].point) - pixel).Length(), index);
        // A corner counts if at least one of its faces is turned to the viewer. Comparing pairs
        // takes the nearest, and the lower index when distances are equal.
        if (std::ranges::any_of(m_corners[index].faces, [&](int face) { return m_isFacing[face]; }) &&
            candidate.first <= cornerPickRadius && (!nearest || candidate < *nearest))
            nearest = candidate;
    }
    // Without tracking the hit is still returned, but the highlight stays as it was.
    if (nearest && m_hover.tracking)
        m_hover = {true, true, false, m_hover.face, nearest->second};
    return nearest.has_value();
}

bool kxViewCube::PickFace(const Point2d& pixel)
{
    // The visible faces of a cube don't overlap on the screen, so the first hit is enough. A pixel
    // on an outline counts as inside.
    for (int face = 0; face < faceCount; ++face)
    {
        if (!m_isFacing[face])
            continue;
        std::array<cadcam::kxTPoint3d<double>, 4> corners;
        std::ranges::transform(faces[face].corners, corners.begin(),
                               [](const Point3d& corner) { return cadcam::kxTPoint3d<double>(corner); });
        if (GetPointLocation(cadcam::kxTPoint2d<double>(pixel.x, pixel.y), ProjectBoxFace(corners, m_matrices),
                             1e-12) == cadcam::PointLocation::Outside)
            continue;
        if (m_hover.tracking)
            m_hover = {true, true, true, face, m_hover.corner};
        return true;
    }
    return false;
}

bool kxViewCube::HitTest(int x, int y)
{
    if (!m_isEnabled)
        return false;
    const Point2d pixel(static_cast<float>(x), static_cast<float>(y));
    // Corners go first, because their pick circles lie partly over the faces and a face would
    // otherwise win there.
    const bool isHit = PickCorner(pixel) || PickFace(pixel);
    // A miss ends the highlight. A hit doesn't start one here, as that is left to the pick methods
    // while tracking.
    m_hover.active = m_hover.active && isHit;
    return isHit;
}

void kxViewCube::Click(int x, int y)
{
    Release();
    // A hit alone isn't enough: the hover state must be active too, as it says which face or
    // corner to apply.
    if (!HitTest(x, y) || !m_hover.active)
        return;
    if (m_hover.onFace)
        ApplyFaceView(m_hover.face);
    else
        ApplyCornerView(m_corners.at(static_cast<std::size_t>(m_hover.corner)));
}

StandardView kxViewCube::GetFaceView(int face)
{
    if (face < 0 || face >= faceCount)
        ThrowViewError(L"Invalid cube side.");
    return faces[face].view;
}

void kxViewCube::ApplyFaceView(int face)
{
    const float nearlyFacing = std::cos(15 * std::numbers::pi_v<float> / 180);
    const StandardView view = GetFaceView(face);
    // Facing normals have a negative z, so the sign is turned to give 1 for a face seen straight
    // on.
    const float cosine = -GetSeenNormal(face).GetNormalized().z;
    // Has to come before the camera changes, so that going back finds the view from before the
    // click.
    m_arena->GetViewHistory().StoreView();
    const Point3d snapped = SnapToLargestComponent(m_arena->GetCamera().GetUp());
    // Within 15 degrees of the face, a cosine of about 0.966, the up direction snaps to its
    // nearest axis, so the view straightens without a large roll. A face already seen straight on
    // gets its standard up, as does one whose direction is parallel to the snapped axis, which
    // can't serve as up.
    const bool keepsUp = cosine >= nearlyFacing && cosine < 1 && !CrossProduct(snapped, view.direction).IsZero();
    ApplyView(view.direction, keepsUp ? snapped : view.up);
}

void kxViewCube::ApplyCornerView(const kxViewCubeCorner& corner)
{
    Point3d direction;
    // The sum of the three face normals points out through the corner. It always has a horizontal
    // part, so it can't be parallel to the up direction given below.
    for (const int face : corner.faces)
        direction += GetFaceView(face).direction;
    ApplyView(direction, {0, 0, 1});
}

void kxViewCube::ApplyView(const Point3d& direction, const Point3d& up)
{
    kxOpenGLCamera camera = m_arena->GetCamera();
    const Point3d center = camera.GetCenter();
    // Keeps the centre and the distance of the eye and changes only the side it looks from. At a
    // distance of 10, the direction (1, 1, 1) puts the eye about 5.77 from the centre along each
    // axis.
    camera.SetLookAt({center + direction.GetNormalized() * (camera.GetEye() - center).Length(), center, up});
    // Sets the visible volume again with the camera's own bounds. One without width is skipped, as
    // an orthographic projection divides by it.
    if (camera.GetLeft() != camera.GetRight())
        camera.SetOrthographic(camera.GetLeft(), camera.GetRight(), camera.GetBottom(), camera.GetTop(),
                               camera.GetNear(), camera.GetFar());
    m_arena->SetCamera(camera, true);
}

} // namespace mmedia
