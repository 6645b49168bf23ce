#pragma once

#include "mmedia/debug/kxDebugGLView.h"
#include "mmedia/debug/net/kxNetSquare.h"

/// Shows a net of a configuration space in the debug viewer, with its values as heights. A point size other than 0
/// also draws points, a negative one in the current size.
namespace debugTools::kxDebugGLView
{

/// A polyline along each row and column, nowhere lower than minZ before the offset. The points are the cells' corners.
template <class T>
void Add(const confspace::kxNetSquare<confspace::kxNetKernel<T>>& net, double minZ, double pointSize,
         const cadcam::kxTPoint3d<T>& offset);

/// One half-edge, and the four of a cell, raised by dz.
template <class T>
void Add(confspace::kxHalfEdgeHandle halfEdge, const confspace::kxNetSquare<confspace::kxNetKernel<T>>& net, double dz,
         double pointSize);
template <class T>
void Add(confspace::kxSquareHandle cell, const confspace::kxNetSquare<confspace::kxNetKernel<T>>& net, double dz,
         double pointSize);

} // namespace debugTools::kxDebugGLView
