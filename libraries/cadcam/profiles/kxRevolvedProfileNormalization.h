#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dLine.h"

#include <type_traits>
#include <vector>

/// Brings the profile of a revolved body, a contour over radius x and height y, into the one form that
/// tools and their meshes work on.
///
/// A normed profile is a flat chain of lines and arcs with exact joints and nothing left of the axis x = 0.
/// Either it runs from the axis round the body back to the axis, or it is a ring, closed and starting at its
/// innermost point. It runs counter-clockwise, unless it came clockwise, with an end off the axis, and no
/// lower at its end than at its start: that is left for the validators to report.
///
/// Warnings go to the debug output. Elements that others share are never changed.
namespace cadcam::kxRevolvedProfileNormalization
{

/// What tools normalize and compose their profiles with.
template <class T>
inline constexpr T profileTolerance = T(1e-5);

/// A normalized copy; also where normalizing fails, with a warning.
template <class T>
kx2dContour<T> ToNormedProfile(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// Whether the result is well connected and doesn't intersect itself.
template <class T>
bool Normalize(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// The steps alone. Whether the result is well connected.
template <class T>
bool NormalizeProfile(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);

/// What lies on and right of the axis.
template <class T>
kx2dContour<T> CutProfileAtAxis(const kx2dContour<T>& profile);
/// Counter-clockwise, if it is closed or both ends lie on the axis. Another one is reversed if it falls throughout, or
/// if it is clockwise and ends lower than it starts.
template <class T>
void OrientProfile(kx2dContour<T>& profile);

// Gaps

/// A copy with lines from each point element to its neighbours in place of the points.
template <class T>
kx2dContour<T> ConnectPoints(const kx2dContour<T>& profile);
/// Arcs that are given by centre, radius and angles with three or four decimals end beside their neighbours. Brings the
/// elements into their order, if need be, and leads the arcs there. Lines stay as they are, so that a level face stays
/// level.
template <class T>
void JoinLooseArcs(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// Turns and sorts the elements until they follow each other, joins those that nearly meet, and bridges the gaps that
/// are left.
template <class T>
void MakeContinuous(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
template <class T>
void CloseProfileGaps(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// The chains that the elements form, in whatever order they come.
template <class T>
std::vector<kx2dContour<T>> SplitIntoContours(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// kxcadcamException 2190 for an empty contour.
template <class T>
bool IsClosedWithinTolerance(const kx2dContour<T>& contour, std::type_identity_t<T> tolerance);

// Spikes and needless joints

enum class SpikeRemoval
{
    KeepExtent, ///< a disc without thickness stays, and so does a spike that the size of the profile depends on
    All
};

/// Removes spikes, joins collinear lines and absorbs what is no longer than the tolerance.
template <class T>
void MergeSegments(kx2dContour<T>& profile, std::type_identity_t<T> tolerance, SpikeRemoval spikes);
/// Replaces a line and a following one that runs back over it by what is left of the two.
template <class T>
void RemoveOverlappingLinePairs(kx2dContour<T>& profile, std::type_identity_t<T> tolerance, SpikeRemoval spikes);
template <class T>
bool AreLinesOverlapping(const kx2dLine<T>& first, const kx2dLine<T>& second, std::type_identity_t<T> tolerance);

// The ends

/// Lets a closed profile start at the lowest, or the highest, of its innermost joints. Others stay.
template <class T>
void RotateToBottomStart(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
template <class T>
void RotateToTopStart(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// If the profile starts at a radius below 0.1, in whatever units, moves the joints of that radius to the axis.
template <class T>
void SnapNearAxisPoints(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// Takes the lines along the axis out of a closed profile. One that has nothing else becomes empty.
template <class T>
void OpenAtAxis(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// Coordinates of the two ends that are nearly 0 become 0. kxcadcamException 2229 for an empty profile.
template <class T>
void SnapEndsToAxes(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// Joins ends of one height with each other, and others with the axis.
template <class T>
void CompleteOpenProfile(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);

} // namespace cadcam::kxRevolvedProfileNormalization
