#pragma once

#include "cadcam/geodef/kxTGeometry.h"

#include <numbers>

namespace geoDef
{

/// What circle and sphere share: a radius that ignores every value which isn't positive. Without a
/// good one it is 0.
template <class T, class Base>
class kxTRadiusBase : public Base
{
public:
    explicit kxTRadiusBase(T radius) { SetRadius(radius); }

    T GetRadius() const { return m_radius; }
    void SetRadius(T radius)
    {
        if (radius > 0)
            m_radius = radius;
    }

private:
    T m_radius = 0;
};

template <class T>
class kxTCircleBase : public kxTRadiusBase<T, kxTBaseGeometry2d<T>>
{
public:
    using kxTRadiusBase<T, kxTBaseGeometry2d<T>>::kxTRadiusBase;

    T GetArea() const { return static_cast<T>(std::numbers::pi * this->GetRadius() * this->GetRadius()); }
    T GetCircumference() const { return static_cast<T>(2 * std::numbers::pi * this->GetRadius()); }
};

template <class T>
class kxTSphereBase : public kxTRadiusBase<T, kxTBaseGeometry3d<T>>
{
public:
    using kxTRadiusBase<T, kxTBaseGeometry3d<T>>::kxTRadiusBase;

    T GetArea() const { return static_cast<T>(4 * std::numbers::pi * this->GetRadius() * this->GetRadius()); }
    T GetVolume() const
    {
        const double radius = this->GetRadius();
        return static_cast<T>(4 * std::numbers::pi * radius * radius * radius / 3);
    }
};

template <class T>
class kxTTorusBase : public kxTBaseGeometry3d<T>
{
public:
    kxTTorusBase(T minorRadius, T majorRadius) : m_minorRadius(minorRadius), m_majorRadius(majorRadius) {}

    /// Of the tube.
    T GetMinorRadius() const { return m_minorRadius; }
    /// From the axis to the middle of the tube.
    T GetMajorRadius() const { return m_majorRadius; }
    void SetMinorRadius(T radius) { m_minorRadius = radius; }
    void SetMajorRadius(T radius) { m_majorRadius = radius; }

    T GetArea() const
    {
        return static_cast<T>(4 * std::numbers::pi * std::numbers::pi * m_minorRadius * m_majorRadius);
    }
    T GetVolume() const { return GetArea() * m_minorRadius / 2; }

private:
    T m_minorRadius;
    T m_majorRadius;
};

/// A circle about the origin of its system.
template <class T, class CS>
using kxTCircle = kxTPlacedGeometry<kxTGeometry2d<T, CS>, kxTCircleBase<T>>;

} // namespace geoDef
