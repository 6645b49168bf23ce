#pragma once

#include "cadcam/contours/nesting/ContourNesting.h"

/// Turns, sorts and groups sets of contours or polylines. The results are copies in the order of the
/// input.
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
template <class T>
std::vector<kx2dContour<T>> GetClosedContours(const std::vector<kx2dContour<T>>& contours)
{
    std::vector<kx2dContour<T>> open, closed;
    SeparateOpenAndClosed(contours, open, closed);
    return closed;
}
template <class T>
std::vector<kx2dContour<T>> GetOpenContours(const std::vector<kx2dContour<T>>& contours)
{
    std::vector<kx2dContour<T>> open, closed;
    SeparateOpenAndClosed(contours, open, closed);
    return open;
}

// Closed members by their depth in the nesting. Without depths they are taken from the members; else there
// must be one for each.

/// At even depths.
template <class Chain>
std::vector<Chain> GetOuterContours(const std::vector<Chain>& members, const Indices& depths = {});
/// At odd depths.
template <class Chain>
std::vector<Chain> GetInnerContours(const std::vector<Chain>& members, const Indices& depths = {});
/// At depth 0.
template <class Chain>
std::vector<Chain> GetTopLevelContours(const std::vector<Chain>& members, const Indices& depths = {});
/// At all other depths.
template <class Chain>
std::vector<Chain> GetNestedContours(const std::vector<Chain>& members, const Indices& depths = {});

/// A root and all that lies inside it, by index.
struct NestingGroup
{
    Indices members;
    Indices depths; ///< of each, 0 for the root
};

/// In the order of the roots. A depth step cuts the trees as ReduceNestingDepths does: 2 gives an outer
/// boundary with its holes, 0 whole trees. With validate crossing members throw, as for GetNestingParents
/// and CheckNoCommonArea.
template <class Chain>
std::vector<NestingGroup> GetNestingGroups(const std::vector<Chain>& members, std::size_t depthStep, bool validate);
template <class Chain>
std::vector<std::vector<Chain>> GroupByNesting(const std::vector<Chain>& members, std::size_t depthStep,
                                               std::vector<Indices>& indices, bool validate);
template <class Chain>
std::vector<std::vector<Chain>> GroupByNesting(const std::vector<Chain>& members, std::size_t depthStep, bool validate);
/// The regions that are left within the top-level members: each hole with the islands in it.
template <class Chain>
std::vector<std::vector<Chain>> GroupNestedContours(const std::vector<Chain>& members);

} // namespace cadcam::kx2dContourUtils
