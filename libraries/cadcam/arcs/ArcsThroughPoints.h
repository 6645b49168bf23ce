#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "misc/memory/kxAutoPointer.h"

#include <type_traits>

/// Arcs built from points that they pass. What can't be built throws kxException.
namespace cadcam
{

/// Of the circle through three points that aren't collinear.
template <class T>
kxTPoint2d<T> GetCircleCenter(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2, const kxTPoint2d<T>& p3);

/// From p1 through p2 to p3. Equal ends give the full circle over the diameter from p1 to p2; it starts
/// at angle 0.
template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateArcThroughThreePoints(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2,
                                                            const kxTPoint2d<T>& p3);

/// A line when the points are collinear or the arc is next to straight. Empty when all three are equal,
/// or collinear with p2 not between the others.
template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> CreateArcOrLineThroughThreePoints(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2,
                                                                       const kxTPoint2d<T>& p3);

/// With its middle this high over the chord: to the right of the way from p1 to p2 when positive, so
/// that the arc runs counter-clockwise.
template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateArcThroughTwoPointsAndSagitta(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2,
                                                                    std::type_identity_t<T> height);

/// The shorter arc, or with a negative radius the longer one.
template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateArcThroughTwoPointsAndRadius(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2,
                                                                   std::type_identity_t<T> radius, bool clockwise);

} // namespace cadcam
