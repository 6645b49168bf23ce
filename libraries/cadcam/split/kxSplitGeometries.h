#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "cadcam/geometry/space/kx3dGeometry.h"
#include "cadcam/split/kxUniquePointsSet.h"
#include "misc/memory/kxAutoPointer.h"

#include <memory>
#include <type_traits>
#include <vector>

/// Cuts lines and arcs into pieces that meet only in their ends, bit for bit. Every geometry is cut
/// where it meets the others, at the ends of all and where an arc reaches furthest to a side. Points
/// closer than the tolerance become one, so a piece may lie that far from its origin.
///
/// A piece reaches no further than its end points. The pieces come in the order of the list; those of
/// one geometry begin at its left end (the lower one, where x is equal), and all run as it does. Points
/// among the geometries cut others, but give no piece. Other kinds throw "Not implemented".
namespace cadcam::kxSplitGeometries
{

/// For kxAutoPointer and std::shared_ptr.
template <class T, template <class> class Pointer>
std::vector<Pointer<kx2dGeometry<T>>> Split(const std::vector<Pointer<kx2dGeometry<T>>>& geometries,
                                            std::type_identity_t<T> tolerance);
/// Also gives all the points that pieces may end in.
template <class T, template <class> class Pointer>
std::vector<Pointer<kx2dGeometry<T>>> Split(const std::vector<Pointer<kx2dGeometry<T>>>& geometries,
                                            std::type_identity_t<T> tolerance, std::vector<kxTPoint2d<T>>& points);

/// Lines in space, cut where they meet as seen along z. Their pieces lie on them. A line along z stays
/// whole; an arc throws kxException.
std::vector<misc::kxAutoPointer<kx3dGeometry<double>>>
Split(const std::vector<misc::kxAutoPointer<kx3dGeometry<double>>>& geometries, double tolerance);

/// Where the geometries have to be cut.
template <class T, template <class> class Pointer>
kxUniquePointsSet<T> CalculateSplitPoints(const std::vector<Pointer<kx2dGeometry<T>>>& geometries,
                                          std::type_identity_t<T> tolerance);

/// The way along a segment through the points where it has to be cut, from the point that its start has
/// become to the one of its end. Empty when they are one.
template <class T>
std::vector<kxTPoint2d<T>> GetPointsOnSegment(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end,
                                              const kxUniquePointsSet<T>& points, std::type_identity_t<T> tolerance);

} // namespace cadcam::kxSplitGeometries
