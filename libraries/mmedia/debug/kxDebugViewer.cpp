/*
 * Keeps the state behind all debug drawing: the current properties, one saved colour, the view for
 * the next window and the store of collected objects. Adding wraps the geometry in a graphic
 * object, gives it the properties current at that moment and puts it into the store, so a later
 * change of colour or width applies just to what follows. The methods hold one lock while they
 * touch this state, and some call others that take it again, so it has to be a lock its owner may
 * take repeatedly. Show keeps it for as long as the window runs.
 */
#include "mmedia/debug/kxDebugViewer.h"

#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/shapes/kxTruncatedCone.h"
#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/mesh/kxTMesh.h"
#include "mmedia/debug/store/kx3dGraphicObjectCreator.h"
#include "mmedia/debug/window/kxViewDlg.h"
#include "mmedia/scene/objects/kx3dGeometryGraphic.h"

namespace debugTools
{

using namespace cadcam;
using misc::kxstring;
using mmedia::Point3d;

namespace
{

mmedia::kxGraphicObjectProperties GetSurfaceProperties(const mmedia::kxGraphicObjectProperties& current)
{
    constexpr float ambientIntensity = 0.3f;
    constexpr float shininess = 0.8f;
    constexpr float reflectionIntensity = 0.1f;
    // Begins with fresh properties and takes over just colour, transparency and the orientation
    // flag; line width and point size aren't carried over to surfaces.
    mmedia::kxGraphicObjectProperties properties;
    properties.SetMaterial({ambientIntensity,
                            current.GetColor(),
                            {},
                            shininess,
                            current.GetColor(),
                            current.GetMaterial().Transparency.Value,
                            reflectionIntensity,
                            {}});
    properties.SetFaceOrientationVisible(current.IsFaceOrientationVisible());
    return properties;
}

} // namespace

kxDebugViewer& kxDebugViewer::Instance()
{
    // Built by the first call; the language guarantees that this happens once even when several
    // threads arrive together.
    static kxDebugViewer viewer;
    return viewer;
}

void kxDebugViewer::AddPoint(const Pointer<kx3dPoint>& point)
{
    // Taken before m_currentProperties is passed on by reference, so no other thread can change
    // the properties until AddGeometry is done.
    const std::lock_guard guard(m_lock);
    AddGeometry(point, m_currentProperties);
}

void kxDebugViewer::AddLine(const Pointer<kx3dLine>& line)
{
    const std::lock_guard guard(m_lock);
    AddGeometry(line, m_currentProperties);
}

void kxDebugViewer::AddPolyLine(const Pointer<kx3dPolyLine>& polyLine)
{
    const std::lock_guard guard(m_lock);
    AddGeometry(polyLine, m_currentProperties);
}

void kxDebugViewer::AddGeometry(const Pointer<kx3dGeometry>& geometry,
                                const mmedia::kxGraphicObjectProperties& properties)
{
    const std::lock_guard guard(m_lock);
    const misc::kxAutoPointer graphic(new mmedia::kx3dGeometryGraphic(geometry));
    // The properties go to the graphic itself and also to the store along with it.
    graphic->SetProperties(properties);
    m_store.AddWithProperties(graphic, properties);
}

void kxDebugViewer::AddCylinder(const Pointer<kxCylinder>& cylinder)
{
    // No lock here, since AddSurface takes it before it touches shared state. The concrete type is
    // kept up to there, as the template needs it.
    AddSurface(cylinder);
}

void kxDebugViewer::AddSphere(const Pointer<kxSphere>& sphere)
{
    AddSurface(sphere);
}

void kxDebugViewer::AddTruncatedCone(const Pointer<kxTruncatedCone>& cone)
{
    AddSurface(cone);
}

void kxDebugViewer::AddMesh(const Pointer<kxTMesh>& mesh, bool showOrientation)
{
    // Has to span both steps: AddSurface reads the flag back from the current properties, and
    // another thread could otherwise change it in between.
    const std::lock_guard guard(m_lock);
    m_currentProperties.SetFaceOrientationVisible(showOrientation);
    AddSurface(mesh);
}

template <class Surface>
void kxDebugViewer::AddSurface(const misc::kxAutoPointer<Surface>& surface)
{
    const std::lock_guard guard(m_lock);
    mmedia::kx3dGraphicObjectCreator<float> creator;
    // The creator must know the object before the visit, and its result exists only after it. The
    // surface is dereferenced and must not be null.
    creator.SetObject(surface);
    surface->AcceptVisitor(creator);
    creator.GetResult()->SetProperties(GetSurfaceProperties(m_currentProperties));
    m_store.AddObject(creator.GetResult());
}

void kxDebugViewer::AddLabel(const kxstring& text, const kx3dPoint<float>& position, bool isSmall)
{
    const std::lock_guard guard(m_lock);
    // The label takes a copy of the current colour, so later calls of SetColor don't recolour it.
    m_store.AddLabel({position.GetPoint(), m_currentProperties.GetColor(), text, isSmall});
}

void kxDebugViewer::AddScreenLabel(const kxstring& text, const kx2dPoint<float>& position)
{
    const std::lock_guard guard(m_lock);
    m_store.AddScreenLabel({position.GetPoint(), m_currentProperties.GetColor(), text});
}

mmedia::RgbColor kxDebugViewer::GetColor() const
{
    const std::lock_guard guard(m_lock);
    return m_currentProperties.GetColor();
}

void kxDebugViewer::SetColor(const mmedia::RgbColor& color)
{
    const std::lock_guard guard(m_lock);
    m_currentProperties.SetColor(color);
}

void kxDebugViewer::SaveColor()
{
    const std::lock_guard guard(m_lock);
    // A second save overwrites the first: after saving red and then blue, each restore gives blue.
    m_savedColor = m_currentProperties.GetColor();
}

void kxDebugViewer::RestoreColor()
{
    const std::lock_guard guard(m_lock);
    // The slot keeps its colour, so restoring can be repeated.
    m_currentProperties.SetColor(m_savedColor);
}

void kxDebugViewer::SetLineWidth(double width)
{
    const std::lock_guard guard(m_lock);
    // Zero, negative values and NaN fail this comparison and leave the width as it was.
    if (width > 0)
        m_currentProperties.SetLineWidth(width);
}

void kxDebugViewer::SetPointSize(double size)
{
    const std::lock_guard guard(m_lock);
    if (size > 0)
        m_currentProperties.SetPointSize(size);
}

void kxDebugViewer::SetTransparency(double transparency)
{
    const std::lock_guard guard(m_lock);
    // The material checks the range; if it throws, the guard still releases the lock.
    m_currentProperties.GetMaterial().SetTransparency(static_cast<float>(transparency));
}

void kxDebugViewer::SetGroup(const kxstring& name, bool visible)
{
    const std::lock_guard guard(m_lock);
    m_store.SetCurrentGroup(name, visible);
}

kxstring kxDebugViewer::GetGroup() const
{
    const std::lock_guard guard(m_lock);
    return m_store.GetCurrentGroupName();
}

bool kxDebugViewer::RemoveGroup(const kxstring& name)
{
    const std::lock_guard guard(m_lock);
    return m_store.RemoveGroup(name);
}

void kxDebugViewer::RemoveAllGroups()
{
    const std::lock_guard guard(m_lock);
    m_store.RemoveAllGroups();
}

void kxDebugViewer::HideAllGroups()
{
    const std::lock_guard guard(m_lock);
    m_store.SetAllGroupsVisible(false);
}

void kxDebugViewer::ShowAllGroups()
{
    const std::lock_guard guard(m_lock);
    m_store.SetAllGroupsVisible(true);
}

void kxDebugViewer::SetEnabled(bool showEnabled, bool collectEnabled)
{
    const std::lock_guard guard(m_lock);
    // The two switches are independent: this one is asked by Show, the other by the store when
    // something is added.
    m_showEnabled = showEnabled;
    m_store.SetCollectEnabled(collectEnabled);
}

bool kxDebugViewer::IsShowEnabled() const
{
    const std::lock_guard guard(m_lock);
    return m_showEnabled;
}

void kxDebugViewer::SetView(const Point3d& target, const Point3d& direction, float distance)
{
    const std::lock_guard guard(m_lock);
    // Only these three fields change. A rotation or a snapshot asked for by RequestSnapshot stays
    // pending.
    m_pendingView.target = target;
    m_pendingView.direction = direction;
    m_pendingView.distance = distance;
}

void kxDebugViewer::RequestSnapshot(const Point3d& target, double distance, bool snapshot, const kxstring& text,
                                    const Point3d& direction, const Point3d& rotation)
{
    const std::lock_guard guard(m_lock);
    // Replaces the whole pending view, unlike SetView, so nothing of an earlier request remains.
    // The values are matched by position and must follow the order of the fields.
    m_pendingView = {target, direction, static_cast<float>(distance), rotation, true, snapshot, text};
}

void kxDebugViewer::Show(bool fitOnOpen, bool listenToExternalWindow, const kxstring& titleSuffix)
{
    // Held until the user closes the window, so other threads that add or change something wait
    // for that long. Calls made on this thread while the window runs still get through.
    const std::lock_guard guard(m_lock);
    const kxstring title = L"Quillark Debug Viewer";
    // With showing disabled nothing opens and the collected objects stay in the store. The colon
    // appears in the title only with a suffix.
    if (m_showEnabled)
        kxViewDlg::Run(titleSuffix.empty() ? title : title + L": " + titleSuffix, fitOnOpen, listenToExternalWindow);
}

} // namespace debugTools
