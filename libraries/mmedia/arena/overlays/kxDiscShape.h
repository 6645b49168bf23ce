#pragma once

#include "mmedia/scene/SceneTypes.h"

#include <vector>

namespace mmedia
{

/// A disc in pixels, and a ring of one pixel around it.
class kxDiscShape
{
public:
    explicit kxDiscShape(int radius) { SetRadius(radius); }

    int GetRadius() const { return m_radius; }
    void SetRadius(int radius);

    /// Both in the current colour.
    void DrawDisc(const Point2d& center) const;
    void DrawRing(const Point2d& center) const;
    /// Both in the colours of a badge.
    void DrawBadgeDisc(const Point2d& center) const;
    void DrawBadgeRing(const Point2d& center) const;

private:
    void Build();

    int m_radius = 0;
    std::vector<Point2d> m_disc;
    std::vector<Point2d> m_ring;
};

} // namespace mmedia
