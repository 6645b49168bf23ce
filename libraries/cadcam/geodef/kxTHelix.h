#pragma once

#include "cadcam/geodef/kxTArcCircle.h"

namespace geoDef
{

/// Angles are in radians. The helix starts at angle 0.
template <class T>
class kxTHelixBase : public kxTBaseGeometry3d<T>
{
public:
    kxTHelixBase(T radius, T sweepAngle, T heightPerRadian)
        : m_radius(radius), m_heightPerRadian(heightPerRadian), m_sweepAngle(sweepAngle)
    {
    }

    T GetRadius() const { return m_radius; }
    T GetHeightPerRadian() const { return m_heightPerRadian; }
    T GetSweepAngle() const { return m_sweepAngle; }
    void SetRadius(T radius) { m_radius = radius; }
    void SetHeightPerRadian(T height) { m_heightPerRadian = height; }
    void SetSweepAngle(T angle) { m_sweepAngle = angle; }

    /// Of what is seen along the helix's axis.
    T GetProjectedLength() const { return m_sweepAngle * m_radius; }

    /// Within 1e-6 (float) or 1e-12 (double).
    bool operator==(const kxTHelixBase& other) const;

private:
    T m_radius;
    T m_heightPerRadian;
    T m_sweepAngle;
};

/// Winds about the third axis of its system, from the first axis towards the second. Reading the
/// axes of a system that has fewer than two throws kxException.
template <class T, class CS = kxTAbstractCoordSystem3d<T>>
class kxTHelix : public kxTPlacedGeometry<kxTGeometry3d<T, CS>, kxTHelixBase<T>>
{
public:
    using Vector = typename CS::Vector;
    using typename kxTSpaceLocation<CS>::Parent;

    using kxTPlacedGeometry<kxTGeometry3d<T, CS>, kxTHelixBase<T>>::kxTPlacedGeometry;
    /// Raises an arc, whose start angle must be 0.
    kxTHelix(const kxTArcCircle<T, CS>& arc, T heightPerRadian, const Parent& parent = {});

    Vector GetPointAtAngle(T angle) const;
    T GetLengthAtAngle(T angle) const { return this->GetBaseGeometry().GetRadius() * angle; }

    /// Compares axes and origin, too.
    bool operator==(const kxTHelix& other) const;
    /// Takes origins within the distance and axes whose angle has a larger cosine for equal.
    bool IsEqual(const kxTHelix& other, T distanceTolerance, T cosineTolerance) const;

    void AcceptKindVisitor(kxTGeometryVisitor<T, CS>& visitor) const override { visitor.Visit(*this); }
};

extern template class kxTHelixBase<float>;
extern template class kxTHelixBase<double>;
extern template class kxTHelix<float>;
extern template class kxTHelix<double>;

} // namespace geoDef
