#pragma once

#include "cc/prof/motion/Motion.h"
#include "cc/prof/motion/ToolPlacement.h"
#include "cc/prof/obstacles/Simplex.h"

#include <algorithm>

/// What the searches along a motion share. They know a gap at both ends of a step and how far it can sag between them,
/// and go only as far as it certainly stays open.
namespace prof
{

/// What is nearer than this touches.
constexpr double touching = 1e-9;

/// How deep a search may let a simplex into the tool unnoticed. It allows so much only when the two slide along each
/// other, for steps shrink with the gap.
constexpr double maxSlack = 2e-7;

/// The first share s of the way from one gap to another at which gap + s (end - gap) - s (1 - s) sag isn't positive; 1
/// when there is none. An acceleration a over a width w sags by a w^2 / 2.
inline double ShareOfOpenGap(double gap, double endGap, double sag)
{
    if (!(gap > 0.0))
        return 0.0;
    const double fall = gap - endGap + sag;
    if (endGap > 0.0 && (fall <= 0.0 || fall >= 2.0 * sag))
        return 1.0;
    const double discriminant = fall * fall - 4.0 * sag * gap;
    if (endGap > 0.0 && discriminant < 0.0)
        return 1.0;
    return std::min(1.0, 2.0 * gap / (fall + std::sqrt(std::max(discriminant, 0.0))));
}

/// The parameter a width from t towards the limit: not beyond it, and not t itself however small the width.
inline double StepTowards(double t, double width, double limit)
{
    if (!(width < std::abs(limit - t)))
        return limit;
    const double next = limit > t ? t + width : t - width;
    return next != t ? next : std::nextafter(t, limit);
}

/// As the tool sees it a fixed point moves on a curve. This bounds its acceleration between two of its places.
inline double BendOfPath(const TurnBounds& turn, const double* from, const double* to)
{
    const double lever = std::sqrt(std::max(Dot2d(from + 1, from + 1), Dot2d(to + 1, to + 1)));
    return turn.acceleration * lever + 2.0 * turn.speed * turn.drift;
}

/// The corners of a simplex in the frame of a placed tool.
struct SimplexView
{
    SimplexView(const double* const* vertices, int vertexCount, const ToolPlacement& placement)
    {
        Carry(vertices, vertexCount, placement);
    }

    SimplexView(const Simplex& simplex, const Motion& motion, double t)
    {
        ToolPlacement placement;
        motion.FrameAt(t, placement);
        const double* vertices[3];
        const int vertexCount = simplex.GetVertices(vertices);
        Carry(vertices, vertexCount, placement);
    }

    int count;
    double corners[3][3];

private:
    void Carry(const double* const* vertices, int vertexCount, const ToolPlacement& placement)
    {
        count = vertexCount;
        for (int i = 0; i < count; ++i)
            placement.PointToTool(vertices[i], corners[i]);
    }
};

} // namespace prof
