/*
 * Free functions that hand their arguments unchanged to the static methods of
 * kx2dContourOffsetterImpl, where the checks and the work are done.
 */
#pragma once

#include "cadcam/offset/kx2dContourOffsetterImpl.h"

/// Offsets with sharp corners, as kx2dContourOffsetterImpl describes them.
namespace cadcam
{

// The type follows from the contours alone, as the other parameters take no part in the deduction:
// contours in float can be given a distance written as a double.
template <class T>
std::vector<kx2dContour<T>>
SharpCornersOffset2dContourLeft(const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> distance,
                                std::type_identity_t<T> startAngle, std::type_identity_t<T> endAngle,
                                std::type_identity_t<T> extension, std::type_identity_t<T> tolerance)
{
    return kx2dContourOffsetterImpl::SharpCornersOffsetContourLeft(contours, distance, startAngle, endAngle, extension,
                                                                   tolerance);
}

// Takes no tolerance, since here corners are kept clear of the offset and of each other, but not
// of the contours.
template <class T>
std::vector<kx2dContour<T>>
SharpCornersOffset2dContourOutside(const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> distance,
                                   std::type_identity_t<T> startAngle, std::type_identity_t<T> endAngle,
                                   std::type_identity_t<T> extension)
{
    return kx2dContourOffsetterImpl::SharpCornersOffsetContourOutside(contours, distance, startAngle, endAngle,
                                                                      extension);
}

} // namespace cadcam
