/*
 * Sets up and tears down an arena, and wraps the scene's adding and removing of objects so that
 * camera and scale bar keep up with the contents. The adding methods and the single removal change
 * the scene first and then call FollowObjects. Textured objects live apart from these, in a map by
 * name. The destructor needs the arena's context current while it frees what was made there, and
 * afterwards deals with the context that was current before.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "mmedia/scene/appearance/kxAppearanceDefaultApplier.h"
#include "mmedia/scene/appearance/kxTextureImage.h"

namespace mmedia
{

kxOpenGLInteractiveArena::kxOpenGLInteractiveArena(platform::Window* window) : m_window(window)
{
    if (!window)
        misc::ThrowNullPointerAccess();
    // Replaces the client size as a whole if either side is zero: 0 x 300 becomes 800 x 600, not
    // 800 x 300.
    constexpr platform::Rect usualSize{0, 0, 800, 600};
    const platform::Rect client = window->GetClientRect();
    const platform::Rect& size = client.GetWidth() == 0 || client.GetHeight() == 0 ? usualSize : client;
    m_windowWidth = size.GetWidth();
    m_windowHeight = size.GetHeight();
}

kxOpenGLInteractiveArena::~kxOpenGLInteractiveArena()
{
    // Hands back a recording's error as a value, where StopRecording would throw it, which a
    // destructor mustn't do.
    EndRecording();
    const platform::GLContext context = m_renderingContext;
    if (!context)
        return;
    const misc::kxFloatExceptionGuard silence(false);
    const platform::CurrentGL before = platform::GetCurrentGL();
    // Where ours can't be had any more, no other may be current either: it would lose the objects
    // that have the same numbers.
    if (before.context != context && !(m_surface && m_surface->MakeCurrent(context)))
        platform::RestoreCurrentGL({});
    // From here on only the local copy knows the context, for the comparison and the deletion
    // below.
    m_renderingContext = nullptr;
    ReleaseGLObjects();
    // If the arena's own context was current, none is afterwards, since it may be deleted next.
    platform::RestoreCurrentGL(before.context == context ? platform::CurrentGL() : before);
    // An adopted context is left to whoever made it.
    if (m_ownsContext)
        m_surface->DeleteContext(context);
}

void kxOpenGLInteractiveArena::ReleaseGLObjects()
{
    // The objects go while the display list cache is still set. The qualified call skips the
    // override, so m_texturedObjects stays filled until the members are destroyed.
    if (GetDisplayListCache())
        kxOpenGLScene::RemoveAllGraphicObjects(false);
    SetDisplayListCache({});
    ReleaseFonts();
    ReleaseOutlineFont();
    m_viewCube.ReleaseLabelGlyphs();
    m_scaleBar.ReleaseFont();
    m_measurementGrid.ReleaseFont();
    m_backdrop.ReleaseGLObjects();
    m_framebufferRenderer.reset();
    // The next context would take the numbers of these textures for its own.
    ClearTextureImages(GetTextureImageCache());
    // Entries stay in the map and lose only their textures; null ones are skipped.
    for (const auto& [path, texture] : kxAppearanceDefaultApplier::GetTextureMap())
        if (texture)
            texture->DeleteTexture();
}

void kxOpenGLInteractiveArena::FollowObjects()
{
    // A depth range that was fixed stays, even if new objects lie outside it.
    if (!m_camera.HasFixedDepthRange())
        UpdateClippingRange();
    m_scaleBar.UpdateLengthLimit();
}

void kxOpenGLInteractiveArena::AddGraphicObject(kx3dGraphicObject* object, const kxstring& groupSpecification)
{
    // The third argument selects the base class's overload; with two this method would call itself
    // forever.
    AddGraphicObject(object, groupSpecification, {});
    FollowObjects();
}

void kxOpenGLInteractiveArena::AddGraphicObject(const kxAutoPointer<kx3dGraphicObject>& object,
                                                const kxstring& groupSpecification)
{
    AddSharedObject(object, groupSpecification, {});
    FollowObjects();
}

void kxOpenGLInteractiveArena::AddContainer(const kxGraphicObjectGroup& members, const kxstring& groupSpecification)
{
    kxOpenGLScene::AddContainer(members, groupSpecification);
    FollowObjects();
}

void kxOpenGLInteractiveArena::RemoveGraphicObject(kx3dGraphicObject* object, bool redraw)
{
    // The base is told not to redraw, so that the frame below already uses the updated clipping
    // range.
    kxOpenGLScene::RemoveGraphicObject(object, false);
    FollowObjects();
    if (redraw)
        Draw(true);
}

void kxOpenGLInteractiveArena::RemoveAllGraphicObjects(bool redraw)
{
    kxOpenGLScene::RemoveAllGraphicObjects(redraw);
    m_texturedObjects.clear();
}

kx3dGraphicObject* kxOpenGLInteractiveArena::SetTexturedObjectFlag(const kxstring& name, bool isShown)
{
    const auto found = m_texturedObjects.find(name);
    if (found == m_texturedObjects.end())
        return nullptr;
    found->second->SetShown(isShown);
    return found->second.Get();
}

void kxOpenGLInteractiveArena::SetAllTexturedObjectsShown(bool areShown)
{
    for (const auto& [name, object] : m_texturedObjects)
        object->SetShown(areShown);
}

void kxOpenGLInteractiveArena::SetObjectTexture(const kxstring& name, const kxstring& path, const kxstring& textureName)
{
    const auto found = m_texturedObjects.find(name);
    if (found == m_texturedObjects.end())
        return;
    // This is a copy, so the changes reach the object only through SetProperties.
    kxGraphicObjectProperties properties = found->second->GetProperties();
    properties.GetMaterial().SetTextureFileName(misc::kxFileName(path));
    properties.GetMaterial().GetTexture().SetName(textureName);
    found->second->SetProperties(properties);
}

std::optional<platform::Point> kxOpenGLInteractiveArena::GetCursorInWindow() const
{
    // The cursor comes in screen coordinates and must be converted before it is compared with the
    // client area.
    const platform::Point cursor = m_window->ToClient(platform::GetCursorPosition());
    return m_window->GetClientRect().Contains(cursor) ? std::optional(cursor) : std::nullopt;
}

} // namespace mmedia
