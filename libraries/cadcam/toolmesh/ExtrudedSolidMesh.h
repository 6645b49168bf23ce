#pragma once

#include "cadcam/mesh/ContourTriangulation.h"
#include "cadcam/toolparts/solids/kxExtrudedSolidDefinition.h"

namespace cadcam
{

/// The closed surface of a prism, facing outwards: walls and two caps for each of its contours, which lie in the given
/// plane. A POSITIVE offset GROWS it on all sides; one that takes more than its depth leaves it flat in its middle.
/// Fails as the offset and the triangulation of its contours do, and for an outline of more than 20,000 chords.
template <class T>
misc::kxAutoPointer<kxTMesh<T>> CreateExtrudedSolidMesh(const kxExtrudedSolidDefinition<T>& solid,
                                                        std::type_identity_t<T> offset,
                                                        std::type_identity_t<T> tolerance, CoordinatePlane plane);

/// The outlines of what a closed contour encloses, grown by the offset: several where it falls apart or shuts in a
/// hollow, none where it vanishes.
template <class T>
std::vector<kx2dContour<T>> OffsetProfileContour(const kx2dContour<T>& contour, std::type_identity_t<T> offset);

/// Closed, and without points that coincide with the one before them. An empty polyline stays empty.
template <class T>
kx2dPolyLine<T> MakeClosedOutline(const kx2dPolyLine<T>& polyLine);
/// By the x and y of the shift.
template <class T>
kx2dPolyLine<T> TranslateOutline(const kx2dPolyLine<T>& outline, const kxTPoint3d<T>& shift);

} // namespace cadcam
