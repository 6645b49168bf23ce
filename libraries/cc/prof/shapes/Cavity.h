#pragma once

#include "cc/prof/motion/Clearance.h"

namespace prof
{

/// The cavity of a hollow tool: an inner shape that is open at its bottom and top. The shape isn't owned.
///
/// It encloses a simplex when all that the simplex has at its heights lies within it. That part is convex, and its
/// corners are vertices of the simplex and the places where edges pass the planes of the openings.
class Cavity
{
public:
    /// What reaches no farther than the slack through the wall, or into its heights beside an opening, is enclosed.
    explicit Cavity(const Werkzeug& shape, double slack = touching);

    bool Encloses(const SimplexView& view) const;

    /// Moves t to the first parameter on the way to the limit at which the simplex isn't enclosed; false when there is
    /// none. Throws DecreaseIntervalMayHelpFehler when it can't tell.
    bool FindExit(const Simplex& simplex, const Motion& motion, double& t, double limit) const;

private:
    struct Step;

    double RadiusAt(double z) const;

    /// For which share of a step all of the simplex, a vertex, or an edge at an opening certainly stays enclosed.
    double ShareEnclosed(const Step& step) const;
    double ShareOfVertex(const Step& step, int vertex) const;
    double ShareOfEdge(const Step& step, int first, int second, double height) const;

    const Werkzeug& m_shape;
    double m_slack;
    double m_bottom;
    double m_top;
};

} // namespace prof
