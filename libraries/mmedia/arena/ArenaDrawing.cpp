/*
 * Draws a complete frame of the view. Draw turns away nested calls and repeated errors and leaves
 * the work to DrawFrame, which confines OpenGL to the viewport, draws backdrop, lights and scene,
 * puts the overlays on top and ends with the buffer swap. The overlays share m_crossAnchors, which
 * is reset for each frame and then shifted by DrawScale to make room. A frozen view skips scene
 * and overlays and shows the captured frame again.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "misc/errors/kxException.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/appearance/kxTextureImage.h"
#include "mmedia/scene/objects/kxMeshGraphic.h"

namespace mmedia
{

namespace
{

/// In pixels, between the edge of the window and what stands there, and between two such things.
constexpr int gap = 15;

void DrawTexturedMesh(const kxMeshGraphic& graphic)
{
    const kxTextureAppearance& texture = graphic.GetProperties().GetMaterial().Texture;
    kxTextureImage& image =
        *GetTextureImage(GetTextureImageCache(), texture.GetName(), texture.GetFileName().GetFullPath());
    // Only a texture that has been bound can be told to repeat, which unbinds it.
    image.Bind();
    image.SetRepeat();
    image.Bind();
    glColor3fv(graphic.GetProperties().GetColor().data());

    const auto mesh = graphic.GetMesh();
    const kxMeshGraphic::EntryList& coordinates = graphic.GetEntryList();
    const Primitive primitive(GL_TRIANGLES);
    for (const auto& triangle : mesh->GetTriangles())
    {
        Normal(triangle.normal);
        for (const std::uint32_t point : triangle.points)
        {
            // The entries run parallel to the mesh's points, so one index serves both lists and is
            // checked against the entries before use.
            cadcam::CheckIndex(point, coordinates.size());
            glTexCoord2f(coordinates[point].x, coordinates[point].y);
            Vertex(mesh->GetPoint(point));
        }
    }
}

} // namespace

void kxOpenGLInteractiveArena::Draw(bool labels)
{
    // A call that arrives while a frame is being drawn returns at once. The flag is cleared in
    // isNews, which runs after success and in both handlers.
    if (std::exchange(m_isDrawing, true))
        return;
    const auto isNews = [this](std::int64_t code)
    {
        m_isDrawing = false;
        // Stores the code and tells whether it differs from the last one, so an error that repeats
        // is thrown once. Code 5, 5, a good frame and 5 again throw on the first and the last,
        // because the good frame resets the code.
        return std::exchange(m_lastErrorCode, code) != code;
    };
    try
    {
        DrawFrame(labels);
        isNews(noError);
    }
    catch (const misc::kxException& error)
    {
        if (isNews(error.GetErrorCode()))
            throw;
    }
    catch (...)
    {
        // Errors of foreign types share this code, so two different ones in a row count as a
        // repetition.
        constexpr std::int64_t foreignError = -1;
        if (isNews(foreignError))
            throw;
    }
}

void kxOpenGLInteractiveArena::DrawFrame(bool labels)
{
    // Otherwise the frame would go to whatever context the host has current.
    if (!m_renderingContext)
        return;
    const ContextScope scope(*this);
    const SavedAttributes attributes;
    const SavedClientAttributes clientAttributes;
    UpdateCrossAnchors();
    ConfineToViewport();
    if (m_isFrozen)
    {
        DrawFrozenFrame();
        return SwapBuffers();
    }

    glInitNames();
    // glLoadName replaces the top of the name stack and fails on an empty one, so an entry is
    // pushed first. Outside selection mode the names have no effect.
    glPushName(0);
    m_backdrop.Draw();
    ApplyLights();
    kxOpenGLScene::Draw(labels);

    // The cross takes the place of the point when both are switched on.
    if (m_isRotationCenterPointShown && !m_isRotationCenterCrossShown)
        DrawRotationCenterPoint();
    DrawTexturedObjects();
    DrawOriginsAndCross();
    if (m_isRotationCenterCrossShown)
        DrawRotationCenterCross();
    if (m_isMouseSelectedAreaShown)
        DrawMouseSelectedArea();
    DrawScale();
    if (m_isBorderShown)
        DrawViewportBorder();
    DrawOverlayPanels(AreOverlayPanelsShown());
    DrawOverlayLines();
    DrawOverlayLabels();
    if (!m_shownMessage.empty())
    {
        const Overlay2D overlay(*this, true);
        DrawMessage(m_shownMessage);
    }

    if (std::exchange(m_isFreezeRequested, false))
    {
        // Captured after the overlays but before the recording indicator, which therefore stays
        // out of the frozen image. The frame itself is still finished normally; the next one takes
        // the frozen branch.
        CaptureFrozenFrame();
        m_isFrozen = true;
    }
    if (m_isRecording && !m_isOffscreen)
    {
        // The pixels are read before the indicator is drawn, so it doesn't appear in the video.
        CaptureVideoFrame();
        DrawRecordingIndicator();
    }
    SwapBuffers();
}

void kxOpenGLInteractiveArena::ConfineToViewport()
{
    CheckSurface();
    // glViewport alone doesn't limit glClear; the scissor box does.
    glScissor(m_viewport.x, m_viewport.y, m_viewport.width, m_viewport.height);
    glEnable(GL_SCISSOR_TEST);
    ApplyCamera();
}

void kxOpenGLInteractiveArena::CaptureVideoFrame()
{
    const std::lock_guard guard(m_captureLock);
    if (m_videoFrame.pixels.empty())
        return;
    // By default OpenGL pads rows to 4 bytes: 5 pixels of 3 channels would take 16 bytes instead
    // of 15, more than a tightly packed buffer holds.
    const TightRows rows;
    glReadBuffer(GL_BACK);
    glReadPixels(m_viewport.x, m_viewport.y, m_videoFrame.width, m_videoFrame.height,
                 m_videoFrame.channels == 3 ? GL_BGR : GL_BGRA, GL_UNSIGNED_BYTE, m_videoFrame.pixels.data());
}

void kxOpenGLInteractiveArena::UpdateCrossAnchors()
{
    // Here y counts up from the bottom. A window of 800 by 600 gives right 785, middle 400 and top
    // 585.
    const int right = m_windowWidth - gap, middle = m_windowWidth / 2, top = m_windowHeight - gap;
    using enum CrossPosition;
    m_crossAnchors = {{BottomLeft, {gap, gap}}, {BottomRight, {right, gap}}, {BottomCenter, {middle, gap}},
                      {TopLeft, {gap, top}},    {TopRight, {right, top}},    {TopCenter, {middle, top}}};
}

void kxOpenGLInteractiveArena::ReserveAnchor(CrossPosition position, int size, int margin)
{
    // Relies on the bottom positions being neighbours in CrossPosition, with BottomLeft first and
    // BottomCenter last. Anchors move towards the middle of the window: for size 55 and margin 15,
    // y 15 becomes 85 at the bottom, and 585 becomes 515 at the top.
    const bool isAtBottom = position >= CrossPosition::BottomLeft && position <= CrossPosition::BottomCenter;
    m_crossAnchors[position].y += isAtBottom ? size + margin : -(size + margin);
}

void kxOpenGLInteractiveArena::DrawScale()
{
    constexpr int gridLabelHeight = 20;
    constexpr int badgeHeight = 55;
    if (IsMeasurementGridShown())
    {
        m_measurementGrid.Draw();
        // With the grid, each anchor moves by 20 + 15 = 35. ReserveAnchor writes to a key that
        // already exists, so nothing is inserted into the map while it is being walked.
        for (const auto& [position, anchor] : m_crossAnchors)
            ReserveAnchor(position, gridLabelHeight, gap);
    }
    else if (IsScaleBarShown())
        m_scaleBar.Draw();
    else
        return;
    // The cross has made room for both.
    if (!IsCoordinateCrossShown() || GetCoordinateCrossPosition() != GetScaleBarPosition())
        ReserveAnchor(GetScaleBarPosition(), badgeHeight, gap);
}

void kxOpenGLInteractiveArena::DrawViewportBorder()
{
    constexpr float lineWidth = 4;
    const Overlay2D overlay(*this);
    const auto width = static_cast<float>(m_viewport.width), height = static_cast<float>(m_viewport.height);
    glLineWidth(lineWidth);
    glColor3fv(accentColor.data());
    DrawFlat(GL_LINE_LOOP, {{0, 0}, {0, height}, {width, height}, {width, 0}});
}

void kxOpenGLInteractiveArena::SetMouseSelectedArea(const Point2d& corner1, const Point2d& corner2)
{
    // The corners come with y counted from the top, whereas the overlay counts from the bottom: at
    // height 600, y 100 becomes 500.
    const auto height = static_cast<float>(m_window->GetClientRect().GetHeight());
    m_selectionCorners = {Point2d(corner1.x, height - corner1.y), Point2d(corner2.x, height - corner2.y)};
    m_isMouseSelectedAreaShown = true;
    Draw(true);
}

void kxOpenGLInteractiveArena::DrawMouseSelectedArea()
{
    constexpr float alpha = 0.2f;
    DrawRectangle(m_selectionCorners[0], m_selectionCorners[1], GetOverlayColor(), alpha, 1);
}

void kxOpenGLInteractiveArena::DrawRectangle(const Point2d& corner1, const Point2d& corner2, const RgbColor& color,
                                             float alpha, float lineWidth)
{
    const SavedAttributes attributes;
    const Overlay2D overlay(*this, true);
    BlendBySourceAlpha();
    SetColor(color, alpha);
    glRectf(corner1.x, corner1.y, corner2.x, corner2.y);

    // The same rectangle follows as an opaque outline over the translucent fill; without
    // multisampling its edges aren't smoothed.
    DisableMultisampling();
    glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
    glLineWidth(lineWidth);
    SetColor(color, 1);
    glRectf(corner1.x, corner1.y, corner2.x, corner2.y);
}

void kxOpenGLInteractiveArena::DrawTexturedObjects()
{
    if (m_texturedObjects.empty())
        return;
    const SavedAttributes attributes;
    SetEnabled({GL_COLOR_MATERIAL, GL_TEXTURE_2D}, true);
    BlendBySourceAlpha();
    // Textured meshes are tested against the depth buffer but don't write to it, so a translucent
    // one doesn't hide another that is drawn later behind it.
    glDepthMask(GL_FALSE);
    // Multiplies the texture by the colour that DrawTexturedMesh sets, which GL_COLOR_MATERIAL
    // passes on to the lit material.
    glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_MODULATE);
    for (const auto& [name, object] : m_texturedObjects)
    {
        const auto* graphic = dynamic_cast<const kxMeshGraphic*>(&*object);
        if (!graphic || !graphic->IsShown())
            continue;
        // Saved for each mesh, so that one transformation doesn't carry over to the next. An
        // object without a group of its name gets the scene's matrix alone.
        const SavedMatrix matrix;
        MultiplyMatrix(GetCombinedMatrix());
        if (const auto group = m_groups.find(name); group != m_groups.end())
            MultiplyMatrix(GetFirstMemberTransformation(group->second.Members));
        DrawTexturedMesh(*graphic);
    }
}

} // namespace mmedia
