#pragma once

#include "cadcam/geometry/plane/kx2dLine.h"
#include "misc/memory/kxAutoPointer.h"

/// The arc that joins the end of one line to the start of the next, tangent to both. Of other
/// geometries their tangents there count. A centre may be given; an empty one is computed. Without a
/// suitable centre all of these throw kxException.
namespace cadcam
{

/// As long as the direction that kx2dGeometryTangentCalc gives; it ends at the geometry's end, or
/// starts at its start.
template <class T>
kx2dLine<T> GetTangentLine(const kx2dGeometry<T>& geometry, bool atEnd);

template <class T>
misc::kxAutoPointer<kx2dPoint<T>> GetTangentArcCenter(const misc::kxAutoPointer<kx2dPoint<T>>& center,
                                                      const kx2dLine<T>& first, const kx2dLine<T>& second);

/// Throws unless the centre is as far from one line as from the other.
template <class T>
void CheckTangentArcRadii(const kx2dLine<T>& first, const kx2dLine<T>& second, const kxTPoint2d<T>& center,
                          T tolerance);

/// Empty when the first ends where the second starts.
template <class T>
misc::kxAutoPointer<kx2dArc<T>> CreateTangentArc(const kx2dGeometry<T>& first, const kx2dGeometry<T>& second,
                                                 const misc::kxAutoPointer<kx2dPoint<T>>& center = {});

/// Throws for an arc of another radius. One that runs clockwise comes reversed unless that is allowed.
template <class T>
misc::kxAutoPointer<kx2dArc<T>>
CreateTangentArcWithRadius(const kx2dLine<T>& first, const kx2dLine<T>& second, T radius, T tolerance,
                           const misc::kxAutoPointer<kx2dPoint<T>>& center, bool mayBeClockwise);

} // namespace cadcam
