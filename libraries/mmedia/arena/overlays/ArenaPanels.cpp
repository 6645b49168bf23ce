/*
 * Draws the visible table panels with their frame, text and icon, and messages in up to three
 * lines of red. For a table, the layout step measures the columns and stores their widths in the
 * panel's entry, where the text step reads them, so layout must come first. A message takes
 * another path: its words are broken into sets of one, two and three lines, all kept in
 * m_messageLayouts, and the drawing then picks a set by the window's width.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "misc/text/kxStringTokenizer.h"
#include "mmedia/arena/overlays/OverlayShapes.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/appearance/kxTextureImage.h"

#include <algorithm>
#include <numeric>

namespace mmedia
{

namespace
{

using Kind = kxOverlayTable::Kind;
using Font = kxOpenGLInteractiveArena::Font;

constexpr int mostMessageLines = 3;

Font GetTableFont(Kind kind)
{
    return kind == Kind::Plain ? Font::Line : kind == Kind::Message ? Font::Message : Font::SceneLabel;
}

// Needs at least one row, which DrawOverlayPanels checks beforehand; an empty first row throws.
const kxOverlayTable::Cell& GetFirstCell(const kxOverlayTable& table)
{
    if (table.Rows.front().empty())
        throw misc::kxIdxRangeException<int>(-1, 0);
    return table.Rows.front().front();
}

/// One more than the longest text.
void MeasureColumns(const kxOverlayTable& table, std::vector<std::uint32_t>& widths)
{
    widths.resize(static_cast<std::size_t>(std::max(table.ColumnCount, 0)));
    for (std::size_t column = 0; column < widths.size(); ++column)
    {
        std::size_t longest = 0;
        for (const auto& row : table.Rows)
            if (column < row.size())
                longest = std::max(longest, row[column].Text.size());
        // The widths outlive the call in the panel's entry, so a column whose texts are all empty
        // keeps its former width, or 0 if it is new. A longest text of 7 characters gives 8, which
        // leaves a space before the next column.
        if (longest > 0)
            widths[column] = static_cast<std::uint32_t>(longest + 1);
    }
}

} // namespace

void kxOpenGLInteractiveArena::DrawOverlayPanels(bool showAll)
{
    constexpr int border = 7;
    constexpr platform::Point iconOffset{-36, -18};
    for (auto& [id, entry] : GetOverlayPanels())
    {
        if (!entry.Panel->IsVisible())
            continue;
        const kxOverlayTable table = entry.Panel->GetDescription();
        // Messages are drawn even without showAll. Empty tables must stop here, since GetFirstCell
        // reads the front row.
        if (table.Rows.empty() || (table.TableKind != Kind::Message && !showAll))
            continue;
        const Overlay2D overlay(*this, true, !m_isOverlayScissorKept);
        const platform::Rect rect = LayoutTable(table, entry.Codes);
        if (table.IsFramed)
        {
            glColor3f(0.5f, 0.5f, 0.5f);
            DrawChamferedPanel(rect, border);
        }
        if (table.TableKind == Kind::Message)
            DrawMessage(GetFirstCell(table).Text);
        else
            DrawTableText(rect, table, entry.Codes);
        if (table.TableKind == Kind::WithIcon)
        {
            const kxTextureAppearance& icon = *GetFirstCell(table).Texture;
            // In a left position the table begins 60 pixels from its anchor, so without an offset
            // from the scale the icon spans 24 to 48 and ends 12 pixels before the text.
            DrawPanelIcon({rect.left + GetOffsetFromScale(table.Position) + iconOffset.x, rect.top + iconOffset.y},
                          icon.GetFileName().GetFullPath(), icon.GetName());
        }
    }
}

platform::Rect kxOpenGLInteractiveArena::LayoutTable(const kxOverlayTable& table,
                                                     std::vector<std::uint32_t>& columnWidths)
{
    MeasureColumns(table, columnWidths);
    const platform::Point cell = GetGlyphCell(GetTableFont(table.TableKind));
    // Counts characters times the glyph cell, which suits the padding with spaces in
    // DrawTableText. With a cell of 8 by 15, column widths of 8 and 5 and three rows give 104 by
    // 45.
    const int width = cell.x * std::accumulate(columnWidths.begin(), columnWidths.end(), 0);
    const int height = cell.y * static_cast<int>(table.Rows.size());
    const auto [x, y] = GetCrossAnchor(table.Position);

    const bool hasIcon = table.TableKind == Kind::WithIcon;
    const bool sharesCorner = IsExtraCornerShown() && !hasIcon && GetExtraCornerPosition() == table.Position;
    const int margin = sharesCorner ? GetGlyphCell(Font::SceneLabel).y + 15 : 5;
    const int icon = hasIcon ? 60 : 0;
    const int centered = x - width / 2 + 20;
    switch (table.Position)
    {
    case CrossPosition::BottomLeft:
        return {x + icon, y + height, x + icon + width, y};
    case CrossPosition::BottomRight:
        return {x - width, y + height, x, y};
    case CrossPosition::BottomCenter:
        return {centered, y + margin + height, centered + width / 2 + 1, y + margin + 2 * height};
    case CrossPosition::TopLeft:
        return {x + icon, y, x + 2 * icon + width, y - height};
    case CrossPosition::TopRight:
        return {x - width, y, x, y - height};
    case CrossPosition::TopCenter:
        return {centered, y, x + width / 2 + 1, y - height / 2 - margin - 1};
    }
    return {};
}

// Moves content 20 pixels towards the middle if the measurement grid is shown or the scale bar has
// the same position. The centre positions stay where they are.
int kxOpenGLInteractiveArena::GetOffsetFromScale(CrossPosition position) const
{
    constexpr int inwards = 20;
    if (!IsMeasurementGridShown() && !(IsScaleBarShown() && GetScaleBarPosition() == position))
        return 0;
    using enum CrossPosition;
    return position == BottomLeft || position == TopLeft     ? inwards
           : position == BottomRight || position == TopRight ? -inwards
                                                             : 0;
}

void kxOpenGLInteractiveArena::DrawTableText(const platform::Rect& rect, const kxOverlayTable& table,
                                             const std::vector<std::uint32_t>& columnWidths)
{
    const Font font = table.TableKind == Kind::WithIcon ? Font::SceneLabel : Font::Line;
    const int rowHeight = GetGlyphCell(font).y;
    const bool isBeyondScale = table.TableKind == Kind::Plain && IsCoordinateCrossShown() && IsExtraCornerShown() &&
                               GetCoordinateCrossPosition() == table.Position &&
                               GetExtraCornerPosition() == table.Position;
    Point3d pen(float(rect.left + (isBeyondScale ? 0 : GetOffsetFromScale(table.Position))),
                float(rect.top) - float(rowHeight) / 2, 0);
    for (const auto& row : table.Rows)
    {
        kxstring line;
        for (std::size_t column = 0; column < std::min(row.size(), columnWidths.size()); ++column)
        {
            line += row[column].Text;
            // The difference is unsigned, so a width must not be smaller than its text;
            // MeasureColumns sees to that for the same table.
            line.append(columnWidths[column] - row[column].Text.size(), L' ');
        }
        // The index is a bool: a row of two or more cells takes the colour of its second cell, a
        // single cell its own.
        const RgbColor color = row.empty() ? RgbColor() : row[row.size() > 1].Color;
        DrawText(pen, line, font, {color[0], color[1], color[2], 1});
        pen.y -= float(rowHeight);
    }
    ReserveAnchor(table.Position, rect.top - rect.bottom, rowHeight);
}

void kxOpenGLInteractiveArena::DrawPanelIcon(const platform::Point& corner, const kxstring& path, const kxstring& name)
{
    constexpr int size = 24;
    const platform::Rect viewport{m_viewport.x, m_viewport.y, m_viewport.x + m_viewport.width - 1,
                                  m_viewport.y + m_viewport.height - 1};
    // Two opposite corners stand for the square: it is skipped only if both lie outside the
    // viewport.
    if (!viewport.Contains(corner) && !viewport.Contains({corner.x + size, corner.y + size}))
        return;
    const SavedAttributes attributes;
    glDisable(GL_SCISSOR_TEST);
    glEnable(GL_TEXTURE_2D);
    BlendBySourceAlpha();
    glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_MODULATE);
    glColor3fv(GetOverlayColor().data());
    GetTextureImage(GetTextureImageCache(), name, path)->Bind();
    // Texture and blending must be set before this, as OpenGL takes no such changes between the
    // begin and end of a primitive.
    const Primitive square(GL_QUADS);
    for (const auto& [right, up] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}})
    {
        glTexCoord2f(float(right), float(1 - up));
        glVertex2i(corner.x + right * size, corner.y + up * size);
    }
}

void kxOpenGLInteractiveArena::DrawMessage(const kxstring& text)
{
    constexpr int margins = 60;
    SetMessage(text);
    const auto isTooWide = [&](std::size_t line)
    { return m_messageLayouts[line].Width >= float(m_windowWidth - margins); };
    // Index 0 is the whole text on one line, and index 2 the second of two lines. In a window of
    // 800 pixels a line counts as too wide from 740.
    DrawMessageLines(isTooWide(2) ? 3 : isTooWide(0) ? 2 : 1, true);
}

void kxOpenGLInteractiveArena::ShowMessage(const kxstring& text)
{
    m_shownMessage = text;
    std::ranges::replace(m_shownMessage, L'\n', L' ');
    Draw(true);
}

void kxOpenGLInteractiveArena::SetMessage(const kxstring& text)
{
    misc::kxStringTokenizer words(L" ", L"\"", true);
    words.Tokenize(text);
    m_messageLayouts.clear();
    for (std::size_t lineCount = 1; lineCount <= mostMessageLines; ++lineCount)
    {
        // Rounded up, so that the word index divided by it stays below lineCount: 7 words on 3
        // lines go 3, 3 and 1. Without words it is 0, but then the loop that divides by it does
        // not run.
        const std::size_t wordsPerLine = (words.GetTokenCount() + lineCount - 1) / lineCount;
        std::vector<kxstring> lines(lineCount);
        for (std::size_t word = 0; word < words.GetTokenCount(); ++word)
            lines[word / wordsPerLine] += words.GetToken(word) + L" ";
        for (const kxstring& line : lines)
            m_messageLayouts.push_back({line, float(GetFont(Font::Message).Measure(line).x)});
    }
}

void kxOpenGLInteractiveArena::DrawMessageLines(int count, bool useWindowWidth)
{
    constexpr float lowestLine = 20, lineDistance = 15;
    constexpr RgbaColor alarmRed{1, 0.1f, 0.1f, 1};
    const auto room = float(useWindowWidth ? m_windowWidth : m_viewport.width);
    for (int line = 0; line < count; ++line)
    {
        // The sets of one, two and three lines begin at 0, 1 and 3. SetMessage must have filled
        // them, or at() throws.
        const auto& [text, width] = m_messageLayouts.at(count * (count - 1) / 2 + line);
        // Three lines stand at 50, 35 and 20. A negative start is raised to 0, as OpenGL drops a
        // bitmap text whose raster position lies outside the view.
        DrawText({std::max((room - width) / 2, 0.f), lowestLine + lineDistance * float(count - 1 - line), 0}, text,
                 Font::Message, alarmRed);
    }
}

} // namespace mmedia
