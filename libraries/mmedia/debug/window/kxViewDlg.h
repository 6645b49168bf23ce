#pragma once

#include "mmedia/debug/kxDebugViewer.h"
#include "mmedia/debug/receiver/RecordReceiver.h"
#include "platform/view/Controls.h"

#include <set>

namespace mmedia
{
class kxGLPluginInteractor;
class kxOpenGLInteractiveArena;
} // namespace mmedia

namespace debugTools
{

/// One showing of the debug viewer's window: a column of buttons and the list of groups on the left, the view on the
/// right. Each showing opens where the last has closed. All of it runs on the thread that holds the viewer's lock.
class kxViewDlg
{
public:
    /// What the buttons and the list send.
    enum class Command
    {
        ObjectList = 10,
        Skip = 11,
        Front = 12,
        Back = 13,
        Top = 14,
        Bottom = 15,
        Right = 16,
        Left = 17,
        Iso = 18,
        Fit = 19,
        Min = 20,
        ShowAll = 21,
        HideAll = 22,
        ListChange = 101
    };

    /// Returns 1 when the user has closed the window, or a pending snapshot has been taken in its place. Throws
    /// misc::kxException without a display, and when that is lost.
    static int Run(const misc::kxstring& title, bool fitOnOpen, bool listenToExternalWindow);

private:
    /// What one showing leaves to the next.
    struct Memory
    {
        platform::Rect outerRect;
        /// A window manager tells the size of its frame only once the window is there.
        platform::Point clientSize;
        bool objectListOpen = true;
        std::uint64_t snapshotCounter = 1;
    };

    static constexpr int buttonsWidth = 50;
    static constexpr int objectListWidth = 225;

    static Memory& GetMemory();

    kxViewDlg();
    ~kxViewDlg();

    // The window: kxViewDlg.cpp
    void OnInitDialog(const misc::kxstring& title, bool fitOnOpen);
    void CreateArena();
    void CreateInteractor();
    void ApplyPendingView();
    void TakeSnapshot();
    void DialogProc(std::uint32_t message, std::uint64_t w);
    void RememberPlace();
    void Layout();
    void SetInArena(kxViewerGroup& group, bool isIn);
    void EmptyArena();
    /// With every group, also the hidden ones.
    void RefreshScene();

    // The panel: ViewDlgPanel.cpp
    void CreateToolbar();
    void CreateObjectList();
    void LayoutPanel(int width, int height);
    void OnCommand(Command command);
    void OnObjectListChange();
    void SetAllGroupsShown(bool areShown);
    void ToggleObjectList();
    void OnSkip();
    void OnMin();

    // Other processes: ViewDlgListening.cpp
    void StartListening();
    void OnTimer();
    bool IsRecordWaiting();
    void TakeRecord(const kxDebugExtWindowRecord& record);
    void PollAfter(std::chrono::milliseconds period);

    kxDebugViewer& m_viewer = kxDebugViewer::Instance();
    Memory& m_memory = GetMemory();

    // Each ends before what it stands on.
    platform::Window m_window;
    platform::Window m_drawingArea;
    std::optional<platform::ButtonPanel> m_toolbar;
    std::optional<platform::ListBox> m_objectList;
    std::unique_ptr<mmedia::kxOpenGLInteractiveArena> m_arena;
    std::unique_ptr<mmedia::kxGLPluginInteractor> m_interactor;
    std::set<kxViewerGroup*> m_groupsInArena;

    kxDebugExtWindowChannel m_channel;
    RecordReceiver m_receiver;
    std::chrono::milliseconds m_pollPeriod{};
};

} // namespace debugTools
