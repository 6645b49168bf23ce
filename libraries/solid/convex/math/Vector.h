#pragma once

#include <algorithm>
#include <cmath>

/// The arithmetic of the narrow phase: plain values that live in registers.
namespace convex
{

struct Vector
{
    double x = 0;
    double y = 0;
    double z = 0;

    bool operator==(const Vector&) const = default;

    double& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    double operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
};

inline Vector operator+(const Vector& a, const Vector& b)
{
    return {a.x + b.x, a.y + b.y, a.z + b.z};
}
inline Vector operator-(const Vector& a, const Vector& b)
{
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
inline Vector operator-(const Vector& a)
{
    return {-a.x, -a.y, -a.z};
}
inline Vector operator*(const Vector& a, double factor)
{
    return {a.x * factor, a.y * factor, a.z * factor};
}
inline Vector& operator+=(Vector& a, const Vector& b)
{
    return a = a + b;
}
inline double Dot(const Vector& a, const Vector& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vector Cross(const Vector& a, const Vector& b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double Length(const Vector& a)
{
    return std::sqrt(Dot(a, a));
}

/// Coordinate by coordinate.
inline Vector Abs(const Vector& a)
{
    return {std::abs(a.x), std::abs(a.y), std::abs(a.z)};
}
inline Vector Min(const Vector& a, const Vector& b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
inline Vector Max(const Vector& a, const Vector& b)
{
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

inline Vector Normalised(const Vector& a)
{
    return a * (1 / Length(a));
}
/// Of about the same length.
inline Vector AnyPerpendicular(const Vector& v)
{
    const Vector size = Abs(v);
    if (size.x <= size.y && size.x <= size.z)
        return Cross(v, {1, 0, 0});
    return Cross(v, size.y <= size.z ? Vector{0, 1, 0} : Vector{0, 0, 1});
}

/// Beyond this products of coordinates leave the range of doubles, so nothing larger is let in.
constexpr double largestCoordinate = 1e15;

/// Springs no trap of a host when it isn't a number.
inline bool IsCoordinate(double value)
{
    return std::islessequal(std::abs(value), largestCoordinate);
}
inline bool IsCoordinate(const Vector& v)
{
    return IsCoordinate(v.x) && IsCoordinate(v.y) && IsCoordinate(v.z);
}

/// A 3x3 matrix by its columns, the images of the three axes.
struct Matrix
{
    Vector column[3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

    bool operator==(const Matrix&) const = default;
};

inline Vector operator*(const Matrix& m, const Vector& v)
{
    return m.column[0] * v.x + m.column[1] * v.y + m.column[2] * v.z;
}
inline Matrix operator*(const Matrix& a, const Matrix& b)
{
    return {{a * b.column[0], a * b.column[1], a * b.column[2]}};
}
inline Matrix Transposed(const Matrix& m)
{
    const Vector* c = m.column;
    return {{{c[0].x, c[1].x, c[2].x}, {c[0].y, c[1].y, c[2].y}, {c[0].z, c[1].z, c[2].z}}};
}
/// The root of the sum of all squares (Frobenius norm). The matrix makes no vector longer by more than this factor.
inline double Norm(const Matrix& m)
{
    return std::sqrt(Dot(m.column[0], m.column[0]) + Dot(m.column[1], m.column[1]) + Dot(m.column[2], m.column[2]));
}
/// The transposed matrix times v.
inline Vector TransposedTimes(const Matrix& m, const Vector& v)
{
    return {Dot(m.column[0], v), Dot(m.column[1], v), Dot(m.column[2], v)};
}

} // namespace convex
