/*
 * Sorts the elements of a contour into a lower and an upper part, one after the other, and cuts
 * those that cross the height. Both parts are appended to, so their earlier content stays.
 */
#include "cadcam/approximations/SplitContourAtHeights.h"

#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/split/kx2dContourSplit.h"

namespace cadcam
{

template <class T>
void SplitContourAtHeights(const kx2dContour<T>& contour, std::type_identity_t<T> height, kx2dContour<T>& lower,
                           kx2dContour<T>& upper)
{
    constexpr T atHeight = T(1e-6);
    if (contour.GetElements().empty())
        return;
    const kx2dBoundingBox<T>& box = contour.GetBoundingBox();
    // The line runs from left to right, so its left side is the upper part. The extra 1 at both
    // ends gives it a length even for a vertical contour.
    intersect::kx2dContourSplit<T> split(&upper, &lower, {{box.min.x - 1, height}, {box.max.x + 1, height}},
                                         intersect::ImpossibleSplitOption::TO_RIGHT);
    const kx2dContour<T> flat = kx2dContourUtils::FlattenContour(contour);
    for (const auto& element : flat.GetElements())
    {
        // Reaching past the height by no more than 1e-6 doesn't count, which avoids cutting off
        // slivers.
        const bool reachesBelow = element->GetBoundingBox().min.y < height - atHeight;
        const bool reachesAbove = element->GetBoundingBox().max.y > height + atHeight;
        if (reachesBelow && reachesAbove)
            element->AcceptConstVisitor(split);
        else if (reachesBelow || reachesAbove)
            (reachesAbove ? upper : lower).AddGeometry(element);
        else
            (element->GetEndPoint().x > element->GetStartPoint().x ? upper : lower).AddGeometry(element);
    }
}

template void SplitContourAtHeights(const kx2dContour<float>&, float, kx2dContour<float>&, kx2dContour<float>&);
template void SplitContourAtHeights(const kx2dContour<double>&, double, kx2dContour<double>&, kx2dContour<double>&);

} // namespace cadcam
