#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"

#include <type_traits>

/// What to close a gap with:
///
/// - CloseGaps, when nothing is known about the contour. It may drop elements and add lines.
/// - CloseProfileGaps, the same for the profile of a tool.
/// - CloseSmallGaps, for a contour that is sound but for rounding: elements stay, and their ends are trimmed.
/// - SnapContourJoints, for loose elements that were just chained: neighbours meet in the middle.
/// - AppendJoined, to leave no gap in the first place while a contour is built.
namespace cadcam::kx2dContourGapCloser
{

/// A contour of new elements that follows the given one within the tolerance and meets exactly at every
/// joint. Elements too small to matter go, gaps up to the tolerance are closed by moving ends and others by
/// lines, and a contour whose ends are that close becomes closed. Contours among the elements stay such.
///
/// At a gap beside an arc the arc is bent, or, unless arcs may be adjusted, the other element moves or a
/// short line is put between. What has shrunk to nothing comes back empty, with a warning in the debug output.
template <class T>
kx2dContour<T> CloseGaps(const kx2dContour<T>& contour, std::type_identity_t<T> tolerance, bool adjustArcs);

} // namespace cadcam::kx2dContourGapCloser
