/*
 * Inverts placements, and uses such an inverse to bound how far a basis can shorten a length.
 */
#include "solid/convex/math/DT_Placement.h"

#include <algorithm>
#include <limits>

namespace convex
{

double LeastScale(const Matrix& basis, const Matrix& inverse)
{
    const double stretch = Norm(inverse);
    if (!std::isfinite(stretch))
        return 0;
    // Gershgorin's bound for the eigenvalues is the better one near a rotation, such as one typed with five digits.
    double least2 = std::numeric_limits<double>::infinity();
    for (int i = 0; i < 3; ++i)
    {
        const Vector products = Abs(TransposedTimes(basis, basis.column[i]));
        // The diagonal product less the other two: products of 0.01, 1 and 0.02 in the second row
        // give 2 - 1.03 = 0.97, a bound for the squared scale.
        least2 = std::min(least2, 2 * products[i] - (products.x + products.y + products.z));
    }
    return std::max(1 / stretch, std::sqrt(std::max(least2, 0.0)));
}

DT_Placement Inverse(const DT_Placement& placement)
{
    const Vector* column = placement.basis.column;
    const Vector row[3] = {Cross(column[1], column[2]), Cross(column[2], column[0]), Cross(column[0], column[1])};
    // The divisor is the determinant; the cross products over it are the rows of the inverse.
    const double factor = 1 / Dot(column[0], row[0]);
    DT_Placement inverse;
    for (int i = 0; i < 3; ++i)
        inverse.basis.column[i] = Vector{row[0][i], row[1][i], row[2][i]} * factor;
    inverse.origin = -(inverse.basis * placement.origin);
    return inverse;
}

} // namespace convex
