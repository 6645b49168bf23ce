#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "misc/memory/kxAutoPointer.h"

#include <list>

/// Cuts lines and arcs where a directed segment crosses them, and sorts the pieces by the side on which
/// they lie, as seen along its infinite line. What the segment doesn't cross stays whole and goes to the side
/// of its middle. Pieces run as what they were cut from and meet exactly. A crossing within 1e-6 of an end
/// doesn't cut.
namespace intersect
{

template <class T>
using GeometryList = std::list<misc::kxAutoPointer<cadcam::kx2dGeometry<T>>>;

/// A point on the line itself counts as left.
template <class T>
bool IsOnRightSide(const cadcam::kx2dLine<T>& splitSegment, const cadcam::kxTPoint2d<T>& point)
{
    const cadcam::kxTPoint2d<T>& start = splitSegment.GetStartPoint();
    return CrossProduct(point - start, splitSegment.GetEndPoint() - start) > 0;
}

/// Appends the pieces to the lists; always true. An arc that is merely touched goes to the side of its
/// centre.
template <class T>
bool SplitArcByLine(const cadcam::kx2dArc<T>& arc, const cadcam::kx2dLine<T>& splitSegment, GeometryList<T>& left,
                    GeometryList<T>& right);
/// False, and nothing appended, for a line that runs along the segment's infinite line.
template <class T>
bool SplitLineByLine(const cadcam::kx2dLine<T>& line, const cadcam::kx2dLine<T>& splitSegment, GeometryList<T>& left,
                     GeometryList<T>& right);

} // namespace intersect
