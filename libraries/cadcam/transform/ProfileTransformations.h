#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <type_traits>
#include <utility>

/// Transformed copies of the profiles of tools, whose x is the radius and y the height along the axis.
namespace cadcam
{

/// About the x axis y changes its sign, else x does.
template <class T>
kx2dContour<T> MirrorContour(const kx2dContour<T>& source, bool aboutXAxis);
/// Counter-clockwise about the origin, in degrees.
template <class T>
kx2dContour<T> RotateContour(const kx2dContour<T>& source, std::type_identity_t<T> angle);
/// About the origin.
template <class T>
kx2dContour<T> ScaleContour(const kx2dContour<T>& source, std::type_identity_t<T> factor);
template <class T>
kx2dContour<T> TranslateContourX(const kx2dContour<T>& source, std::type_identity_t<T> dx);
/// Both along the axis.
template <class T>
kx2dContour<T> TranslateContour(const kx2dContour<T>& source, std::type_identity_t<T> dy);
template <class T>
kx2dPolyLine<T> TranslatePolyLine(const kx2dPolyLine<T>& source, std::type_identity_t<T> dy);

/// Takes away the first and the last element, each if it starts and ends at one height.
template <class T>
void RemoveHorizontalEndSegments(kx2dContour<T>& contour);

/// The smaller, then the larger.
template <class T>
std::pair<T, T> MinMax(const T& a, const T& b)
{
    return b > a ? std::pair(a, b) : std::pair(b, a);
}

} // namespace cadcam
