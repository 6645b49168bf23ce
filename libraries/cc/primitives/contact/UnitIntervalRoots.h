#pragma once

#include <array>

namespace cc
{

/// A polynomial of degree 6 at most. Coefficients begin with the constant term.
struct Polynomial
{
    static constexpr int maxDegree = 6;

    std::array<double, maxDegree + 1> coefficients{};

    double operator()(double t) const;
    Polynomial GetDerivative() const;

    friend Polynomial operator+(Polynomial a, const Polynomial& b);
    friend Polynomial operator-(const Polynomial& a, const Polynomial& b);
    friend Polynomial operator*(double factor, Polynomial polynomial);
    /// The product's degree must not exceed the greatest.
    friend Polynomial operator*(const Polynomial& a, const Polynomial& b);
};

/// The roots from 0 to 1, ascending, a double root twice. Returns their number, which is 0 for the zero polynomial.
int FindRootsOnUnitInterval(const Polynomial& polynomial, double (&roots)[Polynomial::maxDegree]);

} // namespace cc
