/*
 * Measures angles between vectors in two ways. Most functions take atan2 of the cross and dot
 * products, which needs no normalising because the lengths cancel; the others work from the cosine
 * of the normalised vectors. The clockwise angle and the arc through an inner point are derived
 * from the signed plane angle. The last three functions convert between directions and pairs of
 * azimuth and polar angle.
 */
#include "cadcam/geometry/algebra/AngleHelpers.h"

#include "cadcam/geometry/algebra/VectorHelpers.h"
#include "misc/errors/kxException.h"
#include "misc/math/FastTrigonometry.h"
#include "misc/math/SafeTrigonometry.h"
#include "misc/units/Angles.h"

#include <numbers>

namespace cadcam
{

namespace
{

template <class Point>
auto GetCosine(const Point& a, const Point& b)
{
    const Point unitB = b.GetNormalized();
    return DotProduct(a.GetNormalized(), unitB);
}

template <class Point>
auto GetAngleByAcos(const Point& a, const Point& b)
{
    const auto cosine = GetCosine(a, b);
    // Rounding can push the cosine of parallel vectors just past 1, where a plain acos yields NaN.
    return mathdef::SafeAcos<decltype(a.x)>(cosine, decltype(a.x)(1e-10));
}

[[noreturn]] void ThrowNoAngle(const wchar_t* reason)
{
    throw misc::kxException(0, misc::kxstring(L"Internal Error: ") + reason + L". (function GetAngInRad)");
}

} // namespace

template <class T>
T GetSignedAngleInRad2d(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    // The cross product carries the sine and the dot product the cosine, both scaled by the same
    // two lengths. From (1, 0) to (0, 2) they are 2 and 0, which gives pi / 2.
    return mathdef::GuardedAtan2(CrossProduct(a, b), DotProduct(a, b));
}

template <class T>
T GetAngleInRad3d(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b)
{
    // The length of the cross product is never negative, so the sense of rotation is lost and the
    // result stays in the upper half turn.
    return mathdef::GuardedAtan2(CrossProduct(a, b).Length(), DotProduct(a, b));
}

template <class T>
T GetAngInRad(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, const kxTPoint3d<T>& normal)
{
    const kxTPoint3d<T> cross = CrossProduct(a, b);
    const T side = DotProduct(cross, normal);
    // The value shrinks with the length of each of the three vectors, so a small one is only a
    // hint: the checks below find the cause, and if none applies the angle is computed as usual.
    // The negated comparison lets NaN in as well.
    if (!(std::abs(side) > GeometryConstants<T>::relativeTolerance))
    {
        const auto isZero = [](const kxTPoint3d<T>& vector) { return vector.SquaredLength() < 1e-24; };
        if (isZero(a))
            ThrowNoAngle(L"first vector length is 0");
        if (isZero(b))
            ThrowNoAngle(L"second vector length is 0");
        if (isZero(normal))
            ThrowNoAngle(L"normal vector length is 0");
        // Parallel vectors span no plane, so the sign of the dot product tells 0 from pi and the
        // normal's direction doesn't matter. This has to follow the zero checks, since a zero
        // vector makes the cross product vanish too.
        if (isZero(cross))
            return DotProduct(a, b) > 0 ? T(0) : std::numbers::pi_v<T>;
        if (AreParallel3d(a, normal, T(1e-24)))
            ThrowNoAngle(L"normal vector paralel with first vector");
        if (AreParallel3d(b, normal, T(1e-24)))
            ThrowNoAngle(L"normal vector paralel with second vector");
    }
    const T angle = GetAngleInRad3d(a, b);
    // With a on the x axis, b on the y axis and the normal (0, 0, -1), the cross product is (0, 0,
    // 1) and the side -1, so the result is -pi / 2.
    return side < 0 ? -angle : angle;
}

template <class T>
T GetClockwiseAngleDeg2d(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    // The signed angle grows counter-clockwise, hence the minus. From (1, 0) to (0, 1) it is 90,
    // which becomes -90 and then 270. A negative angle next to nothing can round to 360 itself,
    // which is why the range is closed.
    const T angle = -GetSignedAngleInRad2d(a, b) * measures::degreesPerRadian<T>;
    return angle >= 0 ? angle : angle + 360;
}

template <class T>
T GetPolarAngleDeg2d(const kxTPoint2d<T>& vector)
{
    // A truncating remainder would leave the -135 degrees of (-1, -1) as they are; the floored one
    // gives 225.
    return measures::FloorModulo<T>(mathdef::GuardedAtan2(vector.y, vector.x) * measures::degreesPerRadian<T>, 360);
}

template <class T>
T GetAngleByAcos2d(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    return GetAngleByAcos(a, b);
}

template <class T>
T GetAngleByAcos3d(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b)
{
    return GetAngleByAcos(a, b);
}

template <class T>
bool IsCosAngleAbove(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, T threshold)
{
    // The cosine falls as the angle grows, so a threshold of 0.5 asks for an angle below 60
    // degrees, without the cost of an acos.
    return GetCosine(a, b) > threshold;
}

template <class T>
T GetArcAngleThroughInnerPoint(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kxTPoint2d<T>& c)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    constexpr T fullTurn = 2 * std::numbers::pi_v<T>;
    if (!((a - b).Length() > tolerance && (c - b).Length() > tolerance))
        throw misc::kxException(0, L"Inner point is equal with start point or end point.");
    const T cosine = GetCosine(a, c);
    // Ends in the same direction stand for the whole circle. The modulo below would give something
    // near 0 or near a full turn, depending on rounding.
    if ((a - c).Length() <= tolerance || std::abs(cosine - 1) <= tolerance)
        return fullTurn;
    // Both ways round are equally long here, so the inner point has no say.
    if (std::abs(cosine + 1) <= tolerance)
        return std::numbers::pi_v<T>;

