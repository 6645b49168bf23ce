/*
 * Provides the plane vector arithmetic on which the spatial vectors build too. The binary
 * operators copy their left operand and apply the compound ones to it, so a change to those
 * carries over. Normalising reports a null vector through a function that is only declared here,
 * which keeps the exception class out of this header.
 */
#pragma once

#include "cadcam/geometry/algebra/GeometryConstants.h"

#include <cmath>

namespace cadcam
{

[[noreturn]] void ThrowNullVectorNormalization();

/// A plain position or direction in the plane.
template <class T>
struct kxTPoint2d
{
    T x = 0;
    T y = 0;

    constexpr kxTPoint2d() = default;
    constexpr kxTPoint2d(T x, T y) : x(x), y(y) {}

    // Exact, with no tolerance; DoPointsCoincide is the tolerant test.
    constexpr bool operator==(const kxTPoint2d&) const = default;

    constexpr kxTPoint2d& operator+=(const kxTPoint2d& other)
    {
        x += other.x;
        y += other.y;
        return *this;
    }
    constexpr kxTPoint2d& operator-=(const kxTPoint2d& other)
    {
        x -= other.x;
        y -= other.y;
        return *this;
    }
    // The factor comes by value, so that point *= point.x doesn't change it halfway.
    constexpr kxTPoint2d& operator*=(T factor)
    {
        x *= factor;
        y *= factor;
        return *this;
    }
    constexpr kxTPoint2d& operator/=(T divisor)
    {
        x /= divisor;
        y /= divisor;
        return *this;
    }

    friend constexpr kxTPoint2d operator+(kxTPoint2d a, const kxTPoint2d& b) { return a += b; }
    friend constexpr kxTPoint2d operator-(kxTPoint2d a, const kxTPoint2d& b) { return a -= b; }
    friend constexpr kxTPoint2d operator-(const kxTPoint2d& a) { return {-a.x, -a.y}; }
    friend constexpr kxTPoint2d operator*(kxTPoint2d a, T factor) { return a *= factor; }
    friend constexpr kxTPoint2d operator*(T factor, kxTPoint2d a) { return a *= factor; }
    friend constexpr kxTPoint2d operator/(kxTPoint2d a, T divisor) { return a /= divisor; }

    constexpr T SquaredLength() const { return x * x + y * y; }
    T Length() const { return std::sqrt(SquaredLength()); }

    /// kxcadcamException 2189 when the squared length is 0.
    void Normalize()
    {
        // Squares can underflow: the float vector (1e-30, 0) isn't zero, yet its length is 0 and
        // it throws.
        const T length = Length();
        if (length == 0)
            ThrowNullVectorNormalization();
        *this /= length;
    }
    kxTPoint2d GetNormalized() const
    {
        kxTPoint2d result = *this;
        result.Normalize();
        return result;
    }
};

// Negative when the angle between the vectors exceeds a right angle, 0 when they are
// perpendicular.
template <class T>
constexpr T DotProduct(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    return a.x * b.x + a.y * b.y;
}

/// Positive when b lies counter-clockwise of a.
template <class T>
constexpr T CrossProduct(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    return a.x * b.y - a.y * b.x;
}

/// Whether two points count as one.
template <class T>
constexpr bool DoPointsCoincide(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    // Not transitive: a may coincide with b and b with c while a and c are too far apart.
    return (a - b).SquaredLength() <= GeometryConstants<T>::squaredCoincidence;
}

} // namespace cadcam
