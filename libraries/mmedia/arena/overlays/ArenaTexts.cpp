/*
 * Makes the arena's bitmap and outline fonts, measures text, and draws the overlay lines at pixels
 * and the overlay labels at scene points. Both kinds of text pass through DrawText, which gets its
 * font from m_fonts, so CreateFonts has to run first and ReleaseFonts ends their use. Lines and
 * labels are found and removed by value, not by a handle.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "misc/text/kxStringTokenizer.h"
#include "mmedia/scene/OpenGL.h"

#include <algorithm>

namespace mmedia
{

namespace
{

// Equality of the overlay items leaves out their flags, and of several equal items one goes per
// call.
template <class Item>
void RemoveFirst(std::list<Item>& items, const Item& item)
{
    if (const auto found = std::ranges::find(items, item); found != items.end())
        items.erase(found);
}

RgbaColor Opaque(const RgbColor& color)
{
    return {color[0], color[1], color[2], 1};
}

} // namespace

void kxOpenGLInteractiveArena::CreateFonts()
{
    const auto make = [](const wchar_t* face, int height, int weight = BitmapFont::normal)
    { return std::make_unique<BitmapFont>(face, height, weight); };
    // GetFont uses the enumerator's value as the index, so this order must follow that of Font. At
    // 96 dpi the first height is 15, cut from 15.36.
    m_fonts = {make(L"Fixedsys", int(m_dpi * 0.16)), make(L"Arial", 32), make(L"Fixedsys", 12),
               make(L"Calibri", 20, BitmapFont::bold), make(L"Arial", 48)};
}

void kxOpenGLInteractiveArena::CreateOutlineFont()
{
    constexpr int semiBold = 600;
    const platform::Font font(L"Arial", 0, semiBold);
    // The old lists go while m_outlineFontBase still names them; a repeated call would otherwise
    // leak them.
    ReleaseOutlineFont();
    m_outlineFontBase = glGenLists(static_cast<GLsizei>(m_outlineGlyphMetrics.size()));
    for (unsigned code = 0; code + 1 < m_outlineGlyphMetrics.size(); ++code)
        m_outlineGlyphMetrics[code] = BuildOutlineList(font, static_cast<wchar_t>(code), m_outlineFontBase + code);
}

void kxOpenGLInteractiveArena::ReleaseFonts()
{
    // Each font's destructor deletes its display lists, so the context must be current. Afterwards
    // GetFont throws until CreateFonts runs again.
    m_fonts = {};
}

void kxOpenGLInteractiveArena::ReleaseOutlineFont()
{
    if (m_outlineFontBase != 0)
        glDeleteLists(std::exchange(m_outlineFontBase, 0), static_cast<GLsizei>(m_outlineGlyphMetrics.size()));
}

BitmapFont& kxOpenGLInteractiveArena::GetFont(Font font) const
{
    const auto& found = m_fonts.at(static_cast<std::size_t>(font));
    if (!found)
        misc::ThrowNullPointerAccess();
    return *found;
}

int kxOpenGLInteractiveArena::GetLineHeight(Font font) const
{
    const int ascent = GetFont(font == Font::Label ? Font::Label : Font::Line).GetAscent();
    // Adds a fifth as room between lines, in whole pixels: an ascent of 12 gives 14.
    return ascent + ascent / 5;
}

void kxOpenGLInteractiveArena::DrawText(const Point3d& position, const kxstring& text, Font font,
                                        const RgbaColor& color)
{
    // OpenGL takes the colour of a bitmap at the moment its raster position is set, so the colour
    // must come first.
    glColor4fv(color.data());
    glRasterPos3f(position.x, position.y, position.z);
    GetFont(font).Draw(text);
}

void kxOpenGLInteractiveArena::MeasureText(const kxstring& text, int& width, int& height, int& lineCount,
                                           Font font) const
{
    misc::kxStringTokenizer lines(L";", L"\"", true);
    lines.Tokenize(text);
    lineCount = static_cast<int>(lines.GetTokenCount());
    height = lineCount * GetLineHeight(font);
    width = 0;
    for (const kxstring& line : lines)
        width = std::max(width, GetFont(font).Measure(line).x);
}

void kxOpenGLInteractiveArena::RemoveOverlayLine(const kxOverlayLineItem& item)
{
    RemoveFirst(m_overlayLines, item);
}

bool kxOpenGLInteractiveArena::ContainsOverlayLine(const kxOverlayLineItem& item) const
{
    return std::ranges::find(m_overlayLines, item) != m_overlayLines.end();
}

void kxOpenGLInteractiveArena::RemoveOverlayLabel(const kxOverlayLabelItem& item)
{
    RemoveFirst(m_overlayLabels, item);
}

void kxOpenGLInteractiveArena::DrawOverlayLines()
{
    constexpr float highlightScale = 1.5f;
    constexpr float shade = 0.6f;
    const auto getFont = [](const kxOverlayLineItem& item) { return item.Large ? Font::LargeLine : Font::Line; };
    const auto getPen = [&](const kxOverlayLineItem& item)
    {
        const platform::Point cell = item.Centered ? GetGlyphCell(getFont(item)) : platform::Point();
        return item.Position - Point2d(float(cell.x) / 2, float(cell.y / 3));
    };
    const SavedAttributes attributes(GL_ENABLE_BIT | GL_COLOR_BUFFER_BIT);
    const Overlay2D overlay(*this);
    BlendBySourceAlpha();
    // The shades are drawn in a loop of their own before the texts, so that the shade of one item
    // can't cover the text of another.
    for (const kxOverlayLineItem& item : m_overlayLines)
    {
        if (item.Highlighted)
        {
            const SavedMatrix matrix;
            Translate(Point3d(item.Position));
            // Translating first makes the scaling work around the item's own position.
            glScalef(highlightScale, highlightScale, highlightScale);
            m_scaleBar.DrawDiscFill();
            continue;
        }
        // A shade of the background parts the text from objects of its own colour.
        const BitmapFont& font = GetFont(getFont(item));
        const platform::Point size = font.Measure(item.Text);
        const Point2d pen = getPen(item);
        const float top = pen.y + float(font.GetAscent());
        SetColor(GetBackgroundColor(), shade);
        glRectf(pen.x, top - float(size.y), pen.x + float(size.x), top);
    }
    for (const kxOverlayLineItem& item : m_overlayLines)
        DrawText(Point3d(getPen(item)), item.Text, getFont(item), Opaque(item.Color));
}

void kxOpenGLInteractiveArena::DrawOverlayLabels()
{
    const SavedAttributes attributes(GL_ENABLE_BIT);
    glDisable(GL_LIGHTING);
    for (const kxOverlayLabelItem& item : m_overlayLabels)
    {
        // A name starts in the middle of its body.
        SetEnabled({GL_DEPTH_TEST}, !item.Small);
        // Counts the leading underscores; a text of nothing else gives its whole length instead of
        // npos. Of 9 underscores, the next line cuts 6 and leaves 3.
        const std::size_t leader = item.Small ? std::min(item.Text.find_first_not_of(L'_'), item.Text.size()) : 0;
        DrawText(item.Position, item.Text.substr(leader - leader / 3), item.Small ? Font::Line : Font::SceneLabel,
                 Opaque(item.Color));
    }
}

} // namespace mmedia
