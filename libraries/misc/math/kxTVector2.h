#pragma once

#include "misc/math/kxTVectorArithmetic.h"

namespace mathdef
{

/// The plane's counterpart of kxTVector3, for templates written against either. For float and
/// double.
template <class T>
class kxTVector2 : public kxTVectorArithmetic<kxTVector2<T>, T, 2>
{
public:
    kxTVector2() = default;
    kxTVector2(T x, T y)
    {
        this->SetX(x);
        this->SetY(y);
    }

    /// This vector turned clockwise by a right angle.
    kxTVector2 Perpendicular() const { return {(*this)[1], -(*this)[0]}; }
    kxTVector2 NormalizedPerpendicular() const { return Perpendicular().Normalize(); }

    /// The cross product with the plane's unit normal; the other vector doesn't count.
    kxTVector2 Cross(const kxTVector2&) const { return Perpendicular(); }
    /// Positive when the other vector lies counter-clockwise of this one.
    T CrossValue(const kxTVector2& other) const { return (*this)[0] * other[1] - (*this)[1] * other[0]; }

    /// Keeps the direction of a.
    static void Orthonormalize(kxTVector2& a, kxTVector2& b)
    {
        a.Normalize();
        b -= b.Dot(a) * a;
        b.Normalize();
    }

    /// The perpendicular of a, which is normalised first unless it is already.
    static kxTVector2 GetOrthonormal(kxTVector2& a, bool isNormalized)
    {
        if (!isNormalized)
            a.Normalize();
        return a.Perpendicular();
    }
};

} // namespace mathdef
