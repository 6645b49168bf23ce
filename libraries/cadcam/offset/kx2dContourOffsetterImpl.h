#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"

#include <type_traits>
#include <vector>

namespace cadcam
{

/// Offsets contours of lines and arcs. Every point of a result is as far from the contours as the distance, and
/// none comes closer. Arcs are cut where they reach furthest to a side. Everything is computed in double. A gap that
/// T can't tell from none is closed. An offset that fails, as by numbers that aren't finite, throws kxException.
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

    // The same with corners in place of the arcs round them, which have the distance as their radius. A corner whose
    // sides meet at an angle within the range, in degrees and within 5 to 179, may be a thousand extensions further
    // out than its arc, others no more than one; an arc cuts off what reaches further. The arc stays where the corner
    // would meet or enclose anything else, and two corners that would meet both give way.

    template <class T>
    static std::vector<kx2dContour<T>>
    SharpCornersOffsetContourOutside(const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> distance,
                                     std::type_identity_t<T> startAngle, std::type_identity_t<T> endAngle,
                                     std::type_identity_t<T> extension);
    /// The arc also stays where the corner would come closer to the contours in front of it than the tolerance.
    template <class T>
    static std::vector<kx2dContour<T>>
    SharpCornersOffsetContourLeft(const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> distance,
                                  std::type_identity_t<T> startAngle, std::type_identity_t<T> endAngle,
                                  std::type_identity_t<T> extension, std::type_identity_t<T> tolerance);
    /// Takes the arcs of this radius that turn this way.
    template <class T>
    static std::vector<kx2dContour<T>>
    ReplaceArcsWithSharpCorners(const std::vector<kx2dContour<T>>& contours, std::type_identity_t<T> radius,
                                bool clockwise, std::type_identity_t<T> startAngle, std::type_identity_t<T> endAngle,
                                std::type_identity_t<T> extension);
    /// The tangents at both ends as far as the corner where they meet, or one extension beyond the arc. An arc that
    /// turns by 5 degrees or less, or by more than a half circle, comes back as it is.
    template <class T>
    static kx2dContour<T> ReplaceArcWithSharpCorner(const kx2dArc<T>& arc, std::type_identity_t<T> extension);

    /// Both throw kxException for a contour that is open and has a length, the first one also for numbers that aren't
    /// finite.
    template <class T>
    static void ValidateInput(const std::vector<kx2dContour<T>>& contours);
    template <class T>
    static void ValidateOutput(const std::vector<kx2dContour<T>>& contours);

private:
    enum class Side
    {
        Outside,
        Left
    };

    /// Before its arcs are cut and it is rounded to T.
    template <class T>
    static std::vector<kx2dContour<double>> OffsetInDouble(const std::vector<kx2dContour<T>>& contours, T distance,
                                                           Side side);
};

} // namespace cadcam
