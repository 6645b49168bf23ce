/*
 * Computes how finely to split an arc into chords, the circle through three points and the
 * distance along a ray to a circle. The segment count divides the sweep by the step angle. The
 * circle functions use only dot products and sums of points, so the same code serves the plane and
 * space.
 */
#include "cadcam/geometry/algebra/ArcNumerics.h"

#include "misc/math/SafeTrigonometry.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

template <class T>
T GetArcStepAngle(T tolerance, T radius)
{
    // A chord over the angle s leaves the arc by radius * (1 - cos(s / 2)), which is solved for s.
    // Radius 10 and tolerance 0.1 give the ratio 0.01 and a step of about 0.283. A tolerance above
    // the radius is cut to a ratio of 1, a step of half a turn.
    const double ratio = std::clamp<T>(tolerance / radius, 0, 1);
    // On an arc that is all but straight, the cosine of the step can't be told from 1.
    const T step = static_cast<T>(ratio < 1e-9 ? std::sqrt(8 * ratio) : 2 * mathdef::SafeAcos(1 - ratio, 1e-10));
    // Keeps the step above 0 for a tolerance of 0, as the segment count divides by it.
    return std::max(step, GeometryConstants<T>::relativeTolerance);
}

template <class T>
std::size_t GetArcSegmentCount(T tolerance, T radius, T sweepAngle)
{
    const double sweep = std::abs(static_cast<double>(sweepAngle)) * measures::radiansPerDegree<double>;
    const double count = std::ceil(sweep / GetArcStepAngle(tolerance, radius));
    // A sweep of 0 and NaN both fail the comparison and give 1. The upper limit keeps the
    // conversion to an integer defined.
    return count >= 1 ? static_cast<std::size_t>(std::min(count, 0x1p62)) : 1;
}

template <class Point, class T>
bool GetCircleThroughPoints(const Point& a, const Point& b, const Point& c, Point& center, T& radius)
{
    const Point ab = b - a, bc = c - b, ca = a - c;
    const T cosine = DotProduct(ca, bc);
    // The bracket is the squared area of the parallelogram on two sides, so it vanishes for
    // collinear or coinciding points.
    const T divisor = -2 * (ca.SquaredLength() * bc.SquaredLength() - cosine * cosine);
    if (!(divisor != 0))
        return false;
    // The centre is a weighted mean of the corners, with weights that add up to 1. For (0, 0), (2,
    // 0) and (0, 2) the divisor is -32 and the weights are 0, 0.5 and 0.5, which gives (1, 1).
    const T weightA = DotProduct(ca, ab) * bc.SquaredLength() / divisor;
    const T weightB = DotProduct(bc, ab) * ca.SquaredLength() / divisor;
    // The arguments may be one and the same object.
    const Point found = weightA * a + weightB * b + (1 - weightA - weightB) * c;
    // Must come before center is written, which may be the same object as a.
    radius = (a - found).Length();
    center = found;
    return true;
}

template <class Point, class T>
bool GetRayDistanceToCircle(const Point& center, T radius, const Point& origin, const Point& direction, T& distance)
{
    const Point offset = origin - center;
    const T along = DotProduct(direction, offset);
    const T squaredLength = direction.SquaredLength();
    // The quadratic equation of the ray's hits, scaled by the squared length of the direction.
    // From (-5, 0) along (2, 0) to a circle of radius 3 about the origin, along is -10 and the
    // discriminant 36, so ahead is 10 - 6 = 4 and the distance 4 / 2 = 2.
    const T discriminant = along * along - (offset.SquaredLength() - radius * radius) * squaredLength;
    if (!(squaredLength > 0 && discriminant >= 0))
    {
        // A miss and a direction of zero length both overwrite the distance.
        distance = GeometryConstants<T>::largestRadius;
        return false;
    }
    const T halfChord = std::sqrt(discriminant);
    // Takes the nearer hit if it lies ahead of the start, else the farther one. If that is
    // negative too, the circle lies behind.
    const T ahead = -along > halfChord ? -along - halfChord : -along + halfChord;
    distance = ahead > 0 ? ahead / std::sqrt(squaredLength) : 0;
    return true;
}

#define KX_INSTANTIATE_POINT(Point, T)                                                                                 \
    template bool GetCircleThroughPoints(const Point&, const Point&, const Point&, Point&, T&);                        \
    template bool GetRayDistanceToCircle(const Point&, T, const Point&, const Point&, T&);
#define KX_INSTANTIATE(T)                                                                                              \
    template T GetArcStepAngle(T, T);                                                                                  \
    template std::size_t GetArcSegmentCount(T, T, T);                                                                  \
    KX_INSTANTIATE_POINT(kxTPoint2d<T>, T)                                                                             \
    KX_INSTANTIATE_POINT(kxTPoint3d<T>, T)
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE
#undef KX_INSTANTIATE_POINT

} // namespace cadcam
