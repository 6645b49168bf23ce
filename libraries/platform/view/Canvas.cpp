/*
 * Draws rectangles and smooth text into a picture in memory, which then goes to an X11 window in
 * one piece. All drawing ends in the blending of single pixels, which also clips to the picture,
 * so the other methods needn't check their coordinates. Nothing is visible until the picture is
 * shown. Its size is taken from the window once, at construction.
 */
#include "platform/view/Canvas.h"

#include "platform/view/Connection.h"

namespace platform
{

Canvas::Canvas(const Window& window, Color background)
    : m_window(window), m_picture(window.GetClientRect().right, window.GetClientRect().bottom, 4)
{
    Fill(window.GetClientRect(), background);
}

void Canvas::Blend(int x, int y, Color color, int coverage)
{
    if (x < 0 || y < 0 || x >= m_picture.width || y >= m_picture.height)
        return;
    std::uint8_t* pixel = m_picture.GetPixel(x, y);
    // Moves each channel towards the new colour by coverage / 255 of the distance: from 200 to 100
    // with coverage 51 gives 180. 0 changes nothing, 255 replaces the value.
    for (int channel = 0; channel < 3; ++channel)
        pixel[channel] += (int(color >> 8 * channel & 0xFF) - pixel[channel]) * coverage / 255;
}

void Canvas::Fill(const Rect& rect, Color color)
{
    for (int y = rect.top; y < rect.bottom; ++y)
        for (int x = rect.left; x < rect.right; ++x)
            Blend(x, y, color, 255);
}

void Canvas::Frame(const Rect& rect, Color border, Color inside)
{
    Fill(rect, border);
    // Paints over all but a margin of one pixel, which remains as the border.
    Fill({rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1}, inside);
}

void Canvas::Write(const Rect& rect, int indent, std::wstring_view text, const Font& font, Color color)
{
    // Leaves out the last column and row, where Frame draws its border.
    const Rect inside{rect.left, rect.top, rect.right - 1, rect.bottom - 1};
    // Centres the line and puts the pen on its baseline. In a height of 20, a font 14 high with an
    // ascent of 11 has it at 3 + 11 = 14 below the top.
    Point pen{rect.left + indent, rect.top + (rect.GetHeight() - font.GetHeight()) / 2 + font.GetAscent()};
    for (const char32_t character : GetCharacters(text))
    {
        const GlyphImage& glyph = font.GetImage(character, Font::Edges::Smooth);
        // The corner is relative to the pen and counts upwards: with the baseline at 14 and a
        // corner of 10, the first row lands at 4.
        for (int y = 0; y < glyph.size.y; ++y)
            for (int x = 0; x < glyph.size.x; ++x)
                if (const Point at{pen.x + glyph.corner.x + x, pen.y - glyph.corner.y + y}; inside.Contains(at))
                    Blend(at.x, at.y, color, glyph.coverage[y * glyph.size.x + x]);
        pen.x += glyph.advance;
    }
}

int Canvas::GetWidth(std::wstring_view text, const Font& font)
{
    int width = 0;
    for (const char32_t character : GetCharacters(text))
        width += font.GetImage(character, Font::Edges::Smooth).advance;
    return width;
}

void Canvas::Show()
{
    const NativeWindow& window = m_window.GetNative();
    if (!window.IsAlive() || m_picture.pixels.empty())
        return;
    Display* display = window.connection.display;
    std::vector<std::uint32_t> pixels;
    pixels.reserve(m_picture.pixels.size() / 4);
    for (std::size_t i = 0; i < m_picture.pixels.size(); i += 4)
    {
        const std::uint8_t* color = &m_picture.pixels[i];
        // Channel 2 goes to the highest of the three bytes, the same order in which Blend takes a
        // colour apart.
        pixels.push_back(
            static_cast<std::uint32_t>(window.connection.GetPixel(color[2] << 16 | color[1] << 8 | color[0])));
    }
    // Lives on the stack and borrows the pixels from the vector, so it must not go to
    // XDestroyImage, which would free both.
    XImage image{};
    image.width = m_picture.width;
    image.height = m_picture.height;
    image.format = ZPixmap;
    image.data = reinterpret_cast<char*>(pixels.data());
    image.byte_order = image.bitmap_bit_order = LSBFirst;
    image.bitmap_unit = image.bitmap_pad = image.bits_per_pixel = 32;
    image.depth = DefaultDepth(display, DefaultScreen(display));
    // Fills in the row length, left at 0 above, and the image's functions. It returns 0 when the
    // fields don't fit together.
    if (XInitImage(&image))
        XPutImage(display, window.id, DefaultGC(display, DefaultScreen(display)), &image, 0, 0, 0, 0, image.width,
                  image.height);
    // Xlib collects requests; this sends them without waiting for the next event call.
    XFlush(display);
}

} // namespace platform
