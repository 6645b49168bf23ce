/*
 * Manages the view's cross colours, backdrop images and lights. Images are set within a
 * ContextScope. AddLight and RemoveLight only mark slots of m_lights; ApplyLights, called for each
 * frame that isn't frozen, passes them to OpenGL, the first slot as GL_LIGHT0, so changes show
 * with the next such frame.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "mmedia/arena/navigation/ViewAxes.h"
#include "mmedia/scene/OpenGL.h"

#include <algorithm>

namespace mmedia
{

namespace
{

/// A little above and to the left of the eye.
Point3d GetHeadlightPosition(const kxLookAt& lookAt)
{
    const Point3d back = lookAt.eye - lookAt.center;
    // The offset grows with the distance: 10 units from the center, it is 3 up and 2 to the left.
    return back + (lookAt.up.GetNormalized() * 3 - ViewAxes(lookAt).right * 2) * (back.Length() / 10);
}

void ApplyLight(GLenum name, const kxOpenGLLight& light, const kxLookAt& lookAt)
{
    constexpr float allAround = 180;
    const RgbaColor specular{light.Specular[0], light.Specular[1], light.Specular[2], 1};
    glLightfv(name, GL_SPECULAR, specular.data());
    auto position = light.Position;
    // Only x, y and z are replaced. The fourth component, which tells a positioned light from a
    // directional one, remains the light's own.
    if (light.AttachedToCamera)
        std::copy_n(GetHeadlightPosition(lookAt).GetCoordinates(), 3, position.begin());
    // OpenGL transforms this by the current model-view matrix, so the camera must be applied
    // first, as ConfineToViewport does in DrawFrame.
    glLightfv(name, GL_POSITION, position.data());
    glLightf(name, GL_SPOT_EXPONENT, light.SpotExponent.Value);
    glLightf(name, GL_SPOT_CUTOFF, light.SpotOn ? light.GetSpotCutoff() : allAround);
    glLightfv(name, GL_SPOT_DIRECTION, (light.SpotOn ? light.GetSpotDirection() : Point3d(0, 0, -1)).GetCoordinates());
    glLightf(name, GL_CONSTANT_ATTENUATION, light.ConstantAttenuation);
    glLightf(name, GL_LINEAR_ATTENUATION, light.LinearAttenuation);
    glLightf(name, GL_QUADRATIC_ATTENUATION, light.QuadraticAttenuation);
}

} // namespace

void kxOpenGLInteractiveArena::SetCoordinateCrossColors(const std::vector<RgbColor>& colors)
{
    if (colors.size() != 3)
        ThrowViewError(L"Invalid coordinate cross color's array!");
    m_crossColors = colors;
}

void kxOpenGLInteractiveArena::SetBackgroundImage(const kxstring& fileName)
{
    const ContextScope scope(*this);
    m_backdrop.SetBackgroundImage(fileName);
}

void kxOpenGLInteractiveArena::SetOverlayImageFromResource(platform::Module module, std::uint16_t id)
{
    const ContextScope scope(*this);
    m_backdrop.SetOverlayImageFromResource(module, id);
}

void kxOpenGLInteractiveArena::SetOverlayImageFromFile(const kxstring& fileName)
{
    const ContextScope scope(*this);
    m_backdrop.SetOverlayImageFromFile(fileName);
}

void kxOpenGLInteractiveArena::AddLight(const kxOpenGLLight& light)
{
    // A known light goes back into its old slot, and one already in use changes nothing. Otherwise
    // the first unused slot is taken; when there is none, the light is ignored.
    auto slot = std::ranges::find(m_lights, light, &kxLightSlot::Light);
    if (slot == m_lights.end())
        slot = std::ranges::find(m_lights, false, &kxLightSlot::Used);
    if (slot != m_lights.end() && !slot->Used)
        *slot = {light, true};
}

void kxOpenGLInteractiveArena::RemoveLight(const kxOpenGLLight& light)
{
    for (kxLightSlot& slot : m_lights)
        if (slot.Light == light)
            slot.Used = false;
}

void kxOpenGLInteractiveArena::ApplyLights()
{
    const ContextScope scope(*this);
    GLenum name = GL_LIGHT0;
    for (const auto& [light, isUsed] : m_lights)
    {
        // Unused slots are switched off explicitly, so a removed light doesn't keep shining.
        SetEnabled({name}, isUsed);
        if (isUsed)
            ApplyLight(name, light, m_camera.GetLookAt());
        ++name;
    }
}

} // namespace mmedia
