/*
 * Measures a simplex against a shape in motion, and pairs two shapes into a hollow tool after
 * checking their ends. Each part keeps a reference to its shape and stores its two end radii once,
 * so the shape must outlive it. Both parts are complete before the pair is compared, so a shape
 * without openings throws before any mismatch between the two does. Distance queries place the
 * shape at t and ask the simplex, while interval queries go to the motion.
 */
#include "cc/prof/shapes/HohlWerkzeug.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/motion/Motion.h"
#include "cc/prof/motion/ToolPlacement.h"
#include "cc/prof/obstacles/Simplex.h"

namespace prof
{

namespace
{

constexpr double tolerance = 1e-9;

} // namespace

double ShapeDistanceAt(const Motion& motion, double t, const Werkzeug& shape, Simplex& simplex)
{
    ToolPlacement placement;
    motion.FrameAt(t, placement);
    double direction[3];
    return simplex.DistanceToTool(placement, shape, direction);
}

double ShapeContactDistanceAt(const Motion& motion, double t, const Werkzeug& shape, Simplex& simplex, double* contact)
{
    ToolPlacement placement;
    motion.FrameAt(t, placement);
    return simplex.ContactToTool(placement, shape, contact);
}

HohlWerkzeugTeil::HohlWerkzeugTeil(const Werkzeug& shape) : m_shape(shape)
{
    // Negated so that a NaN height is rejected too.
    if (!(shape.GetBottomHeight() < shape.GetTopHeight()))
        throw NichtAlsHohlWerkzeugTeilMoeglichFehler();
    // Where a profile ends level, rounding the height widens it by far more than the tolerance. Its face is exact.
    constexpr double axis[3] = {0.0, 0.0, 1.0};
    ExtremePoint faces[2];
    shape.ExtremePoints(axis, faces[0], faces[1]);
    // The faces may come in either order. With heights 5 and 0 topFirst is true, so faces[1] is
    // the bottom and faces[0] the top.
    const bool topFirst = faces[0].p[2] > faces[1].p[2];
    // An end that isn't a circle, or where the profile has no radius, counts as 0 and is rejected
    // below.
    const auto radiusOf = [&](const ExtremePoint& face, double height)
    { return face.kind == ExtremePoint::Circle && shape.RadiusAtHeight(height) > 0.0 ? face.radius : 0.0; };
    m_bottomRadius = radiusOf(faces[topFirst], shape.GetBottomHeight());
    m_topRadius = radiusOf(faces[!topFirst], shape.GetTopHeight());
    if (!(m_bottomRadius >= tolerance && m_topRadius >= tolerance))
        throw NichtAlsHohlWerkzeugTeilMoeglichFehler();
}

double HohlWerkzeugTeil::DistanceAt(double t, const Motion& motion, Simplex& simplex) const
{
    return ShapeDistanceAt(motion, t, m_shape, simplex);
}

int HohlWerkzeugTeil::ContactInterval(const Motion& motion, Simplex& simplex, double* interval, double t0,
                                      double t1) const
{
    return motion.CheckSimplex(m_shape, simplex, interval, t0, t1);
}

HohlWerkzeug::HohlWerkzeug(const Werkzeug& outer, const Werkzeug& inner) : m_outer(outer), m_inner(inner)
{
    // Equal radii pass, so the wall may thin to nothing at an end: 5 inside 5 is accepted, 5.1
    // inside 5 throws.
    if (std::abs(m_inner.GetBottomHeight() - m_outer.GetBottomHeight()) > tolerance ||
        std::abs(m_inner.GetTopHeight() - m_outer.GetTopHeight()) > tolerance ||
        m_inner.GetBottomRadius() > m_outer.GetBottomRadius() + tolerance ||
        m_inner.GetTopRadius() > m_outer.GetTopRadius() + tolerance)
        throw HohlWerkzeugFehler();
}

} // namespace prof
