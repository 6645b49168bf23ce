/*
 * Since the tool keeps its orientation, contact is a matter of sliding it along one fixed
 * displacement, held in world and tool coordinates. CheckSimplex first tries to rule contact out
 * by the distance at t0, then gets the contact travels from the simplex and clips them to the
 * stretch asked for.
 */
#include "cc/prof/motion/Translation.h"

#include "cc/prof/obstacles/Simplex.h"

#include <algorithm>

namespace prof
{

namespace
{

constexpr double defaultStart[3] = {0.0, 0.0, 0.0};
constexpr double defaultEnd[3] = {5.0, 0.0, 0.0};
constexpr double defaultAxis[3] = {0.0, 0.0, 1.0};

} // namespace

Translation::Translation() : Translation(defaultStart, defaultAxis, defaultEnd) {}

Translation::Translation(const double* startPoint, const double* axis, const double* endPoint)
    : m_start(startPoint, axis)
{
    LinearCombination(1.0, endPoint, -1.0, startPoint, m_displacement);
    // Written as a negation so that a NaN length throws too.
    if (!(Length(m_displacement) >= 1e-7))
        throw TranslationsFehler();
    m_start.DirectionToTool(m_displacement, m_toolDisplacement);
}

int Translation::CheckSimplex(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const
{
    ToolPlacement placement;
    FrameAt(t0, placement);
    double direction[3];
    const double distance = simplex.DistanceToTool(placement, tool, direction);
    if (distance > 1e-8)
    {
        // How much of the gap one unit of t closes at most. A gap of 2 and an approach of 5 from
        // t0 = 0.7 can't close before 1.1, so there is no contact up to t1 = 1.
        const double approach = Dot(direction, m_displacement);
        if (approach <= 0.0 || t0 + distance / approach > t1)
            return 0;
    }

    // The shapes lose digits on what is far from them, so the travels are counted from where the tool passes by.
    const double passing =
        std::clamp((simplex.LowestAlong(m_displacement) - Dot(m_start.toWorldOffset, m_displacement)) /
                       Dot(m_displacement, m_displacement),
                   t0, t1);
    FrameAt(passing, placement);
    double contact[2];
    if (simplex.TranslationInterval(placement, tool, m_toolDisplacement, contact) == 0)
        return 0;
    // The travels are relative to the passing parameter: with 0.4, contacts at -0.1 and 0.2 become
    // 0.3 and 0.6, before clipping to t0 and t1.
    const double first = std::max(passing + contact[0], t0);
    const double last = std::min(passing + contact[1], t1);
    if (first > last)
        return 0;
    interval[0] = first;
    interval[1] = last;
    return 2;
}

int Translation::CheckSimplexFlat(const Werkzeug& tool, Simplex& simplex, double* interval, double t0, double t1) const
{
    // A contact of a single instant has equal ends, which CheckSimplex keeps.
    return CheckSimplex(tool, simplex, interval, t0, t1);
}

void Translation::FrameAt(double t, ToolPlacement& placement) const
{
    double origin[3];
    LinearCombination(1.0, m_start.toWorldOffset, t, m_displacement, origin);
    placement.SetRotation(m_start.toTool, origin);
}

double Translation::HeightAt(const double* point, double t) const
{
    double local[3];
    m_start.PointToTool(point, local);
    // The point stands still, so its height drops as the tool rises: from 3, a rise of 5 leaves
    // 0.5 at t = 0.5.
    return local[2] - t * m_toolDisplacement[2];
}

int Translation::HeightProfile(const double* point, double t0, double t1, double* parameters, double* heights) const
{
    // The height is linear in t, so one piece covers the stretch.
    parameters[0] = t0;
    parameters[1] = t1;
    heights[0] = HeightAt(point, t0);
    heights[1] = HeightAt(point, t1);
    return 1;
}

} // namespace prof
