#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/polylines/BoxOutline.h"
#include "cadcam/polylines/PolyLineConversion.h"

#include <type_traits>
#include <vector>

/// Builds contours whose elements meet exactly.
namespace cadcam::kx2dContourUtils
{

/// A line for every segment.
template <class T>
kx2dContour<T> MakeContourFromPolyLine(const kx2dPolyLine<T>& polyLine)
{
    return polyLine.GetPoints().size() < 2 ? kx2dContour<T>() : PolyLineToContour(polyLine);
}

/// The border of a box, as BoxToPolyLine gives it.
template <class T>
void MakeBoxPolyLine(const kx2dBoundingBox<T>& box, kx2dPolyLine<T>& polyLine)
{
    polyLine = BoxToPolyLine(box);
}
template <class T>
void MakeBoxContour(const kx2dBoundingBox<T>& box, kx2dContour<T>& contour)
{
    contour = MakeContourFromPolyLine(BoxToPolyLine(box));
}
/// Appends the border of the box that is larger than that of all contours or polylines by the offset on
/// every side.
template <class Chain>
void AddBox(std::vector<Chain>& chains, ScalarOf<Chain> offset);

/// Appends a line or arc that starts where the contour ends, and closes the contour when it ends next
/// to its start. The first element is shared.
template <class T>
void AppendJoined(const misc::kxAutoPointer<kx2dGeometry<T>>& element, kx2dContour<T>& contour);
/// Copies the elements. A gap up to about 0.001 in float and 1e-6 in double is closed by moving the ends,
/// others by a line.
template <class T>
void AppendContour(kx2dContour<T>& target, const kx2dContour<T>& source);

/// Across a gap of the same size the ends are moved, across others goes a line.
template <class T>
void CloseContour(kx2dContour<T>& contour);
/// Lets an open contour or polyline run back the way it came.
template <class Chain>
void CloseWithReversedCopy(Chain& chain);

/// Puts a line or arc with other ends in place of the element. An arc still passes the middle of the old
/// one.
template <class T>
void ReplaceEndPoints(misc::kxAutoPointer<kx2dGeometry<T>>& element, const kxTPoint2d<T>& start,
                      const kxTPoint2d<T>& end);
/// Moves the end of the first element and the start of the second to the point between them. False, and
/// nothing changed, when they are further apart than the tolerance, and when an arc couldn't follow
/// without leaving its place.
template <class T>
bool SnapJoint(misc::kxAutoPointer<kx2dGeometry<T>>& first, misc::kxAutoPointer<kx2dGeometry<T>>& second,
               std::type_identity_t<T> tolerance);

} // namespace cadcam::kx2dContourUtils
