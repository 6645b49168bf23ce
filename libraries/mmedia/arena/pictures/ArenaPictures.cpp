/*
 * Takes pictures of the arena at sizes other than the window's and brings them to a file or the
 * clipboard. Two paths lead there: the framebuffer renderer draws into a texture within the
 * arena's own context, while SaveScreenshotBmp puts an off-screen surface and a second context in
 * place of the arena's and reads the pixels back. Both hold an OffscreenSize while they draw,
 * which resizes the arena and afterwards puts the window's size, viewport and camera back.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "misc/files/kxFileSystem.h"
#include "mmedia/scene/OpenGL.h"

#include <algorithm>

namespace mmedia
{

namespace
{

constexpr wchar_t bitmapType[] = L"image/bmp";

platform::Point GetLargestViewport()
{
    std::array<GLint, 2> size{};
    glGetIntegerv(GL_MAX_VIEWPORT_DIMS, size.data());
    return {size[0], size[1]};
}

} // namespace

/// For its life the arena draws off screen, at a size as near to the one given as OpenGL allows.
class kxOpenGLInteractiveArena::OffscreenSize
{
public:
    // The members are initialized before this body runs, in the order of their declaration, so
    // they keep the window's state from before Resize.
    OffscreenSize(kxOpenGLInteractiveArena& arena, int width, int height) : m_arena(arena)
    {
        const platform::Point largest = GetLargestViewport();
        arena.Resize(std::min(width, largest.x), std::min(height, largest.y));
        arena.m_isOffscreen = true;
    }

    ~OffscreenSize()
    {
        m_arena.m_isOffscreen = false;
        m_arena.m_windowWidth = m_window.x;
        m_arena.m_windowHeight = m_window.y;
        m_arena.m_viewport = m_viewport;
        m_arena.m_camera = m_camera;
        // Picks go by the matrices that the last frame has left.
        m_arena.kxOpenGLInteractiveArena::ApplyCamera();
    }

private:
    kxOpenGLInteractiveArena& m_arena;
    const ContextScope m_scope{m_arena};
    const platform::Point m_window{m_arena.m_windowWidth, m_arena.m_windowHeight};
    const Viewport m_viewport = m_arena.m_viewport;
    const kxOpenGLCamera m_camera = m_arena.m_camera;
};

kxFramebufferRenderer& kxOpenGLInteractiveArena::GetFramebufferRenderer()
{
    // The renderer's constructor already calls OpenGL, so a context has to exist before it is
    // made. Later calls return the same renderer.
    if (!m_renderingContext)
        ActivateContext();
    CheckSurface();
    if (!m_framebufferRenderer)
        m_framebufferRenderer = std::make_unique<kxFramebufferRenderer>(this);
    return *m_framebufferRenderer;
}

bool kxOpenGLInteractiveArena::RenderOffscreen(const kxstring& fileName, int width, int height,
                                               const kxstring& mimeType)
{
    const OffscreenSize size(*this, width, height);
    // The sizes are read after OffscreenSize has limited them: where the largest viewport is 16384
    // wide, a width of 20000 becomes 16384.
    GetFramebufferRenderer().Render(m_windowWidth, m_windowHeight);
    return GetFramebufferRenderer().SaveToFile(fileName, mimeType);
}

void kxOpenGLInteractiveArena::CopyViewToClipboard(int width, int height)
{
    const OffscreenSize size(*this, width, height);
    GetFramebufferRenderer().Render(m_windowWidth, m_windowHeight);
    GetFramebufferRenderer().CopyToClipboard();
}

void kxOpenGLInteractiveArena::SaveScreenImage(int width, int height, bool toFile, const kxstring& fileName)
{
    if (!m_isRecording)
    {
        // The dot of a recording shows for as long as the picture takes.
        struct Flash
        {
            // Binds to m_isRecording itself, as the assignment below yields the variable. The flag
            // falls back at the end of the block, before the picture is taken, and the window
            // keeps the frame with the dot until the last Draw.
            bool& isRecording;
            ~Flash() { isRecording = false; }
        } flash{m_isRecording = true};
        Draw(true);
    }
    if (toFile)
        RenderOffscreen(fileName, width, height, bitmapType);
    else
        CopyViewToClipboard(width, height);
    Draw(true);
}

bool kxOpenGLInteractiveArena::SaveScreenshotBmp(const kxstring& path, int width, int height)
{
    constexpr int longestSide = 8192;
    constexpr int fewestPixels = 16;
    if (!m_renderingContext)
        return false;
    const ContextScope scope(*this);
    const platform::Point largest = GetLargestViewport();
    const platform::Point wanted = width == -1 || height == -1 ? largest : platform::Point{width, height};
    width = std::clamp(wanted.x, 0, std::min(largest.x, longestSide));
    height = std::clamp(wanted.y, 0, std::min(largest.y, longestSide));

    auto surface = platform::GLSurface::CreateOffscreen(*m_window, width, height);
    // Halves both sides after each refusal. From 8192 by 8192 the last attempt is 8 by 8, since 4
    // by 4 gives 16 pixels, which isn't above the limit.
    while (!surface && (width /= 2) * (height /= 2) > fewestPixels)
        surface = platform::GLSurface::CreateOffscreen(*m_window, width, height);
    if (!surface)
        return false;

    // A surface of another format needs a context of its own, which shares lists and textures.
    struct Substitute
    {
        kxOpenGLInteractiveArena& arena;
        std::unique_ptr<platform::GLSurface> surface;
        platform::GLContext context = surface->CreateContext(arena.m_renderingContext);

        void Swap()
        {
            std::swap(arena.m_surface, surface);
            std::swap(arena.m_renderingContext, context);
        }
        // Runs on the early return below as well. Swapping first gives the arena its own surface
        // and context again, so that what is deleted is the substitute.
        ~Substitute()
        {
            Swap();
            surface->DeleteContext(context);
        }
    } substitute{*this, std::move(surface)};
    substitute.Swap();
    if (!m_renderingContext)
        return false;

    const OffscreenSize size(*this, width, height);
    ApplyDefaultState();
    Draw(true);
    platform::Picture picture(width, height, 3);
    const TightRows rows;
    glReadPixels(0, 0, width, height, GL_BGR, GL_UNSIGNED_BYTE, picture.pixels.data());
    // OpenGL delivers the bottom row first.
    picture.FlipRows();
    return SavePicture(picture, path, bitmapType);
}

bool kxOpenGLInteractiveArena::ScreenSave()
{
    // The picture lands beside the program, with the largest viewport as its size, up to 8192 a
    // side.
    misc::kxFileName file(misc::kxFileSystem::GetExecutablePath());
    file.SetFullName(L"screenshot.bmp");
    return SaveScreenshotBmp(file.GetFullPath(), -1, -1);
}

} // namespace mmedia
