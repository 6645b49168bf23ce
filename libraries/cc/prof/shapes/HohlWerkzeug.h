#pragma once

#include "cc/prof/shapes/Werkzeug.h"

namespace prof
{

class Motion;
class Simplex;

/// Signed distance of a simplex from a shape that a motion places at t.
double ShapeDistanceAt(const Motion& motion, double t, const Werkzeug& shape, Simplex& simplex);
/// The same with the contact point in the world.
double ShapeContactDistanceAt(const Motion& motion, double t, const Werkzeug& shape, Simplex& simplex, double* contact);

/// One of the two shapes of a hollow tool. The shape isn't owned.
class HohlWerkzeugTeil
{
public:
    /// Throws NichtAlsHohlWerkzeugTeilMoeglichFehler for a shape that ends in a point or a flat disc: it has no
    /// openings.
    explicit HohlWerkzeugTeil(const Werkzeug& shape);

    const Werkzeug& GetShape() const { return m_shape; }
    double GetBottomHeight() const { return m_shape.GetBottomHeight(); }
    double GetTopHeight() const { return m_shape.GetTopHeight(); }
    double GetBottomRadius() const { return m_bottomRadius; }
    double GetTopRadius() const { return m_topRadius; }

    double DistanceAt(double t, const Motion& motion, Simplex& simplex) const;
    /// As Motion::CheckSimplex.
    int ContactInterval(const Motion& motion, Simplex& simplex, double* interval, double t0, double t1) const;

private:
    const Werkzeug& m_shape;
    double m_bottomRadius;
    double m_topRadius;
};

/// A tool with a cavity: an outer shape without an inner one. Both reach over the same heights, and the cavity is open
/// at its bottom and top.
class HohlWerkzeug
{
public:
    /// Throws HohlWerkzeugFehler when the heights differ or the inner shape is wider at an end, by more than 1e-9.
    HohlWerkzeug(const Werkzeug& outer, const Werkzeug& inner);

    const HohlWerkzeugTeil& GetOuterPart() const { return m_outer; }
    const HohlWerkzeugTeil& GetInnerPart() const { return m_inner; }

    double GetBottomHeight() const { return m_outer.GetBottomHeight(); }
    double GetTopHeight() const { return m_outer.GetTopHeight(); }
    double GetOuterBottomRadius() const { return m_outer.GetBottomRadius(); }
    double GetOuterTopRadius() const { return m_outer.GetTopRadius(); }
    double GetInnerBottomRadius() const { return m_inner.GetBottomRadius(); }
    double GetInnerTopRadius() const { return m_inner.GetTopRadius(); }

private:
    HohlWerkzeugTeil m_outer;
    HohlWerkzeugTeil m_inner;
};

} // namespace prof
