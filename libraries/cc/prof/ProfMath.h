#pragma once

#include <algorithm>
#include <cmath>

/// Equation solvers and arithmetic on short vectors. Vectors are plain arrays of doubles, 3x3 matrices nine doubles row
/// by row. Results go to arrays of the caller that don't overlap the inputs.
namespace prof
{

/// Real roots of a t^2 + b t + c = 0, ascending; 3 when every t solves it.
int SolveQuadratic(double a, double b, double c, double roots[2]);

/// Distinct real roots of a t^3 + b t^2 + c t + d = 0, ascending. Throws MathFehler when a is 0.
int kubsolve(double a, double b, double c, double d, double roots[3]);

/// Real roots of a t^4 + b t^3 + c t^2 + d t + e = 0, ascending. Throws MathFehler when a is 0.
int quartsolve(double a, double b, double c, double d, double e, double roots[4]);

/// Polishes a root by Newton's method in a form that converges quickly at multiple roots too. The degree is 1 to 5, the
/// coefficients start with the constant term. Throws MathFehler where the polynomial is stationary but not zero.
double RefinePolynomialRoot(int degree, const double* coefficients, double start, int maxIterations);

inline double Dot2d(const double* u, const double* v)
{
    return u[0] * v[0] + u[1] * v[1];
}
inline double Dot(const double* u, const double* v)
{
    return u[0] * v[0] + u[1] * v[1] + u[2] * v[2];
}
double DotN(const double* u, const double* v, int n);

inline double Length2d(const double* v)
{
    return std::sqrt(Dot2d(v, v));
}
inline double Length(const double* v)
{
    return std::sqrt(Dot(v, v));
}
double LengthN(const double* v, int n);

/// The normalising routines leave a check for zero length to the caller.
inline void Normalize2d(double* v)
{
    const double length = Length2d(v);
    v[0] /= length;
    v[1] /= length;
}

inline void Normalize(double* v)
{
    const double length = Length(v);
    v[0] /= length;
    v[1] /= length;
    v[2] /= length;
}

void NormalizeN(double* v, int n);

/// out = s u + t v
inline double* LinearCombination2d(double s, const double* u, double t, const double* v, double* out)
{
    out[0] = s * u[0] + t * v[0];
    out[1] = s * u[1] + t * v[1];
    return out;
}

inline double* LinearCombination(double s, const double* u, double t, const double* v, double* out)
{
    out[0] = s * u[0] + t * v[0];
    out[1] = s * u[1] + t * v[1];
    out[2] = s * u[2] + t * v[2];
    return out;
}

void LinearCombinationN(double s, const double* u, double t, const double* v, double* out, int n);

inline void CrossProduct(const double* a, const double* b, double* out)
{
    out[0] = a[1] * b[2] - a[2] * b[1];
    out[1] = a[2] * b[0] - a[0] * b[2];
    out[2] = a[0] * b[1] - a[1] * b[0];
}

inline void MultiplyMatrixVector2d(const double* matrix, const double* v, double* out)
{
    out[0] = Dot2d(matrix, v);
    out[1] = Dot2d(matrix + 2, v);
}

inline void MultiplyMatrixVector(const double* matrix, const double* v, double* out)
{
    out[0] = Dot(matrix, v);
    out[1] = Dot(matrix + 3, v);
    out[2] = Dot(matrix + 6, v);
}

/// out = a b
void MultiplyMatrices(const double* a, const double* b, double* out);

/// A root of a function between a and b, where its values fa and fb have opposite signs (or are 0): regula falsi in the
/// Pegasus form, which becomes plain bisection when it hasn't converged after some steps. Ends where the value is
/// within valueTolerance of 0 or the bracket is no longer than argumentTolerance. When rounding has given a value that
/// should be 0 the other one's sign, its argument is the root.
template <class Function>
double FindRoot(Function&& function, double a, double fa, double b, double fb, double valueTolerance,
                double argumentTolerance)
{
    constexpr int maxPegasusSteps = 60;
    constexpr int maxSteps = 200;

    if (std::abs(fa) <= valueTolerance)
        return a;
    if (fa * fb > 0.0)
        return std::abs(fa) < std::abs(fb) ? a : b;
    for (int step = 0; step < maxSteps; ++step)
    {
        if (std::abs(fb) <= valueTolerance)
            return b;
        if (std::abs(b - a) <= argumentTolerance)
            break;
        double x = b - (b - a) * fb / (fb - fa);
        if (step >= maxPegasusSteps || !(x > std::min(a, b) && x < std::max(a, b)))
            x = 0.5 * (a + b);
        if (x == a || x == b)
            break;
        const double f = function(x);
        if (f * fb < 0.0)
        {
            a = b;
            fa = fb;
        }
        else if (step < maxPegasusSteps)
            fa *= fb / (fb + f);
        b = x;
        fb = f;
    }
    return 0.5 * (a + b);
}

} // namespace prof
