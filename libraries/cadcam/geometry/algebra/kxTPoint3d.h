/*
 * Provides positions and directions in space with their arithmetic, comparisons and normalisation,
 * mostly inline. Matrix products, text output and debug drawing are only declared here and
 * instantiated for float and double in one source file. Indexed access and the raw pointer both
 * lead to the same three members, so their order is part of the interface.
 */
#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"

#include "misc/text/kxstring.h"

#include <cstddef>

namespace cadcam
{

// A declaration is enough for the reference parameters below. The matrix header includes this one,
// so including it here would make a circle.
template <class T, std::size_t R, std::size_t C>
struct kxMatrix;

[[noreturn]] void ThrowCoordinateIndexOutOfBounds();

/// A plain position or direction in space: three contiguous coordinates.
template <class T>
struct kxTPoint3d
{
    // GetCoordinates and the index operator count on x, y and z lying in this order with nothing
    // between them.
    T x = 0;
    T y = 0;
    T z = 0;

    constexpr kxTPoint3d() = default;
    constexpr kxTPoint3d(T x, T y, T z) : x(x), y(y), z(z) {}
    // Explicit, so that a plane point doesn't turn into a spatial one at height 0 unnoticed.
    constexpr explicit kxTPoint3d(const kxTPoint2d<T>& point, T height = 0) : x(point.x), y(point.y), z(height) {}
    // Changes the precision. It is explicit because going from double to float loses digits.
    template <class U>
    constexpr explicit kxTPoint3d(const kxTPoint3d<U>& other) : x(T(other.x)), y(T(other.y)), z(T(other.z))
    {
    }

    constexpr bool operator==(const kxTPoint3d&) const = default;

    /// kxcadcamException 2250 for an index above 2.
    T& operator[](std::size_t index)
    {
        // The index is unsigned, so a negative one such as -1 wraps to a huge value and is caught
        // by the same test.
        if (index > 2)
            ThrowCoordinateIndexOutOfBounds();
        return GetCoordinates()[index];
    }
    // The cast lets both overloads share one bounds check. The other overload writes nothing, and
    // the result is const again.
    const T& operator[](std::size_t index) const { return const_cast<kxTPoint3d&>(*this)[index]; }
    // Points to three consecutive values, valid as long as the point itself; no bounds are
    // checked.
    T* GetCoordinates() { return &x; }
    const T* GetCoordinates() const { return &x; }

    T GetX() const { return x; }
    T GetY() const { return y; }
    T GetZ() const { return z; }
    void SetX(T value) { x = value; }
    void SetY(T value) { y = value; }
    void SetZ(T value) { z = value; }

    // Adding a point to itself works, since each coordinate reads only its own counterpart.
    constexpr kxTPoint3d& operator+=(const kxTPoint3d& other)
    {
        x += other.x;
        y += other.y;
        z += other.z;
        return *this;
    }
    constexpr kxTPoint3d& operator-=(const kxTPoint3d& other)
    {
        x -= other.x;
        y -= other.y;
        z -= other.z;
        return *this;
    }
    constexpr kxTPoint3d& operator*=(T factor)
    {
        x *= factor;
        y *= factor;
        z *= factor;
        return *this;
    }
    // A divisor of 0 isn't caught and leaves infinities or NaN.
    constexpr kxTPoint3d& operator/=(T divisor)
    {
        x /= divisor;
        y /= divisor;
        z /= divisor;
        return *this;
    }

    friend constexpr kxTPoint3d operator+(kxTPoint3d a, const kxTPoint3d& b) { return a += b; }
    friend constexpr kxTPoint3d operator-(kxTPoint3d a, const kxTPoint3d& b) { return a -= b; }
    friend constexpr kxTPoint3d operator-(const kxTPoint3d& a) { return {-a.x, -a.y, -a.z}; }
    friend constexpr kxTPoint3d operator*(kxTPoint3d a, T factor) { return a *= factor; }
    friend constexpr kxTPoint3d operator*(T factor, kxTPoint3d a) { return a *= factor; }
    friend constexpr kxTPoint3d operator/(kxTPoint3d a, T divisor) { return a /= divisor; }

