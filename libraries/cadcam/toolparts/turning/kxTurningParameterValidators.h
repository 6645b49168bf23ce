#pragma once

namespace cadcam
{

/// The single checks of a turning holder's dimensions. Each throws a kxcadcamException of its own, also for NaN. An
/// angle up to 90 must be positive, one up to 360 may be 0.
template <class T>
class kxTurningParameterValidators
{
public:
    static void ValidatePositiveLength(T length);
    static void ValidateUnusedParameter(T value);
    static void ValidateAngleD90(T d);
    static void ValidateAngleE90(T e);
    static void ValidateAngleI90(T i);
    static void ValidateAngleD360(T d);
    static void ValidateAngleF360(T f);
    static void ValidateAngleG360(T g);
    static void ValidateAGreaterThanB(T a, T b);
    static void ValidateAGreaterThanD(T a, T d);
    static void ValidateBGreaterThanE(T b, T e);
    static void ValidateCGreaterThanD(T c, T d);
    static void ValidateCGreaterThanF(T c, T f);
    static void ValidateDGreaterThanC(T d, T c);
    static void ValidateELessThanAMinusB(T e, T a, T b);
    static void ValidateGLessThanAMinusB(T g, T a, T b);
    static void ValidateFBetweenDAndC(T f, T d, T c);
    static void ValidateGHAgainstDiameter(T g, T h, T diameter);
};

extern template class kxTurningParameterValidators<float>;
extern template class kxTurningParameterValidators<double>;

} // namespace cadcam
