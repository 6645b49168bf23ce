/*
 * Sets up the drawing surface and OpenGL context of the view and makes the context current.
 * InitializeContext chooses a pixel format, which creates the surface, then takes the caller's
 * context or creates one, and only then builds fonts and default state, which need a current
 * context. The methods after that mostly open a ContextScope before they call OpenGL.
 * m_multisampleFormat links the steps: nonzero after probing, it decides both the surface's format
 * and whether multisampling is ever switched.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/support/kxServiceInitializationException.h"

namespace mmedia
{

namespace
{

constexpr std::uint32_t usualAnimationDuration = 600;
constexpr wchar_t contextIsUnusable[] = L"Couldn't switch to the current OpenGL context.";

[[noreturn]] void ThrowRefusal(const wchar_t* reason)
{
    throw kxServiceInitializationException(platform::GetLastGLSurfaceError(), reason);
}

} // namespace

void kxOpenGLInteractiveArena::InitializeContext(platform::GLContext context)
try
{
    const misc::kxFloatExceptionGuard silence(false);
    // Probing has to come before SetupPixelFormat, which prefers the probed format and returns
    // early once there is a surface.
    if (m_isMultisamplingRequested && !m_surface)
        ProbeMultisampleFormat();
    SetupPixelFormat();
    if (context)
    {
        m_renderingContext = context;
        m_ownsContext = false;
        ActivateContext();
    }
    else
        CreateContext();

    m_dpi = m_window->GetDpi();
    // Only a viewport that is still 0 by 0 is set to the whole window; one chosen earlier is kept.
    if (m_viewport.width == 0 && m_viewport.height == 0)
        m_viewport = {0, 0, m_windowWidth, m_windowHeight};
    m_scaleBar.UpdateForDpi();
    m_measurementGrid.ScaleForDpi();
    m_viewCube.UpdateForDpi();
    CreateFonts();
    CreateOutlineFont();
    m_viewCube.CreateLabelFont();
    m_scaleBar.CreateFont();
    m_measurementGrid.CreateLabelFont();

    m_animationDuration = usualAnimationDuration;
    ApplyDefaultState();
    DisableSwapInterval();
    SetRenderingContext(m_renderingContext);
}
catch (const platform::ServiceError& error)
{
    // Turns a platform error into the type that ThrowRefusal uses, with 0 where that puts the last
    // surface error.
    throw kxServiceInitializationException(0, error.what());
}

void kxOpenGLInteractiveArena::ApplyDefaultState() const
{
    SetEnabled({GL_NORMALIZE, GL_LIGHTING, GL_LINE_STIPPLE, GL_DEPTH_TEST}, true);
    glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
    // A fragment at the same depth as the stored one passes, so what is drawn later wins a tie.
    glDepthFunc(GL_LEQUAL);
    glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, 0);
    EnableMultisampling();
}

void kxOpenGLInteractiveArena::FillPixelFormatDescriptor(platform::PixelFormat& format) const
{
    format = {};
}

void kxOpenGLInteractiveArena::ProbeMultisampleFormat()
{
    platform::PixelFormat format;
    FillPixelFormatDescriptor(format);
    format.samples = m_sampleCount;
    // With 0, SetupPixelFormat falls back to ordinary formats, and EnableMultisampling and
    // DisableMultisampling do nothing.
    m_multisampleFormat = m_sampleCount > 0 ? platform::ChoosePixelFormat(*m_window, format) : 0;
}

void kxOpenGLInteractiveArena::SetupPixelFormat()
{
    if (m_surface)
        return;
    platform::PixelFormat wanted;
    FillPixelFormatDescriptor(wanted);
    constexpr platform::PixelFormat modest{.colorBits = 12, .alphaBits = 0, .depthBits = 16, .stencilBits = 0};
    // Tries the probed multisample format, then the default description, then 12 colour bits with
    // 16 depth bits. The first nonzero format ends the search, so a probed 7 is used without
    // another request.
    int format = m_multisampleFormat;
    for (const platform::PixelFormat& request : {wanted, modest})
        if (format == 0)
            format = platform::ChoosePixelFormat(*m_window, request);
    if (format != 0)
        m_surface = platform::GLSurface::Create(*m_window, format);
    if (!m_surface)
        ThrowRefusal(L"Couldn't set pixel format.");
}

void kxOpenGLInteractiveArena::CreateContext()
{
    if (!m_renderingContext && m_surface)
    {
        m_renderingContext = m_surface->CreateContext();
        m_ownsContext = true;
    }
    ActivateContext();
}

void kxOpenGLInteractiveArena::ActivateContext()
{
    if (!m_renderingContext)
        ThrowRefusal(L"Couldn't create a new OpenGL context.");
    EnterContext();
}

void kxOpenGLInteractiveArena::EnterContext() const
{
    if (!m_surface || !m_surface->MakeCurrent(m_renderingContext))
        ThrowRefusal(contextIsUnusable);
}

void kxOpenGLInteractiveArena::CheckSurface() const
{
    // Having no surface at all passes here; only one that has ceased to exist is refused.
    if (m_surface && !m_surface->Exists())
        ThrowRefusal(contextIsUnusable);
}

void kxOpenGLInteractiveArena::AdoptCurrentContext()
{
    if (!m_renderingContext)
        m_renderingContext = platform::GetCurrentGLContext();
}

bool kxOpenGLInteractiveArena::IsExtensionSupported(const char* name) const
{
    const ContextScope scope(*this);
    std::string extensions = platform::GetWindowSystemExtensions();
    // The context's own list is read only when the window system's is empty. glGetString can
    // return null, which leaves the list empty.
    if (const GLubyte* ofGL = extensions.empty() ? glGetString(GL_EXTENSIONS) : nullptr)
        extensions = reinterpret_cast<const char*>(ofGL);
    // The spaces around list and name make only whole names match: GL_EXT_texture isn't found in
    // GL_EXT_texture3D.
    return (' ' + extensions + ' ').find(' ' + std::string(name) + ' ') != std::string::npos;
}

bool kxOpenGLInteractiveArena::IsMultisampleSupported() const
{
    const ContextScope scope(*this);
    return IsGlVersionAbove12() && IsExtensionSupported("GLX_ARB_multisample");
}

bool kxOpenGLInteractiveArena::IsGlVersionAbove12()
{
    return HasGLVersion(1, 3);
}

bool kxOpenGLInteractiveArena::DisableSwapInterval()
{
    const ContextScope scope(*this);
    return m_surface && m_surface->SetSwapInterval(0);
}

void kxOpenGLInteractiveArena::DisableMultisampling() const
{
    if (m_multisampleFormat != 0)
        glDisable(GL_MULTISAMPLE);
}

void kxOpenGLInteractiveArena::EnableMultisampling() const
{
    if (m_multisampleFormat != 0)
        glEnable(GL_MULTISAMPLE);
}

void kxOpenGLInteractiveArena::Resize(int width, int height)
{
    m_windowWidth = std::max(width, 0);
    m_windowHeight = std::max(height, 0);
    m_viewport = {0, 0, m_windowWidth, m_windowHeight};
    const Point2d size(static_cast<float>(m_windowWidth), static_cast<float>(m_windowHeight));
    const ContextScope scope(*this);
    m_camera.AdaptToViewport(size.x, size.y);
    m_dpi = m_window->GetDpi();
    // Camera, viewport and dpi are up to date even without a context; only the steps below need
    // both context and surface.
    if (!m_renderingContext || !m_surface)
        return;
    m_surface->FollowWindowSize();
    SetViewport({}, size);
}

void kxOpenGLInteractiveArena::SetViewport(const Point2d& lowerLeft, const Point2d& upperRight)
{
    const ContextScope scope(*this);
    const Point2d size = upperRight - lowerLeft;
    // glViewport wants a corner and a size, not two corners: (10, 20) and (110, 70) give 100 by
    // 50.
    glViewport(int(lowerLeft.x), int(lowerLeft.y), int(size.x), int(size.y));
}

std::array<std::int32_t, 4> kxOpenGLInteractiveArena::GetViewport() const
{
    const ContextScope scope(*this);
    return GetGLViewport();
}

void kxOpenGLInteractiveArena::ApplyCamera()
{
    const ContextScope scope(*this);
    glViewport(m_viewport.x, m_viewport.y, m_viewport.width, m_viewport.height);
    glMatrixMode(GL_MODELVIEW);
    glLoadIdentity();
    const auto& [eye, center, up] = m_camera.GetLookAt();
    gluLookAt(eye.x, eye.y, eye.z, center.x, center.y, center.z, up.x, up.y, up.z);
    // The projection is fitted to the model-view matrix just loaded, so the camera has to be
    // applied first. The matrix mode must end at GL_MODELVIEW, because later drawing multiplies
    // its transformations onto that matrix.
    const Matrix projection = GetFittedProjection(GetModelViewMatrix());
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    MultiplyMatrix(projection);
    glMatrixMode(GL_MODELVIEW);
}

void kxOpenGLInteractiveArena::SwapBuffers()
{
    if (!m_isBufferSwapEnabled || m_isOffscreen || !m_surface)
        return;
    try
    {
        const ContextScope scope(*this);
        // Waits until the commands issued so far are finished before the buffers are swapped.
        glFinish();
        m_surface->SwapBuffers();
    }
    catch (...)
    {
        ThrowViewError(L"swap failed");
    }
}

} // namespace mmedia
