/*
 * Supplies what is drawn around the objects of a scene: flat overlays in pixels, a default light,
 * axes with letters, and text in space. The Begin and End methods push and pop OpenGL stacks, so
 * they must be called in pairs. DrawAxesTripod takes its size from the camera and the viewport,
 * and draws its letters with DrawText3D.
 */
#include "mmedia/scene/kxOpenGLScene.h"

#include "mmedia/scene/OpenGL.h"

#include <cstdarg>
#include <cstdio>
#include <string_view>

namespace mmedia
{

void kxOpenGLScene::BeginOverlay2D(bool isWholeWindow, bool isScissorOff) const
{
    const Viewport area = isWholeWindow ? Viewport{0, 0, m_windowWidth, m_windowHeight} : m_viewport;
    for (const GLenum stack : {GL_PROJECTION, GL_MODELVIEW})
    {
        glMatrixMode(stack);
        glPushMatrix();
        glLoadIdentity();
    }
    // The loop has left the model-view stack selected, so the pixel scale goes there and the
    // projection stays the identity. One unit is one pixel, from the lower left corner of the
    // area.
    gluOrtho2D(0, area.width, 0, area.height);
    SetEnabled({GL_DEPTH_TEST, GL_LIGHTING}, false);
    glViewport(area.x, area.y, area.width, area.height);
    if (isScissorOff)
        glDisable(GL_SCISSOR_TEST);
}

void kxOpenGLScene::EndOverlay2D() const
{
    for (const GLenum stack : {GL_PROJECTION, GL_MODELVIEW})
    {
        glMatrixMode(stack);
        glPopMatrix();
    }
    // BeginOverlay2D doesn't save these switches, so they are on afterwards whatever they were
    // before.
    SetEnabled({GL_DEPTH_TEST, GL_LIGHTING, GL_SCISSOR_TEST}, true);
    glViewport(m_viewport.x, m_viewport.y, m_viewport.width, m_viewport.height);
}

void kxOpenGLScene::BeginLitDrawing()
{
    // The viewport group also holds the depth range, and the lighting group the lights, so
    // EndLitDrawing undoes all that is set here.
    glPushAttrib(GL_TRANSFORM_BIT | GL_ENABLE_BIT | GL_LIGHTING_BIT | GL_VIEWPORT_BIT);
    glDepthRange(0, 1);
    SetUpDefaultLight();
    SetEnabled({GL_DEPTH_TEST, GL_LIGHTING, GL_COLOR_MATERIAL}, true);
}

void kxOpenGLScene::EndLitDrawing()
{
    glPopAttrib();
}

void kxOpenGLScene::SetUpDefaultLight()
{
    constexpr RgbaColor ambient{0.5f, 0.5f, 0.5f, 1};
    constexpr RgbaColor white{1, 1, 1, 1};
    // From behind, which lights what the viewer sees of a quadric with its normals inwards.
    constexpr std::array<float, 4> direction{0, 0, -1, 0};
    glLightModelfv(GL_LIGHT_MODEL_AMBIENT, ambient.data());
    const SavedMatrix matrix;
    // OpenGL transforms a light's position by the model-view matrix of the moment it is set. With
    // the identity, the light stays fixed to the viewer however the scene is turned.
    glLoadIdentity();
    for (GLenum light = GL_LIGHT0; light <= GL_LIGHT7; ++light)
        SetEnabled({light}, light == GL_LIGHT0);
    glLightfv(GL_LIGHT0, GL_DIFFUSE, white.data());
    glLightfv(GL_LIGHT0, GL_POSITION, direction.data());
}

double kxOpenGLScene::GetMarkerScale() const
{
    // The geometric mean of both ratios: 1 for 1280 x 800 pixels, 2 for 2560 x 1600.
    return std::sqrt(m_viewport.width / 1280.0 * (m_viewport.height / 800.0));
}

void kxOpenGLScene::DrawAxesTripod(const kxstring& letters) const
{
    constexpr float shaftRadius = 2, shaftLength = 50, headRadius = 6, headLength = 15, letterDistance = 75,
                    ballRadius = 5;
    constexpr float bodyScale = 0.09f, letterScale = 1.8f;
    constexpr int slices = 10;

    const kxOpenGLCamera camera = GetCamera();
    // Ten pixels in units of the camera, so the axes keep their size on the screen when the view
    // is zoomed. If 1000 pixels show 200 units and the marker scale is 1, this is 2, and a shaft
    // is 50 * 0.09 * 2 = 9 units or 45 pixels long.
    const auto size =
        static_cast<float>((camera.GetRight() - camera.GetLeft()) / float(GetGLViewport()[2]) * 10 * GetMarkerScale());
    const std::string narrow = letters.WideToMultiByte();
    // Needs exactly one byte for each axis, as the letters are picked by index below.
    const std::string names = narrow.size() == 3 ? narrow : "XYZ";
    // The scene's own quadric would show the lights its dark side.
    const Quadric quadric = MakeQuadric(Normals::Outwards);

    const SavedAttributes attributes(GL_ENABLE_BIT | GL_VIEWPORT_BIT);
    glEnable(GL_COLOR_MATERIAL);
    // Squeezes the axes into the nearer half of the depths: 0.8 becomes 0.4, so they also show
    // through bodies somewhat in front of them.
    glDepthRange(0, 0.5);
    const SavedMatrix matrix;
    glScalef(bodyScale * size, bodyScale * size, bodyScale * size);
    for (const std::size_t axis : {2, 1, 0})
    {
        Point3d direction;
        direction[axis] = 1;
        const SavedMatrix arrow;
        MultiplyMatrix(GetRotationFromZ(direction));
        // The unit vector serves as the colour too: x is red, y green and z blue.
        glColor3fv(direction.GetCoordinates());
        gluCylinder(quadric.get(), shaftRadius, shaftRadius, shaftLength, slices, slices);
        glTranslatef(0, 0, shaftLength);
        gluCylinder(quadric.get(), headRadius, 0, headLength, slices, slices);
        glColor3fv((direction * 0.8f + Point3d(0.1f, 0.1f, 0.1f)).GetCoordinates());
        // The origin is already at the end of the shaft, so the letter stands 25 further on,
        // beyond the head of 15.
        DrawText3D({0, 0, letterDistance - shaftLength}, letterScale * size, {}, true, true, "%c", names[axis]);
    }
    glColor3f(0, 0, 0);
    gluSphere(quadric.get(), ballRadius, slices, slices);
}

void kxOpenGLScene::DrawText3D(const Point3d& position, float scale, const Point3d& angles, bool isCentered,
                               bool facesViewer, const char* format, ...) const
{
    // Without a font, the characters would name the lists of objects.
    if (!format || m_outlineFontBase == 0)
        return;
    // Longer text is cut off after 1022 characters.
    char buffer[1023] = {};
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(buffer, sizeof buffer, format, arguments);
    va_end(arguments);
    const std::string_view text = buffer;

    const SavedMatrix matrix;
    Translate(position);
    // Leaves a matrix of its own on the stack, which the glPopMatrix at the end takes off before
    // SavedMatrix takes off the other.
    if (facesViewer)
        LoadBillboardMatrix();
    glScalef(scale, scale, scale);
    glRotatef(angles.x, 1, 0, 0);
    glRotatef(angles.y, 0, 1, 0);
    glRotatef(angles.z, 0, 0, 1);
    // Goes back by half of each advance, in the scaled and turned axes of the text: advances of
    // 0.6 and 0.4 shift it by 0.5.
    if (isCentered)
        for (const unsigned char character : text)
            glTranslatef(-m_outlineGlyphMetrics[character].advanceX / 2, 0, 0);
    const SavedAttributes listBase(GL_LIST_BIT);
    // Each byte of the text is then added to this base to give the list of its glyph.
    glListBase(m_outlineFontBase);
    glCallLists(static_cast<GLsizei>(text.size()), GL_UNSIGNED_BYTE, text.data());
    if (facesViewer)
        glPopMatrix();
}

} // namespace mmedia
