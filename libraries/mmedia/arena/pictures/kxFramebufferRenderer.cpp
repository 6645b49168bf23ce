/*
 * Renders the arena into a rectangle texture by way of framebuffer objects and reads that texture
 * back as a picture. With multisampling, the scene goes into renderbuffers of the render
 * framebuffer and is then resolved into the texture of the other one; without it, the texture
 * hangs on the render framebuffer directly. Render checks the extensions, builds the attachments
 * for the size, draws, and binds the window again. The picture stays in the texture, so it can be
 * fetched after Render has returned.
 */
#include "mmedia/arena/pictures/kxFramebufferRenderer.h"

#include "misc/errors/kxException.h"
#include "mmedia/arena/kxOpenGLInteractiveArena.h"
#include "mmedia/scene/OpenGL.h"
#include "platform/view/Clipboard.h"

#include <cstring>

namespace mmedia
{

namespace
{

// A status that isn't listed here is reported as a fatal error.
constexpr misc::kxCodedMessage incompleteFramebuffers[] = {
    {GL_FRAMEBUFFER_INCOMPLETE_ATTACHMENT_EXT, L"Duplicate attachment."},
    {GL_FRAMEBUFFER_INCOMPLETE_MISSING_ATTACHMENT_EXT, L"Missing attachment."},
    {GL_FRAMEBUFFER_INCOMPLETE_DIMENSIONS_EXT, L"Attached images must have the same dimensions"},
    {GL_FRAMEBUFFER_INCOMPLETE_FORMATS_EXT, L"Attached images must have the same format."},
    {GL_FRAMEBUFFER_INCOMPLETE_DRAW_BUFFER_EXT, L"Missing draw buffer."},
    {GL_FRAMEBUFFER_INCOMPLETE_READ_BUFFER_EXT, L"Missing read buffer."},
    {GL_FRAMEBUFFER_UNSUPPORTED_EXT, L"Unsupported framebuffer format."},
    {GL_FRAMEBUFFER_INCOMPLETE_MULTISAMPLE_EXT, L"Attached images must have the same number of samples."}};

[[noreturn]] void ThrowSetupFailure(const kxstring& reason)
{
    ThrowViewError(L"Setup FBO failed. " + reason);
}

// Asks about the renderbuffer that is bound at the time, so the caller has to bind the right one
// first.
int GetRenderbufferParameter(GLenum name)
{
    GLint value = 0;
    glGetRenderbufferParameterivEXT(GL_RENDERBUFFER_EXT, name, &value);
    return value;
}

/// The window gets its drawing back, whatever happens.
struct BackToWindow
{
    ~BackToWindow() { glBindFramebufferEXT(GL_FRAMEBUFFER_EXT, 0); }
};

} // namespace

kxFramebufferRenderer::kxFramebufferRenderer(kxOpenGLInteractiveArena* arena) : m_arena(arena)
{
    // Comes before the names are generated: when it throws, the destructor doesn't run, and
    // nothing is there yet to be deleted. The names get their storage only in Render.
    CheckExtensions();
    glGenFramebuffersEXT(1, &m_resolveFramebuffer);
    glGenFramebuffersEXT(1, &m_renderFramebuffer);
    glGenRenderbuffersEXT(1, &m_colorRenderbuffer);
    glGenRenderbuffersEXT(1, &m_depthStencilRenderbuffer);
    glGenTextures(1, &m_colorTexture);
}

kxFramebufferRenderer::~kxFramebufferRenderer()
{
    glDeleteFramebuffersEXT(1, &m_renderFramebuffer);
    glDeleteFramebuffersEXT(1, &m_resolveFramebuffer);
    glDeleteRenderbuffersEXT(1, &m_colorRenderbuffer);
    glDeleteRenderbuffersEXT(1, &m_depthStencilRenderbuffer);
    glDeleteTextures(1, &m_colorTexture);
}

bool kxFramebufferRenderer::IsExtensionSupported(const char* name)
{
    // OpenGL returns null here without a current context, and then only the window system's
    // extensions count.
    const auto* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
    return (extensions && std::strstr(extensions, name)) || kxOpenGLScene::IsWglExtensionSupported(name);
}

void kxFramebufferRenderer::CheckExtensions()
{
    for (const char* required : {"GL_EXT_framebuffer_object", "GL_ARB_texture_rectangle"})
        if (!IsExtensionSupported(required))
            ThrowViewError(L"Required extension " + kxstring(required) + L" is not supported by you OGL driver");
    // Set anew by each Render, so a fall back to single samples lasts for one picture and the next
    // tries multisampling again.
    m_isMultisampled =
        IsExtensionSupported("GL_EXT_framebuffer_multisample") && IsExtensionSupported("GL_EXT_framebuffer_blit");
}

void kxFramebufferRenderer::CheckFramebufferStatus()
{
    if (const GLenum status = glCheckFramebufferStatusEXT(GL_FRAMEBUFFER_EXT); status != GL_FRAMEBUFFER_COMPLETE_EXT)
        ThrowSetupFailure(misc::FindCodedMessage(incompleteFramebuffers, status, L"Fatal error."));
}

void kxFramebufferRenderer::Render(int width, int height)
{
    // Declared first, so that the window is bound again on a throw from any step below.
    const BackToWindow back;
    m_width = width;
    m_height = height;
    CheckExtensions();
    Setup();
    DrawScene();
}

void kxFramebufferRenderer::Setup()
{
    try
    {
        if (m_isMultisampled)
            return SetupMultisampled();
    }
    catch (const misc::kxException&)
    {
        // Tells DrawScene as well that there is nothing to resolve. A failure of the
        // single-sampled setup isn't caught here and reaches the caller of Render.
        m_isMultisampled = false;
    }
    SetupSingleSampled();
}

void kxFramebufferRenderer::SetupMultisampled()
{
    AttachColorTexture(m_resolveFramebuffer);
    CheckFramebufferStatus();
    // Stays bound to the end of the setup, so that the scene is drawn into it.
    glBindFramebufferEXT(GL_FRAMEBUFFER_EXT, m_renderFramebuffer);
    glBindRenderbufferEXT(GL_RENDERBUFFER_EXT, m_colorRenderbuffer);
    glRenderbufferStorageMultisampleEXT(GL_RENDERBUFFER_EXT, GetInteger(GL_MAX_SAMPLES_EXT), GL_RGBA8, m_width,
                                        m_height);
    glFramebufferRenderbufferEXT(GL_FRAMEBUFFER_EXT, GL_COLOR_ATTACHMENT0_EXT, GL_RENDERBUFFER_EXT,
                                 m_colorRenderbuffer);
    // The driver may give another number of samples than was asked for. Depth and stencil follow
    // what the colour buffer really got, since the attachments of a framebuffer must agree in it.
    AttachDepthAndStencil(GetRenderbufferParameter(GL_RENDERBUFFER_SAMPLES_EXT));
}

void kxFramebufferRenderer::SetupSingleSampled()
{
    AttachColorTexture(m_renderFramebuffer);
    AttachDepthAndStencil(0);
}

void kxFramebufferRenderer::AttachColorTexture(std::uint32_t framebuffer)
{
    glBindFramebufferEXT(GL_FRAMEBUFFER_EXT, framebuffer);
    glBindTexture(GL_TEXTURE_RECTANGLE_ARB, m_colorTexture);
    // Allocates without filling. A rectangle texture takes sizes that aren't powers of two, so the
    // picture needs no margin.
    glTexImage2D(GL_TEXTURE_RECTANGLE_ARB, 0, GL_RGBA8, m_width, m_height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glFramebufferTexture2DEXT(GL_FRAMEBUFFER_EXT, GL_COLOR_ATTACHMENT0_EXT, GL_TEXTURE_RECTANGLE_ARB, m_colorTexture,
                              0);
    glBindTexture(GL_TEXTURE_RECTANGLE_ARB, 0);
}

void kxFramebufferRenderer::AttachDepthAndStencil(int samples)
{
    glBindRenderbufferEXT(GL_RENDERBUFFER_EXT, m_depthStencilRenderbuffer);
    if (samples > 0)
        glRenderbufferStorageMultisampleEXT(GL_RENDERBUFFER_EXT, samples, GL_DEPTH24_STENCIL8_EXT, m_width, m_height);
    else
        glRenderbufferStorageEXT(GL_RENDERBUFFER_EXT, GL_DEPTH24_STENCIL8_EXT, m_width, m_height);
    // One buffer holds 24 bits of depth and 8 of stencil for a pixel, and it has to be attached at
    // both points.
    for (const GLenum attachment : {GL_DEPTH_ATTACHMENT_EXT, GL_STENCIL_ATTACHMENT_EXT})
        glFramebufferRenderbufferEXT(GL_FRAMEBUFFER_EXT, attachment, GL_RENDERBUFFER_EXT, m_depthStencilRenderbuffer);
    CheckFramebufferStatus();
    // OpenGL doesn't throw when it refuses a size, and the buffer then lacks the dimensions asked
    // for. Comparing them turns this into an exception, on which Setup leaves multisampling.
    if (GetRenderbufferParameter(GL_RENDERBUFFER_WIDTH_EXT) != m_width ||
        GetRenderbufferParameter(GL_RENDERBUFFER_HEIGHT_EXT) != m_height)
        ThrowSetupFailure(L"Dimension mismatch.");
}

void kxFramebufferRenderer::DrawScene()
{
    m_arena->SetFrozen(false, true);
    m_arena->Draw(true);
    if (!m_isMultisampled)
        return;
    // Only the target changes. The render framebuffer remains the source, as binding
    // GL_FRAMEBUFFER_EXT had set both.
    glBindFramebufferEXT(GL_DRAW_FRAMEBUFFER_EXT, m_resolveFramebuffer);
    const SavedAttributes scissor(GL_SCISSOR_BIT);
    // The scissor test would cut the copy as well.
    glDisable(GL_SCISSOR_TEST);
    // Resolving samples needs source and target rectangles of the same size.
    glBlitFramebufferEXT(0, 0, m_width, m_height, 0, 0, m_width, m_height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

platform::Picture kxFramebufferRenderer::GetPicture() const
{
    const TightRows rows;
    glBindTexture(GL_TEXTURE_RECTANGLE_ARB, m_colorTexture);
    // Its own size, which after a refusal isn't the one that was asked for.
    GLint width = 0, height = 0;
    glGetTexLevelParameteriv(GL_TEXTURE_RECTANGLE_ARB, 0, GL_TEXTURE_WIDTH, &width);
    glGetTexLevelParameteriv(GL_TEXTURE_RECTANGLE_ARB, 0, GL_TEXTURE_HEIGHT, &height);
    platform::Picture picture(width, height, 3);
    // Asks for three channels, so the alpha that was drawn stays behind. Reading from the texture
    // needs no framebuffer to be bound.
    glGetTexImage(GL_TEXTURE_RECTANGLE_ARB, 0, GL_BGR, GL_UNSIGNED_BYTE, picture.pixels.data());
    glBindTexture(GL_TEXTURE_RECTANGLE_ARB, 0);
    picture.FlipRows();
    return picture;
}

bool kxFramebufferRenderer::CopyToClipboard() const
{
    return platform::CopyToClipboard(*m_arena->GetWindow(), GetPicture());
}

bool kxFramebufferRenderer::SaveToFile(const kxstring& fileName, const kxstring& mimeType) const
{
    return SavePicture(GetPicture(), fileName, mimeType);
}

} // namespace mmedia
