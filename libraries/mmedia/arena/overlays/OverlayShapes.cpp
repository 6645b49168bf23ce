/*
 * Draws the quads, shadows, panels and brackets that stand behind or around texts. The functions
 * share no data, but the colours, line widths and blending that they set stay in force after them,
 * so code that draws next has to set its own.
 */
#include "mmedia/arena/overlays/OverlayShapes.h"

#include "mmedia/scene/OpenGL.h"

#include <algorithm>

namespace mmedia
{

namespace
{

void BlendByTransparency()
{
    glEnable(GL_BLEND);
    // Weighs the source by 1 - alpha, so alpha 0 is opaque and alpha 1 leaves the background as it
    // is.
    glBlendFunc(GL_ONE_MINUS_SRC_ALPHA, GL_SRC_ALPHA);
}

} // namespace

void ApplyLabelBlending(const kxLabelStyle& style)
{
    if (style.ReversedBlending)
        BlendByTransparency();
    else
        glDisable(GL_BLEND);
}

void DrawStyledQuad(const kxLabelStyle& style, const Point2d& a, const Point2d& b, const Point2d& c, const Point2d& d)
{
    ApplyLabelBlending(style);
    glColor4fv(style.FillColor.data());
    DrawFlat(GL_QUADS, {a, d, c, b});
    glLineWidth(1);
    glColor4fv(style.FrameColor.data());
    DrawFlat(GL_LINE_LOOP, {a, d, c, b});
}

void DrawLabelShadow(const Point2d& bottomLeft, const Point2d& topRight, const kxLabelStyle& style)
{
    if (!style.ShadowShown)
        return;
    const float width = style.ShadowWidth;
    const auto addPair = [&](const Point2d& inner, const Point2d& outwards)
    {
        // An ink alpha of 0.2 gives 0.6, which is 40 percent black at the box, fading to nothing
        // at the outer edge. Alpha counts as transparency here whatever the style's
        // ReversedBlending says.
        glColor4f(0, 0, 0, (1 + style.InkColor[3]) / 2);
        glVertex2f(inner.x, inner.y);
        glColor4f(0, 0, 0, 1);
        glVertex2f(inner.x + outwards.x, inner.y + outwards.y);
    };
    BlendByTransparency();
    const Primitive strip(GL_TRIANGLE_STRIP);
    addPair({bottomLeft.x + width, bottomLeft.y}, {0, -width});
    addPair({topRight.x, bottomLeft.y}, {width, -width});
    addPair({topRight.x, topRight.y - width}, {width, 0});
}

void DrawChamferedPanel(const platform::Rect& rect, int border)
{
    const auto x0 = float(rect.left), y0 = float(rect.top), x1 = float(rect.right), y1 = float(rect.bottom),
               r = float(border);
    // Eight points make a convex outline with cut corners, which a fan can fill. A side from 0 to
    // 100 with a border of 7 reaches from -7 to 107.
    DrawFlat(GL_TRIANGLE_FAN, {{x0, y1 - r},
                               {x1, y1 - r},
                               {x1 + r, y1},
                               {x1 + r, y0},
                               {x1, y0 + r},
                               {x0, y0 + r},
                               {x0 - r, y0},
                               {x0 - r, y1}});
}

void DrawTranslucentQuad(float left, float right, float bottom, float top)
{
    glColor4f(1, 1, 1, 0.6f);
    glRectf(std::floor(left), std::floor(bottom), std::floor(right), std::floor(top));
}

void DrawBracket(float left, float right, float bottom, float top, float size, bool opensLeft, bool opensDownwards)
{
    const Point2d corner(opensLeft ? right : left, opensDownwards ? top : bottom);
    const Point2d opposite(opensLeft ? left : right, opensDownwards ? bottom : top);
    const Point2d across(opensLeft ? -1 : 1, 0), along(0, opensDownwards ? -1 : 1);
    const Point2d sideEnd(corner.x, opposite.y), baseEnd(opposite.x, corner.y);
    // The corner is cut by this inset. A size of 20 gives an inset of 4, a line width of 2 and
    // ticks of 10 and 5.
    const float inset = std::ceil(size / 5);
    glColor3f(0, 0, 0);
    glLineWidth(std::max(std::round(size / 10), 1.f));
    DrawFlat(GL_LINE_STRIP, {sideEnd + across * (size / 2), sideEnd, corner + along * inset, corner + across * inset,
                             baseEnd, baseEnd + along * (size / 4)});
}

} // namespace mmedia
