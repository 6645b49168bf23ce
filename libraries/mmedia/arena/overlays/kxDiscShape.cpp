/*
 * Holds the points of a disc and its ring around the origin, rebuilt whenever the radius is set,
 * and adds the centre while drawing, so that one shape can serve many places.
 */
#include "mmedia/arena/overlays/kxDiscShape.h"

#include "mmedia/arena/overlays/OverlayItems.h"
#include "mmedia/scene/OpenGL.h"

#include <numbers>

namespace mmedia
{

namespace
{

constexpr int steps = 100;
constexpr float badgeAlpha = 0.8f;
constexpr RgbColor ringGrey{128 / 255.f, 128 / 255.f, 128 / 255.f};

void DrawAround(GLenum mode, const std::vector<Point2d>& points, const Point2d& center)
{
    const Primitive primitive(mode);
    for (const Point2d& point : points)
        glVertex2f(center.x + point.x, center.y + point.y);
}

} // namespace

void kxDiscShape::SetRadius(int radius)
{
    m_radius = radius;
    Build();
}

void kxDiscShape::Build()
{
    // The centre must come first, as the triangle fan spreads from it.
    m_disc = {Point2d()};
    m_ring.clear();
    for (int step = 0; step <= steps; ++step)
    {
        // The last step wraps to angle 0 and repeats the first point exactly, which closes disc
        // and ring without a gap.
        const float angle = 2 * std::numbers::pi_v<float> * float(step % steps) / steps;
        const Point2d direction(std::cos(angle), std::sin(angle));
        m_disc.push_back(direction * float(m_radius));
        m_ring.push_back(direction * float(m_radius));
        m_ring.push_back(direction * float(m_radius + 1));
    }
}

void kxDiscShape::DrawDisc(const Point2d& center) const
{
    DrawAround(GL_TRIANGLE_FAN, m_disc, center);
}

void kxDiscShape::DrawRing(const Point2d& center) const
{
    DrawAround(GL_QUAD_STRIP, m_ring, center);
}

void kxDiscShape::DrawBadgeDisc(const Point2d& center) const
{
    // The alpha of 0.8 takes effect only if the caller has turned blending on.
    SetColor(accentColor, badgeAlpha);
    DrawDisc(center);
}

void kxDiscShape::DrawBadgeRing(const Point2d& center) const
{
    SetColor(ringGrey, badgeAlpha);
    DrawRing(center);
}

} // namespace mmedia
