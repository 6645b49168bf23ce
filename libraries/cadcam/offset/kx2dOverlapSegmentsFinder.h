#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "misc/memory/kxAutoPointer.h"

#include <type_traits>
#include <vector>

namespace cadcam
{

/// Finds where lines and arcs run on top of each other.
class kx2dOverlapSegmentsFinder
{
public:
    /// For each geometry the parts that lie on no other one, by their parameters: start, end, start, end and so on.
    /// Of two that coincide neither keeps any. Geometries whose boxes don't touch aren't compared, and fewer than two
    /// give an empty result.
    template <class T>
    static std::vector<std::vector<T>>
    GetNonOverlappingIntervals(const std::vector<misc::kxAutoPointer<kx2dGeometry<T>>>& geometries,
                               std::type_identity_t<T> tolerance);
};

} // namespace cadcam
