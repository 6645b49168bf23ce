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
constexpr int rowsPerNotch = 3;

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
    for (Button& button : m_buttons)
        if (button.id == id && button.kind == Kind::Check)
            button.isChecked = isChecked;
    m_window.Invalidate();
}

Rect ButtonPanel::GetButtonRect(int id) const
{
    const auto button = std::ranges::find(m_buttons, id, &Button::id);
    return button != m_buttons.end() ? button->rect : Rect();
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

int ListBox::GetRowsInView() const
{
    return std::max(m_window.GetClientRect().bottom / rowHeight, 1);
}

int ListBox::GetRowsRight() const
{
    return m_window.GetClientRect().right - (GetCount() > GetRowsInView() ? scrollBarWidth : 0);
}

void ListBox::ScrollTo(int firstRow)
{
    m_firstRow = std::clamp(firstRow, 0, std::max(GetCount() - GetRowsInView(), 0));
    m_window.Invalidate();
}

void ListBox::Paint(Canvas& canvas) const
{
    constexpr int indent = 3;
    const Rect client = m_window.GetClientRect();
    canvas.Fill(client, white);
    for (int row = m_firstRow; row < std::min(GetCount(), m_firstRow + GetRowsInView() + 1); ++row)
    {
        const int top = (row - m_firstRow) * rowHeight;
        const Rect rect{0, top, GetRowsRight(), top + rowHeight};
        if (m_rows[row].isSelected)
            canvas.Fill(rect, selectionBlue);
        canvas.Write(rect, indent, m_rows[row].text, m_font, m_rows[row].isSelected ? white : black);
    }
    if (GetRowsRight() == client.right)
        return;
    const int top = client.bottom * m_firstRow / GetCount();
    const int length = std::max(client.bottom * GetRowsInView() / GetCount(), scrollBarWidth);
    canvas.Fill({GetRowsRight(), 0, client.right, client.bottom}, buttonGrey);
    canvas.Fill({GetRowsRight(), top, client.right, top + length}, borderGrey);
}

void ListBox::OnMessage(std::uint32_t message, std::uint64_t w, std::int64_t l)
{
    const Point point = UnpackPoint(l);
    if (message == message::mouseWheel)
        return ScrollTo(m_firstRow - GetWheelTurn(w) / wheelNotch * rowsPerNotch);
    if (message == message::leftButtonDown || message == message::leftButtonUp)
        m_isBarHeld = message == message::leftButtonDown && point.x >= GetRowsRight();
    if (m_isBarHeld && (message == message::leftButtonDown || message == message::mouseMove))
        return ScrollTo(point.y * GetCount() / std::max(m_window.GetClientRect().bottom, 1) - GetRowsInView() / 2);

    const int row = m_firstRow + point.y / rowHeight;
    if (message != message::leftButtonDown || row >= GetCount())
        return;
    Select(row, !IsSelected(row));
    m_parent.Send(message::command, static_cast<std::uint64_t>(selectionChanged << 16 | m_id));
}

} // namespace platform
