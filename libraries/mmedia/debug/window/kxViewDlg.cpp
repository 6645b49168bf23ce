/*
 * Runs one showing of the viewer's window, or renders a pending snapshot in its place. Run builds
 * the dialog, OnInitDialog puts panel, arena and interactor together, and from then on DialogProc
 * turns window messages into calls until a close message ends the modal loop. The static Memory
 * carries place, panel state and snapshot counter from one showing to the next. SetInArena is the
 * one path by which groups enter the arena, and m_groupsInArena records which are in.
 */
#include "mmedia/debug/window/kxViewDlg.h"

#include "misc/input/threads/kxEnhancedWinTimer.h"
#include "misc/math/kxFloatExceptionGuard.h"
#include "mmedia/arena/kxOpenGLInteractiveArena.h"
#include "mmedia/input/kxGLPluginInteractor.h"
#include "mmedia/input/view/kxViewCubeInputHandler.h"
#include "platform/Messages.h"

namespace debugTools
{

using misc::kxstring;
using platform::Rect;

namespace
{

constexpr int closed = 1;

Rect MakeRect(const platform::Point& corner, const platform::Point& size)
{
    return {corner.x, corner.y, corner.x + size.x, corner.y + size.y};
}

/// Nearly all of the monitor.
Rect GetFirstPlace()
{
    // On a monitor of 1920 by 1080 at the origin, the corner is (38, 118) and the size 1805 by
    // 918, as the fractions are cut off.
    const Rect monitor = platform::GetPrimaryMonitor();
    const int width = monitor.GetWidth(), height = monitor.GetHeight();
    return MakeRect({monitor.left + int(width * 0.02), monitor.top + int(height * 0.11)},
                    {width - int(width * 0.06), height - int(height * 0.15)});
}

// Half of the window's size goes to either side of zero: 1800 by 900 gives -900 to 900 across and
// -450 to 450 upwards.
mmedia::kxOpenGLCamera GetFirstCamera(const Rect& window)
{
    constexpr float depth = 100000;
    const float right = float(window.GetWidth()) / 2;
    const float top = float(window.GetHeight()) / 2;
    return {{}, -right, right, -top, top, -depth, depth};
}

} // namespace

int kxViewDlg::Run(const kxstring& title, bool fitOnOpen, bool listenToExternalWindow)
try
{
    // Graphics drivers die of the floating-point exceptions that a host may have unmasked.
    const misc::kxFloatExceptionGuard silence(false);
    // The dialog is created after the guard and so destroyed before it, which keeps the guard in
    // force while the window and the arena are torn down.
    kxViewDlg dialog;
    // A snapshot needs neither toolbar nor interactor nor modal loop, so this way skips
    // OnInitDialog and StartListening.
    if (dialog.m_viewer.GetPendingView().isSnapshotPending)
    {
        dialog.TakeSnapshot();
        return closed;
    }
    if (listenToExternalWindow)
        dialog.StartListening();
    dialog.OnInitDialog(title, fitOnOpen);
    return dialog.m_window.RunModal();
}
catch (const platform::ServiceError& error)
{
    // Callers are promised misc::kxException, so a failure of the platform is translated, whether
    // it comes from the constructor or from the modal loop.
    throw misc::kxException(0, error.what());
}

// The place is worked out at the first call and then kept for the life of the process. Until
// RememberPlace has run, the client size equals the outer size.
kxViewDlg::Memory& kxViewDlg::GetMemory()
{
    static Memory memory = [](const Rect& place) {
        return Memory{place, {place.GetWidth(), place.GetHeight()}};
    }(GetFirstPlace());
    return memory;
}

// The corner comes from the outer rectangle, but the size from the client area. m_memory has to
// stay declared before m_window, because members are initialised in the order of declaration.
kxViewDlg::kxViewDlg()
    : m_window(nullptr, MakeRect({m_memory.outerRect.left, m_memory.outerRect.top}, m_memory.clientSize)),
      m_drawingArea(&m_window, m_window.GetClientRect())
{
}

kxViewDlg::~kxViewDlg()
{
    // The procedure holds this pointer. It is taken off first, so that messages sent while the
    // members are destroyed don't reach DialogProc.
    m_window.SetProcedure({});
    m_channel.Close();
}

// The order matters: the interactor uses the arena's action service, Layout uses toolbar, list and
// arena, and fitting comes after the pending view so that it acts on that view.
void kxViewDlg::OnInitDialog(const kxstring& title, bool fitOnOpen)
{
    CreateToolbar();
    CreateArena();
    CreateInteractor();
    Layout();
    ApplyPendingView();
    if (fitOnOpen)
        m_arena->FitAll(false);

    // Set once the parts exist, because a size or paint message goes straight to the arena.
    m_window.SetProcedure(
        [this](platform::Window*, std::uint32_t message, std::uint64_t w, std::int64_t)
        {
            DialogProc(message, w);
            return std::intptr_t(0);
        });
    m_window.SetTitle(title);
    m_drawingArea.Show();
    m_drawingArea.Focus();
    m_window.Show();
}

void kxViewDlg::CreateArena()
{
    constexpr mmedia::RgbColor black{0, 0, 0};
    constexpr mmedia::RgbColor white{1, 1, 1};
    constexpr double smoothAngle = 1;
    m_arena = std::make_unique<mmedia::kxOpenGLInteractiveArena>(&m_drawingArea);
    m_arena->SetBackgroundColor(black);
    m_arena->SetOverlayColor(white);
    m_arena->ShowOriginMarkers(false);
    m_arena->SetMeasurementUnit(mmedia::kxSceneSettings::unknown);
    m_arena->SetMultisamplingRequested(true);
    m_arena->SetSmoothAngle(smoothAngle);
    m_arena->InitializeContext(nullptr);

    mmedia::kxOpenGLLight light(black, white, white);
    // In OpenGL a fourth component of 0 makes the position a direction, so the light comes from
    // infinitely far away.
    light.Position = {1, 3, 2, 0};
    light.AttachedToCamera = true;
    m_arena->AddLight(light);
    m_arena->SetCamera(GetFirstCamera(m_memory.outerRect), false);

    for (const auto& group : m_viewer.GetStore().GetGroups())
        SetInArena(*group, group->visible);
}

void kxViewDlg::CreateInteractor()
{
    // Ticks reach the drawing area, not the main window, and each moves the rotation on by one
    // step.
    m_drawingArea.SetProcedure(
        [this](platform::Window*, std::uint32_t message, std::uint64_t, std::int64_t)
        {
            if (message == misc::kxEnhancedWinTimer::tickMessage)
                m_arena->GetActionService()->RotateStep();
            return std::intptr_t(0);
        });
    // The service comes from the arena, so this pointer gives up ownership before the interactor
    // receives it.
    misc::kxAutoPointer service(m_arena->GetActionService());
    service.ReleaseOwnership();
    m_interactor = std::make_unique<mmedia::kxGLPluginInteractor>(m_drawingArea);
    m_interactor->Initialize(service, m_drawingArea);
    m_interactor->AddScreenInputHandler(
        misc::kxAutoPointer(new mmedia::kxViewCubeInputHandler(&m_arena->GetViewCube())));
}

void kxViewDlg::ApplyPendingView()
{
    // It comes back once it has proved possible, or no window would ever open again.
    kxPendingView view = std::exchange(m_viewer.GetPendingView(), {});
    // Kept for the way back, since SetView may have succeeded when RotateView throws.
    const mmedia::kxOpenGLCamera before = m_arena->GetCamera();
    try
    {
        // A distance of 0 means that no view is set, and the first camera stays. The direction
        // goes in as a copy, so the view that is stored again is unchanged.
        if (mmedia::Point3d direction = view.direction; view.distance != 0)
            m_arena->SetView(view.target, direction, view.distance, false);
        // The rotation is used once: the view goes back with the flag cleared, so the next window
        // has the same target, direction and distance without turning again.
        if (std::exchange(view.isRotationPending, false))
            m_arena->RotateView(view.rotation.x, view.rotation.y, view.rotation.z);
        m_viewer.GetPendingView() = view;
    }
    catch (const misc::kxException& error)
    {
        m_arena->SetCamera(before, false);
        platform::WriteDebugOutput(L"The debug viewer can't take the view that was set: " + error.GetFullMessage() +
                                   L"\n");
    }
}

void kxViewDlg::TakeSnapshot()
{
    // A request that fails is used up as well, or no window would ever open again.
    m_viewer.GetPendingView().isSnapshotPending = false;
    kxPendingView view = m_viewer.GetPendingView();
    // The text is put in front as it is, so a folder has to end in its separator. The counter
    // lives in Memory: the first snapshot ends in DebugView-1.gif, the next in DebugView-2.gif,
    // also when one couldn't be written.
    const kxstring file =
        view.snapshotText + L"DebugView-" + kxstring(std::to_wstring(m_memory.snapshotCounter++)) + L".gif";

    CreateArena();
    m_arena->SetView(view.target, view.direction, view.distance, false);
    m_arena->RotateView(view.rotation.x, view.rotation.y, view.rotation.z);
    if (!m_arena->RenderOffscreen(file, m_memory.outerRect.GetWidth(), m_memory.outerRect.GetHeight(), L"image/gif"))
        platform::WriteDebugOutput(L"The debug viewer couldn't write " + file + L"\n");
}

void kxViewDlg::DialogProc(std::uint32_t message, std::uint64_t w)
{
    switch (message)
    {
    case platform::message::command:
        // The low 16 bits hold the control's id: 0x1000A gives 10, which is ObjectList.
        return OnCommand(Command(w & 0xFFFF));
    case platform::message::timer:
        return OnTimer();
    case platform::message::size:
        RememberPlace();
        return Layout();
    case platform::message::move:
        return RememberPlace();
    case platform::message::paint:
        return m_arena->Draw(true);
    case platform::message::close:
        RememberPlace();
        return m_window.EndModal(closed);
    }
}

void kxViewDlg::RememberPlace()
{
    m_memory.outerRect = m_window.GetOuterRect();
    m_memory.clientSize = {m_window.GetClientRect().right, m_window.GetClientRect().bottom};
}

// The drawing area is moved before the arena is resized, because the arena takes its size from it.
// In a client area 1000 wide with the list open, the panel takes 275 and the view 725.
void kxViewDlg::Layout()
{
    const int panelWidth = buttonsWidth + (m_memory.objectListOpen ? objectListWidth : 0);
    Rect area = m_window.GetClientRect();
    area.left = panelWidth;
    LayoutPanel(panelWidth, area.bottom);
    m_drawingArea.Move(area);
    m_arena->Resize(m_drawingArea.GetClientRect().right, m_drawingArea.GetClientRect().bottom);
    m_window.Invalidate();
}

// Does nothing when the group is already as wanted, so repeated calls don't add anything twice.
// Removal walks through what the group holds now; an object dropped from a shown group in the
// meantime would be left in the arena.
void kxViewDlg::SetInArena(kxViewerGroup& group, bool isIn)
{
    if (isIn == m_groupsInArena.contains(&group))
        return;
    const auto place = [&](mmedia::kx3dGraphicObject* object)
    { isIn ? m_arena->AddGraphicObject(object, {}) : m_arena->RemoveGraphicObject(object, false); };
    for (const auto& object : group.objects)
        place(object.Get());
    for (mmedia::kxContainerObject& container : group.containers)
        place(&container);
    for (const mmedia::kxOverlayLabelItem& label : group.labels)
        isIn ? m_arena->AddOverlayLabel(label) : m_arena->RemoveOverlayLabel(label);
    for (const mmedia::kxOverlayLineItem& label : group.screenLabels)
        isIn ? m_arena->AddOverlayLine(label) : m_arena->RemoveOverlayLine(label);

    if (isIn)
        m_groupsInArena.insert(&group);
    else
        m_groupsInArena.erase(&group);
    m_window.Invalidate();
}

void kxViewDlg::EmptyArena()
{
    // One by one, the arena would measure all that are left after each.
    m_arena->RemoveAllGraphicObjects(false);
    // Still needed after the bulk removal: it takes out the overlay labels and lines and clears
    // m_groupsInArena, without which SetInArena would refuse to add the groups again.
    for (const auto& group : m_viewer.GetStore().GetGroups())
        SetInArena(*group, false);
}

// Emptying first is what makes new content appear, as SetInArena skips a group that is already in.
// The visible flags are neither read nor changed.
void kxViewDlg::RefreshScene()
{
    EmptyArena();
    for (const auto& group : m_viewer.GetStore().GetGroups())
        SetInArena(*group, true);
}

} // namespace debugTools
