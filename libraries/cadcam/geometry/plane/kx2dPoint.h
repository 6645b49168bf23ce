/*
 * Gives points of the plane arithmetic like that of vectors. Each operation works on the
 * coordinates and wraps the result in a new point, so the operands stay as they are.
 */
#pragma once

#include "cadcam/geometry/generic/kxPointBase.h"

namespace cadcam
{

template <class T>
class kx2dPoint : public kxPointBase<kx2dSpace<T>>
{
public:
    using kxPointBase<kx2dSpace<T>>::kxPointBase;
    // Braces form the coordinate pair that the base constructor takes.
    kx2dPoint(T x, T y) : kxPointBase<kx2dSpace<T>>({x, y}) {}

    void AcceptVisitor(kx2dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptConstVisitor(kx2dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    friend kx2dPoint operator+(const kx2dPoint& a, const kx2dPoint& b)
    {
        return kx2dPoint(a.GetPoint() + b.GetPoint());
    }
    friend kx2dPoint operator-(const kx2dPoint& a, const kx2dPoint& b)
    {
        return kx2dPoint(a.GetPoint() - b.GetPoint());
    }
    friend kx2dPoint operator-(const kx2dPoint& p) { return kx2dPoint(-p.GetPoint()); }
    friend kx2dPoint operator*(const kx2dPoint& p, T factor) { return kx2dPoint(p.GetPoint() * factor); }
    // Swaps the operands for the overload above, so both orders give the same result.
    friend kx2dPoint operator*(T factor, const kx2dPoint& p) { return p * factor; }
    friend kx2dPoint operator/(const kx2dPoint& p, T divisor) { return kx2dPoint(p.GetPoint() / divisor); }
};

// Resolves to the overload for bare coordinates, because GetPoint strips the geometry around them.
template <class T>
T CrossProduct(const kx2dPoint<T>& a, const kx2dPoint<T>& b)
{
    return CrossProduct(a.GetPoint(), b.GetPoint());
}

template <class T>
kx2dPoint<T> Normalize(const kx2dPoint<T>& point)
{
    return kx2dPoint<T>(point.GetPoint().GetNormalized());
}

} // namespace cadcam
