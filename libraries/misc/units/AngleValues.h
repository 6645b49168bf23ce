#pragma once

#include "misc/units/Angles.h"

namespace measures
{

template <class T>
class kxAngleRadian;

/// An angle that says by its type that it is in degrees. For float and double.
template <class T>
class kxAngleDegree
{
public:
    explicit kxAngleDegree(T value = 0) : m_value(value) {}
    explicit kxAngleDegree(const kxAngleRadian<T>& angle) : m_value(angle.GetValue() * degreesPerRadian<T>) {}
    kxAngleDegree(const kxAngleDegree&) = default;
    kxAngleDegree& operator=(const kxAngleDegree&) = default;
    virtual ~kxAngleDegree() = default;

    /// Within 1e-6 for float, 1e-12 for double.
    bool operator==(const kxAngleDegree& other) const { return AreAnglesEqual(m_value, other.m_value); }

    T GetValue() const { return m_value; }
    void SetValue(T value) { m_value = value; }
    void ToRadian(kxAngleRadian<T>& out) const { out.SetValue(m_value * radiansPerDegree<T>); }

    /// Into [0, 360).
    void Normalize360() { NormalizeAngleDeg360(m_value); }
    /// Into (-180, 180].
    void Normalize180() { NormalizeAngleDeg180(m_value); }

private:
    T m_value;
};

/// An angle in radians. For float and double.
template <class T>
class kxAngleRadian
{
public:
    explicit kxAngleRadian(T value = 0) : m_value(value) {}
    explicit kxAngleRadian(const kxAngleDegree<T>& angle) : m_value(angle.GetValue() * radiansPerDegree<T>) {}
    kxAngleRadian(const kxAngleRadian&) = default;
    kxAngleRadian& operator=(const kxAngleRadian&) = default;
    virtual ~kxAngleRadian() = default;

    /// Within 1e-6 for float, 1e-12 for double.
    bool operator==(const kxAngleRadian& other) const { return AreAnglesEqual(m_value, other.m_value); }

    T GetValue() const { return m_value; }
    void SetValue(T value) { m_value = value; }
    void ToDegree(kxAngleDegree<T>& out) const { out.SetValue(m_value * degreesPerRadian<T>); }

private:
    T m_value;
};

} // namespace measures
