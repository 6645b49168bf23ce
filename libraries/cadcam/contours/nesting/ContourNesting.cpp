#include "cadcam/contours/nesting/ContourNesting.h"

#include "cadcam/contours/nesting/Containment.h"
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/regions/PartsInRegion.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <compare>
#include <numeric>

namespace cadcam::kx2dContourUtils
{

namespace
{

// The questions of nesting, which contours and polylines answer under different names.

template <class T>
bool IsInside(const kx2dContour<T>& outer, const kx2dContour<T>& inner)
{
    return IsContourInsideContour(outer, inner);
}
template <class T>
bool IsInside(const kx2dPolyLine<T>& outer, const kx2dPolyLine<T>& inner)
{
    return IsPolygonInsidePolygon(outer, inner);
}

template <class T>
bool IsSelfIntersecting(const kx2dContour<T>& member)
{
    return kx2dSelfIntersectionChecker::IsContourSelfIntersecting(member);
}
template <class T>
bool IsSelfIntersecting(const kx2dPolyLine<T>& member)
{
    return kx2dSelfIntersectionChecker::IsPolyLineSelfIntersecting(member);
}

template <class T>
bool IsEmpty(const kx2dContour<T>& member)
{
    return member.GetElements().empty();
}
template <class T>
bool IsEmpty(const kx2dPolyLine<T>& member)
{
    return member.GetPoints().empty();
}

template <class T>
bool HasCommonArea(const kx2dContour<T>& a, const kx2dContour<T>& b)
{
    return kxIsIntersect::IsContourMeetingOrInside(a, b);
}
template <class T>
bool HasCommonArea(const kx2dPolyLine<T>& a, const kx2dPolyLine<T>& b)
{
    return kxIsIntersect::IsSomeOfPolyLineIn(a, b);
}

template <class T>
bool IsSomeOut(const kx2dContour<T>& inner, const kx2dContour<T>& outer)
{
    return kxIsIntersect::IsSomeOfContourOut(inner, outer);
}
template <class T>
bool IsSomeOut(const kx2dPolyLine<T>& inner, const kx2dPolyLine<T>& outer)
{
    return kxIsIntersect::IsSomeOfPolyLineOut(inner, outer);
}

void Require(bool condition, const wchar_t* text)
{
    if (!condition)
        throw misc::kxException(0, text);
}

} // namespace

template <class Chain>
std::vector<std::pair<ScalarOf<Chain>, std::size_t>> GetAreasWithIndices(const std::vector<Chain>& members)
{
    std::vector<std::pair<ScalarOf<Chain>, std::size_t>> areas;
    areas.reserve(members.size());
    for (const Chain& member : members)
        areas.emplace_back(GetArea(member), areas.size());
    return areas;
}

template <class Chain>
Indices GetNestingParents(const std::vector<Chain>& members, bool validate)
{
    if (validate)
        Require(std::none_of(members.begin(), members.end(),
                             [](const Chain& member) { return IsSelfIntersecting(member); }),
                L"Input polygon must not have selfintersections.");

    // A member lies only in larger ones, so the first that holds it is the smallest.
    auto areas = GetAreasWithIndices(members);
    std::sort(areas.begin(), areas.end(),
              [](const auto& a, const auto& b)
              {
                  const std::weak_ordering order = std::weak_order(a.first, b.first); // also when one is no number
                  return order == 0 ? a.second < b.second : order < 0;
              });
    Indices parents(members.size());
    std::iota(parents.begin(), parents.end(), std::size_t(0));
    for (auto inner = areas.begin(); inner != areas.end(); ++inner)
    {
        const Chain& member = members[inner->second];
        const auto parent = std::find_if(inner + 1, areas.end(),
                                         [&](const auto& outer)
                                         {
                                             const Chain& candidate = members[outer.second];
                                             if (validate)
                                                 CheckOuterAndInnerContour(candidate, member);
                                             return IsInside(candidate, member);
                                         });
        if (parent != areas.end())
            parents[inner->second] = parent->second;
    }
    return parents;
}

template <class Chain>
Indices GetInclusionNumbers(const std::vector<Chain>& members, bool validate)
{
    return GetNestingDepths(GetNestingParents(members, validate));
}

Indices GetNestingDepths(const Indices& parents)
{
    Indices depths(parents.size());
    for (std::size_t i = 0; i < parents.size(); ++i)
        for (std::size_t member = i; parents[member] != member; member = parents[member])
            ++depths[i];
    return depths;
}

Indices GetNestingRoots(const Indices& parents)
{
    Indices roots = parents;
    for (std::size_t& root : roots)
        while (parents[root] != root)
            root = parents[root];
    return roots;
}

std::vector<Indices> GetNestingChildren(const Indices& parents)
{
    std::vector<Indices> children(parents.size());
    for (std::size_t i = 0; i < parents.size(); ++i)
        if (parents[i] != i)
            children[parents[i]].push_back(i);
    return children;
}

void ReduceNestingDepths(std::size_t modulus, Indices& parents, Indices& depths)
{
    if (modulus == 0)
        return;
    for (std::size_t i = 0; i < parents.size(); ++i)
    {
        depths[i] %= modulus;
        if (depths[i] == 0)
            parents[i] = i;
    }
}

template <class Chain>
void CheckOuterAndInnerContour(const Chain& outer, const Chain& inner)
{
    if (IsEmpty(outer) || IsEmpty(inner))
        return;
    Require(outer.IsClosed(), L"Outer contour must be closed.");
    Require(inner.IsClosed(), L"Inner contour must be closed.");
    Require(!HasCommonArea(inner, outer) || !IsSomeOut(inner, outer), L"Contours must not have intersection.");
}

template <class Chain>
void CheckNoCommonArea(const std::vector<Chain>& members, const Indices& parents)
{
    for (const Indices& siblings : GetNestingChildren(parents))
        for (auto a = siblings.begin(); a != siblings.end(); ++a)
            for (auto b = a + 1; b != siblings.end(); ++b)
                Require(!HasCommonArea(members[*a], members[*b]), L"Contours must not have common area.");
}

#define KX_INSTANTIATE(Chain)                                                                                          \
    template std::vector<std::pair<ScalarOf<Chain>, std::size_t>> GetAreasWithIndices(const std::vector<Chain>&);      \
    template Indices GetNestingParents(const std::vector<Chain>&, bool);                                               \
    template Indices GetInclusionNumbers(const std::vector<Chain>&, bool);                                             \
    template void CheckOuterAndInnerContour(const Chain&, const Chain&);                                               \
    template void CheckNoCommonArea(const std::vector<Chain>&, const Indices&);
KX_INSTANTIATE(kx2dContour<float>)
KX_INSTANTIATE(kx2dContour<double>)
KX_INSTANTIATE(kx2dPolyLine<float>)
KX_INSTANTIATE(kx2dPolyLine<double>)
#undef KX_INSTANTIATE

} // namespace cadcam::kx2dContourUtils
