#pragma once

#include "solid/convex/math/Vector.h"

namespace convex
{

/// Where a shape stands: its point p lies at basis * p + origin.
struct DT_Placement
{
    Matrix basis;
    Vector origin;

    Vector operator*(const Vector& point) const { return basis * point + origin; }
};

/// What rounding to single precision does to a basis, as a part of the length.
constexpr double basisRounding = 3e-7;

/// The factor by which a basis scales every length, 0 when it stretches or shears by more than that.
inline double UniformScale(const Matrix& basis)
{
    const Vector& x = basis.column[0];
    const Vector& y = basis.column[1];
    const Vector& z = basis.column[2];
    const double scale2 = Dot(x, x);
    const Vector errors = Max(Abs({Dot(y, y) - scale2, Dot(z, z) - scale2, 0}), Abs({Dot(x, y), Dot(y, z), Dot(z, x)}));
    return std::max(std::max(errors.x, errors.y), errors.z) <= basisRounding * scale2 ? std::sqrt(scale2) : 0;
}

/// The basis makes no length shorter than by this factor, which is 0 for one that flattens.
double LeastScale(const Matrix& basis, const Matrix& inverse);

/// A flattening placement has no inverse: the result then holds values that aren't finite.
DT_Placement Inverse(const DT_Placement& placement);

/// Applies the second placement first.
inline DT_Placement operator*(const DT_Placement& outer, const DT_Placement& inner)
{
    return {outer.basis * inner.basis, outer * inner.origin};
}

} // namespace convex
