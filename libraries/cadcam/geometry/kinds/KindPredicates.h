#pragma once

#include "cadcam/geometry/plane/Visitors2d.h"
#include "cadcam/geometry/space/Visitors3d.h"

/// Tests of the kind. They look at the geometry itself, not into containers.
namespace cadcam::kxGeometryUtils
{

/// Whether the geometry is of kind G: an arc, contour, line or point of the plane or of space.
template <class G, class T>
bool IsGeometry(const kx2dGeometry<T>& geometry);
template <class G, class T>
bool IsGeometry(const kx3dGeometry<T>& geometry);

template <class T>
bool Is2dArc(const kx2dGeometry<T>& geometry)
{
    return IsGeometry<kx2dArc<T>>(geometry);
}
template <class T>
bool Is2dLine(const kx2dGeometry<T>& geometry)
{
    return IsGeometry<kx2dLine<T>>(geometry);
}
template <class T>
bool Is3dArc(const kx3dGeometry<T>& geometry)
{
    return IsGeometry<kx3dArc<T>>(geometry);
}
template <class T>
bool Is3dLine(const kx3dGeometry<T>& geometry)
{
    return IsGeometry<kx3dLine<T>>(geometry);
}

} // namespace cadcam::kxGeometryUtils
