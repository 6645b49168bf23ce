/*
 * Finds where a polynomial is zero between 0 and 1 by recursion over its derivatives. The
 * derivative's roots cut the interval into pieces, and a piece whose ends differ in sign goes to a
 * numeric root finder. The operators combine polynomials in arrays of one fixed size, where unused
 * high coefficients stay zero.
 */
#include "cc/primitives/contact/UnitIntervalRoots.h"

#include "cc/prof/ProfMath.h"

#include <algorithm>
#include <cmath>

namespace cc
{

double Polynomial::operator()(double t) const
{
    double value = 0.0;
    for (int i = maxDegree; i >= 0; --i)
        value = value * t + coefficients[i];
    return value;
}

Polynomial Polynomial::GetDerivative() const
{
    Polynomial derivative;
    for (int i = 1; i <= maxDegree; ++i)
        derivative.coefficients[i - 1] = i * coefficients[i];
    return derivative;
}

Polynomial operator+(Polynomial a, const Polynomial& b)
{
    for (int i = 0; i <= Polynomial::maxDegree; ++i)
        a.coefficients[i] += b.coefficients[i];
    return a;
}

Polynomial operator-(const Polynomial& a, const Polynomial& b)
{
    return a + -1.0 * b;
}

Polynomial operator*(double factor, Polynomial polynomial)
{
    for (double& coefficient : polynomial.coefficients)
        coefficient *= factor;
    return polynomial;
}

Polynomial operator*(const Polynomial& a, const Polynomial& b)
{
    Polynomial product;
    for (int i = 0; i <= Polynomial::maxDegree; ++i)
        for (int k = 0; i + k <= Polynomial::maxDegree; ++k)
            product.coefficients[i + k] += a.coefficients[i] * b.coefficients[k];
    return product;
}

/// Between the roots of its derivative a polynomial only rises or only falls.
int FindRootsOnUnitInterval(const Polynomial& polynomial, double (&roots)[Polynomial::maxDegree])
{
    double size = 0.0;
    for (const double coefficient : polynomial.coefficients)
        size = std::max(size, std::abs(coefficient));
    // Relative to the largest coefficient, so scaling the polynomial doesn't change what counts as
    // zero.
    const double zero = 1e-14 * size;
    int degree = Polynomial::maxDegree;
    while (degree > 0 && std::abs(polynomial.coefficients[degree]) <= zero)
        --degree;
    if (degree == 0)
        return 0;

    double turns[Polynomial::maxDegree];
    const int turnCount = degree == 1 ? 0 : FindRootsOnUnitInterval(polynomial.GetDerivative(), turns);
    int count = 0;
    double from = 0.0;
    double fromValue = polynomial(from);
    if (std::abs(fromValue) <= zero)
        roots[count++] = from;
    for (int i = 0; i <= turnCount; ++i)
    {
        const double to = i < turnCount ? turns[i] : 1.0;
        const double toValue = polynomial(to);
        const bool touches = std::abs(toValue) <= zero;
        if (!touches && std::abs(fromValue) > zero && fromValue * toValue < 0.0 && count < degree)
            roots[count++] = prof::FindRoot(polynomial, from, fromValue, to, toValue, 0.0, 1e-16);
        // A turn on the axis is a double root: 0.25 - t + t^2 turns at 0.5 with value 0, so 0.5 is
        // listed twice. A turn equal to the previous one adds nothing, and the end at 1 counts
        // once.
        for (int times = touches && to > from ? (i < turnCount ? 2 : 1) : 0; times > 0 && count < degree; --times)
            roots[count++] = to;
        from = to;
        fromValue = toValue;
    }
    return count;
}

} // namespace cc
