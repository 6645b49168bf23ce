/*
 * Joins the end of one curve to the start of another with an arc. Each curve is first reduced to a
 * tangent line at the joint, and the centre, unless the caller gives one, is where the normals of
 * these lines meet. The sense of the arc follows from the first line alone. The variant with a
 * radius uses that radius just to check the result, never to shape it.
 */
#include "cadcam/arcs/TangentArcCreator.h"

#include "cadcam/arcs/ArcsFromCenter.h"
#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/measure/kx2dGeometryTangentCalc.h"
#include "cadcam/measure/kxMinSquaredDistance.h"
#include "misc/errors/kxException.h"

namespace cadcam
{

using misc::kxAutoPointer;

// The line touches the curve with its own end point at the end of the curve, and with its start
// point at the start. The functions below count on this: the arc leaves from the end of the first
// line and arrives at the start of the second.
template <class T>
kx2dLine<T> GetTangentLine(const kx2dGeometry<T>& geometry, bool atEnd)
{
    const kxTPoint2d<T> direction = kx2dGeometryTangentCalc<T>::GetDirection(geometry, atEnd ? 1 : 0);
    return atEnd ? kx2dLine<T>(geometry.GetEndPoint() - direction, geometry.GetEndPoint())
                 : kx2dLine<T>(geometry.GetStartPoint(), geometry.GetStartPoint() + direction);
}

template <class T>
kxAutoPointer<kx2dPoint<T>> GetTangentArcCenter(const kxAutoPointer<kx2dPoint<T>>& center, const kx2dLine<T>& first,
                                                const kx2dLine<T>& second)
{
    // A given centre is taken as it is; whether it suits the lines is checked just in the variant
    // with a radius.
    if (center)
        return center;
    // For lines from (0, 0) to (4, 0) and from (6, 2) to (6, 5) the normals are x = 4 and y = 2,
    // so the centre is (4, 2) and the radius 2.
    const auto found = GetArcCenterFromTangents(first.GetEndPoint() - first.GetStartPoint(),
                                                second.GetEndPoint() - second.GetStartPoint(), first.GetEndPoint(),
                                                second.GetStartPoint());
    if (!found)
        throw misc::kxException(0, L"Arc creator - the center cannot be computed");
    return found;
}

template <class T>
void CheckTangentArcRadii(const kx2dLine<T>& first, const kx2dLine<T>& second, const kxTPoint2d<T>& center, T tolerance)
{
    // The measure gives squared distances, while the tolerance is a length.
    const T toFirst = std::sqrt(kxMinSquaredDistance::CalculateToGeometry(center, first));
    const T toSecond = std::sqrt(kxMinSquaredDistance::CalculateToGeometry(center, second));
    if (!(std::abs(toFirst - toSecond) <= tolerance))
        throw misc::kxException(0, L"Arc creator - computed radii are different");
}

template <class T>
kxAutoPointer<kx2dArc<T>> CreateTangentArc(const kx2dGeometry<T>& first, const kx2dGeometry<T>& second,
                                           const kxAutoPointer<kx2dPoint<T>>& center)
{
    const kxTPoint2d<T>& from = first.GetEndPoint();
    const kxTPoint2d<T>& to = second.GetStartPoint();
    // Ends within 1e-12 of each other need no arc. Returning before the centre is sought keeps
    // curves that already meet from throwing here.
    if ((from - to).SquaredLength() <= T(1e-24))
        return {};
    const kx2dLine<T> leaving = GetTangentLine(first, true);
    const kxTPoint2d<T> about = *GetTangentArcCenter(center, leaving, GetTangentLine(second, false));
    // The arc leaves along the first line: clockwise when the centre lies to the right of it.
    const bool clockwise = CrossProduct(leaving.GetEndPoint() - leaving.GetStartPoint(), from - about) > 0;
    return kxAutoPointer(new kx2dArc<T>(about, from, to, clockwise));
}

template <class T>
kxAutoPointer<kx2dArc<T>> CreateTangentArcWithRadius(const kx2dLine<T>& first, const kx2dLine<T>& second, T radius,
                                                     T tolerance, const kxAutoPointer<kx2dPoint<T>>& center,
                                                     bool mayBeClockwise)
{
    // Found once and passed on, so that the check and the arc use the same centre. Both this and
    // the check may throw even when the lines meet and no arc would be needed.
    const auto about = GetTangentArcCenter(center, first, second);
    CheckTangentArcRadii<T>(first, second, *about, tolerance);
    auto arc = CreateTangentArc<T>(first, second, about);
    if (!arc)
        return arc;
    if (!(std::abs(arc->GetRadius() - radius) <= tolerance))
        throw misc::kxException(0, L"Arc creator - calculated and given radii are different");
    // A clockwise arc is reversed instead of refused, so a caller that forbids clockwise arcs
    // can't rely on the arc starting at the first line. The small tolerance leaves a sweep that is
    // negative by rounding alone as it is.
    if (!mayBeClockwise && arc->GetSweepAngle() < -GeometryConstants<T>::relativeTolerance)
        arc->Reverse();
    return arc;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dLine<T> GetTangentLine(const kx2dGeometry<T>&, bool);                                                 \
    template kxAutoPointer<kx2dPoint<T>> GetTangentArcCenter(const kxAutoPointer<kx2dPoint<T>>&, const kx2dLine<T>&,   \
                                                             const kx2dLine<T>&);                                      \
    template void CheckTangentArcRadii(const kx2dLine<T>&, const kx2dLine<T>&, const kxTPoint2d<T>&, T);               \
    template kxAutoPointer<kx2dArc<T>> CreateTangentArc(const kx2dGeometry<T>&, const kx2dGeometry<T>&,                \
                                                        const kxAutoPointer<kx2dPoint<T>>&);                           \
    template kxAutoPointer<kx2dArc<T>> CreateTangentArcWithRadius(const kx2dLine<T>&, const kx2dLine<T>&, T, T,        \
                                                                  const kxAutoPointer<kx2dPoint<T>>&, bool);
// A new or changed template above needs its line in the macro too, or callers in other files won't
// link.
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)

} // namespace cadcam
