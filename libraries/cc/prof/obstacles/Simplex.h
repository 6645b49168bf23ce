#pragma once

namespace prof
{

class HohlWerkzeugTeil;
class Motion;
class Werkzeug;
struct ToolPlacement;

/// A point, edge or triangle of an obstacle, in world coordinates, against tool shapes.
///
/// A simplex remembers which of its features was nearest, where the next query starts: it serves one thread at a time.
class Simplex
{
public:
    virtual ~Simplex() = default;

    /// Signed distance from a placed tool, minus the depth when they overlap. The direction leads from the tool to the
    /// simplex, in the world; it is zero unless the distance is positive.
    virtual double DistanceToTool(const ToolPlacement& placement, const Werkzeug& tool, double* direction) = 0;

    /// The same distance with the contact point in the world: the tool's point nearest to the simplex, or a point of
    /// the simplex inside the tool.
    virtual double ContactToTool(const ToolPlacement& placement, const Werkzeug& tool, double* contact) = 0;

    /// Distance from a point of the world.
    virtual double DistanceToPoint(const double* point) const = 0;

    /// Its corners, one to three. Returns their number.
    virtual int GetVertices(const double** vertices) const = 0;

    /// The smallest component of any of its points along a direction.
    double LowestAlong(const double* direction) const;

    /// The tool moves by s times a translation, given in its own frame, from its placement at s = 0. Returns 2 with the
    /// values of s between which it touches the simplex, ascending, or 0 when it never does.
    virtual int TranslationInterval(const ToolPlacement& placement, const Werkzeug& tool, const double* translation,
                                    double* interval) const = 0;

    /// The simplex against the cavity of a hollow tool that a motion places at t: -1 when it is apart from the cavity,
    /// 1 when all of it that lies at the cavity's heights lies within it, else 0.
    int SideOfPart(const HohlWerkzeugTeil& inner, const Motion& motion, double t);

    /// The first and the last parameter of [t0, t1] at which the simplex touches the material of a hollow tool: the
    /// outer part without the inner one. False when it never does. Throws as Motion::CheckSimplex does.
    bool FindHollowContact(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion& motion,
                           double* interval, double t0, double t1);

    /// The stretches in which it does. Writes them in ascending order and returns their number. When there are more
    /// than the capacity (at least 1), the last one written reaches to the end of all contact, and the result is minus
    /// the capacity.
    int HollowToolIntervals(const HohlWerkzeugTeil& outer, const HohlWerkzeugTeil& inner, const Motion& motion,
                            int capacity, double* starts, double* ends, double t0, double t1);
};

} // namespace prof
