/*
 * Solves the equation by setting aside the cases in which a coefficient is exactly 0 and only then
 * forming the discriminant. Before its sign is looked at, the discriminant is compared with its
 * possible error, so a slightly negative one still gives a double root. Both outputs stay
 * untouched when the result is noRoot, noNumber or everyNumber.
 */
#include "cadcam/intersect/segments/SquareEquation.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

template <class T>
T GetDiscriminantError(const SquareEquation<T>& equation, T bb, T fourAC)
{
    const T absolute = equation.absoluteError;
    const T relative = equation.relativeError;
    // With every coefficient off by e, b² moves by up to 2|b|e + e² and 4ac by up to 4(|a| + |c|)e
    // + 4e², hence the 5e².
    const T fromAbsolute = (2 * std::abs(equation.b) + 4 * std::abs(equation.a) + 4 * std::abs(equation.c)) * absolute +
                           5 * absolute * absolute;
    const T fromRelative = (std::abs(fourAC) + bb) * (relative * relative + 2 * relative);
    return std::max(fromAbsolute, fromRelative);
}

template <class T>
SquareEquationSolution SolveSquareEquation(SquareEquation<T>& equation, T& x1, T& x2)
{
    const T a = equation.a;
    const T b = equation.b;
    const T c = equation.c;
    if (a == 0)
    {
        if (b == 0)
            return c == 0 ? everyNumber : noNumber;
        x1 = x2 = -(c / b);
        return oneRoot;
    }
    if (b == 0)
    {
        if (c == 0)
        {
            x1 = x2 = 0;
            return oneRoot;
        }
        const T square = -(c / a);
        if (square < 0)
            return noRoot;
        x1 = std::sqrt(square);
        x2 = -x1;
        return twoRoots;
    }
    if (c == 0)
    {
        x1 = -(b / a);
        x2 = 0;
        return twoRoots;
    }

    const T bb = b * b;
    const T fourAC = a * 4 * c;
    const T discriminant = bb - fourAC;
    equation.discriminant = discriminant;
    // With both errors 0 this still catches a discriminant of exactly 0.
    if (GetDiscriminantError(equation, bb, fourAC) >= std::abs(discriminant))
    {
        x1 = x2 = b / (a * -2);
        return oneRoot;
    }
    if (discriminant < 0)
        return noRoot;

    // The root takes the sign of b, so that nothing cancels.
    const T root = std::sqrt(discriminant);
    const T q = (b + (b < 0 ? -root : root)) * T(-0.5);
    x1 = q / a;
    // The product of the roots is c / a. For 1, -3, 2 the root is 1, q is 2, x1 is 2 and x2 is 2 /
    // 2 = 1.
    x2 = c / q;
    return x1 == x2 ? oneRoot : twoRoots;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template T GetDiscriminantError(const SquareEquation<T>&, T, T);                                                   \
    template SquareEquationSolution SolveSquareEquation(SquareEquation<T>&, T&, T&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
