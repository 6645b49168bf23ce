/*
 * Replaces two arcs that cross next to their common point by two that meet at a new one, or bends
 * them apart between fixed ends. BlendArcJunction builds the new pair from points on the old arcs
 * and passes it to SeparateArcPair only if it still crosses. Both compute the new arcs before they
 * assign to the caller's, which keeps these whole when something throws.
 */
#include "cadcam/offset/ArcJunctionBlending.h"

#include "cadcam/arcs/ArcsThroughPoints.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "cadcam/measure/kxGeometryEvaluator.h"

#include <algorithm>

namespace cadcam
{

namespace
{

/// Between the same ends. It bulges more for a positive distance.
template <class T>
kx2dArc<T> WithCenterTowardsMiddle(const kx2dArc<T>& arc, T distance)
{
    // Centre and middle of the arc both lie on the bisector of its chord, so the moved centre is
    // still equally far from both ends.
    const kxTPoint2d<T> towardsMiddle = (arc.GetMiddlePoint() - arc.GetCenter()).GetNormalized();
    return {arc.GetCenter() + distance * towardsMiddle, arc.GetStartPoint(), arc.GetEndPoint(), arc.IsClockwise()};
}

/// The share of the arc that makes way for the new junction. Never all of it: nothing would be left to give it a shape.
template <class T>
T GetBlendedShare(const kx2dArc<T>& arc, T length)
{
    return length < arc.GetLength() ? length / arc.GetLength() : T(0.5);
}

} // namespace

template <class T>
void BlendArcJunction(kx2dArc<T>& first, kx2dArc<T>& second, std::type_identity_t<T> length)
{
    const auto at = [](const kx2dArc<T>& arc, T place)
    { return kxGeometryEvaluator::GetPointFromParameter(arc, place); };
    const T before = 1 - GetBlendedShare(first, length), behind = GetBlendedShare(second, length);
    const kxTPoint2d<T> junction = T(0.5) * (at(first, before) + at(second, behind));
    // The middle point comes from halfway along what remains: with shares of 0.2 and 0.5, the
    // first arc is sampled at 0.4 and 0.8, the second at 0.5 and 0.75.
    kx2dArc<T> newFirst = *CreateArcThroughThreePoints(first.GetStartPoint(), at(first, before / 2), junction);
    kx2dArc<T> newSecond = *CreateArcThroughThreePoints(junction, at(second, (behind + 1) / 2), second.GetEndPoint());
    if (GeometriesIntersectInside<T>(newFirst, newSecond))
        SeparateArcPair(newFirst, newSecond, length);
    first = newFirst;
    second = newSecond;
}

template <class T>
void SeparateArcPair(kx2dArc<T>& first, kx2dArc<T>& second, std::type_identity_t<T> length)
{
    // Radii 5 and 2 with centres 3 apart are nested: the larger arc bulges more, the smaller gets
    // flatter. With centres 7 apart both get flatter. Of equal radii, the second counts as the
    // larger.
    const bool isNested =
        (first.GetCenter() - second.GetCenter()).Length() <= std::max(first.GetRadius(), second.GetRadius());
    const bool isFirstLarger = first.GetRadius() > second.GetRadius();
    const kx2dArc<T> newFirst = WithCenterTowardsMiddle(first, isNested && isFirstLarger ? length : -length);
    second = WithCenterTowardsMiddle(second, isNested && !isFirstLarger ? length : -length);
    first = newFirst;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void BlendArcJunction(kx2dArc<T>&, kx2dArc<T>&, T);                                                       \
    template void SeparateArcPair(kx2dArc<T>&, kx2dArc<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
