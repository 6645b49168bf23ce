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

/// The factor by which a basis scales every length, 0 when it stretches or shears by more than rounding
/// to single precision does.
double UniformScale(const Matrix& basis);

/// The basis makes no length shorter than by this factor, which is 0 for one that flattens.
double LeastScale(const Matrix& basis, const Matrix& inverse);

/// What that rounding is taken to be, as a part of the length.
constexpr double basisRounding = 3e-7;

/// A flattening placement has no inverse: the result then holds values that aren't finite.
DT_Placement Inverse(const DT_Placement& placement);

/// Applies the second placement first.
inline DT_Placement operator*(const DT_Placement& outer, const DT_Placement& inner)
{
    return {outer.basis * inner.basis, outer * inner.origin};
}

} // namespace convex
