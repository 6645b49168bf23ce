/*
 * Builds arcs through given points by two routes. Three points lead to a centre where two
 * perpendicular bisectors cross, and the order of the points then decides the sense. Two points
 * with a radius are reduced to two points with a signed height over the chord, and from that
 * height come radius, centre and sweep. Much of the arithmetic is arranged for flat arcs, where
 * centre and radius grow huge and differences of nearly equal numbers lose their digits.
 */
#include "cadcam/arcs/ArcsThroughPoints.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "cadcam/intersect/segments/LineRayIntersection.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{

namespace
{

// The second point lies one chord length from the middle, so the line has a usable direction only
// when a and b differ.
template <class T>
kx2dLine<T> GetBisector(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b)
{
    const kxTPoint2d<T> middle = (a + b) * T(0.5);
    const kxTPoint2d<T> chord = b - a;
    return {middle, middle + kxTPoint2d<T>(chord.y, -chord.x)};
}

// Both bisectors share p1, so p1 must differ from p2 and from p3. False means that they don't
// cross, as for collinear points.
template <class T>
bool FindCircleCenter(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2, const kxTPoint2d<T>& p3, kxTPoint2d<T>& center)
{
    return kxIsIntersect::GetLinesIntersectionPoint<T>(GetBisector(p1, p2), GetBisector(p1, p3), center);
}

template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateArcAbout(const kxTPoint2d<T>& center, const kxTPoint2d<T>& p1,
                                               const kxTPoint2d<T>& p2, const kxTPoint2d<T>& p3)
{
    // The sign of the cross product tells the sense in which p1, p2 and p3 follow each other. For
    // (1, 0), (0, 1), (-1, 0) it is 2, so the arc runs counter-clockwise.
    const bool isClockwise = CrossProduct(p1 - p3, p2 - p3) < 0;
    return misc::kxAutoPointer<kx2dArc<T>>(new kx2dArc<T>(center, p1, p3, isClockwise));
}

template <class T>
T GetLargestCoordinate(const kxTPoint2d<T>& point)
{
    return std::max(std::abs(point.x), std::abs(point.y));
}

} // namespace

template <class T>
kxTPoint2d<T> GetCircleCenter(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2, const kxTPoint2d<T>& p3)
{
    kxTPoint2d<T> center;
    if (!FindCircleCenter(p1, p2, p3, center))
        throw misc::kxException(0, L"GetCircleCenter trough tree points failed.");
    return center;
}

template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateArcThroughThreePoints(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2,
                                                            const kxTPoint2d<T>& p3)
{
    using Arc = misc::kxAutoPointer<kx2dArc<T>>;
    // This has to come before the centre is sought, because equal ends have no bisector.
    if (p1 == p3)
        return Arc(new kx2dArc<T>((p1 + p2) * T(0.5), (p1 - p2).Length() * T(0.5), 0, 360));
    if (p1 == p2 || p2 == p3)
        throw misc::kxException(0, L"Impossible to create arc through three points where some points coincide.");
    return CreateArcAbout(GetCircleCenter(p1, p2, p3), p1, p2, p3);
}

template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> CreateArcOrLineThroughThreePoints(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2,
                                                                       const kxTPoint2d<T>& p3)
{
    using Geometry = misc::kxAutoPointer<kx2dGeometry<T>>;
    if (p1 == p3)
        return p1 == p2 ? Geometry() : Geometry(CreateArcThroughThreePoints(p1, p2, p3));

    const T scale = std::max({GetLargestCoordinate(p1), GetLargestCoordinate(p2), GetLargestCoordinate(p3)});
    const kxTPoint2d<T> chord = p3 - p1;
    // Of products of two lengths: one is as large as the figure, the other as inexact as the coordinates.
    const T extent = std::max(GetLargestCoordinate(chord), GetLargestCoordinate(p2 - p1));
    // The cross product is the chord length times the distance of p2 from the chord. From (1000,
    // 0) to (1010, 0) the extent is 10 and the scale 1010, so p2 may lie 1011 relative tolerances
    // off the chord and still count as collinear.
    const T tolerance = extent * (scale + 1) * GeometryConstants<T>::relativeTolerance;
    if (std::abs(CrossProduct(p2 - p1, chord)) <= tolerance)
    {
        // Each product turns negative when p2 lies beyond one end: for 0, 12 and 10 on the x axis
        // the second is 10 * -2. When p2 equals an end, the product is 0 and the result is a line.
        const bool isBetween = DotProduct(chord, p2 - p1) >= -tolerance && DotProduct(chord, p3 - p2) >= -tolerance;
        return isBetween ? Geometry(new kx2dLine<T>(p1, p3)) : Geometry();
    }
    // The radius first: no arc is exact enough to be built when it is next to straight.
    kxTPoint2d<T> center;
    // For (0, 0), (5, 0.001) and (10, 0) the radius is about 12500, over the limit of 1000 * 10,
    // so a line is returned.
    const bool isCurved = FindCircleCenter(p1, p2, p3, center) && (p1 - center).Length() <= 1000 * scale;
    return isCurved ? Geometry(CreateArcAbout(center, p1, p2, p3)) : Geometry(new kx2dLine<T>(p1, p3));
}

