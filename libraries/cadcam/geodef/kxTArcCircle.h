#pragma once

#include "cadcam/geodef/kxTGeometry.h"

#include <cstdint>

namespace geoDef
{

/// Angles are in radians and count from the first axis towards the second. The sweep has a sign and
/// may go round several times.
template <class T>
class kxTArcCircleBase : public kxTBaseGeometry2d<T>
{
public:
    kxTArcCircleBase(T radius, T startAngle, T sweepAngle)
        : m_radius(radius), m_startAngle(startAngle), m_sweepAngle(sweepAngle)
    {
    }

    T GetRadius() const { return m_radius; }
    T GetStartAngle() const { return m_startAngle; }
    T GetSweepAngle() const { return m_sweepAngle; }
    void SetRadius(T radius) { m_radius = radius; }
    void SetStartAngle(T angle) { m_startAngle = angle; }
    void SetSweepAngle(T angle) { m_sweepAngle = angle; }

    T GetLength() const { return m_sweepAngle * m_radius; }
    /// Of the sector.
    T GetArea() const { return static_cast<T>(0.5 * m_radius * m_radius * m_sweepAngle); }

private:
    T m_radius;
    T m_startAngle;
    T m_sweepAngle;
};

/// A circular arc, full circle or several turns. An arc that is built from points stands in a system
/// of its own: the centre is the origin, the first axis points at the start and the second a quarter
/// turn further, and the start angle is 0. Points that make no arc throw kxException.
template <class T, class CS>
class kxTArcCircle : public kxTPlacedGeometry<kxTGeometry2d<T, CS>, kxTArcCircleBase<T>>
{
public:
    using Base = kxTArcCircleBase<T>;
    using Vector = typename CS::Vector;
    using typename kxTSpaceLocation<CS>::Parent;

    enum Corner : int
    {
        End = 1,
        Start = 2
    };

    using kxTPlacedGeometry<kxTGeometry2d<T, CS>, Base>::kxTPlacedGeometry;
    /// Moves the system so that the corner comes to lie where its origin is.
    kxTArcCircle(const Base& base, int corner, const CS& system, const Parent& parent = {});
    /// Moves the system so that what lies at the point comes to lie where its origin is.
    static kxTArcCircle MakeWithPointAtOrigin(const Base& base, const CS& system, const Vector& point,
                                              const Parent& parent = {})
    {
        return {base, system, system.GetOrigin() - point, parent};
    }

    /// Through three points.
    kxTArcCircle(const Vector& start, const Vector& inner, const Vector& end, const Parent& parent = {});
    /// Counter-clockwise about the normal, a unit vector; the full circle when start and end agree.
    /// The first of several turns ends there, too.
    kxTArcCircle(const Vector& start, const Vector& end, const Vector& center, const Vector& normal,
                 std::uint32_t turns, const Parent& parent = {}) requires isInSpace<CS>;
    kxTArcCircle(const Vector& start, const Vector& end, const Vector& center, const Vector& normal, T radius,
                 std::uint32_t turns, const Parent& parent = {}) requires isInSpace<CS>;
    /// The bulge is the tangent of a quarter of the arc's angle. With a negative one the arc is the
    /// rest of the same circle, run clockwise.
    kxTArcCircle(const Vector& start, const Vector& end, const Vector& normal, T bulge,
                 const Parent& parent = {}) requires isInSpace<CS>;

    Vector GetPointAtAngle(T angle) const;
    Vector GetCornerPoint(int corner) const;
    T GetLengthAtAngle(T angle) const { return this->GetBaseGeometry().GetRadius() * angle; }

    void AcceptKindVisitor(kxTGeometryVisitor<T, CS>& visitor) const override { visitor.Visit(*this); }

private:
    struct Placement
    {
        Base base;
        misc::kxAutoPointer<CS> system;
    };
    kxTArcCircle(const Placement& placement, const Parent& parent)
        : kxTArcCircle(placement.base, *placement.system, parent)
    {
    }
    static Placement Place(const Vector& start, const Vector& inner, const Vector& end);
    static Placement Place(const Vector& start, const Vector& end, const Vector& center, const Vector& normal, T radius,
                           std::uint32_t turns);
    static Placement Place(const Vector& start, const Vector& end, const Vector& normal, T bulge);
};

/// The vectors V are those of the plane or of space. What isn't possible throws kxException.

/// Of the circle through three points.
template <class V>
V CalcCircleCenter(const V& p1, const V& p2, const V& p3);

/// How far an arc turns that runs through three points, given from its centre: up to a full turn.
template <class V>
auto CalcArcSweepAngle(const V& start, const V& inner, const V& end) -> std::remove_cvref_t<decltype(start[0])>;

/// The unit vector perpendicular to the base, in the plane of both and on the direction's side.
template <class V>
V BuildOrthogonalOnBase(const V& base, const V& direction);

/// The system of an arc from the vectors that point from its centre to its start, middle and end.
template <class V, class T>
misc::kxAutoPointer<kxTAbstractCoordSystem<V>> BuildArcCoordSystem(const V& start, const V& middle, const V& end,
                                                                   const V& center, T sweepAngle);

extern template class kxTArcCircle<float, kxTAbstractCoordSystem2d<float>>;
extern template class kxTArcCircle<double, kxTAbstractCoordSystem2d<double>>;
extern template class kxTArcCircle<float, kxTAbstractCoordSystem3d<float>>;
extern template class kxTArcCircle<double, kxTAbstractCoordSystem3d<double>>;

} // namespace geoDef
