/*
 * Solves polynomials up to degree four in closed form, polishes roots by iteration, and holds
 * small vector and matrix helpers. The cubic and quartic solvers shift the variable so that the
 * second highest term vanishes, and subtract that offset from each root at the end. quartsolve
 * builds on kubsolve and RefinePolynomialRoot, or on SolveBiquadratic when the shifted equation
 * has no linear term. The solvers return the number of real roots and write them in ascending
 * order, and quartsolve depends on this when it picks the cubic's last root.
 */
#include "cc/prof/ProfMath.h"

#include "cc/prof/ProfExceptions.h"

#include <algorithm>
#include <cstdio>
#include <numbers>

namespace prof
{

// Returns 3 when every x is a solution, so callers must check for it before they read roots, which
// stay unset then. A double root counts once.
int SolveQuadratic(double a, double b, double c, double roots[2])
{
    if (a == 0.0)
    {
        if (b == 0.0)
            return c == 0.0 ? 3 : 0;
        roots[0] = -c / b;
        return 1;
    }
    // For x^2 - 5x + 6, h is -2.5 and the discriminant 0.25, so large is 3 and small 6 / 3 = 2.
    // large can't be 0, since it adds a positive square root and a part of the same sign.
    const double h = b / a / 2.0;
    const double q = c / a;
    const double discriminant = h * h - q;
    if (!(discriminant >= 0.0))
        return 0;
    if (discriminant == 0.0)
    {
        roots[0] = -h;
        return 1;
    }
    // The root of larger magnitude has no cancellation, and the product of the two is q.
    const double large = h > 0.0 ? -h - std::sqrt(discriminant) : std::sqrt(discriminant) - h;
    const double small = q / large;
    roots[0] = std::min(large, small);
    roots[1] = std::max(large, small);
    return 2;
}

namespace
{

/// Roots of x^3 + p x, each less the offset; p isn't 0.
int SolveOddCubic(double p, double offset, double roots[3])
{
    if (p > 0.0)
    {
        roots[0] = -offset;
        return 1;
    }
    const double w = std::sqrt(-p);
    roots[0] = -w - offset;
    roots[1] = -offset;
    roots[2] = w - offset;
    return 3;
}

} // namespace

// The leading coefficient must not be 0; lower degrees are refused, not solved. Multiple roots are
// listed once.
int kubsolve(double a, double b, double c, double d, double roots[3])
{
    if (a == 0.0)
    {
        std::fprintf(stderr, "kubsolve: a=0\n");
        throw MathFehler();
    }
    const double offset = b / a / 3.0;
    const double B = c / a;
    const double p = B - 3.0 * offset * offset;
    const double q = 2.0 * offset * offset * offset - offset * B + d / a;

    if (p == 0.0)
    {
        roots[0] = std::cbrt(-q) - offset;
        return 1;
    }
    // For x^3 - 6x^2 + 11x - 6 the offset is -2, p is -1 and q is 0, which gives -1, 0 and 1,
    // shifted to 1, 2 and 3.
    if (q == 0.0)
        return SolveOddCubic(p, offset, roots);

    const double discriminant = q * q / 4.0 + p * p * p / 27.0;
    if (discriminant > 0.0)
    {
        const double w = std::sqrt(discriminant);
        roots[0] = std::cbrt(-q / 2.0 - w) + std::cbrt(w - q / 2.0) - offset;
        return 1;
    }
    if (discriminant == 0.0)
    {
        // One root is double. For x^3 - 3x + 2, m is cbrt(-8) = -2, the simple root, and -m / 2 =
        // 1 is the double one.
        const double m = std::cbrt(-4.0 * q);
        roots[0] = std::min(m, -m / 2.0) - offset;
        roots[1] = std::max(m, -m / 2.0) - offset;
        return 2;
    }
    // The discriminant is negative here, so p is too and the square root is real. The clamp keeps
    // rounding from pushing the cosine out of acos's domain.
    const double R = std::sqrt(-p * p * p / 27.0);
    const double phi = std::acos(std::clamp(q / (-2.0 * R), -1.0, 1.0));
    const double M = 2.0 * std::cbrt(R);
    for (int i = 0; i < 3; ++i)
        roots[i] = M * std::cos((phi + (i - 1) * 2.0 * std::numbers::pi) / 3.0) - offset;
    std::sort(roots, roots + 3);
    return 3;
}

namespace
{

/// Roots of x^4 + p x^2 + r, each less the offset.
int SolveBiquadratic(double p, double r, double offset, double roots[4])
{
    // Solved for x^2, which is -p / 2 plus or minus the root of s. With p = -5 and r = 4, s is
    // 2.25 and x^2 is 4 or 1, so the roots are -2, -1, 1 and 2.
    const double s = p * p / 4.0 - r;
    if (std::abs(s) < 1e-12)
    {
        if (p > 0.0)
            return 0;
        const double w = std::sqrt(-p / 2.0);
        roots[0] = -w - offset;
        roots[1] = w - offset;
        return p == 0.0 ? 1 : 2;
    }
    if (!(s > 0.0))
        return 0;
    // x^2 (x^2 + p) has the same distinct roots as x (x^2 + p). p can't be 0 here, since s would
    // have been 0 above.
    if (r == 0.0)
        return SolveOddCubic(p, offset, roots);
    const double w = std::sqrt(s);
    if (w - p / 2.0 < 0.0)
        return 0;
    const double outer = std::sqrt(w - p / 2.0);
    if (-p / 2.0 - w < 0.0)
    {
        roots[0] = -outer - offset;
        roots[1] = outer - offset;
        return 2;
    }
    const double inner = std::sqrt(-p / 2.0 - w);
    roots[0] = -outer - offset;
    roots[1] = -inner - offset;
    roots[2] = inner - offset;
    roots[3] = outer - offset;
    return 4;
}

} // namespace

int quartsolve(double a, double b, double c, double d, double e, double roots[4])
{
    if (a == 0.0)
    {
        std::fprintf(stderr, "quartsolve: a=0\n");
        throw MathFehler();
    }
    const double B = b / a;
    const double C = c / a;
    const double D = d / a;
    const double E = e / a;
    const double offset = B / 4.0;
    // Rounding residue is set to 0 so that the exact comparisons with 0 here and in
    // SolveBiquadratic can take effect.
    const auto small = [](double x) { return std::abs(x) < 1e-12 ? 0.0 : x; };
    const double p = small(C - 3.0 * B * B / 8.0);
    const double q = small(B * B * B / 8.0 - B * C / 2.0 + D);
    const double r = small(B * B * C / 16.0 - 3.0 * B * B * B * B / 256.0 - B * D / 4.0 + E);
    if (q == 0.0)
        return SolveBiquadratic(p, r, offset, roots);

    // Coefficients run from the lowest power up, as RefinePolynomialRoot reads them, while
    // kubsolve takes the highest first. roots serves as scratch space for the cubic's results.
    const double resolvent[4] = {-q * q, p * p - 4.0 * r, 2.0 * p, 1.0};
    const int count = kubsolve(1.0, resolvent[2], resolvent[1], resolvent[0], roots);
    const double y = RefinePolynomialRoot(3, resolvent, roots[count - 1], 5);
    // The resolvent's product of roots is q^2 > 0, so it has a positive root; only rounding of a tiny q hides it.
    if (!(y > 0.0))
        return SolveBiquadratic(p, r, offset, roots);

    // A positive y splits the quartic into two quadratics with centres at plus and minus m / 2.
    // For x^4 - 7x^2 + 6x, y is 9 and m is -3: the first pass has centre 1.5 and g = 0.25, giving
    // 1 and 2, the second centre -1.5 and g = 2.25, giving -3 and 0.
    const double m = -std::sqrt(y);
    int found = 0;
    for (const double sign : {-1.0, 1.0})
    {
        const double g = y / 4.0 - (y + p + sign * q / m) / 2.0;
        const double centre = sign * m / 2.0 - offset;
        if (g == 0.0)
            roots[found++] = centre;
        else if (g > 0.0)
        {
            roots[found++] = centre - std::sqrt(g);
            roots[found++] = centre + std::sqrt(g);
        }
    }
    // The first pass has the larger centre, so the roots arrive out of order. A root shared by
    // both quadratics is listed twice: (x - 1)^3 (x + 3) yields -3, 1, 1.
    std::sort(roots, roots + found);
    return found;
}

// Newton's method with an estimate of the root's multiplicity, which keeps it fast at multiple
// roots. Coefficients start with the constant term. It throws MathFehler for a degree outside 1 to
// 5, or where the slope vanishes but the value doesn't.
double RefinePolynomialRoot(int degree, const double* coefficients, double start, int maxIterations)
{
    constexpr int maxDegree = 5;
    if (degree < 1 || degree > maxDegree)
        throw MathFehler();

    double x = start;
    double multiplicity = 1.0;
    for (int iteration = 0; iteration < maxIterations; ++iteration)
    {
        double work[maxDegree + 1] = {};
        std::copy(coefficients, coefficients + degree + 1, work);
        // Repeated Horner passes leave the value in work[0], the slope in work[1] and half the
        // second derivative in work[2]; hence the factor 2 in rest.
        for (int pass = 0; pass < 3; ++pass)
        {
            for (int j = degree - 1; j >= pass; --j)
                work[j] += x * work[j + 1];
        }
        const double value = work[0];
        const double slope = work[1];
        const double curvature = work[2];
        if (std::abs(value) < 1e-30)
            return x;
        if (std::abs(slope) < 1e-30)
            throw MathFehler();
        // Near a root of multiplicity m this tends to 1 / m. For x^2 at x = 1 it is 0.5, so the
        // step doubles to 1 and lands on the root at once. An unusable value keeps the previous
        // estimate.
        const double rest = 1.0 - 2.0 * curvature * value / (slope * slope);
        if (rest != 0.0 && std::isfinite(rest))
            multiplicity = 1.0 / rest;
        const double step = value * multiplicity / slope;
        if (std::abs(step / x) < 1e-15)
            return x;
        x -= step;
    }
    return x;
}

double DotN(const double* u, const double* v, int n)
{
    double sum = 0.0;
    for (int i = 0; i < n; ++i)
        sum += u[i] * v[i];
    return sum;
}

double LengthN(const double* v, int n)
{
    return std::sqrt(DotN(v, v, n));
}

// The vector must not be zero: the division by its length would leave NaN in it.
void NormalizeN(double* v, int n)
{
    const double length = LengthN(v, n);
    for (int i = 0; i < n; ++i)
        v[i] /= length;
}

// Each component is read before it is written, so out may be u or v itself.
void LinearCombinationN(double s, const double* u, double t, const double* v, double* out, int n)
{
    for (int i = 0; i < n; ++i)
        out[i] = s * u[i] + t * v[i];
}

// Matrices are stored row by row. out must not overlap a or b, because its entries are written
// while the inputs are still being read.
void MultiplyMatrices(const double* a, const double* b, double* out)
{
    for (int row = 0; row < 3; ++row)
    {
        for (int column = 0; column < 3; ++column)
            out[3 * row + column] =
                a[3 * row] * b[column] + a[3 * row + 1] * b[3 + column] + a[3 * row + 2] * b[6 + column];
    }
}

} // namespace prof
