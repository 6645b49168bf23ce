#pragma once

namespace cadcam
{

/// The equation a x² + b x + c = 0. The errors say how exact the coefficients are.
template <class T>
struct SquareEquation
{
    T a = 0;
    T b = 0;
    T c = 0;
    T discriminant = -1; ///< written by the solver when no coefficient is 0
    T absoluteError = 0; ///< of each coefficient
    T relativeError = 0; ///< of each coefficient
};

enum SquareEquationSolution : int
{
    twoRoots = 0,
    noRoot = 1,
    oneRoot = 2, ///< of a linear equation, or a double one; reported in both places
    everyNumber = 3,
    noNumber = 4 ///< a constant other than 0
};

/// Writes the roots that the result names, in no particular order. Within the errors of the
/// coefficients a discriminant counts as 0 and gives a double root.
template <class T>
SquareEquationSolution SolveSquareEquation(SquareEquation<T>& equation, T& x1, T& x2);

/// How far the discriminant may be off, for the two products that it is the difference of.
template <class T>
T GetDiscriminantError(const SquareEquation<T>& equation, T bb, T fourAC);

} // namespace cadcam
