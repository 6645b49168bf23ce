/*
 * Builds and serves the panel left of the view: buttons made from one table, and a list with a row
 * for each group that the store held when the window was built. What the user does there arrives
 * in OnCommand, which turns the camera, resizes or closes the window, or changes which groups are
 * shown. A group's visibility is held in the list row, in its flag and in the arena, and the
 * handlers here update them together. CreateToolbar comes first, since the list sits in the
 * toolbar's window.
 */
#include "mmedia/debug/window/kxViewDlg.h"

#include "mmedia/arena/kxOpenGLInteractiveArena.h"
#include "mmedia/input/view/StandardViews.h"

#include <algorithm>

namespace debugTools
{

namespace
{

using Command = kxViewDlg::Command;
using platform::ButtonPanel;
namespace standardView = mmedia::standardView;

// A button without a view needs its own case in OnCommand, because the default branch there
// dereferences the view of the button it finds.
struct Button
{
    Command command;
    const wchar_t* text;
    const mmedia::StandardView* view = nullptr;
};

constexpr Button buttons[] = {{Command::Skip, L"Skip"},
                              {Command::Front, L"Front", &standardView::front},
                              {Command::Back, L"Back", &standardView::back},
                              {Command::Top, L"Top", &standardView::top},
                              {Command::Bottom, L"Bottom", &standardView::bottom},
                              {Command::Right, L"Right", &standardView::right},
                              {Command::Left, L"Left", &standardView::left},
                              {Command::Iso, L"Iso", &standardView::isometric},
                              {Command::Fit, L"Fit"},
                              {Command::Min, L"Min"},
                              {Command::ObjectList, L">>"},
                              {Command::ShowAll, L"Show all"},
                              {Command::HideAll, L"Hide all"}};

constexpr int margin = 5;
constexpr int listTop = 20;
constexpr int listHeight = 360;

} // namespace

void kxViewDlg::CreateToolbar()
{
    // The width leaves room for the view even with the list open: 50 + 225 + 100 = 375. The height
    // fits the 13 buttons of the table.
    constexpr int narrowestView = 100;
    m_window.SetMinimumSize(
        {buttonsWidth + objectListWidth + narrowestView, int(std::size(buttons)) * ButtonPanel::buttonHeight});

    m_toolbar.emplace(m_window, platform::Rect(), buttonsWidth);
    for (const Button& button : buttons)
        m_toolbar->AddButton(int(button.command), button.text,
                             button.command == Command::ObjectList ? ButtonPanel::Kind::Check
                                                                   : ButtonPanel::Kind::Push);
    // The state comes from the previous showing, and Layout reads the same flag, so button and
    // panel agree from the start.
    m_toolbar->SetChecked(int(Command::ObjectList), m_memory.objectListOpen);
    m_toolbar->AddLabel({buttonsWidth + margin, 2, buttonsWidth + objectListWidth, listTop - 2}, L"Objects:");
    CreateObjectList();
}

void kxViewDlg::CreateObjectList()
{
    m_objectList.emplace(m_toolbar->GetWindow(), platform::Rect(), int(Command::ListChange));
    // Rows are added in the order of the store, so a row number is also a group's index;
    // OnObjectListChange relies on that.
    for (const auto& group : m_viewer.GetStore().GetGroups())
    {
        m_objectList->Add(group->name);
        m_objectList->Select(m_objectList->GetCount() - 1, group->visible);
    }
}

// The list lies at x from 55 to 270 and ends at y = 380, or 5 above the bottom if that is higher:
// a height of 300 gives 295. With the list closed the panel is 50 wide, so the list falls outside
// it and needn't be hidden.
void kxViewDlg::LayoutPanel(int width, int height)
{
    m_toolbar->GetWindow().Move({0, 0, width, height});
    // In a low window the list scrolls, so that its last rows can be reached.
    m_objectList->GetWindow().Move({buttonsWidth + margin, listTop, buttonsWidth + objectListWidth - margin,
                                    std::min(listTop + listHeight, height - margin)});
}

void kxViewDlg::OnCommand(Command command)
{
    switch (command)
    {
    case Command::ObjectList:
        return ToggleObjectList();
    case Command::Skip:
        return OnSkip();
    case Command::Fit:
        return m_arena->FitAll(true);
    case Command::Min:
        return OnMin();
    case Command::ShowAll:
    case Command::HideAll:
        return SetAllGroupsShown(command == Command::ShowAll);
    case Command::ListChange:
        return OnObjectListChange();
    // The view buttons end up here. The others in the table have a case above, so the view isn't
    // null, and an unknown command matches no button and does nothing.
    default:
        for (const Button& button : buttons)
            if (button.command == command)
                m_arena->LookFromDirection(button.view->direction, button.view->up, true);
    }
}

void kxViewDlg::OnObjectListChange()
{
    // No group goes while the window is open, and one that comes has no row.
    for (int row = 0; row < m_objectList->GetCount(); ++row)
    {
        kxViewerGroup& group = *m_viewer.GetStore().GetGroups()[static_cast<std::size_t>(row)];
        // The exchange stores the row's state in the group and yields the old one, so the arena is
        // touched just for rows that have changed.
        if (const bool isSelected = m_objectList->IsSelected(row);
            std::exchange(group.visible, isSelected) != isSelected)
            SetInArena(group, group.visible);
    }
}

// The arena is rebuilt or emptied as a whole here, instead of going through the rows. Showing also
// brings in groups that came after the list was filled and have no row.
void kxViewDlg::SetAllGroupsShown(bool areShown)
{
    m_objectList->Select(platform::ListBox::allRows, areShown);
    m_viewer.GetStore().SetAllGroupsVisible(areShown);
    areShown ? RefreshScene() : EmptyArena();
}

void kxViewDlg::ToggleObjectList()
{
    // The flag has to be stored before Layout, which derives the panel's width from it: 275 when
    // open, 50 when closed.
    m_memory.objectListOpen = m_toolbar->IsChecked(int(Command::ObjectList));
    Layout();
}

void kxViewDlg::OnSkip()
{
    m_viewer.SetEnabled(false, false);
    // Closing by message takes the same path as closing by the user, so DialogProc still remembers
    // the place and ends the modal loop.
    m_window.Send(platform::message::close);
}

void kxViewDlg::OnMin()
{
    // The size is that of the outer window, whose top left corner stays: a window at (100, 50)
    // ends at (600, 510).
    constexpr platform::Point size{500, 460};
    const platform::Rect outer = m_window.GetOuterRect();
    m_window.Move({outer.left, outer.top, outer.left + size.x, outer.top + size.y});
}

} // namespace debugTools
