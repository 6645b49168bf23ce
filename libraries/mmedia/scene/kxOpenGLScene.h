#pragma once

#include "misc/math/kxFloatExceptionGuard.h"
#include "mmedia/scene/SceneRecords.h"
#include "mmedia/scene/compiler/Quadrics.h"
#include "mmedia/scene/compiler/kxDisplayListCache.h"
#include "mmedia/scene/kx3dScene.h"
#include "mmedia/scene/kxSceneArrowDrawer.h"
#include "mmedia/scene/kxSceneSettings.h"
#include "mmedia/scene/view/Projection.h"
#include "mmedia/scene/view/kxOpenGLCamera.h"
#include "platform/view/Font.h"
#include "platform/view/GLSurface.h"

#include <list>
#include <set>

namespace mmedia
{

/// Graphic objects in named groups, each compiled once into a display list and drawn with its
/// material: first the opaque ones, then the transparent.
///
/// The scene has no window. Its owner hands it a rendering context, keeps window size and viewport
/// up to date, and has that context current when the scene dies. An operation on objects, frames or
/// the matrix stack throws misc::kxException while another one is current. One thread at a time.
class kxOpenGLScene : public kx3dScene, public kxSceneSettings
{
public:
    using DrawList = std::vector<kxSceneDrawEntry>;
    using Groups = std::map<kxstring, kxSceneGroupEntry>;
    using OverlayPanels = std::map<std::uint64_t, kxSceneOverlayPanelEntry>;
    using DrawnObjects = std::vector<kxDrawnObject>;

    enum class Pass
    {
        Opaque = 0,
        Transparent = 1
    };

    /// For its life the scene's context is current, as far as the scene can see to that, and
    /// floating-point exceptions are silent. Afterwards the context before is current again.
    class ContextScope
    {
    public:
        explicit ContextScope(const kxOpenGLScene& scene);
        ~ContextScope();

    private:
        misc::kxFloatExceptionGuard m_silence{false};
        std::optional<platform::CurrentGL> m_before;
    };

    /// BeginOverlay2D and EndOverlay2D as a scope.
    class Overlay2D
    {
    public:
        explicit Overlay2D(const kxOpenGLScene& scene, bool isWholeWindow = false, bool isScissorOff = false)
            : m_scene(scene)
        {
            scene.BeginOverlay2D(isWholeWindow, isScissorOff);
        }
        ~Overlay2D() { m_scene.EndOverlay2D(); }
        Overlay2D(const Overlay2D&) = delete;
        Overlay2D& operator=(const Overlay2D&) = delete;

    private:
        const kxOpenGLScene& m_scene;
    };

    kxOpenGLScene() = default;
    virtual ~kxOpenGLScene() = default;
    kxOpenGLScene(const kxOpenGLScene&) = delete;
    kxOpenGLScene& operator=(const kxOpenGLScene&) = delete;

    virtual bool Accept(kxSceneVisitor& visitor);
    virtual bool AcceptConst(kxSceneVisitor& visitor) const;

    // The context and its window.

    /// With a null context nothing is checked.
    void SetRenderingContext(platform::GLContext context);
    platform::GLContext GetRenderingContext() const { return m_renderingContext; }
    void CheckRenderingContext() const;
    /// Its normals point inwards.
    GLUquadric* GetQuadric() const { return m_quadric.get(); }
    void RecreateQuadric() { m_quadric = MakeQuadric(Normals::Inwards); }
    /// Of the window system, by any part of the name.
    static bool IsWglExtensionSupported(const char* name);

    void GetWindowSize(int& width, int& height) const;
    void GetViewportOrigin(int& x, int& y) const;
    void GetViewportSize(int& width, int& height) const;
    int GetViewportWidth() const { return m_viewport.width; }
    int GetViewportHeight() const { return m_viewport.height; }
    virtual kxOpenGLCamera GetCamera() const { return {}; }
    /// For an owner that has a view to turn.
    virtual void Rotate(float, float, float) {}

    // Objects and groups.

    void AddGraphicObject(kx3dGraphicObject* object, const kxstring& groupSpecification,
                          const kxstring& graphicObjectId) override;
    /// Shares the members. Those of a group of that name that aren't among them leave the scene.
    virtual void AddContainer(const kxGraphicObjectGroup& members, const kxstring& groupSpecification);
    /// Never redraws.
    void RemoveAllGraphicObjects(bool redraw) override;
    void RemoveGraphicObject(kx3dGraphicObject* object, bool redraw) override;

    /// In the order of their addition, from 0.
    kx3dGraphicObject* GetGraphicObject(std::uint32_t index) const { return m_drawList.at(index).Object; }
    const DrawList& GetDrawList() const { return m_drawList; }
    const Groups& GetGroups() const { return m_groups; }
    /// Null, and an empty name, for an object in no group.
    const Groups::value_type* FindGroupOfObject(const kx3dGraphicObject* object) const;
    kxstring GetGroupName(const kx3dGraphicObject* object) const;

