#pragma once

#include "kxVideo/kxVideoCaptureListener.h"
#include "mmedia/arena/kx3dSceneProppingAble.h"
#include "mmedia/arena/kx3dSceneViewManipulationAble.h"
#include "mmedia/arena/overlays/OverlayItems.h"
#include "mmedia/arena/overlays/kxMeasurementGrid.h"
#include "mmedia/arena/pictures/kxFramebufferRenderer.h"
#include "mmedia/input/view/kxOpenGLActionServiceDefault.h"
#include "mmedia/input/view/kxScaleBar.h"
#include "mmedia/input/view/kxViewCube.h"
#include "mmedia/input/view/kxViewHistory.h"
#include "mmedia/scene/kxOpenGLScene.h"
#include "mmedia/scene/objects/kx3dfGeometryAssembler.h"

#include <mutex>

namespace mmedia
{

/// A scene in a window: it has the rendering context, the camera and the lights, draws whole frames
/// with backdrop and aids, moves the view, tells what lies under a pixel and takes pictures.
///
/// Its operations make its context current and give the one before back; only those named Draw...
/// that are steps of a frame rely on their caller for that. All run on the window's thread. Pixels
/// count from the upper left corner of the window and angles are in degrees, unless it says otherwise.
class kxOpenGLInteractiveArena : public kxOpenGLScene,
                                 public kx3dSceneProppingAble,
                                 public kx3dSceneViewManipulationAble,
                                 public kxVideo::kxVideoCaptureListener
{
public:
    using PolyLine = cadcam::kx3dPolyLine<float>;
    /// Transparencies that have been taken from objects.
    using Transparencies = std::map<kx3dGraphicObject*, float>;

    enum class Font
    {
        Label = 0,
        SceneLabel = 1,
        Line = 2,
        Message = 3,
        LargeLine = 4
    };

    /// The window outlives the arena. Nothing can be added or drawn before InitializeContext.
    explicit kxOpenGLInteractiveArena(platform::Window* window);
    ~kxOpenGLInteractiveArena() override;

    // The window and its context: ArenaContext.cpp

    /// Adopts the context, or makes one for null, and leaves it current. kxServiceInitializationException.
    virtual void InitializeContext(platform::GLContext context);
    virtual void FillPixelFormatDescriptor(platform::PixelFormat& format) const;
    void ProbeMultisampleFormat();
    virtual void SetupPixelFormat();
    virtual void CreateContext();
    virtual void ActivateContext();
    void AdoptCurrentContext();
    /// Of the window system, by the whole name; of OpenGL where that has none.
    bool IsExtensionSupported(const char* name) const;
    bool IsMultisampleSupported() const;
    static bool IsGlVersionAbove12();
    bool DisableSwapInterval();
    /// Both do nothing in a window without samples.
    void DisableMultisampling() const;
    void EnableMultisampling() const;

    platform::Window* GetWindow() const { return m_window; }
    int GetDpi() const { return m_dpi; }
    /// Of window, viewport and camera.
    void Resize(int width, int height);
    /// OpenGL's, from the lower left corner. The next frame takes the scene's again.
    virtual void SetViewport(const Point2d& lowerLeft, const Point2d& upperRight);
    std::array<std::int32_t, 4> GetViewport() const;
    virtual void ApplyCamera();
    virtual void SwapBuffers();
    void DisableBufferSwap() { m_isBufferSwapEnabled = false; }

    // Objects. The depth range of the camera and the limit of the zoom follow them.

    using kxOpenGLScene::AddGraphicObject;
    virtual void AddGraphicObject(kx3dGraphicObject* object, const kxstring& groupSpecification);
    /// In a group the object is shared with the caller.
    virtual void AddGraphicObject(const kxAutoPointer<kx3dGraphicObject>& object, const kxstring& groupSpecification);
    void AddContainer(const kxGraphicObjectGroup& members, const kxstring& groupSpecification) override;
    void RemoveGraphicObject(kx3dGraphicObject* object, bool redraw) override;
    /// The textured objects, too.
    void RemoveAllGraphicObjects(bool redraw) override;

    /// Mesh graphics that are drawn with the picture of their material's texture at their entry
    /// list's coordinates, where the first member of the group of the same name stands.
    void SetTexturedObject(const kxstring& name, const kxAutoPointer<kx3dGraphicObject>& object)
    {
        m_texturedObjects[name] = object;
    }
    void RemoveTexturedObject(const kxstring& name) { m_texturedObjects.erase(name); }
    void ClearTexturedObjects() { m_texturedObjects.clear(); }
    /// Shows or hides it, and returns it; null for an unknown name.
    kx3dGraphicObject* SetTexturedObjectFlag(const kxstring& name, bool isShown);
    void SetAllTexturedObjectsShown(bool areShown);
    void SetObjectTexture(const kxstring& name, const kxstring& path, const kxstring& textureName);

    // Props: ArenaProps.cpp

    void SetBackgroundColor(const RgbColor& color) override { m_backdrop.color = color; }
    const RgbColor& GetBackgroundColor() const override { return m_backdrop.color; }
    void SetCoordinateCrossColors(const std::vector<RgbColor>& colors) override;
    const std::vector<RgbColor>& GetCoordinateCrossColors() const override { return m_crossColors; }
    void SetBackgroundGradient(const kxBackgroundGradient& gradient) override { m_backdrop.gradient = gradient; }
    const kxBackgroundGradient& GetBackgroundGradient() const override { return m_backdrop.gradient; }
    void SetBackgroundMode(BackgroundMode mode) override { m_backdrop.mode = mode; }
    BackgroundMode GetBackgroundMode() const override { return m_backdrop.mode; }
    void SetBackgroundImage(const kxstring& fileName) override;
    const kxstring& GetBackgroundImage() const override { return m_backdrop.GetBackgroundImage(); }
    void SetBackgroundImageLayout(ImageLayout layout) override { m_backdrop.imageLayout = layout; }
    ImageLayout GetBackgroundImageLayout() const override { return m_backdrop.imageLayout; }
    void SetOverlayImageFromResource(platform::Module module, std::uint16_t id) override;
    void SetOverlayImageFromFile(const kxstring& fileName);
    /// After it has been loaded.
    void ShowOverlayImage(bool isShown) { m_backdrop.SetOverlayImageShown(isShown); }
    void SetOverlayImageLayout(ImageLayout layout) override { m_backdrop.overlayLayout = layout; }
    ImageLayout GetOverlayImageLayout() const override { return m_backdrop.overlayLayout; }
    bool IsMultisamplingRequested() const override { return m_isMultisamplingRequested; }
    void SetMultisamplingRequested(bool isRequested) override { m_isMultisamplingRequested = isRequested; }
    void SetSampleCount(std::int32_t count) override { m_sampleCount = count; }
    std::int32_t GetSampleCount() const override { return m_sampleCount; }
    void AddLight(const kxOpenGLLight& light) override;
    void RemoveLight(const kxOpenGLLight& light) override;
    /// Of a light's colours OpenGL gets only the specular one.
    virtual void ApplyLights();

    // Frames: ArenaDrawing.cpp

    /// Does nothing within a frame. A frame that keeps failing with the same code throws only once.
    void Draw(bool labels) override;
    bool IsDrawing() const { return m_isDrawing; }
    void SetBorderShown(bool isShown) { m_isBorderShown = isShown; }
    bool IsBorderShown() const { return m_isBorderShown; }
    /// The rubber band of a zoom window. Setting it draws, hiding it doesn't.
    void SetMouseSelectedArea(const Point2d& corner1, const Point2d& corner2);
    void HideMouseSelectedArea() { m_isMouseSelectedAreaShown = false; }
    virtual void DrawMouseSelectedArea();
    /// Filled and outlined, from the lower left corner of the window.
    virtual void DrawRectangle(const Point2d& corner1, const Point2d& corner2, const RgbColor& color, float alpha,
                               float lineWidth);

    /// Over the view, until another text takes its place. Draws.
    void ShowMessage(const kxstring& text);

    /// Where in this frame the next thing at a position goes, from the lower left corner.
    platform::Point GetCrossAnchor(CrossPosition position) { return m_crossAnchors[position]; }
    /// Moves the anchor away from its edge.
    void ReserveAnchor(CrossPosition position, int size, int margin);

    // The coordinate cross and other markers: overlays/ArenaMarkers.cpp

    virtual void DrawCoordinateCross();
    virtual void DrawCoordinateCrossAxes();
    virtual void DrawArrow();
    /// Of the groups whose axes stand at their frame. True when one of them is the world's.
    virtual bool DrawObjectOrigins();
    virtual void DrawWorldOrigin();
    virtual void DrawOriginMarker(const RgbColor& color, bool isCoincident);

    // Texts: overlays/ArenaTexts.cpp, ArenaLabels.cpp and ArenaPanels.cpp

    /// From the left end of its base line, which the current matrices place.
    virtual void DrawText(const Point3d& position, const kxstring& text, Font font, const RgbaColor& color);
    /// Of the lines that ";" separates.
    void MeasureText(const kxstring& text, int& width, int& height, int& lineCount, Font font) const;

    /// Removing takes the first that is equal.
    void AddOverlayLine(const kxOverlayLineItem& item) { m_overlayLines.push_back(item); }
    void RemoveOverlayLine(const kxOverlayLineItem& item);
    bool ContainsOverlayLine(const kxOverlayLineItem& item) const;
    void AddOverlayLabel(const kxOverlayLabelItem& item) { m_overlayLabels.push_back(item); }
    void RemoveOverlayLabel(const kxOverlayLabelItem& item);

    /// Labels are drawn with the group of that name, if its frame allows. They are filed under keys;
    /// the first label of a key says whether all are visible. Elsewhere a key means every one that
    /// contains it, also that of a style.
    void AddObjectLabel(const kxstring& key, const kxLabelItem& label, bool isVisible, const kxstring& name);
    bool RemoveObjectLabels(const kxstring& key, const kxstring& name);
    void SetObjectLabelsVisible(const kxstring& key, bool areVisible, const kxstring& name);
    void SetObjectLabelsVisibleByKeys(const kxstring& key1, const kxstring& key2, bool areVisible,
                                      const kxstring& name);
    void SetLabelStyle(const kxstring& key, const kxLabelStyle& style) { m_labelStyles[key] = style; }
    void DrawGroupLabels(const kxstring& name) override;
    void DrawLabel(const kxLabelItem& label, const kxLabelStyle& style);

    /// Otherwise overlay panels may reach beyond the viewport.
    void SetOverlayScissorKept(bool isKept) { m_isOverlayScissorKept = isKept; }
    bool IsOverlayScissorKept() const { return m_isOverlayScissorKept; }
    /// From the lower left corner, so that top is the greater y. A column without text keeps its width.
    platform::Rect LayoutTable(const kxOverlayTable& table, std::vector<std::uint32_t>& columnWidths);

    // The view: navigation/

    kxOpenGLCamera GetCamera() const override { return m_camera; }
    void SetCamera(const kxOpenGLCamera& camera, bool animate) override;
    /// Looks along the direction, which is normalised in place, at the point from the distance. An
    /// orthographic view spans the distance across its shorter side.
    void SetView(const Point3d& point, Point3d& direction, float distance, bool redraw);
    /// The direction leads from the centre to the eye.
    virtual void LookFromDirection(const Point3d& direction, const Point3d& up, bool animate);
    /// As tightly as the shown objects allow from this side.
    virtual void Fit(bool animate);
    void FitAll(bool animate) override;
    void UpdateClippingRange();

    /// A factor below 1 enlarges. The scale bar sets the limits.
    virtual void Zoom(float factor, bool redraw);
    virtual void ZoomToWidth(float width, bool redraw);
    /// The point, which is one on the SCREEN, keeps its place.
    virtual void ZoomAtPoint(const Point2d& point, float factor);
    virtual void ZoomAtCursor(float factor);
    virtual void ZoomWindow(const Point2d& corner1, const Point2d& corner2);
    bool IsZoomAllowed(float factor) const;
    bool IsZoomOutOfRange(float factor) const;
    bool IsMoveAllowed(const Point3d& from, const Point3d& to) const;
    /// The length in the model of a millimetre on the screen, or of an inch.
    virtual float GetDisplayScale() const { return m_scaleBar.GetPhysicalScale(); }
    /// Shifts all four points so that the rectangle of the first two lies in the viewport. Returns the last.
    Point2d ClampRectToViewport(Point2d& corner1, Point2d& corner2, Point2d& p, Point2d& q) const;

    /// The camera goes right and up.
    virtual void Pan(const Point2d& delta, bool redraw, bool isInPixels);
    virtual void PanByLength(const Point2d& delta, bool redraw) { Pan(delta, redraw, false); }
    void MoveCamera(const Point2d& delta, bool redraw, bool isScaled, float scale);
    const Point2d& GetLastPanDelta() const { return m_lastPanDelta; }

    /// All three turn about the rotation centre and draw: about the screen's right, up and viewing
    /// axes; about an axis given along these; about one of the model.
    void Rotate(float a, float b, float c) override;
    virtual void RotateAroundViewAxis(const Point3d& axis, double angle);
    void RotateAroundWorldAxis(const Point3d& axis, double angle);

    void TranslateView(float x, float y, float z) override;
    void RotateView(float a, float b, float c) override;
    void MoveView(float tx, float ty, float tz, float rx, float ry, float rz) override;
    void NoOperation() override {}

    /// Turn the up vector onto the nearest axis of the scene: for the locked horizon, and for the
    /// continuous rotation. Clearing forgets the choice.
    virtual void AlignUpToNearestAxis() { SnapUpToNearestAxis(m_alignmentAxis); }
    virtual void ClearAlignmentAxis() { m_alignmentAxis = {}; }
    virtual void KeepHorizonLocked();
    virtual void ClearHorizonAxis() { m_lockedUpAxis = {}; }
    void SnapUpToNearestAxis(Point3d& axis);

    const Point3d& GetRotationCenter() const { return m_rotationCenter; }
    virtual void SetRotationalCenterToViewCenter() { m_rotationCenter = m_camera.GetCenter(); }
    virtual void SetRotationalCenterToSceneCenter();
    /// The surface at or near the pixel, or the cursor; else the scene's centre.
    virtual void PickRotationalCenterAt(int x, int y);
    virtual void PickRotationalCenter();
    /// Marks it by a point, until it is released.
    void ShowRotationCenterPoint() { m_isRotationCenterPointShown = true; }
    virtual void ReleaseRotationalCenter();
    /// Marks it by a cross, and keeps it from going to the scene's centre. Draws.
    void SetRotationCenterCrossShown(bool isShown);

    /// In milliseconds. The caller sets the final camera.
    virtual void AnimateMove(const Point3d& eye, const Point3d& up, std::uint32_t duration);
    virtual void AnimateToCamera(const kxOpenGLCamera& target, std::uint32_t duration);
    std::uint32_t GetAnimationDuration() const { return m_animationDuration; }
    void SetAnimationDuration(std::uint32_t duration) { m_animationDuration = duration; }

    /// The newest of the history, in the proportions that the viewport has now.
    void GoToPreviousView();
    /// In the user's settings; a digit key that is held chooses one of ten further places. Loading
    /// draws, and ignores a view that makes no sense.
    void SaveViewer() const;
    void LoadViewer();

    kxViewHistory& GetViewHistory() { return m_viewHistory; }
    kxViewCube& GetViewCube() { return m_viewCube; }
    kxScaleBar& GetScaleBar() { return m_scaleBar; }
    /// The arena's own, unless another has been set, which stays the caller's.
    kxOpenGLActionServiceIntf* GetActionService() const { return m_actionService; }
    void SetActionService(kxOpenGLActionServiceIntf* service) { m_actionService = service; }
    void ResetActionService() { m_actionService = &m_defaultActionService; }

    // What lies under a pixel: ArenaPicking.cpp

    /// Draws the depths of the objects, the transparent ones of groups included, for the next three.
    void RenderForDepthPick();
    bool PickDepthPoint(int x, int y, Point3d& point);
    /// Failing that, looks at the pixels that lie the radius to the left and right, above and below.
    bool FindDepthPointNear(int x, int y, Point3d& point, int radius);
    /// By the current matrices. The depth spans the whole range of its type.
    bool ReadDepthPoint(int x, int y, Point3d& point, std::uint32_t& depth);
    void SuspendTransparency(Transparencies& suspended);
    static void RestoreTransparency(Transparencies& suspended);

    /// The nearest segment of a polyline of the objects that draw themselves, its nearer end first.
    /// False also for any error.
    bool HitTest(int x, int y, Point3d& start, Point3d& end);
    /// Within a square of pixels, and not behind the depth limit.
    bool PickPolyline(int x, int y, const kx3dfGeometryAssembler::Polylines& polyLines, const Matrix& matrix,
                      double pickSize, std::uint32_t depthLimit, PolyLine& result);
    /// Numbers the segments from 1, and returns all that are equally near.
    std::vector<std::uint32_t> PickSegments(int x, int y, const PolyLine& polyLine, const Matrix& matrix,
                                            double pickSize, std::uint32_t depthLimit);
    bool PickNearestSegment(int x, int y, const PolyLine& polyLine, const Matrix& matrix, double pickSize,
                            std::uint32_t depthLimit, Point3d& start, Point3d& end);

    /// Empty over no group.
    kxstring PickGroupAtCursor();
    /// Also where other objects hide it.
    bool IsGroupAtCursor(const kxstring& name);
    bool IsGroupAtPixel(int x, int y, const kxstring& name);

    // Pictures of any size, drawn off screen: pictures/ArenaPictures.cpp

    /// False when no file was written.
    bool RenderOffscreen(const kxstring& fileName, int width, int height, const kxstring& mimeType);
    void CopyViewToClipboard(int width, int height);
    /// Into a bitmap file, or onto the clipboard.
    void SaveScreenImage(int width, int height, bool toFile, const kxstring& fileName);
    /// Not smoothed, at most 8192 pixels a side; -1 asks for the most.
    bool SaveScreenshotBmp(const kxstring& path, int width, int height);
    /// The largest, as "screenshot.bmp" beside the program: 200 MB.
    bool ScreenSave();

    // Video of what is drawn: pictures/ArenaRecording.cpp

    static constexpr std::uint32_t noCompressor = 0xFFFFFFFF;

    /// Records the viewport, cut to multiples of 4 pixels, after stopping a recording that runs. With
    /// a compressor's four-character code the file is an AVI file. Without one it holds H.264, and
    /// nothing happens on a system that lacks the libraries for it.
    void StartVideoCapture(const kxstring& fileName, std::uint32_t framesPerSecond, std::uint32_t compressor);
    /// Needs a recording. When that is over, throws the error that has ended it early, such as a full disk.
    void StopRecording();
    bool IsRecording() const { return m_isRecording; }
    /// Both run on the threads of the recording.
    void OnVideoSample(void* frame) override;
    void OnCaptureError(const kxVideo::kxVideoException& error) override;

private:
    class OffscreenSize;
    struct Recording;

    static constexpr std::int64_t noError = -10;

    struct kxLightSlot
    {
        kxOpenGLLight Light;
        bool Used = false;
    };
    struct kxMessageLayout
    {
        kxstring Text;
        float Width = 0;
    };

    void EnterContext() const override;
    void CheckSurface() const override;
    void ApplyDefaultState() const;
    void ReleaseGLObjects();
    void FollowObjects();
    /// A size that is given for 96 dots an inch.
    float ToPixels(double size) const { return static_cast<float>(m_dpi * size / 96); }
    /// Nothing while it is outside the window.
    std::optional<platform::Point> GetCursorInWindow() const;

    void DrawFrame(bool labels);
    void ConfineToViewport();
    void UpdateCrossAnchors();
    void DrawScale();
    void DrawViewportBorder();
    void DrawTexturedObjects();
    void CaptureVideoFrame();
    /// Without drawing. Gives the error of the recording, if it had one.
    std::optional<misc::kxException> EndRecording();

    void DrawOriginsAndCross();
    float GetMarkerRadius() const;
    void DrawRotationCenterPoint();
    void DrawRotationCenterCross();
    void DrawRecordingIndicator();

    void CreateFonts();
    void CreateOutlineFont();
    void ReleaseFonts();
    void ReleaseOutlineFont();
    BitmapFont& GetFont(Font font) const;
    int GetLineHeight(Font font) const;
    /// The size of a zero.
    platform::Point GetGlyphCell(Font font) const { return GetFont(font).Measure(L"0"); }
    void DrawOverlayLines();
    void DrawOverlayLabels();

    void DrawGroupLabelRecords(const kxstring& name);
    void DrawLabelBox(Point2d corner, bool isCentered, const kxstring& text, const kxLabelStyle& style);

    void DrawOverlayPanels(bool showAll);
    void DrawTableText(const platform::Rect& rect, const kxOverlayTable& table,
                       const std::vector<std::uint32_t>& columnWidths);
    int GetOffsetFromScale(CrossPosition position) const;
    void DrawPanelIcon(const platform::Point& corner, const kxstring& path, const kxstring& name);
    void SetMessage(const kxstring& text);
    /// In as few lines as fit into the window.
    void DrawMessage(const kxstring& text);
    void DrawMessageLines(int count, bool useWindowWidth);

    /// The camera's. Unless its depth range is fixed, an orthographic one gets that of what is in view from there.
    Matrix GetFittedProjection(const Matrix& view) const;
    /// Nothing when the zoom is refused.
    std::optional<float> LimitZoom(float factor) const;
    /// The smallest with the viewport's shape that holds the size.
    Point2d GetViewAround(const Point2d& size) const;
    /// From the lower left corner of the window.
    Point2d GetViewportCenter() const;
    void MoveToCamera(const kxOpenGLCamera& target, bool animate);
    /// After a view from another time: the window may have changed since.
    void AdaptCameraToViewport();

    kxstring PickGroup(const platform::Point& pixel, int size, const kxstring& filter);
    kxstring RenderPickPass();
    kxFramebufferRenderer& GetFramebufferRenderer();

    platform::Window* m_window;
    /// What the context draws on: the window's, and for a moment that of a screenshot.
    std::unique_ptr<platform::GLSurface> m_surface;
    bool m_ownsContext = false;
    bool m_isMultisamplingRequested = false;
    std::int32_t m_sampleCount = 2;
    /// 0 for none.
    int m_multisampleFormat = 0;
    int m_dpi = 96;
    bool m_isBufferSwapEnabled = true;
    bool m_isOffscreen = false;
    std::unique_ptr<kxFramebufferRenderer> m_framebufferRenderer;

    kxOpenGLCamera m_camera;
    std::uint32_t m_animationDuration = 0;
    Point3d m_rotationCenter;
    bool m_isRotationCenterPointShown = false;
    bool m_isRotationCenterCrossShown = false;
    /// Zero until they are chosen.
    Point3d m_alignmentAxis;
    Point3d m_lockedUpAxis;
    Point2d m_lastPanDelta;
    kxViewHistory m_viewHistory{&m_camera};
    kxOpenGLActionServiceDefault m_defaultActionService{this};
    kxOpenGLActionServiceIntf* m_actionService = &m_defaultActionService;

    bool m_isDrawing = false;
    std::int64_t m_lastErrorCode = noError;
    std::array<kxLightSlot, 8> m_lights;
    kxSceneBackdrop m_backdrop{this};
    std::vector<RgbColor> m_crossColors{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    kxViewCube m_viewCube{this};
    kxScaleBar m_scaleBar{this};
    kxMeasurementGrid m_measurementGrid{this};
    std::map<CrossPosition, platform::Point> m_crossAnchors;
    bool m_isBorderShown = false;
    bool m_isMouseSelectedAreaShown = false;
    std::array<Point2d, 2> m_selectionCorners;
    std::map<kxstring, kxAutoPointer<kx3dGraphicObject>> m_texturedObjects;

    std::array<std::unique_ptr<BitmapFont>, 5> m_fonts;
    std::list<kxOverlayLineItem> m_overlayLines;
    std::list<kxOverlayLabelItem> m_overlayLabels;
    std::vector<kxObjectLabelRecord> m_labelRecords;
    std::map<kxstring, kxLabelStyle> m_labelStyles;
    /// The message in one line, in two and in three.
    std::vector<kxMessageLayout> m_messageLayouts;
    kxstring m_shownMessage;
    bool m_isOverlayScissorKept = true;

    /// While a recording runs, each frame is read into this picture, with its bottom row first. The
    /// lock guards it and the error against the threads of the recording.
    bool m_isRecording = false;
    platform::Picture m_videoFrame;
    std::optional<misc::kxException> m_captureError;
    std::mutex m_captureLock;
    std::shared_ptr<Recording> m_recording;
};

} // namespace mmedia
