#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"

#include <type_traits>
#include <vector>

/// Repairs contours of lines and arcs that come from measured, converted or computed pieces. No point of a
/// contour gets further away from it than the tolerance. Other elements throw "Not implemented".
namespace cadcam::kx2dContourUtils
{

/// Lets elements whose ends are closer than the tolerance meet exactly, the last and the first as well.
/// Lines move to their neighbours, arcs are trimmed. A single arc that is next to a full circle becomes
/// one. kxException for a tolerance that isn't positive.
template <class T>
void CloseSmallGaps(kx2dContour<T>& contour, std::type_identity_t<T> tolerance);

/// What takes the place of an arc that has to start and end elsewhere, each end no further away than the
/// tolerance: the trimmed arc and short lines to the new ends.
template <class T>
std::vector<misc::kxAutoPointer<kx2dGeometry<T>>> ReconnectArc(const kx2dArc<T>& arc, const kxTPoint2d<T>& start,
                                                               const kxTPoint2d<T>& end,
                                                               std::type_identity_t<T> tolerance);

/// The angle of up to 180 degrees that a chord covers. False, and 0, when the circle is too small for it.
template <class T>
bool ChordLengthToAngle(T length, std::type_identity_t<T> radius, T& angle);

/// Those that are hardly longer than their chord.
template <class T>
void ReplaceFlatArcsByLines(kx2dContour<T>& contour, std::type_identity_t<T> tolerance);

} // namespace cadcam::kx2dContourUtils