    /// misc::kxException for an identifier that is taken, or that is missing.
    static void AddGroupMember(kxGraphicObjectGroup& group, const kxAutoPointer<kx3dGraphicObject>& object,
                               const kxstring& graphicObjectId);
    static kxGraphicObjectProperties& GetGroupMemberProperties(const kxGraphicObjectGroup& group,
                                                               const kxstring& graphicObjectId);
    /// An empty identifier means all members.
    static void SetGroupObjectsShown(kxGraphicObjectGroup& group, bool isShown, const kxstring& graphicObjectId);
    static bool AnyGroupMemberShown(const kxGraphicObjectGroup& group);
    /// The identity for a group without members.
    static Matrix GetFirstMemberTransformation(const kxGraphicObjectGroup& group);
    /// Where the axes of a group stand.
    static DoubleMatrix GetGroupPlacement(const kxSceneGroupEntry& group);

    /// An unknown group has the default frame and ignores changes.
    virtual kxSceneGroupFrame GetGroupFrame(const kxstring& name) const;
    virtual void SetGroupFrame(const kxstring& name, const kxSceneGroupFrame& frame);
    bool IsAxesAtGroupFrame(const kxstring& name) const { return GetGroupFrame(name).AxesAtGroupFrame; }
    void SetAxesAtGroupFrame(const kxstring& name, bool isAtFrame);
    void ClearAxesAtGroupFrame();
    void GetGroupTransformation(const kxstring& name, DoubleMatrix& matrix) const;
    void SetGroupTransformation(const kxstring& name, const DoubleMatrix& matrix);

    /// Anywhere in the name given for a new group, they set the flags of its frame.
    static kxstring GetShouldSmoothAngleMarker() { return L"__Should_Smooth_Angle__"; }
    static kxstring GetCanShowLabelsMarker() { return L"__Can_Show_Labels__"; }
    /// Remove the first one, and tell whether there was one.
    static bool TakeShouldSmoothAngleMarker(std::wstring& text);
    static bool TakeCanShowLabelsMarker(std::wstring& text);

    // Display lists.

    /// With a reference for the caller; noGLName for a dynamic object, which is drawn at once.
    virtual std::uint32_t CompileGraphicObject(kx3dGraphicObject* object);
    virtual void RecompileAll();
    void RecompileAndDraw() override;
    virtual void DrawGeometryDirect(kx3dGraphicObject* object);
    kxAutoPointer<kxDisplayListCache> GetDisplayListCache() const { return m_displayListCache; }
    void SetDisplayListCache(const kxAutoPointer<kxDisplayListCache>& cache) { m_displayListCache = cache; }
    bool IsBypassingDisplayLists() const { return m_bypassesDisplayLists; }

    // Transformations.

    void PushTransformation(const Matrix& transformation) override;
    void PopTransformation() override;
    void LoadTransformation(const std::array<float, 16>& values) override;
    void ResetTransformation() override;
    void PushTranslation(const Point3d& translation) override;
    void PushRotation(const Point3d& axis, double angle) override;
    void PushScale(double x, double y, double z) override;
    Matrix GetModelViewMatrix() override;
    virtual void PopAllTransformations();

    /// Everything is drawn under B * A.
    Matrix GetCombinedMatrix() const { return m_sceneMatrixB * m_sceneMatrixA; }
    void SetSceneMatrixA(const Matrix& matrix) { m_sceneMatrixA = matrix; }
    void SetSceneMatrixB(const Matrix& matrix) { m_sceneMatrixB = matrix; }
    /// Disabling makes A the identity.
    void SetSceneMatrixAEnabled(bool isEnabled);
    bool IsSceneMatrixAEnabled() const { return m_isSceneMatrixAEnabled; }
    void SetApplyObjectTransformations(bool areApplied) { m_appliesObjectTransformations = areApplied; }
    /// Of the objects that are shown, as the camera sees them: after all transformations. Fit and turning go by it.
    BoundingBox ComputeShownBoundingBox() const;

    // Frames.

    void Draw(bool labels) override;
    virtual void DrawObjects(bool labels);
    /// Returns what it has drawn, transparent objects the farthest first.
    DrawnObjects DrawPass(Pass pass);
    /// Once for each group of which something was drawn.
    virtual void DrawGroupLabels(const kxstring&) {}
    virtual bool IsTransparencyEnabled() const { return true; }
    virtual bool IsReflectionEnabled() const { return true; }

    /// While a scene is frozen, its owner shows the frame that it has captured on the redraw.
    virtual void SetFrozen(bool freeze, bool redraw);
    virtual bool IsFrozen() const { return m_isFrozen; }
    void CaptureFrozenFrame();
    void DrawFrozenFrame() const;

