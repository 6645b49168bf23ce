#pragma once

#include "platform/view/Window.h"

#include <memory>
#include <string>

/// What OpenGL draws on, and the contexts that it draws with. Nothing here is left half done by a
/// display that has gone: the operations fail.
namespace platform
{

/// The least that a surface must have. All are double-buffered RGBA.
struct PixelFormat
{
    int colorBits = 24;
    int alphaBits = 8;
    int depthBits = 24;
    int stencilBits = 8;
    int samples = 0;
};

/// The number of the format that fits best, 0 for none. Throws ServiceError without OpenGL.
int ChoosePixelFormat(const Window& window, const PixelFormat& format);

using GLContext = struct GLContextRecord*;

class GLSurface
{
public:
    /// Covers the window and follows its size; a window has one at a time. Null on failure.
    static std::unique_ptr<GLSurface> Create(Window& window, int pixelFormat);
    /// In memory, with the default format. Null on failure.
    static std::unique_ptr<GLSurface> CreateOffscreen(const Window& window, int width, int height);
    ~GLSurface();
    GLSurface(const GLSurface&) = delete;
    GLSurface& operator=(const GLSurface&) = delete;

    /// With the fixed-function pipeline; null on failure. It may share the display lists and
    /// textures of another.
    GLContext CreateContext(GLContext share = nullptr) const;
    void DeleteContext(GLContext context) const;
    bool MakeCurrent(GLContext context) const;
    /// Asks the server. Drawing on a surface that has gone with its window or display may crash the driver.
    bool Exists() const;

    /// With a context current on it. A driver may learn of a window's new size only at a swap, so
    /// this swaps once after each change.
    void FollowWindowSize() const;
    /// Throws ServiceError when the display is lost.
    void SwapBuffers() const;
    /// With a context current on this surface. False when the driver offers no choice.
    bool SetSwapInterval(int retraces) const;

private:
    struct Native;
    explicit GLSurface(std::unique_ptr<Native> native);

    std::unique_ptr<Native> m_native;
};

/// A context of the calling thread with what it draws on, also one of the host's.
struct CurrentGL
{
    GLContext context = nullptr;
    void* display = nullptr;
    unsigned long draw = 0;
    unsigned long read = 0;
};

/// None of these loads OpenGL: before anybody has, no context is current.
GLContext GetCurrentGLContext();
CurrentGL GetCurrentGL();
void RestoreCurrentGL(const CurrentGL& current);

/// Of the window system for the current context, separated by blanks.
std::string GetWindowSystemExtensions();

/// The X error of the calling thread's last failure here; 0 when there was none.
std::uint32_t GetLastGLSurfaceError();

} // namespace platform
