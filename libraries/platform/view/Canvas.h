#pragma once

#include "platform/view/Font.h"
#include "platform/view/Picture.h"
#include "platform/view/Window.h"

namespace platform
{

/// A picture that controls paint themselves into before it goes to their window.
class Canvas
{
public:
    /// 0xRRGGBB.
    using Color = std::uint32_t;

    Canvas(const Window& window, Color background);

    /// Up to the right and bottom edges, without them.
    void Fill(const Rect& rect, Color color);
    void Frame(const Rect& rect, Color border, Color inside);
    /// One line, indented from the left edge, centred between top and bottom and cut at all four.
    void Write(const Rect& rect, int indent, std::wstring_view text, const Font& font, Color color);
    static int GetWidth(std::wstring_view text, const Font& font);

    void Show();

private:
    void Blend(int x, int y, Color color, int coverage);

    const Window& m_window;
    Picture m_picture;
};

} // namespace platform