    void AddDrawHook(const kxAutoPointer<kxSceneDrawHook>& hook) { m_drawHooks.push_back(hook); }
    void RemoveDrawHook(const kxAutoPointer<kxSceneDrawHook>& hook);
    /// Identifiers count from 1 and are never used again.
    std::uint64_t AddOverlayPanel(const kxAutoPointer<kxSceneOverlayPanel>& panel);
    void RemoveOverlayPanel(std::uint64_t id) { m_overlayPanels.erase(id); }
    void ClearOverlayPanelCodes(const kxAutoPointer<kxSceneOverlayPanel>& panel);
    OverlayPanels& GetOverlayPanels() { return m_overlayPanels; }

    // What lies under a pixel, y from the top, in the last frame and by the current matrices.

    /// False over the background and over what is drawn in front of the scene.
    bool PickSurfacePoint(int x, int y, Point3d& point) const;
    kxScenePickRay GetPickRay(int x, int y) const;

    // Aids for those who draw. They expect the context to be current.

    /// In between, the units are pixels from the lower left corner of viewport or window. The end
    /// switches depth test, lighting and scissor test on.
    void BeginOverlay2D(bool isWholeWindow, bool isScissorOff) const;
    void EndOverlay2D() const;
    /// In between, colours are lit by the default light alone.
    static void BeginLitDrawing();
    static void EndLitDrawing();
    static void SetUpDefaultLight();

    const kxSceneArrowDrawer& GetArrowDrawer() const { return m_arrowDrawer; }
    /// In front of the objects, at a size on the screen that doesn't change with the zoom.
    void DrawAxesTripod(const kxstring& letters) const;
    /// In the owner's outline font, an em being the scale. The angles are about x, y and z, in degrees.
    [[gnu::format(printf, 7, 8)]] void DrawText3D(const Point3d& position, float scale, const Point3d& angles,
                                                  bool isCentered, bool facesViewer, const char* format, ...) const;

protected:
    struct Viewport
    {
        int x = 0;
        int y = 0;
        int width = 0;
        int height = 0;
    };

    /// What is nearer than this is a marker in front of the objects.
    static constexpr float foregroundDepth = 0.25f;

    /// Is called while another context than the scene's is current. The scene itself refuses.
    virtual void EnterContext() const { CheckRenderingContext(); }
    /// Before pixels are drawn or read: a context stays current when its window or display has gone.
    virtual void CheckSurface() const {}
    /// As AddGraphicObject, but a group shares the object with the caller.
    void AddSharedObject(const kxAutoPointer<kx3dGraphicObject>& object, const kxstring& groupSpecification,
                         const kxstring& graphicObjectId);
    /// How much larger than on a viewport of 1280 by 800 pixels markers are drawn.
    double GetMarkerScale() const;

    DrawList m_drawList;
    Groups m_groups;
    platform::GLContext m_renderingContext = nullptr;
    int m_windowWidth = 0;
    int m_windowHeight = 0;
    Viewport m_viewport;
    /// Shown as yellow points in front of the objects.
    std::vector<Point3d> m_markerPoints;
    /// What the bounding box becomes when all objects are removed at once.
    BoundingBox m_baseBoundingBox;
    Matrix m_sceneMatrixA;
    Matrix m_sceneMatrixB;
    bool m_isFrozen = false;
    bool m_isFreezeRequested = false;
    std::uint32_t m_outlineFontBase = 0;
    std::array<platform::GlyphMetrics, 256> m_outlineGlyphMetrics{};
    kxScenePickRequest m_pickRequest;
    bool m_bypassesDisplayLists = false;

private:
    /// Returns the group that is to take the object, if any.
    kxGraphicObjectGroup* RegisterFor(kx3dGraphicObject* object, const kxstring& groupSpecification,
                                      const kxstring& graphicObjectId);
    void Unregister(const std::set<const kx3dGraphicObject*>& objects);
    void RecomputeBoundingBox();

    void RunDrawHooks();
    void DrawMarkerPoints() const;
    void DrawObject(const kxDrawnObject& drawn);
    void DrawAxesOf(kx3dGraphicObject& object) const;
    bool IsPickCandidate(const kx3dGraphicObject& object) const;
    bool IsPickPointInFaces(const ProjectedBox& faces) const;
    void RecordPickDepth(const kxDrawnObject& drawn);
    void CollectGroupsOfDrawnObjects(const DrawnObjects& drawn, std::set<kxstring>& groups) const;

    Quadric m_quadric;
    kxSceneArrowDrawer m_arrowDrawer{*this};
    bool m_isSceneMatrixAEnabled = false;
    bool m_appliesObjectTransformations = true;
    std::vector<float> m_frozenImage;
    platform::Point m_frozenImageSize;
    kxAutoPointer<kxDisplayListCache> m_displayListCache{new kxDisplayListCache};
    std::list<kxAutoPointer<kxSceneDrawHook>> m_drawHooks;
    OverlayPanels m_overlayPanels;
    std::uint64_t m_lastOverlayPanelId = 0;
};

} // namespace mmedia
