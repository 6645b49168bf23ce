#pragma once

#include "solid/convex/math/AxisBox.h"

#include <array>
#include <cstdint>
#include <vector>

#include <xmmintrin.h>

namespace convex
{

/// What a box tree node refers to: another node or up to four neighbouring elements.
class BoxTreeChild
{
public:
    static constexpr std::uint32_t maximalElementCount = 4;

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

/// Four boxes side by side, so that one instruction tests them all. Missing children have an empty
/// box, which no test passes.
struct BoxTreeNode
{
    __m128 low[3];
    __m128 high[3];
    BoxTreeChild child[4];
};

/// What a search finds out about the children of a node at a time.
struct BoxTreeBounds
{
    __m128 order; ///< those with the lower numbers are visited first
    __m128 least; ///< what is beyond the search's limit is left out
};

/// A tree of boxes around elements that are given by their own boxes. The boxes are single precision,
/// rounded outward, and seen from the centre of all, so that they stay tight far from the origin.
class BoxTree
{
public:
    /// More elements than this don't fit.
    static constexpr std::size_t elementLimit = 0x1fff'ffffu;

    /// Reorders the elements: the result at i is the number of the element that the tree calls i.
    std::vector<std::uint32_t> Build(const std::vector<AxisBox>& boxes);

    /// Computes the boxes anew and leaves the tree as it is. boxOf(i) is the box of the element that
    /// the tree calls i.
    template <class BoxOf>
    void Refit(const BoxOf& boxOf);

    /// Visits elements. The filter gives GetBounds(node), in whatever measure the caller uses. The visitor
    /// may lower the limit and ends the search with true.
    template <class Filter, class Visitor>
    bool Search(const Filter& filter, const float& limit, const Visitor& visitor) const;

    bool IsEmpty() const { return m_nodes.empty(); }
    const BoxTreeNode& operator[](std::uint32_t node) const { return m_nodes[node]; }
    /// Around everything, from the origin.
    const AxisBox& GetBox() const { return m_box; }
    /// What the nodes' boxes are seen from.
    const Vector& GetCentre() const { return m_centre; }
    std::size_t GetByteCount() const { return m_nodes.size() * sizeof(BoxTreeNode); }

private:
    struct Item;
    struct Range;

    std::uint32_t MakeNode(std::vector<Item>& items, const Range& range, int depth);
    void SetBox(BoxTreeNode& node, int child, const AxisBox& box) const;

    std::vector<BoxTreeNode> m_nodes;
    AxisBox m_box;
    Vector m_centre;
};

template <class Filter, class Visitor>
bool BoxTree::Search(const Filter& filter, const float& limit, const Visitor& visitor) const
{
    struct Waiting
    {
        float order;
        float least;
        BoxTreeChild child;
    };
    // Three of four children wait on every level of the deepest tree.
    Waiting waiting[256];
    int count = 0;
    if (!m_nodes.empty())
        waiting[count++] = {0, -std::numeric_limits<float>::infinity(), BoxTreeChild::Node(0)};
    while (count > 0)
    {
        const Waiting next = waiting[--count];
        if (!(next.least <= limit))
            continue;
        if (next.child.IsNode())
        {
            const BoxTreeNode& node = m_nodes[next.child.GetNode()];
            const BoxTreeBounds bounds = filter.GetBounds(node);
            int near = _mm_movemask_ps(_mm_cmple_ps(bounds.least, _mm_set1_ps(limit)));
            for (const int first = count; near != 0; near &= near - 1)
            {
                const int child = __builtin_ctz(near);
                if (node.child[child].IsMissing())
                    continue;
                int at = count++;
                for (; at > first && waiting[at - 1].order <= bounds.order[child]; --at)
                    waiting[at] = waiting[at - 1];
                waiting[at] = {bounds.order[child], bounds.least[child], node.child[child]};
            }
            continue;
        }
        for (std::uint32_t i = 0; i < next.child.GetCount(); ++i)
        {
            if (visitor(next.child.GetFirst() + i))
                return true;
        }
    }
    return false;
}

template <class BoxOf>
void BoxTree::Refit(const BoxOf& boxOf)
{
    std::vector<AxisBox> nodeBoxes(m_nodes.size());
    // Children come after their parent.
    for (std::size_t i = m_nodes.size(); i-- > 0;)
    {
        BoxTreeNode& node = m_nodes[i];
        for (int k = 0; k < 4 && !node.child[k].IsMissing(); ++k)
        {
            const BoxTreeChild child = node.child[k];
            AxisBox box;
            if (child.IsNode())
                box = nodeBoxes[child.GetNode()];
            else
            {
                for (std::uint32_t element = 0; element < child.GetCount(); ++element)
                    box.Add(boxOf(child.GetFirst() + element));
            }
            SetBox(node, k, box);
            nodeBoxes[i].Add(box);
        }
        m_box = nodeBoxes[i];
    }
}

} // namespace convex