    constexpr T SquaredLength() const { return x * x + y * y + z * z; }
    T Length() const { return static_cast<T>(std::sqrt(SquaredLength())); }
    // Exact, unlike a test of the length: the float vector (1e-30, 0, 0) isn't zero here, though
    // its squared length underflows to 0.
    constexpr bool IsZero() const { return x == 0 && y == 0 && z == 0; }

    /// Each coordinate within the tolerance.
    bool IsTolerantEqual(const kxTPoint3d& other, T tolerance) const
    {
        // Compares within a cube, so points up to about 1.73 tolerances apart can pass along its
        // diagonal. A NaN coordinate fails.
        return tolerance >= std::abs(x - other.x) && tolerance >= std::abs(y - other.y) &&
               tolerance >= std::abs(z - other.z);
    }
    // Compares within a ball: with tolerance 1, an offset of (0.9, 0.9, 0) has the squared length
    // 1.62 and fails, though it passes IsTolerantEqual. Squaring drops the sign of the tolerance,
    // so -1 acts like 1.
    bool IsWithinDistance(const kxTPoint3d& other, T tolerance) const
    {
        return tolerance * tolerance >= (other - *this).SquaredLength();
    }
    /// Every coordinate of at most this magnitude becomes 0.
    void SnapToZero(T tolerance);

    /// kxcadcamException 2189 when the squared length is 0.
    void Normalize()
    {
        // Tests the computed length, so a vector too short to square throws like a zero one
        // instead of being divided by 0.
        const T length = Length();
        if (length == 0)
            ThrowNullVectorNormalization();
        *this /= length;
    }
    kxTPoint3d GetNormalized() const
    {
        kxTPoint3d result = *this;
        result.Normalize();
        return result;
    }
    /// The zero vector stays.
    kxTPoint3d GetNormalizedOrZero() const { return Length() == 0 ? kxTPoint3d() : GetNormalized(); }
    /// A unit vector perpendicular to this one; 2189 for the zero vector.
    kxTPoint3d GetOrthogonal() const;

    /// "(1.00000, 2.50000, -3.00000)"; precision 0 prints six decimals.
    misc::kxstring ToString(unsigned short precision = 5) const;
    /// Shows the point in the external debug window, which must be listening.
    void DebugDraw() const;

    void Multiply3x3(const kxMatrix<T, 3, 3>& matrix);
    // The matrix acts first, then the translation is added unturned.
    void Multiply3x3AndTranslate(const kxMatrix<T, 3, 3>& matrix, const kxTPoint3d& translation);
    /// As a point (weight 1) or as a vector, on which the translation doesn't act.
    void Transform(const kxMatrix<T, 4, 4>& matrix, bool isVector = false);
};

template <class T>
constexpr T DotProduct(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

// Right-handed: (1, 0, 0) and (0, 1, 0) give (0, 0, 1), and swapping the arguments flips the sign.
// Parallel vectors give zero, so normalising the result needs a check first.
template <class T>
constexpr kxTPoint3d<T> CrossProduct(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

/// Whether two points count as one.
template <class T>
constexpr bool DoPointsCoincide(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b)
{
    return (a - b).SquaredLength() <= GeometryConstants<T>::squaredCoincidence;
}

// Free form of the member, with the points in either order.
template <class T>
bool IsWithinDistance(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, T tolerance)
{
    return a.IsWithinDistance(b, tolerance);
}

// Keeps each including source from instantiating the members again; the matching definitions end
// kxTPoint3d.cpp.
extern template struct kxTPoint3d<float>;
extern template struct kxTPoint3d<double>;

} // namespace cadcam
