/*
 * Implements buttons, labels and a scrolling list on plain child windows. The base class routes
 * the messages of its window: a paint gets a fresh canvas that is shown afterwards, the others go
 * to OnMessage. A click changes the state first and then sends a command, so the parent finds the
 * new state when it asks. The list breaks its rows into lines on demand and keeps these until a
 * text or the size changes; scrolling, painting and finding the clicked row all count in lines.
 */
#include "platform/view/Controls.h"

#include "platform/view/Canvas.h"

#include <algorithm>
#include <utility>

namespace platform
{

namespace
{

constexpr int textHeight = 13;
constexpr int scrollBarWidth = 12;
constexpr int linesPerNotch = 3;
constexpr int indent = 3; ///< of the rows of a list

constexpr Canvas::Color black = 0x000000;
constexpr Canvas::Color white = 0xFFFFFF;
constexpr Canvas::Color panelGrey = 0xF0F0F0;
constexpr Canvas::Color buttonGrey = 0xE1E1E1;
constexpr Canvas::Color borderGrey = 0xADADAD;
constexpr Canvas::Color pressedBlue = 0xCCE4F7;
constexpr Canvas::Color selectionBlue = 0x0078D7;

} // namespace

Control::Control(Window& parent, const Rect& rect)
    : m_parent(parent), m_window(&parent, rect), m_font(L"Arial", textHeight, Font::normal)
{
    // The procedure holds "this", so a control must stay at its address while its window is in
    // use.
    m_window.SetProcedure(
        [this](Window*, std::uint32_t message, std::uint64_t w, std::int64_t l)
        {
            if (message == message::paint)
            {
                Canvas canvas(m_window, panelGrey);
                Paint(canvas);
                canvas.Show();
            }
            else
                OnMessage(message, w, l);
            return std::intptr_t(0);
        });
    m_window.Show();
}

ButtonPanel::ButtonPanel(Window& parent, const Rect& rect, int buttonWidth)
    : Control(parent, rect), m_buttonWidth(buttonWidth)
{
}

void ButtonPanel::AddButton(int id, std::wstring text, Kind kind)
{
    // The rectangle is one pixel shorter than the step between buttons, which leaves a gap: the
    // third spans 48 to 71, the fourth starts at 72.
    const int top = static_cast<int>(m_buttons.size()) * buttonHeight;
    m_buttons.push_back({id, std::move(text), kind, {0, top, m_buttonWidth, top + buttonHeight - 1}});
    m_window.Invalidate();
}

void ButtonPanel::AddLabel(const Rect& rect, std::wstring text)
{
    m_labels.emplace_back(rect, std::move(text));
    m_window.Invalidate();
}

bool ButtonPanel::IsChecked(int id) const
{
    const auto button = std::ranges::find(m_buttons, id, &Button::id);
    return button != m_buttons.end() && button->isChecked;
}

void ButtonPanel::SetChecked(int id, bool isChecked)
{
    // Push buttons stay unchecked whatever is asked, which lets OnMessage flip a button without
    // looking at its kind.
    for (Button& button : m_buttons)
        if (button.id == id && button.kind == Kind::Check)
            button.isChecked = isChecked;
    m_window.Invalidate();
}

std::optional<int> ButtonPanel::FindButton(const Point& point) const
{
    for (const Button& button : m_buttons)
        if (button.rect.Contains(point))
            return button.id;
    return std::nullopt;
}

void ButtonPanel::Paint(Canvas& canvas) const
{
    for (const Button& button : m_buttons)
    {
        const bool isDown = button.isChecked || m_pressed == button.id;
        canvas.Frame(button.rect, isDown ? selectionBlue : borderGrey, isDown ? pressedBlue : buttonGrey);
        const int indent = (button.rect.GetWidth() - Canvas::GetWidth(button.text, m_font)) / 2;
        canvas.Write(button.rect, indent, button.text, m_font, black);
    }
    for (const auto& [rect, text] : m_labels)
        canvas.Write(rect, 0, text, m_font, black);
}

void ButtonPanel::OnMessage(std::uint32_t message, std::uint64_t w, std::int64_t l)
{
    if (message == message::command)
        m_parent.Send(message, w, l);
    else if (message == message::leftButtonDown)
    {
        m_pressed = FindButton(UnpackPoint(l));
        m_window.Invalidate();
    }
    else if (message == message::leftButtonUp)
    {
        // Taken and cleared at once, so the button is drawn as released even if no command
        // follows. The command needs press and release on the same button; dragging off cancels
        // it.
        const std::optional<int> id = std::exchange(m_pressed, std::nullopt);
        m_window.Invalidate();
        if (!id || id != FindButton(UnpackPoint(l)))
            return;
        SetChecked(*id, !IsChecked(*id));
        m_parent.Send(message::command, static_cast<std::uint64_t>(*id));
    }
}

ListBox::ListBox(Window& parent, const Rect& rect, int id) : Control(parent, rect), m_id(id) {}

void ListBox::Add(std::wstring text)
{
    m_rows.push_back({std::move(text)});
    // The lines are views into the rows' texts, which push_back may have moved.
    m_lines.clear();
    m_window.Invalidate();
}

bool ListBox::IsSelected(int row) const
{
    return row >= 0 && row < GetCount() && m_rows[row].isSelected;
}

void ListBox::Select(int row, bool isSelected)
{
    for (int i = 0; i < GetCount(); ++i)
        if (row == allRows || row == i)
            m_rows[i].isSelected = isSelected;
    m_window.Invalidate();
}

// Fills a line until the next character would pass the width. With a width of 20 and characters 7
// wide two fit, since a third makes 21. A line takes one character even if that is too wide, or
// the loop would never end. An empty row still yields one empty line.
std::vector<ListBox::Line> ListBox::BreakRows(int width) const
{
    std::vector<Line> lines;
    for (int row = 0; row < GetCount(); ++row)
    {
        std::wstring_view rest = m_rows[row].text;
        do
        {
            std::size_t length = 0;
            for (int used = 0; length < rest.size(); ++length)
                if ((used += Canvas::GetWidth(rest.substr(length, 1), m_font)) > width && length > 0)
                    break;
            lines.push_back({row, rest.substr(0, length)});
            rest.remove_prefix(length);
        } while (!rest.empty());
    }
    return lines;
}

const std::vector<ListBox::Line>& ListBox::GetLines() const
{
    if (!m_lines.empty())
        return m_lines;
    const int width = m_window.GetClientRect().right - 2 * indent;
    // Tries without a scroll bar first. If there are too many lines, they are broken again for the
    // narrower space; that can't make them fewer, so the bar stays necessary. A client width of
    // 200 gives 194, then 182.
    m_lines = BreakRows(width);
    if (static_cast<int>(m_lines.size()) > GetLinesInView())
        m_lines = BreakRows(width - scrollBarWidth);
    return m_lines;
}

int ListBox::GetLinesInView() const
{
    return std::max(m_window.GetClientRect().bottom / rowHeight, 1);
}

int ListBox::GetLinesRight() const
{
    return m_window.GetClientRect().right - (GetLineCount() > GetLinesInView() ? scrollBarWidth : 0);
}

void ListBox::ScrollTo(int firstLine)
{
    // With 20 lines and 6 in view the first line ranges from 0 to 14. The inner maximum keeps the
    // range valid when all lines fit.
    m_firstLine = std::clamp(firstLine, 0, std::max(GetLineCount() - GetLinesInView(), 0));
    m_window.Invalidate();
}

void ListBox::Paint(Canvas& canvas) const
{
    const Rect client = m_window.GetClientRect();
    canvas.Fill(client, white);
    // Goes one line beyond the whole ones, since the bottom edge may cut through it.
    for (int line = m_firstLine; line < std::min(GetLineCount(), m_firstLine + GetLinesInView() + 1); ++line)
    {
        const int top = (line - m_firstLine) * rowHeight;
        const Rect rect{0, top, GetLinesRight(), top + rowHeight};
        const bool isSelected = m_rows[GetLines()[line].row].isSelected;
        if (isSelected)
            canvas.Fill(rect, selectionBlue);
        canvas.Write(rect, indent, GetLines()[line].text, m_font, isSelected ? white : black);
    }
    if (GetLinesRight() == client.right)
        return;
    const int top = client.bottom * m_firstLine / GetLineCount();
    const int length = std::max(client.bottom * GetLinesInView() / GetLineCount(), scrollBarWidth);
    canvas.Fill({GetLinesRight(), 0, client.right, client.bottom}, buttonGrey);
    canvas.Fill({GetLinesRight(), top, client.right, top + length}, borderGrey);
}

void ListBox::OnMessage(std::uint32_t message, std::uint64_t w, std::int64_t l)
{
    const Point point = UnpackPoint(l);
    if (message == message::size)
    {
        m_lines.clear();
        // The new size may leave less to scroll, so the old position is clamped again.
        return ScrollTo(m_firstLine);
    }
    if (message == message::mouseWheel)
        return ScrollTo(m_firstLine - GetWheelTurn(w) / wheelNotch * linesPerNotch);
    if (message == message::leftButtonDown || message == message::leftButtonUp)
        m_isBarHeld = message == message::leftButtonDown && point.x >= GetLinesRight();
    if (m_isBarHeld && (message == message::leftButtonDown || message == message::mouseMove))
        return ScrollTo(point.y * GetLineCount() / std::max(m_window.GetClientRect().bottom, 1) - GetLinesInView() / 2);

    const int line = m_firstLine + point.y / rowHeight;
    if (message != message::leftButtonDown || line >= GetLineCount())
        return;
    const int row = GetLines()[line].row;
    Select(row, !IsSelected(row));
    // The notification sits above the low 16 bits, so id 5 gives 0x10005. An id has to fit into
    // those bits to stay separable.
    m_parent.Send(message::command, static_cast<std::uint64_t>(selectionChanged << 16 | m_id));
}

} // namespace platform
