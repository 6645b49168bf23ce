#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"

#include <vector>

namespace cadcam
{

/// Joins arcs that follow each other on one circle, as splitting and offsetting leave them. Takes
/// lines and arcs; other geometries throw "Not implemented".
class kx2dArcMerger
{
public:
    /// The tolerance is the distance that the points of both arcs may have from their common circle.
    /// Geometries that stay are shared.
    template <class T>
    static void MergeArcs(std::vector<misc::kxAutoPointer<kx2dGeometry<T>>>& geometries, T tolerance);

    /// A merged copy. A closed contour that starts inside a run of arcs comes back with another start,
    /// unless its first element must stay the first.
    template <class T>
    static kx2dContour<T> MergeContourArcs(const kx2dContour<T>& contour, bool keepFirst);

    /// The arc from the start of the first to the end of the second. False when they turn apart or lie
    /// on different circles.
    template <class T>
    static bool MergeTwoArcs(const kx2dArc<T>& first, const kx2dArc<T>& second, T tolerance, kx2dArc<T>& merged);
};

} // namespace cadcam
