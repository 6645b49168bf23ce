#pragma once

#include "cadcam/geometry/generic/kxContourBase.h"
#include "cadcam/geometry/generic/kxLineBase.h"
#include "cadcam/geometry/generic/kxPointBase.h"
#include "cadcam/geometry/generic/kxPolyLineBase.h"

#include <concepts>

/// The kinds of geometry, of the plane or of space, for functions that are written once for both.
namespace cadcam
{

template <class Geometry>
concept IsPoint = std::derived_from<Geometry, kxPointBase<SpaceOf<Geometry>>>;
template <class Geometry>
concept IsLine = std::derived_from<Geometry, kxLineBase<SpaceOf<Geometry>>>;
template <class Geometry>
concept IsArc = std::derived_from<Geometry, typename SpaceOf<Geometry>::Arc>;
template <class Geometry>
concept IsPolyLine = std::derived_from<Geometry, kxPolyLineBase<SpaceOf<Geometry>>>;
template <class Geometry>
concept IsContour = std::derived_from<Geometry, kxContourBase<SpaceOf<Geometry>>>;
template <class Geometry>
concept IsChain = IsPolyLine<Geometry> || IsContour<Geometry>;
/// Known by its base only.
template <class Geometry>
concept IsOfAnyKind = std::same_as<Geometry, typename SpaceOf<Geometry>::Geometry>;

} // namespace cadcam
