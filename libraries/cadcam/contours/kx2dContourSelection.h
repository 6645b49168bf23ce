#pragma once

#include "cadcam/geometry/kx2dContour.h"

#include <vector>

/// Turns and sorts sets of contours.
namespace cadcam::kx2dContourUtils
{

/// Of contours or polylines.
template <class Chain>
void ReverseContours(std::vector<Chain>& chains)
{
    for (Chain& chain : chains)
        chain.Reverse();
}

/// Copies each contour to one of the two, whose former contents go. An empty contour throws
/// kxcadcamException 2190.
template <class T>
void SeparateOpenAndClosed(const std::vector<kx2dContour<T>>& contours, std::vector<kx2dContour<T>>& open,
                           std::vector<kx2dContour<T>>& closed)
{
    std::vector<kx2dContour<T>> newOpen, newClosed;
    for (const kx2dContour<T>& contour : contours)
        (contour.IsClosed() ? newClosed : newOpen).push_back(contour);
    // The contours may be one of the two.
    open.swap(newOpen);
    closed.swap(newClosed);
}

} // namespace cadcam::kx2dContourUtils
