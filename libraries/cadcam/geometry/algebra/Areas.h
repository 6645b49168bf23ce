#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/plane/Visitors2d.h"

#include <vector>

/// Areas in the plane. A signed area is positive when the boundary runs counter-clockwise, GetArea
/// its absolute value.
namespace cadcam
{

template <class T>
class kx2dMultipleClosedPolyLine;

/// kxcadcamException 2192 for an open boundary. Fewer than two points have no area.
template <class T>
T GetSignedArea(const kx2dPolyLine<T>& boundary);
/// Of lines and arcs; anything else throws "Not implemented", an empty contour 2190.
template <class T>
T GetSignedArea(const kx2dContour<T>& boundary);
template <class T>
T GetSignedArea(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kxTPoint2d<T>& c);
/// Holes count negative, however their polylines run.
template <class T>
T GetSignedArea(const kx2dMultipleClosedPolyLine<T>& region);
template <class T>
T GetSignedArea(const std::vector<kx2dPolyLine<T>>& boundaries);
template <class T>
T GetSignedArea(const std::vector<kx2dMultipleClosedPolyLine<T>>& regions);

/// Of the sector between arc and centre. The sign is that of the sweep.
template <class T>
T GetArcSectorArea(const kx2dArc<T>& arc);
/// Between the arc and its chord.
template <class T>
T GetArcSegmentArea(const kx2dArc<T>& arc);

template <class T>
T GetArea(const kx2dPolyLine<T>& boundary);
template <class T>
T GetArea(const kx2dContour<T>& boundary);
template <class T>
T GetArea(const kxTPoint2d<T>& a, const kxTPoint2d<T>& b, const kxTPoint2d<T>& c);
template <class T>
T GetArea(const kx2dMultipleClosedPolyLine<T>& region);
/// The sum of the absolute areas.
template <class T>
T GetArea(const std::vector<kx2dMultipleClosedPolyLine<T>>& regions);

template <class T>
T GetSectorArea(const kx2dArc<T>& arc);
template <class T>
T GetSegmentArea(const kx2dArc<T>& arc);

} // namespace cadcam
