#pragma once

#include "solid/convex/math/Vector.h"

#include <xmmintrin.h>

/// Arithmetic in single precision on four numbers at once.
namespace convex
{

using Lanes = __m128;

inline Lanes Spread(float value)
{
    return _mm_set1_ps(value);
}
inline Lanes Abs(Lanes a)
{
    return _mm_andnot_ps(Spread(-0.0f), a);
}
/// Negated where the other's sign is negative.
inline Lanes TimesSign(Lanes a, Lanes other)
{
    return _mm_xor_ps(a, _mm_and_ps(other, Spread(-0.0f)));
}
inline Lanes Min(Lanes a, Lanes b)
{
    return _mm_min_ps(a, b);
}
inline Lanes Max(Lanes a, Lanes b)
{
    return _mm_max_ps(a, b);
}
inline Lanes Sqrt(Lanes a)
{
    return _mm_sqrt_ps(a);
}

/// One vector in the first three lanes.
inline Lanes Packed(const Vector& v)
{
    return _mm_setr_ps(static_cast<float>(v.x), static_cast<float>(v.y), static_cast<float>(v.z), 0);
}
inline Vector Unpacked(Lanes v)
{
    return {v[0], v[1], v[2]};
}

/// Four vectors, one in each lane.
struct LaneVector
{
    Lanes x{};
    Lanes y{};
    Lanes z{};

    Vector Get(int lane) const { return {x[lane], y[lane], z[lane]}; }
    void Set(int lane, const Vector& v)
    {
        x[lane] = static_cast<float>(v.x);
        y[lane] = static_cast<float>(v.y);
        z[lane] = static_cast<float>(v.z);
    }
};

/// A packed vector four times.
inline LaneVector Spread(Lanes v)
{
    return {Spread(v[0]), Spread(v[1]), Spread(v[2])};
}
/// One of the vectors four times.
inline LaneVector SpreadLane(const LaneVector& v, int lane)
{
    return {Spread(v.x[lane]), Spread(v.y[lane]), Spread(v.z[lane])};
}
inline LaneVector operator-(const LaneVector& a, const LaneVector& b)
{
    return {a.x - b.x, a.y - b.y, a.z - b.z};
}
inline LaneVector Abs(const LaneVector& a)
{
    return {Abs(a.x), Abs(a.y), Abs(a.z)};
}
inline Lanes Dot(const LaneVector& a, const LaneVector& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline LaneVector Cross(const LaneVector& a, const LaneVector& b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

/// Three directions in each lane.
struct LaneFrame
{
    LaneVector axis[3];

    /// The dot products with all three.
    LaneVector Measure(const LaneVector& v) const { return {Dot(axis[0], v), Dot(axis[1], v), Dot(axis[2], v)}; }
};

inline LaneFrame Spread(const Matrix& columns)
{
    return {{Spread(Packed(columns.column[0])), Spread(Packed(columns.column[1])), Spread(Packed(columns.column[2]))}};
}

} // namespace convex
