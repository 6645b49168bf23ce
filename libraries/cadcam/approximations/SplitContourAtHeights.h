#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"

#include <type_traits>

/// Cuts the profile of a tool into those of its parts. The pieces are appended, each contour's in their order. A step
/// exactly at a height goes to the part whose face it is: one that runs outwards to the upper, else to the lower.
namespace cadcam
{

template <class T>
void SplitContourAtHeights(const kx2dContour<T>& contour, std::type_identity_t<T> height, kx2dContour<T>& lower,
                           kx2dContour<T>& upper);

/// What lies above a height is cut at the next.
template <class T>
void SplitContourAtHeights(const kx2dContour<T>& contour, std::type_identity_t<T> height1,
                           std::type_identity_t<T> height2, kx2dContour<T>& first, kx2dContour<T>& second,
                           kx2dContour<T>& third)
{
    kx2dContour<T> rest;
    SplitContourAtHeights(contour, height1, first, rest);
    SplitContourAtHeights(rest, height2, second, third);
}
template <class T>
void SplitContourAtHeights(const kx2dContour<T>& contour, std::type_identity_t<T> height1,
                           std::type_identity_t<T> height2, std::type_identity_t<T> height3, kx2dContour<T>& first,
                           kx2dContour<T>& second, kx2dContour<T>& third, kx2dContour<T>& fourth)
{
    kx2dContour<T> rest;
    SplitContourAtHeights(contour, height1, first, rest);
    SplitContourAtHeights(rest, height2, height3, second, third, fourth);
}

/// Width and height; zeros for the empty box.
template <class T>
kxTPoint2d<T> GetBoundingBoxSize(const kx2dBoundingBox<T>& box)
{
    return {box.GetSizeX(), box.GetSizeY()};
}

} // namespace cadcam