template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateArcThroughTwoPointsAndSagitta(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2,
                                                                    std::type_identity_t<T> height)
{
    if (p1 == p2)
        throw misc::kxException(0, L"Impossible to create arc through two coinciding points.");
    const kxTPoint2d<T> middle = (p1 + p2) * T(0.5);
    const kxTPoint2d<T> half = p2 - middle;
    // Points to the left of the way from p1 to p2.
    const kxTPoint2d<T> normal = kxTPoint2d<T>(-half.y, half.x).GetNormalized();
    const T size = std::abs(height);
    // A height of 0 asks for an infinite radius, which the arc refuses.
    const T radius = (half.SquaredLength() / size + size) * T(0.5);
    // From (0, 0) to (8, 0) with height 2 the radius is (16 / 2 + 2) / 2 = 5 and the centre (4,
    // 3). With height 8 the radius is 5 again, but radius - size is -3, so the centre moves to (4,
    // -3) and the arc is the longer one.
    const kxTPoint2d<T> center = middle + normal * (height > 0 ? radius - size : size - radius);

    // Not the difference of two directions, which in a flat arc differ by rounding only.
    const T sweep = 4 * std::atan2(height, half.Length()) * measures::degreesPerRadian<T>;
    return misc::kxAutoPointer<kx2dArc<T>>(
        new kx2dArc<T>(center, radius, GetPolarAngleDeg2d(p1 - center), sweep, p1, p2));
}

template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateArcThroughTwoPointsAndRadius(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2,
                                                                   std::type_identity_t<T> radius, bool clockwise)
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    const T length = (p2 - p1).Length();
    // Written as a negation so that NaN throws too; the same holds for the radius below.
    if (!(length > tolerance))
        throw misc::kxException(0, L"Impossible to create arc through two coinciding points.");
    const T half = length * T(0.5);
    const T size = std::abs(radius);
    if (!(half - tolerance <= size))
        throw misc::kxException(0, L"Invalid Arc diameter.");
    // A radius just short of half the chord passes the check above, and the square root would then
    // get a negative number without the clamp to 0.
    const T toChord = std::sqrt(std::max(T(0), radius * radius - half * half));
    // The difference size - toChord as a quotient, because a flat arc leaves nothing of it.
    const T longer = size + toChord;
    // The heights of the shorter and the longer arc multiply to half * half. For points 8 apart
    // and radius 5, toChord is 3 and longer is 8, so the heights are 16 / 8 = 2 and, for radius
    // -5, 8.
    const T height = radius >= 0 ? half * half / longer : longer;
    return CreateArcThroughTwoPointsAndSagitta(p1, p2, clockwise ? -height : height);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kxTPoint2d<T> GetCircleCenter(const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&);          \
    template misc::kxAutoPointer<kx2dArc<T>> CreateArcThroughThreePoints(const kxTPoint2d<T>&, const kxTPoint2d<T>&,   \
                                                                         const kxTPoint2d<T>&);                        \
    template misc::kxAutoPointer<kx2dGeometry<T>> CreateArcOrLineThroughThreePoints(                                   \
        const kxTPoint2d<T>&, const kxTPoint2d<T>&, const kxTPoint2d<T>&);                                             \
    template misc::kxAutoPointer<kx2dArc<T>> CreateArcThroughTwoPointsAndSagitta(const kxTPoint2d<T>&,                 \
                                                                                 const kxTPoint2d<T>&, T);             \
    template misc::kxAutoPointer<kx2dArc<T>> CreateArcThroughTwoPointsAndRadius(const kxTPoint2d<T>&,                  \
                                                                                const kxTPoint2d<T>&, T, bool);
// The templates are defined in this source file, so other files can link them just for the types
// listed here.
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
