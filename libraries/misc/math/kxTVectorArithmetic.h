/*
 * Gives a vector class its arithmetic when it derives from this template with itself as the first
 * argument. The compound operators change the components in place and return the derived vector.
 * The binary operators take a copy and hand it to them, so a rule such as the one for a zero
 * divisor stands in one place. The lengths and the normalising build on Dot in the same way.
 */
#pragma once

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <type_traits>

namespace mathdef
{

/// What the vectors of two and three components have in common. Nothing here throws: division
/// by zero saturates, and a vector too short for a direction normalises to zero.
template <class Vector, class T, int dimension>
class kxTVectorArithmetic
{
public:
    /// Without a range check.
    T& operator[](std::int32_t i) { return m_components[i]; }
    const T& operator[](std::int32_t i) const { return m_components[i]; }

    T& GetX() { return m_components[0]; }
    T& GetY() { return m_components[1]; }
    const T& GetX() const { return m_components[0]; }
    const T& GetY() const { return m_components[1]; }
    void SetX(T x) { m_components[0] = x; }
    void SetY(T y) { m_components[1] = y; }

    /// Compares the stored bits: 0 and -0 differ, a NaN equals itself.
    bool operator==(const kxTVectorArithmetic& other) const
    {
        using Bits = std::conditional_t<sizeof(T) == 4, std::uint32_t, std::uint64_t>;
        // Comparing as integers of the same size leaves no tolerance: as doubles, 0.1 + 0.2 and
        // 0.3 differ.
        return std::equal(m_components, m_components + dimension, other.m_components,
                          [](T left, T right) { return std::bit_cast<Bits>(left) == std::bit_cast<Bits>(right); });
    }

    Vector& operator+=(const Vector& other)
    {
        for (int i = 0; i < dimension; ++i)
            m_components[i] += other.m_components[i];
        return This();
    }
    Vector& operator-=(const Vector& other)
    {
        for (int i = 0; i < dimension; ++i)
            m_components[i] -= other.m_components[i];
        return This();
    }
    Vector& operator*=(T factor)
    {
        for (T& component : m_components)
            component *= factor;
        return This();
    }
    Vector& operator/=(T divisor)
    {
        // A divisor of -0 counts as zero too. The signs of the components are lost: (-1, 0) / 0
        // gives the saturated value twice.
        if (divisor != 0)
            return *this *= 1 / divisor;
        std::fill_n(m_components, dimension, saturated);
        return This();
    }

    friend Vector operator+(Vector left, const Vector& right) { return left += right; }
    friend Vector operator-(Vector left, const Vector& right) { return left -= right; }
    friend Vector operator*(Vector vector, T factor) { return vector *= factor; }
    friend Vector operator*(T factor, Vector vector) { return vector *= factor; }
    friend Vector operator/(Vector vector, T divisor) { return vector /= divisor; }
    friend Vector operator-(Vector vector)
    {
        for (T& component : vector.m_components)
            component = -component;
        return vector;
    }

    T Dot(const Vector& other) const
    {
        T sum = 0;
        for (int i = 0; i < dimension; ++i)
            sum += m_components[i] * other.m_components[i];
        return sum;
    }
    T SquaredLength() const { return Dot(static_cast<const Vector&>(*this)); }
    T Length() const { return std::sqrt(SquaredLength()); }

    Vector& Normalize()
    {
        const T length = Length();
        // A NaN length fails this test and so gives the zero vector too. (3, 4) has length 5 and
        // becomes (0.6, 0.8).
        if (static_cast<double>(length) > 1e-12)
            return *this *= 1 / length;
        std::fill_n(m_components, dimension, T(0));
        return This();
    }
    Vector GetNormalized() const { return Vector(static_cast<const Vector&>(*this)).Normalize(); }

private:
    // Just under the largest value of the type, so the result of a division by zero is finite.
    static constexpr T saturated = std::is_same_v<T, float> ? T(3e38f) : T(1e308);

    // Valid only while Vector is the class that derives from this one.
    Vector& This() { return static_cast<Vector&>(*this); }

    T m_components[std::size_t{dimension}] = {};
};

} // namespace mathdef
