/*
 * Finds for each contour or polyline the smallest other one that holds it, and derives depths,
 * roots and children from that. Members are sorted by area, a tree of bounding boxes narrows down
 * the larger ones, and the exact test runs from the smallest upwards until one holds. The result
 * lists parents by index, with a root as its own parent, and the functions for depths, roots and
 * children need nothing else. Overloads hide from the templates whether they handle contours or
 * polylines.
 */
#include "cadcam/contours/nesting/ContourNesting.h"

#include "cadcam/contours/nesting/Containment.h"
#include "cadcam/geometry/algebra/Areas.h"
#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/intersect/regions/FigureContact.h"
#include "cadcam/intersect/regions/PartsInRegion.h"
#include "cadcam/intersect/selfintersection/kx2dSelfIntersectionChecker.h"
#include "misc/errors/kxException.h"

#include <algorithm>
#include <compare>
#include <functional>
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

/// Where a member lies, which is known by its rank among all by their areas.
template <class T>
struct RankedBox
{
    kx2dBoundingBox<T> box;
    // Also the position in the finder's list, which Find relies on to look up a box.
    std::size_t rank;

    const kx2dBoundingBox<T>& GetBoundingBox() const { return box; }
};

/// Finds the few members that may hold another one among thousands that can't.
template <class T>
class OuterFinder
{
public:
    explicit OuterFinder(std::vector<RankedBox<T>> boxes) : m_boxes(std::move(boxes)), m_tree(SortAlongX(m_boxes)) {}

    /// Larger ones only, as a heap with the smallest of them on top.
    void Find(std::size_t rank, Indices& outers) const
    {
        const kx2dBoundingBox<T>& inner = m_boxes[rank].box;
        // The largest absolute coordinate of the box, but at least 10: a box from (-300, 5) to
        // (20, 40) gives 300. For an empty box the search doesn't use it.
        const T scale = std::max({T(10), -inner.min.x, -inner.min.y, inner.max.x, inner.max.y});
        // At least four times what the exact test allows for the start point, so that boxes which
        // only touch aren't lost to rounding.
        const T tolerance = 4 * GeometryConstants<T>::relativeTolerance * scale;
        outers.clear();
        // An empty one is nowhere: each of the others has to say what it makes of that.
        m_tree.Search([&](const auto& box) { return !inner.IsInitialized() || box.Overlaps(inner, tolerance); },
                      [&](const RankedBox<T>& outer)
                      {
                          // Also leaves out the member itself, and of equal areas those with a
                          // lower index.
                          if (outer.rank > rank)
                              outers.push_back(outer.rank);
                          return true;
                      });
        std::ranges::make_heap(outers, std::greater());
    }

private:
    using Tree = kxBoundingBoxesTree<const RankedBox<T>, std::add_pointer_t>;

    static typename Tree::Items SortAlongX(const std::vector<RankedBox<T>>& boxes)
    {
        typename Tree::Items sorted;
        for (const RankedBox<T>& box : boxes)
            sorted.push_back(&box);
        // Unlike a plain comparison, this also orders values that are no number, on which the sort
        // would otherwise be undefined.
        std::ranges::sort(sorted,
                          [](const auto* a, const auto* b) { return std::weak_order(a->box.min.x, b->box.min.x) < 0; });
        return sorted;
    }

    // Must stay declared before the tree, whose items point into it: members are built in this
    // order. It must not change afterwards, or those pointers dangle.
    std::vector<RankedBox<T>> m_boxes;
    Tree m_tree;
};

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

// Take squares with areas 100, 4 and 25, each inside the next larger. By area their indices run 1,
// 2, 0. Member 1 tries member 2 first and stops there, member 2 finds member 0, and member 0 has
// no larger one. The parents are 0, 2, 0.
template <class Chain>
Indices GetNestingParents(const std::vector<Chain>& members, bool validate)
{
    if (validate)
        Require(std::none_of(members.begin(), members.end(),
                             [](const Chain& member) { return IsSelfIntersecting(member); }),
                L"Input polygon must not have selfintersections.");

    // A member lies only in larger ones, and the smallest that holds it is its parent.
    auto areas = GetAreasWithIndices(members);
    std::sort(areas.begin(), areas.end(),
              [](const auto& a, const auto& b)
              {
                  const std::weak_ordering order = std::weak_order(a.first, b.first); // also when one is no number
                  // The index settles equal areas, so of two equal members the later can be the
                  // parent of the earlier, but never the reverse. A parent thus has the higher
                  // rank, and no chain of parents runs in a circle.
                  return order == 0 ? a.second < b.second : order < 0;
              });
    Indices parents(members.size());
    std::iota(parents.begin(), parents.end(), std::size_t(0));
    std::vector<RankedBox<ScalarOf<Chain>>> boxes;
    for (const auto& [area, i] : areas)
        boxes.push_back({members[i].GetBoundingBox(), boxes.size()});
    const OuterFinder finder(std::move(boxes));
    Indices outers;
    for (std::size_t rank = 0; rank < areas.size(); ++rank)
    {
        const std::size_t i = areas[rank].second;
        // Stops at the first that holds. A candidate is dropped only after the body has used it.
        for (finder.Find(rank, outers); parents[i] == i && !outers.empty(); outers.pop_back())
        {
            std::ranges::pop_heap(outers, std::greater());
            const std::size_t candidate = areas[outers.back()].second;
            // Comes before the test of containment, whose own exceptions for open members have
            // other texts.
            if (validate)
                CheckOuterAndInnerContour(members[candidate], members[i]);
            if (IsInside(members[candidate], members[i]))
                parents[i] = candidate;
        }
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
    // Counts the steps up to the root: parents 0, 2, 0 give depths 0, 2, 1. The parents must be
    // free of circles, or the climb doesn't end.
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

// Parents 0, 2, 0 give [2], [], [1]. Children stand in rising order of index, and a root is in no
// list.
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
        // A depth that is a multiple of the modulus starts a new tree. With modulus 2, depths 0,
        // 2, 1 become 0, 0, 1, and parents 0, 2, 0 become 0, 1, 0.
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
    // Fails only when the inner one lies partly in and partly out. Wholly inside, nothing is out;
    // wholly apart, nothing is in common.
    Require(!HasCommonArea(inner, outer) || !IsSomeOut(inner, outer), L"Contours must not have intersection.");
}

// Compares only members with the same parent, each pair once: four siblings take 6 tests.
template <class Chain>
void CheckNoCommonArea(const std::vector<Chain>& members, const Indices& parents)
{
    for (const Indices& siblings : GetNestingChildren(parents))
        for (auto a = siblings.begin(); a != siblings.end(); ++a)
            for (auto b = a + 1; b != siblings.end(); ++b)
                Require(!HasCommonArea(members[*a], members[*b]), L"Contours must not have common area.");
}

// Functions that take only indices are no templates and need no line here.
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
