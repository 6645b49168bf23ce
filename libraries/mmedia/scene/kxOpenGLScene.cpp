/*
 * Guards the scene's rendering context and edits the modelview stack, next to the bookkeeping of
 * hooks, panels and scene matrices. Operations that touch the stack open a ContextScope first;
 * nested ones find the context already current and leave it alone. Each transformation pushed
 * takes one level, so one PopTransformation undoes it, while loading or resetting first clears all
 * levels above the lowest.
 */
#include "mmedia/scene/kxOpenGLScene.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>

namespace mmedia
{

namespace
{

// Expects the caller to hold a ContextScope. The push copies the current matrix, so the new one
// acts on top of all earlier ones.
void Push(const Matrix& matrix)
{
    glMatrixMode(GL_MODELVIEW);
    glPushMatrix();
    MultiplyMatrix(matrix);
}

} // namespace

kxOpenGLScene::ContextScope::ContextScope(const kxOpenGLScene& scene)
{
    if (!scene.m_renderingContext || scene.m_renderingContext == platform::GetCurrentGLContext())
        return;
    // Noted before EnterContext may switch. If that throws, as the scene's own version does, this
    // destructor never runs, but the members are still destroyed and the floating-point guard ends
    // with them.
    m_before = platform::GetCurrentGL();
    scene.EnterContext();
}

kxOpenGLScene::ContextScope::~ContextScope()
{
    // Empty when the constructor found nothing to switch, so an inner scope doesn't take the
    // context from an outer one.
    if (m_before)
        platform::RestoreCurrentGL(*m_before);
}

bool kxOpenGLScene::Accept(kxSceneVisitor& visitor)
{
    const ContextScope scope(*this);
    return visitor.Visit(*this);
}

bool kxOpenGLScene::AcceptConst(kxSceneVisitor& visitor) const
{
    const ContextScope scope(*this);
    return visitor.Visit(*this);
}

void kxOpenGLScene::SetRenderingContext(platform::GLContext context)
{
    m_renderingContext = context;
    RecreateQuadric();
}

void kxOpenGLScene::CheckRenderingContext() const
{
    if (m_renderingContext && m_renderingContext != platform::GetCurrentGLContext())
        ThrowViewError(L"Critical error - rendering context has changed !");
}

bool kxOpenGLScene::IsWglExtensionSupported(const char* name)
{
    return platform::GetWindowSystemExtensions().find(name) != std::string::npos;
}

void kxOpenGLScene::GetWindowSize(int& width, int& height) const
{
    width = m_windowWidth;
    height = m_windowHeight;
}

void kxOpenGLScene::GetViewportOrigin(int& x, int& y) const
{
    x = m_viewport.x;
    y = m_viewport.y;
}

void kxOpenGLScene::GetViewportSize(int& width, int& height) const
{
    width = m_viewport.width;
    height = m_viewport.height;
}

void kxOpenGLScene::RemoveDrawHook(const kxAutoPointer<kxSceneDrawHook>& hook)
{
    // Takes out one entry at most: a hook added twice stays once, and an unknown one is ignored.
    if (const auto found = std::ranges::find(m_drawHooks, hook); found != m_drawHooks.end())
        m_drawHooks.erase(found);
}

std::uint64_t kxOpenGLScene::AddOverlayPanel(const kxAutoPointer<kxSceneOverlayPanel>& panel)
{
    m_overlayPanels[++m_lastOverlayPanelId].Panel = panel;
    return m_lastOverlayPanelId;
}

void kxOpenGLScene::ClearOverlayPanelCodes(const kxAutoPointer<kxSceneOverlayPanel>& panel)
{
    // Stops at the first match, which is the lowest identifier if a panel was added more than
    // once.
    for (auto& [id, entry] : m_overlayPanels)
        if (entry.Panel == panel)
            return entry.Codes.clear();
}

void kxOpenGLScene::PushTransformation(const Matrix&)
{
    const ContextScope scope(*this);
    ThrowViewError(L"This function is not implemented yet.");
}

void kxOpenGLScene::PopTransformation()
{
    const ContextScope scope(*this);
    glMatrixMode(GL_MODELVIEW);
    glPopMatrix();
}

void kxOpenGLScene::PopAllTransformations()
{
    const ContextScope scope(*this);
    glMatrixMode(GL_MODELVIEW);
    // The depth counts the lowest matrix, which can't be popped: at depth 4 there are three pops.
    for (int depth = GetInteger(GL_MODELVIEW_STACK_DEPTH); depth > 1; --depth)
        glPopMatrix();
}

void kxOpenGLScene::LoadTransformation(const std::array<float, 16>& values)
{
    const ContextScope scope(*this);
    PopAllTransformations();
    // Replaces the lowest matrix. The values go in as they come, without the transposition that
    // GetModelViewMatrix needs.
    glLoadMatrixf(values.data());
}

void kxOpenGLScene::ResetTransformation()
{
    LoadTransformation(Matrix().values);
}

void kxOpenGLScene::PushTranslation(const Point3d& translation)
{
    const ContextScope scope(*this);
    Push(MakeTranslationMatrix(translation));
}

void kxOpenGLScene::PushRotation(const Point3d& axis, double angle)
{
    const ContextScope scope(*this);
    Push(MakeRotationMatrix(axis, angle));
}

void kxOpenGLScene::PushScale(double x, double y, double z)
{
    const ContextScope scope(*this);
    // Pushing the identity only saves the current matrix, so that the scaling has a level of its
    // own to be popped.
    Push({});
    glScaled(x, y, z);
}

Matrix kxOpenGLScene::GetModelViewMatrix()
{
    const ContextScope scope(*this);
    Matrix matrix;
    glGetFloatv(GL_MODELVIEW_MATRIX, matrix.values.data());
    // OpenGL delivers columns, Matrix holds rows: a shift by 5 along x arrives in values[12] and
    // belongs in values[3].
    matrix.Transpose();
    return matrix;
}

void kxOpenGLScene::SetSceneMatrixAEnabled(bool isEnabled)
{
    m_isSceneMatrixAEnabled = isEnabled;
    // GetCombinedMatrix doesn't look at the flag, so the matrix itself must become neutral.
    // Enabling again doesn't bring the former one back.
    if (!isEnabled)
        m_sceneMatrixA.SetIdentity();
}

BoundingBox kxOpenGLScene::ComputeShownBoundingBox() const
{
    const Matrix combined = GetCombinedMatrix();
    BoundingBox box;
    // Read from the right, a box goes through the object's own transformation, then A, then B. If
    // no object qualifies, the result is a box that was never extended.
    for (const auto& [object, list] : m_drawList)
        if (object->IsShown() && IsMeasurable(object->GetBoundingBox()))
            box.Extend(TransformBox(object->GetBoundingBox(), combined * object->GetTransformation()));
    return box;
}

} // namespace mmedia
