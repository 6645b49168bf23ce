#pragma once

#include "platform/LargeMemory.h"
#include "solid/convex/SearchControl.h"
#include "solid/convex/math/AxisBox.h"
#include "solid/convex/math/Lanes.h"

#include <cstdint>
#include <functional>
#include <span>

namespace convex
{

/// What a box tree node refers to: another node or up to four neighbouring elements.
class BoxTreeChild
{
public:
    BoxTreeChild() = default;
    static BoxTreeChild Node(std::uint32_t index) { return BoxTreeChild(index); }
    static BoxTreeChild Elements(std::uint32_t first, std::uint32_t count)
    {
        return BoxTreeChild(0x8000'0000u | (count - 1) << 29 | first);
    }

    bool IsMissing() const { return m_bits == missing; }
    bool IsNode() const { return m_bits < 0x8000'0000u; }
    std::uint32_t GetNode() const { return m_bits; }
    std::uint32_t GetFirst() const { return m_bits & 0x1fff'ffffu; }
    std::uint32_t GetCount() const { return (m_bits >> 29 & 3) + 1; }

private:
    static constexpr std::uint32_t missing = 0xffff'ffffu;

    explicit BoxTreeChild(std::uint32_t bits) : m_bits(bits) {}

    std::uint32_t m_bits = missing;
};

/// The boxes of four children side by side, so that one instruction works on all of them.
struct BoxTreeNode
{
    LaneVector axis[2]; ///< the third is at right angles to both
    LaneVector centre;
    LaneVector half; ///< of the edges along the three axes
    BoxTreeChild child[4];

    LaneFrame GetFrame() const { return {{axis[0], axis[1], Cross(axis[0], axis[1])}}; }
};

/// What a search finds out about the children of a node at a time.
struct BoxTreeBounds
{
    Lanes order; ///< those with the lower numbers are visited first
    Lanes least; ///< what is beyond the search's limit is left out
};

/// A tree of oriented bounding boxes (OBB tree) around the elements of a mesh. Every box is turned to fit what it
/// holds, so that it is flat around a flat face and slim around long triangles, however these lie in the mesh.
///
/// The boxes are single precision and seen from the centre of the mesh. They aren't rounded outward: whoever measures
/// a distance to them allows for the rounding.
class BoxTree
{
public:
    /// What building a box and measuring from it may lose together, as a part of the radii involved.
    static constexpr double rounding = 1e-6;

    /// The corners of an element, at least one. They stay good until the next call.
    using CornersOf = std::function<std::span<const Vector>(std::uint32_t element)>;

    /// Reorders the elements: the result at i is the number of the element that the tree calls i. Many elements are
    /// shared out among the threads, and the tree is the same on any number of them.
    platform::LargeVector<std::uint32_t> Build(std::uint32_t count, const CornersOf& cornersOf, int threads = 1);
    /// Fits the boxes to elements that have moved, and leaves their axes and the tree as they are. The elements go by
    /// the tree's numbers.
    void Refit(std::uint32_t count, const CornersOf& cornersOf);

    /// Visits elements. The filter gives GetBounds(node), in whatever measure the caller uses. The visitor
    /// may lower the limit.
    template <class Filter, class Visitor>
    SearchControl Search(const Filter& filter, const float& limit, const Visitor& visitor) const;

    bool IsEmpty() const { return m_nodes.empty(); }
    /// Its only child is the box around everything.
    const BoxTreeNode& GetTop() const { return m_top; }
    const BoxTreeNode& operator[](std::uint32_t node) const { return m_nodes[node]; }
    /// Along the axes around everything, from the origin.
    const AxisBox& GetBox() const { return m_box; }
    /// What the nodes' boxes are seen from, and how far an element may be from there.
    const Vector& GetCentre() const { return m_centre; }
    double GetRadius() const { return m_radius; }
    std::size_t GetByteCount() const { return m_nodes.size() * sizeof(BoxTreeNode); }

private:
    class Builder;
    using Nodes = platform::LargeVector<BoxTreeNode>;

    Nodes m_nodes;
    BoxTreeNode m_top;
    AxisBox m_box;
    Vector m_centre;
    double m_radius = 0;
};

/// A child that a search has yet to look into.
struct WaitingChild
{
    float order;
    float least;
    std::uint32_t node;
    int lane;
};

/// Puts the children within the limit on a stack, the one to visit first on top. Returns the new top.
inline WaitingChild* PushChildren(const BoxTreeNode& node, std::uint32_t index, const BoxTreeBounds& bounds,
                                  float limit, WaitingChild* top)
{
    WaitingChild* const first = top;
    for (int near = _mm_movemask_ps(_mm_cmple_ps(bounds.least, Spread(limit))); near != 0; near &= near - 1)
    {
        const int lane = __builtin_ctz(near);
        if (node.child[lane].IsMissing())
            break;
        WaitingChild* at = top++;
        for (; at > first && at[-1].order <= bounds.order[lane]; --at)
            *at = at[-1];
        *at = {bounds.order[lane], bounds.least[lane], index, lane};
    }
    return top;
}

template <class Filter, class Visitor>
SearchControl BoxTree::Search(const Filter& filter, const float& limit, const Visitor& visitor) const
{
    if (IsEmpty())
        return SearchControl::Continue;
    // Three of four children wait on every level of the deepest tree.
    WaitingChild waiting[256];
    WaitingChild* top = waiting;
    for (BoxTreeChild child = BoxTreeChild::Node(0);;)
    {
        if (child.IsNode())
        {
            const BoxTreeNode& node = m_nodes[child.GetNode()];
            top = PushChildren(node, child.GetNode(), filter.GetBounds(node), limit, top);
        }
        else
        {
            for (std::uint32_t i = 0; i < child.GetCount(); ++i)
            {
                if (visitor(child.GetFirst() + i) == SearchControl::Stop)
                    return SearchControl::Stop;
            }
        }
        do
        {
            if (top == waiting)
                return SearchControl::Continue;
        } while (!((--top)->least <= limit));
        child = m_nodes[top->node].child[top->lane];
    }
}

} // namespace convex
