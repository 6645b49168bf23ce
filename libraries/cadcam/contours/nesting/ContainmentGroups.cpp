/*
 * Sorts polylines into groups, each led by one that holds the others, and tells whether a point
 * lies in a region. Each polyline in turn starts a group, joins one, or becomes the front of one
 * and draws others into it. Only fronts are tested, so the front must stay the outermost.
 */
#include "cadcam/contours/nesting/ContainmentGroups.h"

#include "cadcam/contours/nesting/Containment.h"

namespace cadcam
{

namespace
{

template <class T>
void AddToGroups(const kx2dPolyLine<T>& polyLine, std::vector<std::vector<kx2dPolyLine<T>>>& groups, std::size_t first)
{
    // The polyline goes around the outer ones of groups, which become one group, or into a group.
    std::size_t own = groups.size();
    for (std::size_t i = first; i < groups.size();)
    {
        if (IsPolygonInsidePolygon(polyLine, groups[i].front()))
        {
            if (own == groups.size())
            {
                groups[i].insert(groups[i].begin(), polyLine);
                own = i++;
                continue;
            }
            // With A and B apart and then C around both, [A] [B] becomes [C, A] [B] and then [C,
            // A, B].
            groups[own].insert(groups[own].end(), groups[i].begin(), groups[i].end());
            // The next group moves to i, so i stays. The own group lies before it and keeps its
            // place.
            groups.erase(groups.begin() + static_cast<std::ptrdiff_t>(i));
        }
        else if (own == groups.size() && IsPolygonInsidePolygon(groups[i].front(), polyLine))
        {
            // No later group can lie inside this polyline: it would lie inside this front too and
            // already belong to its group.
            groups[i].push_back(polyLine);
            return;
        }
        else
            ++i;
    }
    if (own == groups.size())
        groups.push_back({polyLine});
}

} // namespace

template <class T>
void GroupByContainment(const std::vector<kx2dPolyLine<T>>& polyLines,
                        std::vector<std::vector<kx2dPolyLine<T>>>& groups)
{
    const std::size_t first = groups.size();
    for (const kx2dPolyLine<T>& polyLine : polyLines)
        AddToGroups(polyLine, groups, first);
}

// The tolerance takes no part in deducing T, so a double goes with float polylines too.
template <class T>
bool IsPointInsidePolyLines(const std::vector<kx2dPolyLine<T>>& polyLines, const kxTPoint2d<T>& point,
                            std::type_identity_t<T> tolerance)
{
    return GetPointLocation(point, polyLines, tolerance) != PointLocation::Outside;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void GroupByContainment(const std::vector<kx2dPolyLine<T>>&, std::vector<std::vector<kx2dPolyLine<T>>>&); \
    template bool IsPointInsidePolyLines(const std::vector<kx2dPolyLine<T>>&, const kxTPoint2d<T>&, T);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
