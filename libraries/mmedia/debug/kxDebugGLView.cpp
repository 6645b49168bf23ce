/*
 * Forwards the calls for the window, the view, groups and texts to the one kxDebugViewer, which
 * holds the state and does the locking. What happens here is mostly conversion: coordinates of
 * either type become the viewer's float points, and positions in the plane get a height. Since
 * each forwarded call locks for itself, a sequence of calls isn't one step for other threads.
 */
#include "mmedia/debug/kxDebugGLView.h"

#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "mmedia/debug/kxDebugViewer.h"

namespace debugTools::kxDebugGLView
{

using namespace cadcam;
using misc::kxstring;
using mmedia::Point3d;

void Show(bool fitOnOpen, bool listenToExternalWindow, const kxstring& titleSuffix)
{
    kxDebugViewer::Instance().Show(fitOnOpen, listenToExternalWindow, titleSuffix);
}

void SetEnabled(bool showEnabled, bool collectEnabled)
{
    kxDebugViewer::Instance().SetEnabled(showEnabled, collectEnabled);
}

void Reset()
{
    // Line width, point size, transparency and the decoration options keep their values, and the
    // label numbers run on.
    kxDebugViewer::Instance().RemoveAllGroups();
    SetColor(1, 1, 1);
    ResetGradient();
}

template <class T>
void SetView(const kxTPoint3d<T>& target, const kxTPoint3d<T>& direction, float distance)
{
    kxDebugViewer::Instance().SetView(Point3d(target), Point3d(direction), distance);
}

template <class T>
void SetSnapshotView(const kxTPoint3d<T>& target, double distance, bool snapshot, const kxstring& snapshotText,
                     const kxTPoint3d<T>& direction, const kxTPoint3d<T>& rotation)
{
    // The viewer takes the rotation in steps and not in degrees: 90 degrees about an axis become
    // 450.
    constexpr T stepsPerDegree = 5;
    kxDebugViewer::Instance().RequestSnapshot(Point3d(target), distance, snapshot, snapshotText, Point3d(direction),
                                              Point3d(rotation * stepsPerDegree));
}

kxstring GetGroup()
{
    // Returns a copy of the name, which can be given back to SetGroup to return to this group
    // after drawing into another.
    return kxDebugViewer::Instance().GetGroup();
}

void SetGroup(const kxstring& name, bool visible)
{
    kxDebugViewer::Instance().SetGroup(name, visible);
}

bool RemoveGroup(const kxstring& name)
{
    return kxDebugViewer::Instance().RemoveGroup(name);
}

void HideAllGroups()
{
    kxDebugViewer::Instance().HideAllGroups();
}

void ShowAllGroups()
{
    kxDebugViewer::Instance().ShowAllGroups();
}

template <class T>
void AddText(const kxstring& text, const kxTPoint3d<T>& position)
{
    kxDebugViewer::Instance().AddLabel(text, kx3dPoint<float>(Point3d(position)));
}

template <class T>
void AddText(const kxstring& text, const kxTPoint2d<T>& position, double z)
{
    // The height is narrowed to T, and the text then goes the same way as one in space.
    AddText(text, kxTPoint3d<T>(position, T(z)));
}

template <class T>
void AddScreenText(const kxstring& text, const kxTPoint2d<T>& position)
{
    // These coordinates are pixels of the view and not places in the scene, so they have no z.
    kxDebugViewer::Instance().AddScreenLabel(text,
                                             kx2dPoint<float>(mmedia::Point2d(float(position.x), float(position.y))));
}

// Lists what other files can link; a template added above needs a line here, or its callers fail
// to link.
#define KX_INSTANTIATE(T)                                                                                              \
    template void SetView(const kxTPoint3d<T>&, const kxTPoint3d<T>&, float);                                          \
    template void SetSnapshotView(const kxTPoint3d<T>&, double, bool, const kxstring&, const kxTPoint3d<T>&,           \
                                  const kxTPoint3d<T>&);                                                               \
    template void AddText(const kxstring&, const kxTPoint3d<T>&);                                                      \
    template void AddText(const kxstring&, const kxTPoint2d<T>&, double);                                              \
    template void AddScreenText(const kxstring&, const kxTPoint2d<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace debugTools::kxDebugGLView
