#pragma once

#include "cadcam/geometry/plane/Visitors2d.h"
#include "mmedia/debug/store/kxViewerGroupStore.h"

#include <mutex>

namespace debugTools
{

/// How the window's camera stands when it opens.
struct kxPendingView
{
    mmedia::Point3d target;
    mmedia::Point3d direction;
    float distance = 0;       ///< 0 for the default camera
    mmedia::Point3d rotation; ///< in fifths of a degree
    bool isRotationPending = false;
    bool isSnapshotPending = false;
    misc::kxstring snapshotText;
};

/// The process's one debug viewer, behind the functions of kxDebugGLView: the groups, the properties that the next
/// object gets, and the view for the next window. Every operation takes its recursive lock, and Show keeps that for
/// as long as the window is open.
class kxDebugViewer
{
public:
    template <template <class> class Object>
    using Pointer = misc::kxAutoPointer<Object<float>>;

    static kxDebugViewer& Instance();

    /// What is added is shared. Points and curves get all of the current properties.
    void AddPoint(const Pointer<cadcam::kx3dPoint>& point);
    void AddLine(const Pointer<cadcam::kx3dLine>& line);
    void AddPolyLine(const Pointer<cadcam::kx3dPolyLine>& polyLine);
    /// Surfaces get a material of the current colour and transparency.
    void AddCylinder(const Pointer<cadcam::kxCylinder>& cylinder);
    void AddSphere(const Pointer<cadcam::kxSphere>& sphere);
    void AddTruncatedCone(const Pointer<cadcam::kxTruncatedCone>& cone);
    void AddMesh(const Pointer<cadcam::kxTMesh>& mesh, bool showOrientation);
    /// With other properties than the current ones.
    void AddGeometry(const Pointer<cadcam::kx3dGeometry>& geometry,
                     const mmedia::kxGraphicObjectProperties& properties);
    void AddLabel(const misc::kxstring& text, const cadcam::kx3dPoint<float>& position, bool isSmall = false);
    void AddScreenLabel(const misc::kxstring& text, const cadcam::kx2dPoint<float>& position);

    mmedia::RgbColor GetColor() const;
    void SetColor(const mmedia::RgbColor& color);
    void SaveColor();
    void RestoreColor();
    void SetLineWidth(double width);
    void SetPointSize(double size);
    void SetTransparency(double transparency);

    void SetGroup(const misc::kxstring& name, bool visible);
    misc::kxstring GetGroup() const;
    bool RemoveGroup(const misc::kxstring& name);
    void RemoveAllGroups();
    void HideAllGroups();
    void ShowAllGroups();
    void SetEnabled(bool showEnabled, bool collectEnabled);
    bool IsShowEnabled() const;

    void SetView(const mmedia::Point3d& target, const mmedia::Point3d& direction, float distance);
    void RequestSnapshot(const mmedia::Point3d& target, double distance, bool snapshot, const misc::kxstring& text,
                         const mmedia::Point3d& direction, const mmedia::Point3d& rotation);
    void Show(bool fitOnOpen, bool listenToExternalWindow, const misc::kxstring& titleSuffix);

    /// For the window, whose thread holds the lock.
    kxViewerGroupStore& GetStore() { return m_store; }
    kxPendingView& GetPendingView() { return m_pendingView; }

private:
    kxDebugViewer() = default;

    template <class Surface>
    void AddSurface(const misc::kxAutoPointer<Surface>& surface);

    mutable std::recursive_mutex m_lock;
    kxViewerGroupStore m_store;
    mmedia::kxGraphicObjectProperties m_currentProperties;
    mmedia::RgbColor m_savedColor{0.5f, 0.5f, 0.5f};
    kxPendingView m_pendingView;
    bool m_showEnabled = true;
};

} // namespace debugTools
