/*
 * Draws a scene and keeps a still picture of it for when it is frozen. Draw sets the matrix, runs
 * the hooks, and lets DrawObjects make an opaque and then a transparent pass. DrawPass selects and
 * orders the objects, and after each DrawObject gives a pick request the chance to read the
 * depths. The objects drawn in both passes then decide which groups get labels.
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

/// Lines grow with pictures wider than any screen, as if these were 1280 pixels wide.
constexpr int widestScreen = 4000;
constexpr float usualWidth = 1280;

// GetDepth uses z without dividing by w, which is right only while the bottom row is 0, 0, 0, 1.
void CheckIsAffine(const Matrix& modelView)
{
    for (std::size_t column = 0; column < 4; ++column)
        if (!AreAlike(modelView(3, column), column == 3 ? 1 : 0))
            ThrowViewError(L"Unsupported model view matrix values");
}

/// Of bodies about the same centre, the larger one counts as a little farther: what it holds is drawn over it.
float GetDepth(const kx3dGraphicObject& object, const Matrix& modelView)
{
    constexpr float farther = 1e-4f;
    const BoundingBox& box = object.GetBoundingBox();
    if (!box.IsInitialized())
        return 0;
    const Matrix matrix = modelView * object.GetTransformation();
    const Point3d low = Transformed(box.min, matrix), high = Transformed(box.max, matrix);
    // The viewer looks along negative z, so the negated middle grows with the distance. A box from
    // z = -12 to -8 with a diagonal of 6 gets 10.0006; one around the same centre with a diagonal
    // of 9 gets 10.0009 and is drawn first.
    const float depth = farther * (high - low).Length() - (low.z + high.z) / 2;
    // NaN has no place in an order, and would break the sorting.
    return std::isnan(depth) ? 0 : depth;
}

// Such an object is placed by its transformation even when the scene applies none to the others.
bool InsistsOnItsTransformation(kx3dGraphicObject& object)
{
    kxGraficObjectTypeGetter type;
    object.AcceptVisitor(type);
    return type.IsSecondKind && !object.IsInWorldCoordinates();
}

} // namespace

void kxOpenGLScene::Draw(bool labels)
{
    // Declared first and so ended last: the brackets below still need the context when they
    // restore its state.
    const ContextScope scope(*this);
    const SavedAttributes attributes;
    const SavedClientAttributes clientAttributes;
    const SavedMatrix matrix;
    MultiplyMatrix(GetCombinedMatrix());
    RunDrawHooks();
    DrawObjects(labels);
    DrawMarkerPoints();
}

void kxOpenGLScene::RunDrawHooks()
{
    // A copy, because a hook may remove itself.
    for (const auto& hook : std::list(m_drawHooks))
    {
        hook->Update();
        hook->Draw(*this);
    }
}

void kxOpenGLScene::DrawObjects(bool labels)
{
    const ContextScope scope(*this);
    DrawnObjects drawn = DrawPass(Pass::Opaque);
    {
        const SavedAttributes depthMask(GL_DEPTH_BUFFER_BIT);
        // Transparent objects are hidden by opaque ones but must not hide each other. A pick needs
        // their depths written, because RecordPickDepth reads them back.
        if (!m_pickRequest.Enabled)
            glDepthMask(GL_FALSE);
        std::ranges::copy(DrawPass(Pass::Transparent), std::back_inserter(drawn));
    }
    if (!labels)
        return;
    std::set<kxstring> groups;
    CollectGroupsOfDrawnObjects(drawn, groups);
    for (const kxstring& group : groups)
        DrawGroupLabels(group);
}

void kxOpenGLScene::CollectGroupsOfDrawnObjects(const DrawnObjects& drawn, std::set<kxstring>& groups) const
{
    if (m_groups.empty())
        return;
    std::set<const kx3dGraphicObject*> objects;
    for (const kxDrawnObject& entry : drawn)
        objects.insert(entry.Object);
    // Erasing a found object makes it count for one group alone, the first that holds it, and
    // leaves out groups whose members weren't drawn.
    for (const auto& [name, group] : m_groups)
        for (const auto& [id, member] : group.Members.Objects)
            if (objects.erase(member.Get()) != 0)
                groups.insert(name);
}

kxOpenGLScene::DrawnObjects kxOpenGLScene::DrawPass(Pass pass)
{
    const ContextScope scope(*this);
    const bool isTransparentPass = pass != Pass::Opaque;
    const Matrix modelView = isTransparentPass ? GetModelViewMatrix() : Matrix();
    CheckIsAffine(modelView);

    DrawnObjects drawn;
    std::uint32_t index = 0;
    for (const auto& [object, list] : m_drawList)
    {
        // Counts skipped entries too, so an index is the place in the draw list in both passes:
        // the third entry is 3 even if the first two are hidden.
        ++index;
        // With transparency switched off, every object belongs to the opaque pass, so none is lost
        // or drawn twice.
        const bool isTransparent =
            object->GetProperties().GetMaterial().Transparency.Value > 0 && IsTransparencyEnabled();
        if (object->IsShown() && isTransparent == isTransparentPass && IsPickCandidate(*object))
            drawn.push_back({object, list, index, isTransparentPass ? GetDepth(*object, modelView) : 0});
    }
    // Farthest first, since blending needs what lies behind to be there already. Equal depths keep
    // the order of the draw list.
    if (isTransparentPass)
        std::ranges::stable_sort(drawn, std::ranges::greater(), &kxDrawnObject::Depth);
    for (const kxDrawnObject& entry : drawn)
    {
        DrawObject(entry);
        // Must follow its object at once, or a nearer depth would be credited to a later one.
        RecordPickDepth(entry);
    }

    // Hidden objects aren't drawn, but are still refreshed in each pass, under their own
    // transformation.
    for (const auto& [object, list] : m_drawList)
        if (!object->IsShown())
        {
            const SavedMatrix matrix;
            MultiplyMatrix(object->GetTransformation());
            object->Refresh();
        }
    return drawn;
}

void kxOpenGLScene::DrawObject(const kxDrawnObject& drawn)
{
    kx3dGraphicObject& object = *drawn.Object;
    kxGraphicObjectProperties properties = object.GetProperties();
    if (!IsTransparencyEnabled())
        properties.GetMaterial().SetTransparency(0);
    if (!IsReflectionEnabled())
        properties.GetMaterial().SetReflectionIntensity(0);
    kxAppearanceApplierIntf& applier = properties.GetAppearanceApplier();
    const bool isReplayed = drawn.DisplayList != noGLName && !m_bypassesDisplayLists;
    if (!isReplayed && !object.IsDynamic())
        applier.PrepareTextures(properties);

    applier.Apply(properties);
    const auto viewport = GetGLViewport();
    if (const int width = viewport[2] - viewport[0]; width > widestScreen)
        glLineWidth(static_cast<float>(properties.GetLineWidth() * width / usualWidth));
    // The appearance has to be restored also when the drawing throws, or it would carry over to
    // later objects. The matrix is back by then, as its bracket ends inside the block.
    try
    {
        const SavedMatrix matrix;
        if (m_appliesObjectTransformations || InsistsOnItsTransformation(object))
            MultiplyMatrix(object.GetTransformation());
        // OpenGL ignores this outside its selection mode.
        glLoadName(drawn.Index);
        if (isReplayed)
            glCallList(drawn.DisplayList);
        else
            DrawGeometryDirect(&object);
    }
    catch (...)
    {
        applier.Restore(properties);
        throw;
    }
    applier.Restore(properties);
    // After restoring, so that the axes don't take on the object's appearance.
    if (properties.IsAxesVisible())
        DrawAxesOf(object);
    glLineWidth(1);
}

void kxOpenGLScene::DrawAxesOf(kx3dGraphicObject& object) const
{
    const SavedMatrix matrix;
    // With this flag, the axes of all members coincide at the placement of the group. Otherwise
    // they stand where the object's geometry was drawn, by the same condition as in DrawObject.
    if (const auto* group = FindGroupOfObject(&object); group && group->second.Frame.AxesAtGroupFrame)
        MultiplyMatrix(GetGroupPlacement(group->second));
    else if (m_appliesObjectTransformations || InsistsOnItsTransformation(object))
        MultiplyMatrix(object.GetTransformation());
    DrawAxesTripod(object.GetProperties().GetAxisLabels());
}

void kxOpenGLScene::DrawMarkerPoints() const
{
    constexpr float size = 10;
    const SavedAttributes attributes(GL_ENABLE_BIT);
    SetEnabled({GL_DEPTH_TEST, GL_LIGHTING}, false);
    glPointSize(size);
    glColor3f(1, 1, 0);
    // Comes last because OpenGL accepts no changes of such state inside a primitive. It also ends
    // first, before the attributes are popped.
    const Primitive points(GL_POINTS);
    std::ranges::for_each(m_markerPoints, Vertex);
}

void kxOpenGLScene::SetFrozen(bool freeze, bool redraw)
{
    if (freeze == m_isFrozen)
        return;
    // With a redraw, freezing is only requested here, and m_isFrozen stays false. Without one it
    // holds at once, with an empty picture, for which DrawFrozenFrame just clears the window.
    m_isFrozen = freeze && !redraw;
    m_isFreezeRequested = freeze && redraw;
    m_frozenImage = {};
    m_frozenImageSize = {};
    if (m_isFreezeRequested)
        Draw(true);
}

void kxOpenGLScene::CaptureFrozenFrame()
{
    // Three floats for each pixel, 1440000 for 800 x 600. As a float has four bytes, rows get no
    // padding at OpenGL's default alignment of 4.
    m_frozenImage.assign(std::size_t(3) * m_viewport.width * m_viewport.height, 0);
    m_frozenImageSize = {m_viewport.width, m_viewport.height};
    glReadPixels(0, 0, m_viewport.width, m_viewport.height, GL_RGB, GL_FLOAT, m_frozenImage.data());
}

void kxOpenGLScene::DrawFrozenFrame() const
{
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    // In pixels of the window, whatever the current matrices are.
    glWindowPos2i(0, 0);
    // The size comes from the capture, as the viewport may have changed since and no longer fit
    // the data.
    if (!m_frozenImage.empty())
        glDrawPixels(m_frozenImageSize.x, m_frozenImageSize.y, GL_RGB, GL_FLOAT, m_frozenImage.data());
}

} // namespace mmedia
