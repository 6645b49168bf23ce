/*
 * Builds the band around an arc from two offset arcs and two caps, and answers where a geometry
 * meets its border and whether a point lies in it. The constructor turns the arc counter-clockwise
 * first, and the angle test in IsPointInside relies on that.
 */
#include "cadcam/cutters/kx2dArcStripCutter.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/intersect/points/kx2dGeometryEqualityChecker.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace intersect
{

using namespace cadcam;

namespace
{

template <class T>
constexpr T tolerance = GeometryConstants<T>::relativeTolerance;

/// The arc moved towards its centre, counter-clockwise.
template <class T>
kx2dArc<T> Offset(kx2dArc<T> arc, T distance)
{
    if (arc.IsClockwise())
        arc.Reverse();
    OffsetArc(arc, distance);
    return arc;
}
template <class T>
kx2dArc<T> Reversed(kx2dArc<T> arc)
{
    arc.Reverse();
    return arc;
}

} // namespace

template <class T>
void OffsetArc(kx2dArc<T>& arc, std::type_identity_t<T> distance)
{
    const T radius = arc.GetRadius() + (arc.IsClockwise() ? distance : -distance);
    // A negative radius means that the arc has passed the centre, so its points lie opposite.
    // Moving a counter-clockwise arc of radius 2 that starts at 30 degrees by 5 gives radius 3 and
    // a start at 210.
    const T start = radius < 0 ? measures::FloorModulo<T>(arc.GetStartAngle() + 180, 360) : arc.GetStartAngle();
    arc.Set(arc.GetCenter(), std::abs(radius) <= tolerance<T> ? 0 : std::abs(radius), start, arc.GetSweepAngle());
}

// The inner radius stops at 0: radius 10 gives 7 and 13 for a half-width of 3, but 0 and 22 for
// 12. The caps use the arcs before them, so the members must stay declared in this order.
template <class T>
kx2dArcStripCutter<T>::kx2dArcStripCutter(const kx2dArc<T>& arc, T halfWidth)
    : m_inner(Offset(arc, std::min(halfWidth, arc.GetRadius()))),
      m_endCap(m_inner.GetEndPoint(), Offset(arc, -halfWidth).GetEndPoint()),
      m_outer(Reversed(Offset(arc, -halfWidth))), m_startCap(m_outer.GetEndPoint(), m_inner.GetStartPoint()),
      m_box(m_outer.GetBoundingBox())
{
    // The outer box alone isn't enough, as the inner arc of a short piece lies nearer to the
    // centre.
    m_box.Extend(m_inner.GetBoundingBox());
}

template <class T>
bool kx2dArcStripCutter<T>::IsOnBoundary(const kx2dArc<T>& arc) const
{
    return AreArcsEqual(arc, m_inner) || AreArcsEqual(arc, m_outer);
}

template <class T>
bool kx2dArcStripCutter<T>::IsOnBoundary(const kx2dLine<T>& line) const
{
    // Around a full circle there is nothing between the caps.
    return m_inner.GetSweepAngle() < 360 && (AreLinesEqual(line, m_startCap) || AreLinesEqual(line, m_endCap));
}

template <class T>
std::vector<T> kx2dArcStripCutter<T>::GetIntersectionParameters(const kx2dGeometry<T>& geometry) const
{
    return this->GetParametersOnPieces(geometry, {&m_inner, &m_endCap, &m_outer, &m_startCap});
}

template <class T>
bool kx2dArcStripCutter<T>::IsPointInside(const kxTPoint2d<T>& point) const
{
    const kxTPoint2d<T> vector = point - m_outer.GetCenter();
    const T distance = vector.Length();
    if (!(distance <= m_outer.GetRadius() + tolerance<T> && distance >= m_inner.GetRadius() - tolerance<T>))
        return false;
    // The centre has no angle to test. It gets this far only if the strip reaches it.
    if (distance <= tolerance<T>)
        return true;
    const T turn = GetPolarAngleDeg2d(vector) - m_inner.GetStartAngle();
    // The added tolerance keeps a point just before the start from wrapping to almost 360; the
    // doubled one makes up for it at the end. With a start at 350 and a sweep of 20, a point at 5
    // degrees gives 15 and is inside.
    return measures::FloorModulo<T>(turn + tolerance<T>, 360) <= m_inner.GetSweepAngle() + 2 * tolerance<T>;
}

template class kx2dArcStripCutter<float>;
template class kx2dArcStripCutter<double>;
template void OffsetArc(kx2dArc<float>&, float);
template void OffsetArc(kx2dArc<double>&, double);

} // namespace intersect
