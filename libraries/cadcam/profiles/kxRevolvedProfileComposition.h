#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <type_traits>
#include <vector>

/// Joins the profiles of the parts of a revolved body into one, the composite, a profile at a time.
/// Profiles above each other are chained, overlapping ones united.
///
/// False says that the two couldn't be joined: the composite then lists the elements of both, and a
/// warning goes to the debug output.
namespace cadcam::kxRevolvedProfileComposition
{

/// Adds a copy of the profile and normalizes the result. Also false when that fails.
template <class T>
bool Compose(kx2dContour<T>& composite, const kx2dContour<T>& profile, std::type_identity_t<T> tolerance);

/// Normalizes the profile if it needs that, and closes an open one by a detour left of the axis.
template <class T>
void PrepareForComposition(kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// Doesn't normalize. The profile may be reversed, rotated or lengthened, and shares its elements afterwards.
template <class T>
bool AddToCompositeProfile(kx2dContour<T>& composite, kx2dContour<T>& profile, std::type_identity_t<T> tolerance);

// For a profile that touches the composite from above or below, or lies there beyond a gap. Where it
// doesn't, they change nothing and return false.

template <class T>
bool JoinAbove(kx2dContour<T>& composite, kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
template <class T>
bool JoinBelow(kx2dContour<T>& composite, kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
template <class T>
bool BridgeAbove(kx2dContour<T>& composite, kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
template <class T>
bool BridgeBelow(kx2dContour<T>& composite, kx2dContour<T>& profile, std::type_identity_t<T> tolerance);
/// Lets a closed contour start at its joint nearest to the other. False for an open or empty one.
template <class T>
bool RotateToNearestStart(kx2dContour<T>& contour, const kx2dContour<T>& other);

// Profiles as regions

/// The union of the two. Cavities are filled; a profile without area is swallowed by one that it reaches into.
template <class T>
bool CombineOverlappingProfiles(const kx2dContour<T>& a, const kx2dContour<T>& b, kx2dContour<T>& out,
                                std::type_identity_t<T> tolerance);
/// Of closed contours. Outer contours come back clockwise, holes counter-clockwise.
std::vector<kx2dContour<double>> UniteProfiles(const std::vector<kx2dContour<double>>& a,
                                               const std::vector<kx2dContour<double>>& b, double tolerance);
kx2dPolyLine<double> ToClosedPolyLine(const kx2dContour<double>& contour);
/// Whether the regions within two closed polylines share a point.
bool PolyLinesOverlap(const kx2dPolyLine<double>& a, const kx2dPolyLine<double>& b);
/// With arcs in place of the runs of lines that follow one.
template <class T>
kx2dContour<T> RefitArcs(const kx2dContour<T>& contour, std::type_identity_t<T> tolerance);

} // namespace cadcam::kxRevolvedProfileComposition
