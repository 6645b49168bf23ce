/*
 * Adds vector arithmetic to the generic point for use in space. The operators and products unwrap
 * the coordinates, leave the sum to the plain coordinate type and wrap a vector result as a new
 * point, so the operands stay as they were.
 */
#pragma once

#include "cadcam/geometry/generic/kxPointBase.h"

namespace cadcam
{

template <class T>
class kx3dPoint : public kxPointBase<kx3dSpace<T>>
{
public:
    using kxPointBase<kx3dSpace<T>>::kxPointBase;
    kx3dPoint(T x, T y, T z) : kxPointBase<kx3dSpace<T>>({x, y, z}) {}

    void AcceptConstVisitor(kx3dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    /// In place; returns a copy. The zero vector throws kxcadcamException 2189 and stays.
    kx3dPoint Normalize()
    {
        // GetNormalized throws before SetPoint is reached, which is why a zero vector survives
        // unchanged.
        this->SetPoint(this->GetPoint().GetNormalized());
        return *this;
    }

    friend kx3dPoint operator+(const kx3dPoint& a, const kx3dPoint& b)
    {
        return kx3dPoint(a.GetPoint() + b.GetPoint());
    }
    friend kx3dPoint operator-(const kx3dPoint& a, const kx3dPoint& b)
    {
        return kx3dPoint(a.GetPoint() - b.GetPoint());
    }
    friend kx3dPoint operator*(const kx3dPoint& p, T factor) { return kx3dPoint(p.GetPoint() * factor); }
    friend kx3dPoint operator*(T factor, const kx3dPoint& p) { return p * factor; }
    friend kx3dPoint operator/(const kx3dPoint& p, T divisor) { return kx3dPoint(p.GetPoint() / divisor); }
};

template <class T>
kx3dPoint<T> CrossProduct(const kx3dPoint<T>& a, const kx3dPoint<T>& b)
{
    // The arguments are plain coordinates here, so this picks their own overload and doesn't call
    // itself.
    return kx3dPoint<T>(CrossProduct(a.GetPoint(), b.GetPoint()));
}

template <class T>
T DotProduct(const kx3dPoint<T>& a, const kx3dPoint<T>& b)
{
    return DotProduct(a.GetPoint(), b.GetPoint());
}

} // namespace cadcam
