/*
 * Draws a measuring grid over the viewport: lines counted from the middle, lengths along the edges
 * and a badge with the unit. Draw first picks the unit and decimals, then the spacing in pixels,
 * and hands that spacing to the lines and the labels. This order matters, because automatic
 * spacing works with the decimals of the first step and may add one. Pixels turn into lengths by
 * way of the camera's extent.
 */
#include "mmedia/arena/overlays/kxMeasurementGrid.h"

#include "mmedia/arena/kxOpenGLInteractiveArena.h"
#include "mmedia/scene/OpenGL.h"

#include <algorithm>

namespace mmedia
{

namespace
{

/// Brings the grid into line with the scale bar.
constexpr float lengthFactor = 1.003967f;
constexpr float lineAlpha = 0.2f;
constexpr int cellsPerLabel = 5;
/// Lifts a text whose middle is to stand at a point.
constexpr float textLift = 3;

/// Calls the action with the number and the position of each line along one side: the middle one
/// as 0, and then every so many on both sides of it. Lines that would run together are left out.
template <class Action>
void ForEachLine(float side, float spacing, int every, Action action)
{
    action(0, side / 2);
    for (int line = every; spacing >= 1 && float(line) * spacing <= side / 2; line += every)
        for (const float sign : {1.f, -1.f})
            action(line, side / 2 + sign * float(line) * spacing);
}

} // namespace

void kxMeasurementGrid::ScaleForDpi()
{
    // Scaling starts from the sizes of a new grid, not from the present ones, so repeated calls
    // don't add up. At 144 dpi the factor is 1.5.
    const kxMeasurementGrid usual(m_arena);
    const float scale = float(m_arena->GetDpi()) / 96;
    m_badge.SetRadius(int(float(usual.m_badge.GetRadius()) * scale));
    m_textGap = usual.m_textGap * scale;
    m_badgeMargin = usual.m_badgeMargin * scale;
}

void kxMeasurementGrid::CreateLabelFont()
{
    m_font = std::make_unique<BitmapFont>(L"MS Sans Serif", 14, 500);
}

Point2d kxMeasurementGrid::GetSize() const
{
    return {float(m_arena->GetViewportWidth()), float(m_arena->GetViewportHeight())};
}

float kxMeasurementGrid::GetUnitsPerPixel() const
{
    // The camera's right edge counts as half the width of the view: 50 across 1000 pixels makes
    // 0.1 a pixel. A width of 0 is taken as 1 to avoid a division by zero.
    return 2 * m_arena->GetCamera().GetRight() / std::max(GetSize().x, 1.f);
}

float kxMeasurementGrid::PixelsToLength(float pixels) const
{
    return pixels * GetUnitsPerPixel() * lengthFactor;
}

float kxMeasurementGrid::QuarterLength() const
{
    return PixelsToLength(std::min(GetSize().x, GetSize().y) / 4);
}

void kxMeasurementGrid::ChooseUnitAndDecimals()
{
    // Half the longer side is the greatest length a label can show, since counting starts in the
    // middle.
    m_format = LengthFormat::For(PixelsToLength(std::max(GetSize().x, GetSize().y) / 2), m_arena->GetMeasurementUnit());
}

float kxMeasurementGrid::ComputeAutoSpacing()
{
    const float length = RoundLength(QuarterLength());
    // The rounded length spans five cells. If a pixel measures 0.1, a length of 20 makes cells of
    // 40 pixels. A result of 0 leaves only the middle lines.
    return length > 0 ? length / PixelsToLength(cellsPerLabel) : 0;
}

float kxMeasurementGrid::RoundLength(float length)
{
    constexpr double largestNumber = 1e18;
    const double scale = std::pow(10.0, m_format.decimals);
    // The negated test also catches NaN, and the bound keeps the product within 64 bits.
    if (!(length >= 0 && length * scale < largestNumber))
        return 0;
    // With one decimal, 37.4 becomes 374, then 400, and returns as 40. The scale was taken
    // beforehand, as RoundToOneDigit may raise the decimals.
    return static_cast<float>(static_cast<double>(RoundToOneDigit(static_cast<std::int64_t>(length * scale))) / scale);
}

std::int64_t kxMeasurementGrid::RoundToOneDigit(std::int64_t number)
{
    m_format.decimals += number <= 10;
    std::int64_t unit = 1;
    while (number / unit >= 10)
        unit *= 10;
    // Adding half a unit rounds to the nearest: 374 gives 400, and 96 gives 100.
    return (number + unit / 2) / unit * unit;
}

// Turns the point that a text belongs to into the left end of its base line, where DrawAt starts.
void kxMeasurementGrid::AlignLabel(Point2d& position, Alignment alignment, int width, int height) const
{
    const auto halfWidth = float(width / 2);
    switch (alignment)
    {
    case Alignment::Below:
        position -= {halfWidth, float(height) + m_textGap};
        break;
    case Alignment::Above:
        position += {-halfWidth, m_textGap};
        break;
    case Alignment::Right:
        position += {m_textGap, textLift};
        break;
    case Alignment::Left:
        position += {-float(width) - m_textGap, textLift};
        break;
    case Alignment::Centered:
        position -= {halfWidth, float(height / 2)};
        break;
    }
}

void kxMeasurementGrid::Draw()
{
    const SavedAttributes attributes;
    const kxOpenGLScene::Overlay2D overlay(*m_arena);
    m_arena->DisableMultisampling();
    BlendBySourceAlpha();
    ChooseUnitAndDecimals();
    const float spacing =
        m_arena->IsGridAutoSpacing()
            ? ComputeAutoSpacing()
            : static_cast<float>(m_arena->GetGridSpacingFraction() * std::min(GetSize().x, GetSize().y));
    DrawGridLines(spacing);
    DrawEdgeLabels(spacing);
    DrawUnitBadge();
}

void kxMeasurementGrid::DrawGridLines(float spacing) const
{
    const auto draw = [](int line, const Point2d& from, const Point2d& to)
    {
        // Every tenth line is the widest, and so is the middle one, whose number is 0.
        glLineWidth(line % 10 == 0 ? 3 : line % 5 == 0 ? 2 : 1);
        DrawFlat(GL_LINES, {from, to});
    };
    const Point2d size = GetSize();
    SetColor(m_arena->GetOverlayColor(), lineAlpha);
    ForEachLine(size.x, spacing, 1, [&](int line, float x) { draw(line, {x, 0}, {x, size.y}); });
    ForEachLine(size.y, spacing, 1, [&](int line, float y) { draw(line, {0, y}, {size.x, y}); });
}

void kxMeasurementGrid::DrawEdgeLabels(float spacing) const
{
    const auto getText = [&](int line)
    { return line == 0 ? kxstring(L"0") : FormatLength(PixelsToLength(float(line) * spacing)); };
    const int every = m_arena->IsGridAutoSpacing() ? cellsPerLabel : 1;
    const Point2d size = GetSize();
    SetColor(m_arena->GetOverlayColor(), 1);
    ForEachLine(size.x, spacing, every,
                [&](int line, float x)
                {
                    DrawLabel(getText(line), {x, 0}, Alignment::Above);
                    DrawLabel(getText(line), {x, size.y}, Alignment::Below);
                });
    ForEachLine(size.y, spacing, every,
                [&](int line, float y)
                {
                    DrawLabel(getText(line), {0, y}, Alignment::Right);
                    DrawLabel(getText(line), {size.x, y}, Alignment::Left);
                });
}

void kxMeasurementGrid::DrawLabel(const kxstring& text, Point2d position, Alignment alignment) const
{
    // Until CreateLabelFont has run, lines and badge appear without any text.
    if (!m_font)
        return;
    const int width = m_font->Measure(text).x;
    const int height = m_font->GetHeight() - m_font->GetInternalLeading() - m_font->GetExternalLeading();
    AlignLabel(position, alignment, width, height);
    // The labels at the sides keep clear of the rows at top and bottom.
    const bool isAtSide = alignment == Alignment::Right || alignment == Alignment::Left;
    const float row = isAtSide ? float(height) + m_textGap + 2 : 0;
    const Point2d size = GetSize();
    // A text that does not fit wholly is left out, not cut.
    if (position.x >= 0 && position.x + float(width) <= size.x && position.y >= row &&
        position.y + float(height) <= size.y - row)
        m_font->DrawAt(position.x, position.y, text);
}

void kxMeasurementGrid::DrawUnitBadge() const
{
    const Point2d size = GetSize();
    const auto position = static_cast<std::uint32_t>(m_arena->GetScaleBarPosition());
    const std::array columns{m_badgeMargin, size.x - m_badgeMargin, size.x / 2};
    const std::array rows{m_badgeMargin, size.y - m_badgeMargin};
    // The position's number gives column and row: 4 is column 1 and row 1, the upper right.
    const Point2d center = position < 6 ? Point2d(columns[position % 3], rows[position / 3]) : Point2d();
    m_badge.DrawBadgeDisc(center);
    m_badge.DrawBadgeRing(center);
    SetColor(m_arena->GetOverlayColor(), 1);
    DrawLabel(m_format.unit, {center.x, center.y + textLift}, Alignment::Centered);
}

} // namespace mmedia
