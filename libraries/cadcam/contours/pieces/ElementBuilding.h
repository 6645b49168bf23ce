#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "misc/memory/kxAutoPointer.h"

/// Elements for contours, also such that take the place of others between slightly different ends.
namespace cadcam
{

template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> MakeLine(const kxTPoint2d<T>& start, const kxTPoint2d<T>& end)
{
    return misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dLine<T>(start, end));
}

/// Through both points, which face each other. It starts and ends in the first.
template <class T>
kx2dArc<T> MakeFullCircle(const kxTPoint2d<T>& start, const kxTPoint2d<T>& opposite, bool clockwise);

/// Whether no point of the arc is further from the line than the tolerance.
template <class T>
bool IsArcNearLine(const kx2dArc<T>& arc, const kxTPoint2d<T>& start, const kxTPoint2d<T>& end, T tolerance);

/// Whether a geometry that was rebuilt between other ends still runs within this distance of where it did.
/// Where an arc starts and ends nearly in one point a small move can turn it into something else.
template <class T>
bool StaysNear(const kx2dGeometry<T>& before, const kx2dGeometry<T>& after, T distance);

} // namespace cadcam
