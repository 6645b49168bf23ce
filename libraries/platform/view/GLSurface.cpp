/*
 * Creates the drawables that OpenGL renders to, either a child window laid over a Window or a
 * pbuffer, and manages GLX contexts for them. A format number from ChoosePixelFormat leads Create
 * back to the same configuration, which the surface keeps for its contexts. X reports errors late,
 * so the operations that create something or make it current synchronize with the server before
 * and after, and the code found at the end is kept per thread. The free functions at the end read
 * and set the calling thread's current context, whoever made it.
 */
#include "platform/view/GLSurface.h"

#include "platform/FloatingPoint.h"
#include "platform/view/OpenGL.h"

#include "platform/view/Connection.h"

#include <GL/glx.h>
#include <dlfcn.h>

#include <algorithm>
#include <span>
#include <utility>

namespace platform
{

namespace
{

// clang-format off
#define KX_GLX(name) KX_IMPORT(glLibrary, name)
KX_GLX(glXChooseFBConfig) KX_GLX(glXCreateNewContext) KX_GLX(glXCreatePbuffer) KX_GLX(glXDestroyContext)
KX_GLX(glXDestroyPbuffer) KX_GLX(glXGetCurrentContext) KX_GLX(glXGetCurrentDisplay) KX_GLX(glXGetCurrentDrawable)
KX_GLX(glXGetCurrentReadDrawable) KX_GLX(glXGetFBConfigAttrib) KX_GLX(glXGetProcAddressARB)
KX_GLX(glXGetVisualFromFBConfig) KX_GLX(glXMakeContextCurrent) KX_GLX(glXQueryExtensionsString) KX_GLX(glXSwapBuffers)
#undef KX_GLX
    // clang-format on

    thread_local std::uint32_t lastError = 0;

/// The driver computes with infinities, and its threads inherit the masks of the one that starts them.
class SilentFloatingPoint
{
public:
    // The initializer of m_saved runs before this body, so it still sees the caller's masks.
    SilentFloatingPoint() { SetFloatingPointControl(floatingPoint::exceptions, floatingPoint::exceptions); }
    ~SilentFloatingPoint()
    {
        // Flags that the driver raised must go before the masks return; a pending one could trap
        // once its exception is unmasked.
        ClearFloatingPointFlags();
        SetFloatingPointControl(m_saved, floatingPoint::exceptions);
    }

private:
    std::uint32_t m_saved = GetFloatingPointControl();
};

bool IsGLLoaded()
{
    static std::atomic<bool> isLoaded = false;
    // With RTLD_NOLOAD, dlopen finds the library only if somebody has loaded it already. The
    // handle is never closed, which keeps the library in place and the remembered true correct. A
    // false isn't remembered, so a later load is noticed.
    if (!isLoaded && dlopen(glLibrary, RTLD_LAZY | RTLD_NOLOAD))
        isLoaded = true;
    return isLoaded;
}

bool Succeeded(Connection& connection)
{
    // Overwritten by success as well, so the code always belongs to the latest check on this
    // thread.
    lastError = static_cast<std::uint32_t>(connection.Synchronize());
    return lastError == 0;
}

template <class T>
using XPointer = std::unique_ptr<T, decltype([](T* memory) { XFree(memory); })>;

/// Prefers a visual of the screen's own depth: one with alpha would let the desktop shine through.
GLXFBConfig FindConfiguration(const Connection& connection, const int* attributes)
{
    RequireLibrary(gluLibrary);
    if (connection.isLost)
        return nullptr;
    const SilentFloatingPoint silence;
    Display* display = connection.display;
    int count = 0;
    const XPointer<GLXFBConfig> found(glXChooseFBConfig(display, DefaultScreen(display), attributes, &count));
    if (!found || count <= 0)
        return nullptr;
    // GLX sorts the matches with the best first, so this takes the best one of the screen's depth,
    // and the best of all if none has that depth. A configuration without a visual is passed over
    // here.
    for (const GLXFBConfig configuration : std::span(found.get(), static_cast<std::size_t>(count)))
    {
        const XPointer<XVisualInfo> visual(glXGetVisualFromFBConfig(display, configuration));
        if (visual && visual->depth == DefaultDepth(display, DefaultScreen(display)))
            return configuration;
    }
    return *found;
}

GLXFBConfig FindConfiguration(const Connection& connection, const PixelFormat& format, int drawable)
{
    // The bits of one color channel: 24 and 32 both ask for 8, 16 asks for 5. GLX takes the sizes
    // as minimums, so the result may have more.
    const int channel = std::min(format.colorBits, 24) / 3;
    // clang-format off
    const int attributes[] = {
        GLX_DRAWABLE_TYPE, drawable, GLX_RENDER_TYPE, GLX_RGBA_BIT, GLX_DOUBLEBUFFER, True,
        GLX_RED_SIZE, channel, GLX_GREEN_SIZE, channel, GLX_BLUE_SIZE, channel, GLX_ALPHA_SIZE, format.alphaBits,
        GLX_DEPTH_SIZE, format.depthBits, GLX_STENCIL_SIZE, format.stencilBits,
        GLX_SAMPLE_BUFFERS, format.samples > 0, GLX_SAMPLES, format.samples, 0};
    // clang-format on
    return FindConfiguration(connection, attributes);
}

} // namespace

// The order of the fields matters: size is initialized from window. It holds the size that the
// driver was last told of by a swap, beginning with the one at creation. The connection is only
// referred to and must outlive the surface.
struct GLSurface::Native
{
    Connection& connection;
    GLXFBConfig configuration;
    NativeWindow* window = nullptr; ///< none off screen
    GLXDrawable drawable = 0;
    Colormap colors = 0;
    Point size = window ? window->size : Point();

