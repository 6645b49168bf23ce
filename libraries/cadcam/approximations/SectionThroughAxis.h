#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <cmath>
#include <type_traits>
#include <vector>

/// Steps by which the profile of a solid of revolution (x the radius, y the height) grows or shrinks as the solid
/// itself would. The axis is no boundary of the solid and must not move: so the profile is mirrored into the whole
/// cross-section, this is offset, and the result is cut back at the axis.
///
/// OffsetToolProfile and cc::kxProfileOffsetter both go this way, with opposite signs.
namespace cadcam
{

/// Within 1e-6.
template <class T>
bool IsOnAxis(const kxTPoint2d<T>& point)
{
    return std::abs(point.x) <= T(1e-6);
}

/// A profile without what runs along the axis at its ends. A closed one is entered at its lowest point on the axis.
template <class T>
kx2dPolyLine<T> GetHalfFromAxis(kx2dPolyLine<T> profile);

/// The closed cross-section: along the half and back along its mirror image. kxcadcamException 2216 for one point on
/// the axis.
template <class T>
kx2dPolyLine<T> JoinWithMirrorImage(const kx2dPolyLine<T>& half);

/// The outlines of a section that grows by a positive distance. An open section is closed first.
template <class T>
std::vector<kx2dContour<T>> OffsetSection(kx2dPolyLine<T> section, std::type_identity_t<T> distance);

/// What lies right of the axis or along it, in the order of the section.
template <class T>
kx2dContour<T> CutAtAxis(const kx2dContour<T>& section);

/// Goes on with the next higher piece of a solid that has fallen apart: level to the axis, up along it, and level out.
template <class T>
void AppendAlongAxis(kx2dPolyLine<T>& profile, const kx2dPolyLine<T>& piece);

} // namespace cadcam
