#pragma once

#include "misc/math/kxTVectorArithmetic.h"

#include <compare>

namespace mathdef
{

/// The vector that coordinate systems stand on. For float and double.
template <class T>
class kxTVector3 : public kxTVectorArithmetic<kxTVector3<T>, T, 3>
{
public:
    kxTVector3() = default;
    kxTVector3(T x, T y, T z)
    {
        this->SetX(x);
        this->SetY(y);
        SetZ(z);
    }

    /// By x, then y, then z. As for equality, -0 is another number than 0, and comes before it; a NaN comes last.
    std::strong_ordering operator<=>(const kxTVector3& other) const
    {
        std::strong_ordering order = std::strong_ordering::equal;
        for (int i = 0; i < 3 && order == 0; ++i)
            order = std::strong_order((*this)[i], other[i]);
        return order;
    }

    T& GetZ() { return (*this)[2]; }
    const T& GetZ() const { return (*this)[2]; }
    void SetZ(T z) { (*this)[2] = z; }

    kxTVector3 Cross(const kxTVector3& other) const
    {
        const kxTVector3& a = *this;
        return {a[1] * other[2] - a[2] * other[1], a[2] * other[0] - a[0] * other[2],
                a[0] * other[1] - a[1] * other[0]};
    }
    kxTVector3 UnitCross(const kxTVector3& other) const { return Cross(other).Normalize(); }

    /// Completes w, which must not be zero, to a right-handed frame. Without unitLengthW, w is
    /// normalised first.
    static void GenerateOrthonormalBasis(kxTVector3& u, kxTVector3& v, kxTVector3& w, bool unitLengthW)
    {
        if (!unitLengthW)
            w.Normalize();
        const auto reciprocalLength = [](T a, T b) { return static_cast<T>(1.0 / std::sqrt(a * a + b * b)); };
        if (std::abs(w[0]) >= std::abs(w[1]))
        {
            const T k = reciprocalLength(w[0], w[2]);
            u = {-w[2] * k, 0, w[0] * k};
        }
        else
        {
            const T k = reciprocalLength(w[1], w[2]);
            u = {0, w[2] * k, -w[1] * k};
        }
        v = w.Cross(u);
    }

    /// Keeps the direction of u, and the plane of u and v.
    static void Orthonormalize(kxTVector3& u, kxTVector3& v, kxTVector3& w)
    {
        u.Normalize();
        v -= u.Dot(v) * u;
        v.Normalize();
        w -= u.Dot(w) * u + v.Dot(w) * v;
        w.Normalize();
    }
};

} // namespace mathdef
