#pragma once

#include "mmedia/scene/SceneTypes.h"
#include "platform/view/Picture.h"

namespace mmedia
{

class kxOpenGLInteractiveArena;

/// Draws an arena once into a picture in the graphics card, smoothed where the driver can, and hands
/// that out. The arena has the picture's size meanwhile. From construction to destruction the
/// arena's context is current.
class kxFramebufferRenderer
{
public:
    /// misc::kxException when the driver has no framebuffer objects or rectangle textures.
    explicit kxFramebufferRenderer(kxOpenGLInteractiveArena* arena);
    ~kxFramebufferRenderer();
    kxFramebufferRenderer(const kxFramebufferRenderer&) = delete;
    kxFramebufferRenderer& operator=(const kxFramebufferRenderer&) = delete;

    /// misc::kxException when the driver refuses the size.
    void Render(int width, int height);

    /// Of what was last rendered, opaque. False when nothing was copied or written.
    platform::Picture GetPicture() const;
    bool CopyToClipboard() const;
    bool SaveToFile(const kxstring& fileName, const kxstring& mimeType) const;

    /// Of OpenGL or the window system, by any part of the name.
    static bool IsExtensionSupported(const char* name);
    /// Of the one that is bound.
    static void CheckFramebufferStatus();

private:
    void CheckExtensions();
    void Setup();
    void SetupMultisampled();
    void SetupSingleSampled();
    void AttachColorTexture(std::uint32_t framebuffer);
    void AttachDepthAndStencil(int samples);
    void DrawScene();

    kxOpenGLInteractiveArena* m_arena;
    int m_width = 0;
    int m_height = 0;
    bool m_isMultisampled = false;
    std::uint32_t m_renderFramebuffer = 0;
    /// Has the texture while the other has the samples.
    std::uint32_t m_resolveFramebuffer = 0;
    std::uint32_t m_colorTexture = 0;
    std::uint32_t m_colorRenderbuffer = 0;
    std::uint32_t m_depthStencilRenderbuffer = 0;
};

} // namespace mmedia