    bool IsAlive() const { return window ? window->IsAlive() : !connection.isLost; }
};

int ChoosePixelFormat(const Window& window, const PixelFormat& format)
{
    const Connection& connection = window.GetNative().connection;
    int number = 0;
    // The number is the server's identifier of the configuration, and it stays 0 if nothing
    // matches.
    if (const GLXFBConfig configuration = FindConfiguration(connection, format, GLX_WINDOW_BIT))
        glXGetFBConfigAttrib(connection.display, configuration, GLX_FBCONFIG_ID, &number);
    return number;
}

GLSurface::GLSurface(std::unique_ptr<Native> native) : m_native(std::move(native)) {}

std::unique_ptr<GLSurface> GLSurface::Create(Window& owner, int pixelFormat)
{
    NativeWindow& window = owner.GetNative();
    Connection& connection = window.connection;
    // The result is ignored here, so that the check at the end is about the requests made in
    // between.
    connection.Synchronize();
    // GLX ignores other attributes when an identifier is given, so this finds that one
    // configuration or nothing.
    const int attributes[] = {GLX_FBCONFIG_ID, pixelFormat, 0};
    const GLXFBConfig configuration = FindConfiguration(connection, attributes);
    if (!configuration || window.canvas || !window.IsAlive())
        return nullptr;
    const XPointer<XVisualInfo> visual(glXGetVisualFromFBConfig(connection.display, configuration));
    if (!visual)
        return nullptr;

    // The mouse events that the canvas doesn't ask for go on to the window.
    XSetWindowAttributes settings{};
    // The visual may differ from that of the parent window. X then demands a colormap made for it
    // and an explicit border pixel, or it refuses the window with BadMatch; it also refuses a
    // width or height of 0.
    settings.colormap = XCreateColormap(connection.display, connection.GetRoot(), visual->visual, AllocNone);
    settings.event_mask = ExposureMask;
    window.canvas =
        XCreateWindow(connection.display, window.id, 0, 0, std::max(window.size.x, 1), std::max(window.size.y, 1), 0,
                      visual->depth, InputOutput, visual->visual, CWColormap | CWEventMask | CWBorderPixel, &settings);
    // Takes ownership before the outcome is known. If the check below fails, the destructor
    // removes the canvas, its entry in the connection and the colormap.
    std::unique_ptr<GLSurface> surface(new GLSurface(
        std::make_unique<Native>(Native{connection, configuration, &window, window.canvas, settings.colormap})));
    // Enters the canvas under its owner, so that its identifier leads to the same NativeWindow.
    connection.windows[window.canvas] = &window;
    XMapWindow(connection.display, window.canvas);
    return Succeeded(connection) ? std::move(surface) : nullptr;
}

std::unique_ptr<GLSurface> GLSurface::CreateOffscreen(const Window& window, int width, int height)
{
    Connection& connection = window.GetNative().connection;
    connection.Synchronize();
    const GLXFBConfig configuration = FindConfiguration(connection, PixelFormat(), GLX_PBUFFER_BIT);
    if (!configuration || width <= 0 || height <= 0)
        return nullptr;
    const int attributes[] = {GLX_PBUFFER_WIDTH, width, GLX_PBUFFER_HEIGHT, height, 0};
    const GLXPbuffer buffer = glXCreatePbuffer(connection.display, configuration, attributes);
    if (!buffer)
        return nullptr;
    // Without a window, colors stays 0 and size stays empty, and the destructor knows by the null
    // pointer that it has a pbuffer to destroy.
    std::unique_ptr<GLSurface> surface(
        new GLSurface(std::make_unique<Native>(Native{connection, configuration, nullptr, buffer})));
    return Succeeded(connection) ? std::move(surface) : nullptr;
}

GLSurface::~GLSurface()
{
    Connection& connection = m_native->connection;
    // The context has to let go of the drawable before that is destroyed. This covers the calling
    // thread only; a context current on another thread stays so.
    if (GetCurrentGL().draw == m_native->drawable)
        RestoreCurrentGL({});
    if (m_native->window)
    {
        // Done even when the connection is lost, so that the window keeps no dead identifier and
        // may get another surface. Only the requests to the server below need the connection.
        connection.windows.erase(m_native->drawable);
        m_native->window->canvas = 0;
    }
    if (connection.isLost)
        return;
    if (m_native->window)
    {
        XDestroyWindow(connection.display, m_native->drawable);
        XFreeColormap(connection.display, m_native->colors);
    }
    else
        glXDestroyPbuffer(connection.display, m_native->drawable);
    // Errors of these requests, as when the window took its canvas along, are collected here and
    // don't turn up in a later operation.
    connection.Synchronize();
}

GLContext GLSurface::CreateContext(GLContext share) const
{
    // Synchronizing comes first because it may be what reveals that the display or window has
    // gone.
    if (m_native->connection.Synchronize(); !m_native->IsAlive())
        return nullptr;
    const SilentFloatingPoint silence;
    const auto context =
        reinterpret_cast<GLContext>(glXCreateNewContext(m_native->connection.display, m_native->configuration,
                                                        GLX_RGBA_TYPE, reinterpret_cast<GLXContext>(share), True));
    if (Succeeded(m_native->connection))
        return context;
    // GLX may return a context although the server reported an error. DeleteContext accepts null
    // and leaves lastError as it is.
    DeleteContext(context);
    return nullptr;
}

void GLSurface::DeleteContext(GLContext context) const
{
    if (!context)
        return;
    // GLX puts off destroying a context while it is current, so it is released first.
    if (GetCurrentGLContext() == context)
        RestoreCurrentGL({});
    const SilentFloatingPoint silence;
    if (!m_native->connection.isLost)
        glXDestroyContext(m_native->connection.display, reinterpret_cast<GLXContext>(context));
}

bool GLSurface::Exists() const
{
    Connection& connection = m_native->connection;
    if (connection.Synchronize(); !m_native->IsAlive())
        return false;
    // The news that a window was destroyed may still wait in the queue.
    XWindow root = 0;
    int position = 0;
    unsigned size = 0;
    // A pbuffer counts as existing while the connection does. For a window the server must answer,
    // and XGetGeometry returns 0 if it doesn't know the canvas; the values themselves are not
    // used.
    return !m_native->window || XGetGeometry(connection.display, m_native->drawable, &root, &position, &position, &size,
                                             &size, &size, &size);
}

bool GLSurface::MakeCurrent(GLContext context) const
{
    if (!Exists())
        return false;
    const SilentFloatingPoint silence;
    const bool isCurrent = glXMakeContextCurrent(m_native->connection.display, m_native->drawable, m_native->drawable,
                                                 reinterpret_cast<GLXContext>(context));
    // Succeeded stands first so that it runs, and sets lastError, even when GLX has returned
    // false.
    return Succeeded(m_native->connection) && isCurrent;
}

void GLSurface::FollowWindowSize() const
{
    const NativeWindow* window = m_native->window;
    // Stores the new size and compares the old one in a single step: going from 800 x 600 to 1024
    // x 768 swaps at the first call and not at the second. A pbuffer never swaps here.
    if (window && window->IsAlive() && std::exchange(m_native->size, window->size) != window->size)
        SwapBuffers();
}

void GLSurface::SwapBuffers() const
{
    if (m_native->connection.isLost)
        throw ServiceError("The connection to the display is lost");
    // A window that has gone while the display remains is passed over in silence; only a lost
    // display throws.
    if (m_native->IsAlive())
        glXSwapBuffers(m_native->connection.display, m_native->drawable);
}

bool GLSurface::SetSwapInterval(int retraces) const
{
    // An address is handed out for any name, so only the list of extensions tells.
    const std::string extensions = GetWindowSystemExtensions();
    const auto find = [&](const char* extension, const char* function)
    {
        return extensions.find(extension) == std::string::npos || !m_native->IsAlive()
                   ? nullptr
                   : glXGetProcAddressARB(reinterpret_cast<const GLubyte*>(function));
    };
    if (const auto set =
            reinterpret_cast<PFNGLXSWAPINTERVALEXTPROC>(find("GLX_EXT_swap_control", "glXSwapIntervalEXT")))
    {
        set(m_native->connection.display, m_native->drawable, retraces);
        // The EXT function returns nothing, so true means just that it was called.
        return true;
    }
    // The MESA function takes no drawable and acts on the current context, which is why one must
    // be current; it returns 0 for success.
    const auto set = reinterpret_cast<PFNGLXSWAPINTERVALMESAPROC>(find("GLX_MESA_swap_control", "glXSwapIntervalMESA"));
    return set && set(static_cast<unsigned>(retraces)) == 0;
}

GLContext GetCurrentGLContext()
{
    return IsGLLoaded() ? reinterpret_cast<GLContext>(glXGetCurrentContext()) : nullptr;
}

CurrentGL GetCurrentGL()
{
    const GLContext context = GetCurrentGLContext();
    if (!context)
        return {};
    return {context, glXGetCurrentDisplay(), glXGetCurrentDrawable(), glXGetCurrentReadDrawable()};
}

void RestoreCurrentGL(const CurrentGL& current)
{
    // With nothing to set and nothing current there is no work, and GLX isn't called before it is
    // loaded.
    if (!current.context && !GetCurrentGLContext())
        return;
    const SilentFloatingPoint silence;
    // An empty record means release, and since it carries no display, that of the current context
    // is used.
    Display* display = current.context ? static_cast<Display*>(current.display) : glXGetCurrentDisplay();
    glXMakeContextCurrent(display, current.draw, current.read, reinterpret_cast<GLXContext>(current.context));
}

std::string GetWindowSystemExtensions()
{
    auto* display = static_cast<Display*>(GetCurrentGL().display);
    const char* extensions = display ? glXQueryExtensionsString(display, DefaultScreen(display)) : nullptr;
    return extensions ? extensions : "";
}

std::uint32_t GetLastGLSurfaceError()
{
    return lastError;
}

} // namespace platform
