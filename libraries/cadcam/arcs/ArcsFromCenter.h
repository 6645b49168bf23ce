#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "misc/memory/kxAutoPointer.h"

/// Arcs of the plane that are given by their centre or by a tangent. Empty when there is none.
namespace cadcam
{

template <class T>
class kx2dPoint;
template <class T>
class kx2dArc;

/// Of the circle that runs in one direction at one point and in another at another.
template <class T>
misc::kxAutoPointer<kx2dPoint<T>> GetArcCenterFromTangents(const kxTPoint2d<T>& direction1,
                                                           const kxTPoint2d<T>& direction2, const kxTPoint2d<T>& point1,
                                                           const kxTPoint2d<T>& point2);

/// From the direction of one radius vector to that of another, the shorter way; a half turn runs
/// counter-clockwise. The vectors need not have the length of the radius.
template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateMinorArcFromCenter(const kxTPoint2d<T>& from, const kxTPoint2d<T>& to, T radius,
                                                         const kxTPoint2d<T>& center);
template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateDirectedArcFromCenter(const kxTPoint2d<T>& from, const kxTPoint2d<T>& to,
                                                            T radius, const kxTPoint2d<T>& center, bool clockwise);

/// From p1 to p2, where it arrives in the direction of the tangent.
template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateArcThroughTwoPointsAndEndTangent(const kxTPoint2d<T>& p1, const kxTPoint2d<T>& p2,
                                                                       const kxTPoint2d<T>& tangent);

} // namespace cadcam
