#pragma once

#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <type_traits>

/// Questions about the profile of a revolved body: a contour over radius x and height y, whose axis is x = 0.
namespace cadcam::kxRevolvedProfileValidation
{

/// How far the chords of a profile leave its arcs wherever a question is asked of a polyline.
inline constexpr float polygonizingTolerance = 0.01f;

// The kinds of its items, at any depth

template <class T>
bool HasPoints(const kx2dContour<T>& profile);
template <class T>
bool ContainsArcs(const kx2dContour<T>& profile);
template <class T>
bool HasCurves(const kx2dContour<T>& profile);
/// Contours or polylines.
template <class T>
bool HasNestedItems(const kx2dContour<T>& profile);
template <class T>
bool HasNoNestedItems(const kx2dContour<T>& profile)
{
    return !HasNestedItems(profile);
}

// Its lines

template <class T>
bool IsLine(const kx2dGeometry<T>& item)
{
    return kxGeometryUtils::Is2dLine(item);
}
template <class T>
bool IsAxisLine(const kx2dGeometry<T>& item, std::type_identity_t<T> tolerance);
/// False for a profile that crosses the axis.
template <class T>
bool HasAxisLine(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// The tolerance bounds the cross product of the two, not their angle.
template <class T>
bool AreCollinearLines(const kx2dGeometry<T>& a, const kx2dGeometry<T>& b, std::type_identity_t<T> tolerance);
/// The last and the first item don't count as neighbours.
template <class T>
bool HasCollinearNeighbourLines(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance);

// Its course

/// Exact joints, and ends that are either equal or further apart than the tolerance.
template <class T>
bool IsWellConnected(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
template <class T>
bool HasClosingGap(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return !IsWellConnected(profile, tolerance);
}
template <class T>
bool CrossesAxis(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return profile.GetBoundingBox().min.x < -tolerance;
}
template <class T>
bool DoesNotCrossAxis(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance)
{
    return !CrossesAxis(profile, tolerance);
}
/// No item ends higher than it starts, or has an end left of the axis.
template <class T>
bool IsFalling(const kx2dContour<T>& profile);

/// An open profile counts as closed on its left. A single segment is clockwise unless both its coordinates
/// grow or both shrink. An empty profile runs neither way.
template <class T>
bool IsClockwise(const kx2dPolyLine<T>& profile);
template <class T>
bool IsClockwise(const kx2dContour<T>& profile);
template <class T>
bool IsInTrigonometricOrder(const kx2dPolyLine<T>& profile);
template <class T>
bool IsInTrigonometricOrder(const kx2dContour<T>& profile);

/// Lines that merely run back over each other don't count.
template <class T>
bool IsSelfIntersecting(const kx2dContour<T>& profile);
template <class T>
bool IsValidShape(const kx2dContour<T>& profile)
{
    return !HasCurves(profile) && !IsSelfIntersecting(profile);
}

// Its area

template <class T>
kx2dPolyLine<T> PolygonizeProfile(const kx2dContour<T>& profile);
/// Closed by horizontals to the axis, or to a vertical line well left of the axis and of the profile.
template <class T>
kx2dPolyLine<T> CloseAtAxis(const kx2dPolyLine<T>& profile);
template <class T>
kx2dPolyLine<T> CloseLeftOfProfile(const kx2dPolyLine<T>& profile);
/// The sum of the triangles between the origin and each segment, all counted positive. kxcadcamException 2192
/// for an open polyline.
template <class T>
T GetFanArea(const kx2dPolyLine<T>& closed);
/// By the fan area: so a disc without thickness does, unless it lies at height 0.
template <class T>
bool EnclosesArea(const kx2dContour<T>& profile);

// Its start

/// The item with the innermost start, and of these the lowest or the highest; of equals the last.
template <class T>
typename kx2dContour<T>::Elements::const_iterator FindBottomStart(const kx2dContour<T>& profile,
                                                                  std::type_identity_t<T> tolerance);
template <class T>
typename kx2dContour<T>::Elements::const_iterator FindTopStart(const kx2dContour<T>& profile,
                                                               std::type_identity_t<T> tolerance);
/// False for an open profile.
template <class T>
bool IsBottomStartFirst(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
template <class T>
bool IsTopStartFirst(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// A ring that starts at its bottom start, or an open profile that rises from the axis to the axis.
template <class T>
bool HasNormalizedStart(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance);

/// Whether it can be used without normalizing it. An empty one can.
template <class T>
bool IsNormalizedProfile(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance);

} // namespace cadcam::kxRevolvedProfileValidation
