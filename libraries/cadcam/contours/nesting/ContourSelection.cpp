/*
 * Selects closed members by their depth in the nesting and gathers them into groups, one for each
 * root. The selecting functions differ only in the test they hand to SelectByDepth. Grouping is
 * done on indices in GetNestingGroups, and GroupByNesting turns these into copies of the members.
 * GroupNestedContours chains both: it selects first and then groups what is left, with the nesting
 * worked out afresh.
 */
#include "cadcam/contours/nesting/ContourSelection.h"

namespace cadcam::kx2dContourUtils
{

namespace
{

// The test gets the depth, not the member. Given depths are read by the index of the member
// without a check of their number.
template <class Chain, class Test>
std::vector<Chain> SelectByDepth(const std::vector<Chain>& members, const Indices& depths, const Test& test)
{
    const Indices numbers = depths.empty() ? GetInclusionNumbers(members, false) : depths;
    std::vector<Chain> selected;
    for (std::size_t i = 0; i < members.size(); ++i)
        if (test(numbers[i]))
            selected.push_back(members[i]);
    return selected;
}

} // namespace

template <class Chain>
std::vector<Chain> GetOuterContours(const std::vector<Chain>& members, const Indices& depths)
{
    return SelectByDepth(members, depths, [](std::size_t depth) { return depth % 2 == 0; });
}

template <class Chain>
std::vector<Chain> GetInnerContours(const std::vector<Chain>& members, const Indices& depths)
{
    return SelectByDepth(members, depths, [](std::size_t depth) { return depth % 2 == 1; });
}

template <class Chain>
std::vector<Chain> GetTopLevelContours(const std::vector<Chain>& members, const Indices& depths)
{
    return SelectByDepth(members, depths, [](std::size_t depth) { return depth == 0; });
}

template <class Chain>
std::vector<Chain> GetNestedContours(const std::vector<Chain>& members, const Indices& depths)
{
    return SelectByDepth(members, depths, [](std::size_t depth) { return depth != 0; });
}

template <class Chain>
std::vector<NestingGroup> GetNestingGroups(const std::vector<Chain>& members, std::size_t depthStep, bool validate)
{
    Indices parents = GetNestingParents(members, validate);
    // This has to come before the trees are cut. Cutting makes roots of members that shared a
    // parent, and roots aren't compared, so two overlapping islands in one hole would go unnoticed
    // with a step of 2.
    if (validate)
        CheckNoCommonArea(members, parents);
    Indices depths = GetNestingDepths(parents);
    ReduceNestingDepths(depthStep, parents, depths);

    // Maps the index of a root to the number of its group. Entries of other members stay 0 and
    // aren't read, because the lookup below goes through the root.
    Indices groupOfRoot(members.size());
    std::size_t groupCount = 0;
    for (std::size_t i = 0; i < members.size(); ++i)
        if (parents[i] == i)
            groupOfRoot[i] = groupCount++;
    const Indices roots = GetNestingRoots(parents);
    std::vector<NestingGroup> groups(groupCount);
    // A second pass is needed because a root may come after the members inside it. With parents
    // {1, 1, 2, 2} the roots 1 and 2 get groups 0 and 1, and the groups become {0, 1} and {2, 3}.
    // The first has depths {1, 0}, so the root isn't always at the front.
    for (std::size_t i = 0; i < members.size(); ++i)
    {
        NestingGroup& group = groups[groupOfRoot[roots[i]]];
        group.members.push_back(i);
        group.depths.push_back(depths[i]);
    }
    return groups;
}

template <class Chain>
std::vector<std::vector<Chain>> GroupByNesting(const std::vector<Chain>& members, std::size_t depthStep,
                                               std::vector<Indices>& indices, bool validate)
{
    std::vector<std::vector<Chain>> groups;
    std::vector<Indices> groupIndices;
    for (NestingGroup& group : GetNestingGroups(members, depthStep, validate))
    {
        groups.emplace_back();
        for (const std::size_t i : group.members)
            groups.back().push_back(members[i]);
        // Moved only after the loop above has read the indices. The groups belong to this call, so
        // nothing else misses them.
        groupIndices.push_back(std::move(group.members));
    }
    // Swapped at the end, so the caller's indices stay as they were if something above throws.
    indices.swap(groupIndices);
    return groups;
}

template <class Chain>
std::vector<std::vector<Chain>> GroupByNesting(const std::vector<Chain>& members, std::size_t depthStep, bool validate)
{
    std::vector<Indices> indices;
    return GroupByNesting(members, depthStep, indices, validate);
}

template <class Chain>
std::vector<std::vector<Chain>> GroupNestedContours(const std::vector<Chain>& members)
{
    // Without the members at depth 0 the holes become the roots, and the step of 2 joins each with
    // its islands. Of four members at depths 0 to 3, one inside the other, the last three remain
    // and give two groups: depths 1 and 2 together, and depth 3 alone.
    return GroupByNesting(GetNestedContours(members), 2, false);
}

#define KX_INSTANTIATE(Chain)                                                                                          \
    template std::vector<Chain> GetOuterContours(const std::vector<Chain>&, const Indices&);                           \
    template std::vector<Chain> GetInnerContours(const std::vector<Chain>&, const Indices&);                           \
    template std::vector<Chain> GetTopLevelContours(const std::vector<Chain>&, const Indices&);                        \
    template std::vector<Chain> GetNestedContours(const std::vector<Chain>&, const Indices&);                          \
    template std::vector<NestingGroup> GetNestingGroups(const std::vector<Chain>&, std::size_t, bool);                 \
    template std::vector<std::vector<Chain>> GroupByNesting(const std::vector<Chain>&, std::size_t,                    \
                                                            std::vector<Indices>&, bool);                              \
    template std::vector<std::vector<Chain>> GroupByNesting(const std::vector<Chain>&, std::size_t, bool);             \
    template std::vector<std::vector<Chain>> GroupNestedContours(const std::vector<Chain>&);
KX_INSTANTIATE(kx2dContour<float>)
KX_INSTANTIATE(kx2dContour<double>)
KX_INSTANTIATE(kx2dPolyLine<float>)
KX_INSTANTIATE(kx2dPolyLine<double>)
#undef KX_INSTANTIATE

} // namespace cadcam::kx2dContourUtils
