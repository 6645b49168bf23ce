#pragma once

#include "cadcam/geometry/kx2dContour.h"

#include <type_traits>
#include <vector>

namespace cadcam
{

/// Offsets contours of lines and arcs. Every point of a result is as far from the contours as the distance, and
/// none comes closer. Arcs are cut where they reach furthest to a side. Everything is computed in double.
class kx2dContourOffsetterImpl
{
public:
    /// Grows the region that closed contours bound by the even-odd rule, or shrinks it by a negative distance.
    /// The contours may touch, overlap and cross, and may be mere points. The result runs with the region on its
    /// left. kxException when a contour is open.
    template <class T>
    static std::vector<kx2dContour<T>> OffsetContours(const std::vector<kx2dContour<T>>& contours,
                                                      std::type_identity_t<T> distance);

    /// What lies at the distance on the left of contours, open or closed, as they run; on the right for a negative
    /// distance. The result runs the same way.
    template <class T>
    static std::vector<kx2dContour<T>> OffsetContoursLeft(const std::vector<kx2dContour<T>>& contours,
                                                          std::type_identity_t<T> distance);

    /// Both throw kxException for a contour that is open and has a length.
    template <class T>
    static void ValidateInput(const std::vector<kx2dContour<T>>& contours);
    template <class T>
    static void ValidateOutput(const std::vector<kx2dContour<T>>& contours);
};

} // namespace cadcam
