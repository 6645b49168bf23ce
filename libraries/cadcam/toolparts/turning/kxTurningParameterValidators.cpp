/*
 * Compares the dimensions of a turning holder with fixed limits or with each other, and throws
 * through Require when a comparison fails. The methods keep no state and don't call one another;
 * which of them apply to a style, and in what order, is up to the caller. A shared tolerance makes
 * the comparisons between lengths stricter, so nearly equal values fail, while it widens the upper
 * limits of angles and the test for zero.
 */
#include "cadcam/toolparts/turning/kxTurningParameterValidators.h"

#include "cadcam/geometry/algebra/GeometryConstants.h"
#include "cadcam/tools/ToolChecks.h"

#include <cmath>

namespace cadcam
{
namespace
{

// Used as an absolute margin in the unit of the value, be it millimetres, inches or degrees, and
// not in proportion to its size.
template <class T>
constexpr T tolerance = GeometryConstants<T>::relativeTolerance;

template <class T>
bool IsAcuteOrRight(T angle)
{
    // Refuses 0, but accepts 90 with a rounding error above it.
    return angle > tolerance<T> && angle <= 90 + tolerance<T>;
}

template <class T>
bool IsWithinFullTurn(T angle)
{
    // Accepts both 0 and 360, each with a rounding error outwards.
    return angle >= -tolerance<T> && angle <= 360 + tolerance<T>;
}

} // namespace

template <class T>
void kxTurningParameterValidators<T>::ValidatePositiveLength(T length)
{
    // The conditions in these checks state what must hold. NaN compares false and so is refused;
    // turned round into a test for the fault, the same comparison would let NaN through.
    Require(length > tolerance<T>, kxcadcamException::turningLinearNotPositive);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateUnusedParameter(T value)
{
    // A value left over from another style is reported instead of being ignored.
    Require(std::abs(value) <= tolerance<T>, kxcadcamException::turningDefaultParameterNotZero);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateAngleD90(T d)
{
    Require(IsAcuteOrRight(d), kxcadcamException::turningAngleDNotAcute);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateAngleE90(T e)
{
    Require(IsAcuteOrRight(e), kxcadcamException::turningAngleENotAcute);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateAngleI90(T i)
{
    Require(IsAcuteOrRight(i), kxcadcamException::turningAngleINotAcute);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateAngleD360(T d)
{
    Require(IsWithinFullTurn(d), kxcadcamException::turningAngleDOutsideFullTurn);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateAngleF360(T f)
{
    Require(IsWithinFullTurn(f), kxcadcamException::turningAngleFOutOfRange);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateAngleG360(T g)
{
    Require(IsWithinFullTurn(g), kxcadcamException::turningAngleFOutsideFullTurn);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateAGreaterThanB(T a, T b)
{
    Require(a > b + tolerance<T>, kxcadcamException::turningLinearANotAboveB);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateAGreaterThanD(T a, T d)
{
    Require(a > d + tolerance<T>, kxcadcamException::turningLinearANotAboveD);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateBGreaterThanE(T b, T e)
{
    Require(b > e + tolerance<T>, kxcadcamException::turningLinearBNotAboveE);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateCGreaterThanD(T c, T d)
{
    Require(c > d + tolerance<T>, kxcadcamException::turningLinearCNotAboveD);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateCGreaterThanF(T c, T f)
{
    Require(c > f + tolerance<T>, kxcadcamException::turningLinearCNotAboveF);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateDGreaterThanC(T d, T c)
{
    Require(d > c + tolerance<T>, kxcadcamException::turningLinearDNotAboveC);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateELessThanAMinusB(T e, T a, T b)
{
    // With A 100 and B 70, E must stay below 30.
    Require(e < a - b - tolerance<T>, kxcadcamException::turningLinearENotBelowAMinusB);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateGLessThanAMinusB(T g, T a, T b)
{
    Require(g < a - b - tolerance<T>, kxcadcamException::turningLinearGNotBelowAMinusB);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateFBetweenDAndC(T f, T d, T c)
{
    // Both gaps must exceed the tolerance: with D 8 and C 30, an F of 26 passes, while 8 and 30
    // themselves fail.
    Require(f - tolerance<T> > d && c - tolerance<T> > f, kxcadcamException::turningLinearFNotBetweenDAndC);
}

template <class T>
void kxTurningParameterValidators<T>::ValidateGHAgainstDiameter(T g, T h, T diameter)
{
    // The limit is the radius: a G and H of 3 need a diameter above 6. If both are too large, G is
    // the one reported.
    Require(g < diameter / 2 - tolerance<T>, kxcadcamException::turningLinearGTooLarge);
    Require(h < diameter / 2 - tolerance<T>, kxcadcamException::turningLinearHTooLarge);
}

template class kxTurningParameterValidators<float>;
template class kxTurningParameterValidators<double>;

} // namespace cadcam
