/*
 * Draws a ruler of fixed pixel length in a corner or in the middle of an edge, labelled with the
 * model length it covers, and limits zooming out by that same length. The length is worked out
 * from the arena's camera and viewport on each request, so it follows every zoom without being
 * told. The pixel sizes and the zoom limit are stored instead: UpdateForDpi sets them and puts the
 * limit back to its bound, so UpdateLengthLimit has to run after it.
 */
#include "mmedia/input/view/kxScaleBar.h"

#include "mmedia/arena/kxOpenGLInteractiveArena.h"
#include "mmedia/scene/OpenGL.h"

#include <algorithm>

namespace mmedia
{

namespace
{

// In pixels.
constexpr float endTickLength = 6;
constexpr float middleTickLength = 3;
// Equals the 32 that m_disc is built with. A corner ruler has its origin 32 + 5 = 37 pixels from
// both edges.
constexpr float margin = 32;
constexpr float edgeOffset = 5;
constexpr float barGap = 5;

} // namespace

// Scales the values of a newly made bar and not the current ones, so repeated calls don't add up.
// At 144 dpi the scale is 1.5 and the bar becomes 255 pixels long.
void kxScaleBar::UpdateForDpi()
{
    const kxScaleBar usual(m_arena);
    const float scale = float(m_arena->GetDpi()) / 96;
    m_referenceLength = usual.m_referenceLength * scale;
    m_barLength = int(float(usual.m_barLength) * scale);
    m_lengthLimit = m_maxLength = usual.m_maxLength * scale;
}

void kxScaleBar::CreateFont()
{
    m_font = std::make_unique<BitmapFont>(L"MS Sans Serif", 18, 600);
}

float kxScaleBar::GetBarLength() const
{
    // Twice the right bound is the visible width when the view is symmetric. With a right bound of
    // 50 and 1000 pixels, a pixel covers 0.1 and the bar about 17.07. A viewport without width
    // counts as one pixel, which avoids a division by zero.
    return 2 * m_arena->GetCamera().GetRight() / float(std::max(m_arena->GetViewportWidth(), 1)) * m_referenceLength;
}

float kxScaleBar::GetPhysicalScale() const
{
    constexpr float millimetresPerInch = 25.4f;
    const float inches = float(m_barLength) / float(m_arena->GetDpi());
    const float bar = m_arena->GetMeasurementUnit() == kxSceneSettings::inches ? inches : inches * millimetresPerInch;
    const kxOpenGLCamera camera = m_arena->GetCamera();
    // Visible width over the physical width of the viewport. At 96 dpi the bar is 170 / 96 inches
    // or 44.98 mm, so 1000 pixels come to about 263.5 mm, and a visible width of 100 gives 0.38
    // per millimetre.
    return (camera.GetRight() - camera.GetLeft()) /
           (bar / m_referenceLength * float(std::max(m_arena->GetViewportWidth(), 1)));
}

std::pair<kxstring, kxstring> kxScaleBar::BuildText() const
{
    const LengthFormat format = LengthFormat::For(GetBarLength(), m_arena->GetMeasurementUnit());
    return {format.Format(GetBarLength()), format.unit};
}

void kxScaleBar::UpdateLengthLimit()
{
    // A scene without size would stop all zooming.
    if (const float diagonal = m_arena->GetBoundingBox().GetDiagonal(); diagonal > 0)
        m_lengthLimit = std::min(3 * diagonal, std::max(m_maxLength, diagonal));
}

float kxScaleBar::LimitZoomFactor(float factor) const
{
    const float length = GetBarLength();
    // A length of 200 with a limit of 300 turns a factor of 2 into 1.5. If the bar is already past
    // the limit, the result is below 1 and brings it back. Perspective views aren't limited.
    return m_arena->GetCamera().IsOrthographic() && length * factor > m_lengthLimit ? m_lengthLimit / length : factor;
}

kxScaleBar::Placement kxScaleBar::Place() const
{
    using enum CrossPosition;
    const CrossPosition where = m_arena->GetScaleBarPosition();
    // The test for the top relies on the order of CrossPosition: the top positions must stay
    // together, from TopLeft to TopCenter.
    Placement place{{},
                    where == BottomCenter || where == TopCenter,
                    where == BottomRight || where == TopRight,
                    where >= TopLeft && where <= TopCenter};
    const auto width = float(m_arena->GetViewportWidth()), height = float(m_arena->GetViewportHeight());
    const float inset = place.isCentered ? edgeOffset : margin + edgeOffset;
    place.position = {place.isCentered  ? std::floor((width - float(m_barLength)) / 2)
                      : place.isAtRight ? width - inset
                                        : inset,
                      place.isAtTop ? height - inset : inset};
    return place;
}

void kxScaleBar::Draw() const
{
    const SavedAttributes attributes;
    const kxOpenGLScene::Overlay2D overlay(*m_arena);
    BlendBySourceAlpha();
    const Placement place = Place();
    {
        const SavedMatrix matrix;
        Translate(Point3d(place.position));
        // Mirrors the ruler at the right and top so that its bars run inwards from any corner. The
        // text is drawn after this matrix is gone, or it would be mirrored too.
        glScalef(place.isAtRight ? -1 : 1, place.isAtTop ? -1 : 1, 1);
        if (!place.isCentered)
        {
            DrawDiscFill();
            DrawDiscRing();
            DrawBar(barGap + margin, true);
        }
        DrawBar(place.isCentered ? 0 : barGap + margin, false);
    }
    DrawText(place);
}

void kxScaleBar::DrawBar(float start, bool isVertical) const
{
    const auto fill = [&](float along, float length, float across)
    {
        if (isVertical)
            glRectf(0, start + along, across, start + along + length);
        else
            glRectf(start + along, 0, start + along + length, across);
    };
    glColor3fv(m_arena->GetOverlayColor().data());
    fill(0, float(m_barLength), 1);
    fill(0, 1, endTickLength);
    // Integer halving keeps the middle tick on a whole pixel.
    fill(float(m_barLength / 2), 1, middleTickLength);
    fill(float(m_barLength), 1, endTickLength);
}

void kxScaleBar::DrawText(const Placement& place) const
{
    if (!m_font)
        return;
    // Centres the text on a whole pixel, but never starts it left of the window, where a long
    // value beside a left corner would be cut off.
    const auto write = [&](const kxstring& text, float middle, float y)
    { m_font->DrawAt(std::max(std::floor(middle - float(m_font->Measure(text).x / 2)), 0.f), std::floor(y), text); };
    const auto [value, unit] = BuildText();
    const auto [x, y] = place.position;
    const auto above = float(m_font->GetHeight() / 4), below = float(3 * m_font->GetHeight() / 4);
    glColor3fv(m_arena->GetOverlayColor().data());
    if (place.isCentered)
        return write(value + L" " + unit, x + float(m_barLength / 2),
                     place.isAtTop ? y - endTickLength - below : y + endTickLength + above);
    // With a font height of 20 the value stands 5 above the centre and the unit 15 below it. A
    // value without a unit moves down to 5 below, near the middle of the disc.
    write(value, x, unit.empty() ? y - above : y + above);
    write(unit, x, y - below);
}

} // namespace mmedia
