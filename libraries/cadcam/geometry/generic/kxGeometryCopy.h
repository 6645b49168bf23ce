#pragma once

#include "cadcam/geometry/plane/Visitors2d.h"
#include "cadcam/geometry/space/Visitors3d.h"
#include "misc/memory/kxAutoPointer.h"

#include <memory>

/// Deep copies of geometries that are known by their base only. A concrete geometry, and a vector
/// of them, is copied by its copy constructor. A copy shares nothing with its source.
namespace cadcam::kxGeometryCopy
{

template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> Copy2dGeometry(const kx2dGeometry<T>& geometry);
template <class T>
std::shared_ptr<kx2dGeometry<T>> Copy2dGeometryShared(const kx2dGeometry<T>& geometry);
template <class T>
misc::kxAutoPointer<kx3dGeometry<T>> Copy3dGeometry(const kx3dGeometry<T>& geometry);
template <class T>
std::shared_ptr<kx3dGeometry<T>> Copy3dGeometryShared(const kx3dGeometry<T>& geometry);

} // namespace cadcam::kxGeometryCopy
