/*
 * Tests how vectors lie to each other and derives projections, perpendiculars, rotated vectors and
 * snapped values from them, for float and double. The rotation towards or away from a reference
 * and the one about a perpendicular axis check their arguments first, then share one helper that
 * splits the vector into a part along a unit direction and a part across it and turns that pair.
 * Snapping a normal goes component by component down to rounding to a multiple. No state is kept
 * between calls: a result depends on the arguments alone.
 */
#include "cadcam/geometry/algebra/VectorHelpers.h"

#include "misc/errors/kxcadcamException.h"
#include "misc/math/FastTrigonometry.h"

#include <cmath>
#include <type_traits>

namespace cadcam
{

namespace
{

/// Evaluated in double for both precisions.
template <class T>
struct Turn
{
    explicit Turn(T angle)
        : cosine(static_cast<T>(mathdef::FastCos(static_cast<double>(angle)))),
          sine(static_cast<T>(mathdef::FastSin(static_cast<double>(angle))))
    {
    }

    T cosine;
    T sine;
};

// The comparison is negated so that a NaN length throws too. The limits are squared: 1e-24 stands
// for a length of 1e-12.
template <class T>
void CheckLengths(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b)
{
    if (!(a.SquaredLength() > T(1e-24) && b.SquaredLength() > T(1e-24)))
        throw kxcadcamException(kxcadcamException::unexpectedNullVector);
}

// Treats the vector as a point in a plane whose first axis is the unit reference and whose second
// is the rest of the vector. With the reference (1, 0, 0), the vector (0, 1, 0) and a quarter
// turn, along is 0 and radius 1, which gives (-1, 0, 0). Callers must rule out a vector parallel
// to the reference.
template <class T>
kxTPoint3d<T> RotateFrom(const kxTPoint3d<T>& vector, const kxTPoint3d<T>& reference, T angle)
{
    // Hands the vector back bit for bit, without the rounding of the split below.
    if (angle == 0)
        return vector;
    const kxTPoint3d<T> unit = reference.GetNormalized();
    T along = DotProduct(vector, unit);
    kxTPoint3d<T> across = vector;
    // So small a component along the reference counts as noise: it is dropped, and across stays
    // the whole vector.
    if (std::abs(along) <= GeometryConstants<T>::relativeTolerance)
        along = 0;
    else
        across -= unit * along;
    // Has to be read before across becomes a unit vector. Normalising throws if nothing is left
    // across.
    const T radius = across.Length();
    across.Normalize();
    const Turn<T> turn(angle);
    return (turn.cosine * along - turn.sine * radius) * unit + (turn.cosine * radius + turn.sine * along) * across;
}

} // namespace

template <class T>
bool AreOpposite(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b)
{
    // For either precision a squared length.
    return (a + b).SquaredLength() <= GeometryConstants<T>::relativeTolerance;
}

template <class T>
bool AreParallel3d(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, T tolerance)
{
    // The lengths weigh in, so the tolerance is no angle: (2, 0, 0) and (3, 0.001, 0) have the
    // cross product (0, 0, 0.002), and 4e-6 is compared.
    return CrossProduct(a, b).SquaredLength() <= tolerance;
}

template <class T>
bool IsClockwiseOrParallel2d(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    // With unit vectors the cross product is the sine of the angle from a to b. For a = (1, 0), b
    // = (0, -1) gives -1 and true, (0, 1) gives 1 and false; the opposite (-1, 0) gives 0 and
    // true.
    const kxTPoint2d<T> unitB = b.GetNormalized();
    return CrossProduct(a.GetNormalized(), unitB) <= 1e-12;
}

template <class T>
kxTPoint3d<T> ProjectOnDirection(const kxTPoint3d<T>& vector, const kxTPoint3d<T>& direction)
{
    const kxTPoint3d<T> unit = direction.GetNormalized();
    return DotProduct(vector, unit) * unit;
}

template <class T>
kxTPoint3d<T> RejectFromDirection(const kxTPoint3d<T>& vector, const kxTPoint3d<T>& direction)
{
    return vector - ProjectOnDirection(vector, direction);
}

template <class T>
kxTPoint3d<T> ProjectPointOnPlane(const kxTPoint3d<T>& point, const kxTPoint3d<T>& normal, T offset)
{
    // The bracket is the signed distance only for a unit normal, and nothing normalises it here.
    // The point (1, 2, 5) with normal (0, 0, 1) and offset 3 moves by -2 to (1, 2, 3).
    return point - normal * (DotProduct(normal, point) - offset);
}

template <class T>
kxTPoint3d<T> GetNormal(const kxTPoint3d<T>& vector)
{
    constexpr T nothing = GeometryConstants<T>::squaredCoincidence;
    if (!(vector.SquaredLength() > nothing))
        throw misc::kxException(0, L"Can`t create normal to zero length vector");
    const kxTPoint3d<T> unit = vector.GetNormalized();
    // The first axis that isn't nearly parallel wins, so the order decides which perpendicular
    // comes out: (0, 0, 1) gives (0, 1, 0), while (1, 0, 0) fails with the x axis and gives (0, 0,
    // 1) with the y axis.
    for (const kxTPoint3d<T>& axis : {kxTPoint3d<T>(1, 0, 0), kxTPoint3d<T>(0, 1, 0), kxTPoint3d<T>(0, 0, 1)})
    {
        const kxTPoint3d<T> normal = CrossProduct(unit, axis);
        if (normal.SquaredLength() > nothing)
            return normal.GetNormalized();
    }
    // Reached when normalising yields no unit vector, as for an infinite component: the NaN it
    // leaves fails each comparison above.
    throw misc::kxException(0, L"Error, while try to get normal to vector");
}

template <class T>
kxTPoint3d<T> GetPrecisionNormal(const kxTPoint3d<T>& a, const kxTPoint3d<T>& b)
{
    constexpr T nothing = GeometryConstants<T>::squaredCoincidence;
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    if (a.SquaredLength() <= nothing || b.SquaredLength() <= nothing)
        return {};
    const kxTPoint3d<T> unitA = a.GetNormalized();
    const kxTPoint3d<T> unitB = b.GetNormalized();
    kxTPoint3d<T> normal = CrossProduct(unitA, unitB);
    if (normal.SquaredLength() <= nothing)
        return {};

    // The cross product of nearly parallel vectors is perpendicular to neither.
    normal.Normalize();
    T errorA = DotProduct(normal, unitA);
    // Removing the error along one vector brings back some along the other, so the two take turns.
    // A round scales the error by the squared cosine between the vectors: at a cosine of 0.9 by
    // 0.81, over ten rounds to about 12 %.
    for (int round = 0; round < 10; ++round)
    {
        if (std::abs(errorA) > tolerance)
            normal -= unitA * errorA;
        const T errorB = DotProduct(normal, unitB);
        if (std::abs(errorB) > tolerance)
            normal -= unitB * errorB;
        // Only the error along a needs another look, since the one along b was just removed or
        // found small enough.
        errorA = DotProduct(normal, unitA);
        if (std::abs(errorA) <= tolerance)
            return normal.GetNormalized();
    }
    throw misc::kxException(0, L"Can`t get precision normal");
}

// Angle 0 gives radius * u and a quarter turn radius * v, so swapping u and v reverses the
// direction of travel.
template <class T>
kxTPoint3d<T> GetPointOnCircle(const kxTPoint3d<T>& u, const kxTPoint3d<T>& v, T angle, T radius)
{
    const Turn<T> turn(angle);
    return radius * (turn.cosine * u + turn.sine * v);
}

template <class T>
kxTPoint3d<T> RotateInPlane(const kxTPoint3d<T>& vector, const kxTPoint3d<T>& reference, T angle)
{
    // Lengths come first: a zero vector also has a zero cross product and would be reported as
    // parallel.
    CheckLengths(vector, reference);
    if (AreParallel3d(vector, reference, T(1e-24)))
        throw kxcadcamException(kxcadcamException::parallelVectors);
    return RotateFrom(vector, reference, angle);
}

template <class T>
kxTPoint3d<T> RotateAboutPerpendicularAxis(const kxTPoint3d<T>& vector, const kxTPoint3d<T>& axis, T angle)
{
    CheckLengths(vector, axis);
    // Neither vector is normalised, so longer ones must be closer to a right angle to pass.
    if (!(std::abs(DotProduct(vector, axis)) <= GeometryConstants<T>::relativeTolerance))
        throw kxcadcamException(kxcadcamException::vectorsNotPerpendicular);
    // The axis crossed with the vector points where a positive turn would lead, and turning away
    // from it makes the turn negative: (1, 0, 0) about (0, 0, 1) by a quarter turn becomes (0, -1,
    // 0).
    return RotateFrom(vector, CrossProduct(axis, vector), angle);
}

template <class T>
kxTPoint3d<T> RotateAboutX(const kxTPoint3d<T>& v, T angle)
{
    const Turn<T> turn(angle);
    return {v.x, turn.cosine * v.y + turn.sine * v.z, turn.cosine * v.z - turn.sine * v.y};
}

template <class T>
kxTPoint3d<T> RotateAboutY(const kxTPoint3d<T>& v, T angle)
{
    const Turn<T> turn(angle);
    return {turn.cosine * v.x - turn.sine * v.z, v.y, turn.cosine * v.z + turn.sine * v.x};
}

template <class T>
kxTPoint3d<T> RotateAboutZ(const kxTPoint3d<T>& v, T angle)
{
    const Turn<T> turn(angle);
    return {turn.cosine * v.x + turn.sine * v.y, turn.cosine * v.y - turn.sine * v.x, v.z};
}

// Works on the magnitude and puts the sign back last, so both signs round alike. For -7 and step 2
// the rest is 1, not below half a step, so 7 becomes 8 and the result is -8. The step must be
// positive.
template <class T>
T RoundToNearestMultiple(T value, T step)
{
    if (value == 0)
        return value;
    const T magnitude = std::abs(value);
    const T rest = std::fmod(magnitude, step);
    return std::copysign(rest < step / 2 ? magnitude - rest : magnitude + (step - rest), value);
}

template <class T>
T SnapSmallValue(T value, T tolerance)
{
    // The grid is step times unit wide. In float, a value of 2.0004 units becomes 2 units, and
    // anything below half a grid step becomes zero.
    constexpr T unit = GeometryConstants<T>::relativeTolerance;
    constexpr T step = std::is_same_v<T, float> ? T(0.001) : T(1e-6);
    if (value == 0 || std::abs(value) > tolerance)
        return value;
    return unit * RoundToNearestMultiple(value / unit, step);
}

template <class T>
kxTPoint3d<T> SnapSmallComponents(const kxTPoint3d<T>& v, T tolerance)
{
    return {SnapSmallValue(v.x, tolerance), SnapSmallValue(v.y, tolerance), SnapSmallValue(v.z, tolerance)};
}

template <class T>
kxTPoint3d<T> GetSnappedNormal(const kxTPoint3d<T>& vector)
{
    // Snapping precedes normalising, so the limit 1e-5 applies to the components as passed in. A
    // vector whose components all snap to zero throws.
    return SnapSmallComponents(vector, T(1e-5)).GetNormalized();
}

// The definitions live in this source file, so a new template needs its line here or its callers
// won't link.
#define KX_INSTANTIATE(T)                                                                                              \
    template bool AreOpposite(const kxTPoint3d<T>&, const kxTPoint3d<T>&);                                             \
    template bool AreParallel3d(const kxTPoint3d<T>&, const kxTPoint3d<T>&, T);                                        \
    template bool IsClockwiseOrParallel2d(const kxTPoint2d<T>&, const kxTPoint2d<T>&);                                 \
    template kxTPoint3d<T> ProjectOnDirection(const kxTPoint3d<T>&, const kxTPoint3d<T>&);                             \
    template kxTPoint3d<T> RejectFromDirection(const kxTPoint3d<T>&, const kxTPoint3d<T>&);                            \
    template kxTPoint3d<T> ProjectPointOnPlane(const kxTPoint3d<T>&, const kxTPoint3d<T>&, T);                         \
    template kxTPoint3d<T> GetNormal(const kxTPoint3d<T>&);                                                            \
    template kxTPoint3d<T> GetPrecisionNormal(const kxTPoint3d<T>&, const kxTPoint3d<T>&);                             \
    template kxTPoint3d<T> GetPointOnCircle(const kxTPoint3d<T>&, const kxTPoint3d<T>&, T, T);                         \
    template kxTPoint3d<T> RotateInPlane(const kxTPoint3d<T>&, const kxTPoint3d<T>&, T);                               \
    template kxTPoint3d<T> RotateAboutPerpendicularAxis(const kxTPoint3d<T>&, const kxTPoint3d<T>&, T);                \
    template kxTPoint3d<T> RotateAboutX(const kxTPoint3d<T>&, T);                                                      \
    template kxTPoint3d<T> RotateAboutY(const kxTPoint3d<T>&, T);                                                      \
    template kxTPoint3d<T> RotateAboutZ(const kxTPoint3d<T>&, T);                                                      \
    template T RoundToNearestMultiple(T, T);                                                                           \
    template T SnapSmallValue(T, T);                                                                                   \
    template kxTPoint3d<T> SnapSmallComponents(const kxTPoint3d<T>&, T);                                               \
    template kxTPoint3d<T> GetSnappedNormal(const kxTPoint3d<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