    // Both angles run counter-clockwise from a. If b comes before c, the arc runs that way too;
    // otherwise it goes round the other side and gets the rest of the turn. With c at 90 degrees,
    // b at 45 gives 90 and b at 180 gives 270.
    const T toEnd = measures::FloorModulo(GetSignedAngleInRad2d(a, c), fullTurn);
    const T toInner = measures::FloorModulo(GetSignedAngleInRad2d(a, b), fullTurn);
    return toInner < toEnd ? toEnd : fullTurn - toEnd;
}

template <class T>
kxTPoint3d<T> GetDirectionFromAnglesDeg(T azimuth, T polarAngle)
{
    using namespace mathdef;
    return {CosDeg(azimuth) * SinDeg(polarAngle), SinDeg(azimuth) * SinDeg(polarAngle), CosDeg(polarAngle)};
}

template <class T>
void GetAnglesFromUnitVectorDeg(const kxTPoint3d<T>& vector, T& azimuth, T& polarAngle)
{
    const kxTPoint2d<T> base(vector.x, vector.y);
    // Only for a unit vector is z the cosine of the angle from the z axis.
    polarAngle = mathdef::SafeAcos(vector.z, T(1e-10)) * measures::degreesPerRadian<T>;
    // Near the z axis x and y are mere rounding noise, and their atan2 would be an arbitrary
    // azimuth.
    azimuth = base.Length() > T(1e-12) ? GetPolarAngleDeg2d(base) : T(0);
}

template <class T>
void GetAnglesFromVectorDeg(kxTPoint3d<T>& vector, T& azimuth, T& polarAngle)
{
    const T length = vector.Length();
    // Written as a negation so that a length of NaN throws as well.
    if (!(length >= T(1e-12)))
        throw misc::kxException(0, L"Can't get angles from zero length vector");
    vector /= length;
    GetAnglesFromUnitVectorDeg(vector, azimuth, polarAngle);
}

// The templates are defined in this source, so a new one must be added to this list or its callers
// won't link.
#define KX_INSTANTIATE(T)                                                                                              \
    template T GetSignedAngleInRad2d(const kxTPoint2d<T>&, const kxTPoint2d<T>&);                                      \
    template T GetAngleInRad3d(const kxTPoint3d<T>&, const kxTPoint3d<T>&);                                            \
    template T GetAngInRad(const kxTPoint3d<T>&, const kxTPoint3d<T>&, const kxTPoint3d<T>&);                          \
    template T GetClockwiseAngleDeg2d(const kxTPoint2d<T>&, const kxTPoint2d<T>&);                                     \
    template T GetPolarAngleDeg2d(const kxTPoint2d<T>&);                                                               \
    template T GetAngleByAcos2d(const kxTPoint2d<T>&, const kxTPoint2d<T>&);                                           \
    template T GetAngleByAcos3d(const kxTPoint3d<T>&, const kxTPoint3d<T>&);                                           \
    template bool IsCosAngleAbove(const kxTPoint3d<T>&, const kxTPoint3d<T>&, T);                                      \
    template T GetArcAngleThroughInnerPoint(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&);         \
    template kxTPoint3d<T> GetDirectionFromAnglesDeg(T, T);                                                            \
    template void GetAnglesFromUnitVectorDeg(const kxTPoint3d<T>&, T&, T&);                                            \
    template void GetAnglesFromVectorDeg(kxTPoint3d<T>&, T&, T&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
