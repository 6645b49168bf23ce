#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <cstddef>
#include <utility>
#include <vector>

/// How closed contours or polylines lie inside one another.
///
/// The nesting stands in a vector of parents: for each member the index of the smallest one that it lies
/// in, and for a root, which lies in none, its own index. The depth is the number of steps to the root,
/// so 0 is an outer boundary, 1 a hole, 2 an island in a hole.
namespace cadcam::kx2dContourUtils
{

using Indices = std::vector<std::size_t>;

/// An open member throws. With validate the members are also tested: one that intersects itself throws
/// kxException, and so does one that leaves another without lying outside.
template <class Chain>
Indices GetNestingParents(const std::vector<Chain>& members, bool validate);
/// The depths of the members.
template <class Chain>
Indices GetInclusionNumbers(const std::vector<Chain>& members, bool validate);
template <class Chain>
std::vector<std::pair<ScalarOf<Chain>, std::size_t>> GetAreasWithIndices(const std::vector<Chain>& members);

Indices GetNestingDepths(const Indices& parents);
Indices GetNestingRoots(const Indices& parents);
/// The members directly inside each one.
std::vector<Indices> GetNestingChildren(const Indices& parents);
/// Cuts the trees every so many steps: the members there become roots. With 2 each root is an outer
/// boundary with its holes. Nothing changes with 0.
void ReduceNestingDepths(std::size_t modulus, Indices& parents, Indices& depths);

/// Both throw kxException. Contours may touch each other only from inside, polylines always. Empty ones
/// pass.
template <class Chain>
void CheckOuterAndInnerContour(const Chain& outer, const Chain& inner);
/// Between members with the same parent; roots aren't compared.
template <class Chain>
void CheckNoCommonArea(const std::vector<Chain>& members, const Indices& parents);

} // namespace cadcam::kx2dContourUtils
