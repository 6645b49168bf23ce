#pragma once

#include "platform/view/Font.h"
#include "platform/view/Window.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The few controls that the viewer has. Each is a child window that paints itself, is shown from
/// the start, and reports to its parent by command messages.
namespace platform
{

class Canvas;

class Control
{
public:
    virtual ~Control() = default;

    Window& GetWindow() { return m_window; }

protected:
    Control(Window& parent, const Rect& rect);

    virtual void Paint(Canvas& canvas) const = 0;
    virtual void OnMessage(std::uint32_t message, std::uint64_t w, std::int64_t l) = 0;

    Window& m_parent;
    Window m_window;
    const Font m_font;
};

/// A column of text buttons, with room for labels and other controls beside it. It passes the
/// commands of its children on.
class ButtonPanel : public Control
{
public:
    static constexpr int buttonHeight = 24;

    enum class Kind
    {
        Push,
        Check ///< has flipped when its command arrives
    };

    ButtonPanel(Window& parent, const Rect& rect, int buttonWidth);

    /// Below the others.
    void AddButton(int id, std::wstring text, Kind kind = Kind::Push);
    void AddLabel(const Rect& rect, std::wstring text);
    bool IsChecked(int id) const;
    void SetChecked(int id, bool isChecked);

private:
    struct Button
    {
        int id;
        std::wstring text;
        Kind kind;
        Rect rect;
        bool isChecked = false;
    };

    void Paint(Canvas& canvas) const override;
    void OnMessage(std::uint32_t message, std::uint64_t w, std::int64_t l) override;
    std::optional<int> FindButton(const Point& point) const;

    int m_buttonWidth;
    std::vector<Button> m_buttons;
    std::vector<std::pair<Rect, std::wstring>> m_labels;
    std::optional<int> m_pressed;
};

/// Rows of text, each of which a click selects or deselects. Those that are longer than the box is wide go on in
/// further lines. The wheel and the bar scroll it.
class ListBox : public Control
{
public:
    static constexpr int rowHeight = 16;
    static constexpr int allRows = -1;
    /// The notification of a command: the user has changed the selection.
    static constexpr int selectionChanged = 1;

    ListBox(Window& parent, const Rect& rect, int id);

    void Add(std::wstring text);
    int GetCount() const { return static_cast<int>(m_rows.size()); }
    /// A row that isn't there isn't selected.
    bool IsSelected(int row) const;
    void Select(int row, bool isSelected);

private:
    struct Row
    {
        std::wstring text;
        bool isSelected = false;
    };

    /// As much of a row's text as fits into the width.
    struct Line
    {
        int row;
        std::wstring_view text;
    };

    void Paint(Canvas& canvas) const override;
    void OnMessage(std::uint32_t message, std::uint64_t w, std::int64_t l) override;
    std::vector<Line> BreakRows(int width) const;
    const std::vector<Line>& GetLines() const;
    int GetLineCount() const { return static_cast<int>(GetLines().size()); }
    int GetLinesInView() const;
    /// Where the lines end, and the scroll bar starts if they need one.
    int GetLinesRight() const;
    void ScrollTo(int firstLine);

    int m_id;
    std::vector<Row> m_rows;
    /// Empty after a change of texts or size, until they are asked for.
    mutable std::vector<Line> m_lines;
    int m_firstLine = 0;
    bool m_isBarHeld = false;
};

} // namespace platform
