/*
 * Works out, for each geometry of a list, which stretches of its parameter range from 0 to 1 lie
 * on no other one. A box tree yields the candidates near a geometry, and what each of them covers
 * is subtracted from its intervals. Every comparison uses the uncut geometries, so what one has
 * already lost has no effect on what it takes from another.
 */
#include "cadcam/offset/kx2dOverlapSegmentsFinder.h"

#include "cadcam/cutters/ParameterIntervals.h"
#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/geometry/plane/kx2dGeometryWithIndex.h"
#include "cadcam/measure/kxGeometryEvaluator.h"
#include "cadcam/measure/kxMinSquaredDistance.h"

#include <algorithm>

namespace cadcam
{

namespace
{

// Cuts the range where the ends of the other lie on this geometry, and subtracts the stretches
// whose start, middle and end are all on the other. When a line from x = 0 to 10 is covered from 4
// on, the sorted cuts are 0, 0.4, 1 and 1: the stretch from 0 to 0.4 fails at its start, the one
// from 0.4 to 1 goes.
template <class T>
void SubtractCoveredParts(std::vector<T>& intervals, const kx2dGeometry<T>& geometry, const kx2dGeometry<T>& other,
                          T tolerance)
{
    // What has no length has no stretches to tell apart, and keeps its whole range.
    if (geometry.GetLength() == 0)
        return;
    T parameter;
    kxTPoint2d<T> closest;
    std::vector<T> cuts{0, 1};
    for (const kxTPoint2d<T>& end : {other.GetStartPoint(), other.GetEndPoint()})
        if (kxMinSquaredDistance::CalculateToGeometry(end, geometry, parameter, closest) <= tolerance * tolerance)
            cuts.push_back(parameter);
    std::ranges::sort(cuts);

    const auto isOnOther = [&](T place)
    {
        const kxTPoint2d<T> point = kxGeometryEvaluator::GetPointFromParameter(geometry, place);
        return kxMinSquaredDistance::CalculateToGeometry(point, other, parameter, closest) <= tolerance * tolerance;
    };
    // Lines and arcs that have three points in common are one in between.
    for (std::size_t i = 1; i < cuts.size(); ++i)
        if (isOnOther(cuts[i - 1]) && isOnOther((cuts[i - 1] + cuts[i]) / 2) && isOnOther(cuts[i]))
            intersect::SubtractInterval(intervals, cuts[i - 1], cuts[i], 0);
}

} // namespace

template <class T>
std::vector<std::vector<T>> kx2dOverlapSegmentsFinder::GetNonOverlappingIntervals(
    const std::vector<misc::kxAutoPointer<kx2dGeometry<T>>>& geometries, std::type_identity_t<T> tolerance)
{
    if (geometries.size() < 2)
        return {};
    using Item = kx2dGeometryWithIndex<T>;
    // The index is the place in the list. By it a geometry is kept from covering itself, while an
    // equal one elsewhere in the list still counts.
    std::vector<misc::kxAutoPointer<Item>> items;
    for (const auto& geometry : geometries)
        items.emplace_back(new Item{geometry, items.size()});
    const kxBoundingBoxesTree<Item> tree(std::move(items));

    std::vector<std::vector<T>> result(geometries.size(), {0, 1});
    for (std::size_t i = 0; i < geometries.size(); ++i)
        tree.Search([&](const auto& box) { return box.Overlaps(geometries[i]->GetBoundingBox()); },
                    [&](const Item& other)
                    {
                        if (other.index != i)
                            SubtractCoveredParts<T>(result[i], *geometries[i], *other.geometry, tolerance);
                        return true;
                    });
    return result;
}

template std::vector<std::vector<float>>
kx2dOverlapSegmentsFinder::GetNonOverlappingIntervals(const std::vector<misc::kxAutoPointer<kx2dGeometry<float>>>&,
                                                      float);
template std::vector<std::vector<double>>
kx2dOverlapSegmentsFinder::GetNonOverlappingIntervals(const std::vector<misc::kxAutoPointer<kx2dGeometry<double>>>&,
                                                      double);

} // namespace cadcam
