#pragma once

#include "solid/convex/math/AxisBox.h"

#include <cstdint>
#include <vector>

#include <xmmintrin.h>

namespace convex
{

/// A box in single precision that holds the one it was made from.
struct FloatBox
{
    float low[3];
    float high[3];

    FloatBox() = default;
    explicit FloatBox(const AxisBox& box);

    /// Touching boxes overlap. Without branches: the answers are as good as random.
    bool Overlaps(const FloatBox& other) const
    {
        return (low[0] <= other.high[0]) & (low[1] <= other.high[1]) & (low[2] <= other.high[2]) &
               (other.low[0] <= high[0]) & (other.low[1] <= high[1]) & (other.low[2] <= high[2]);
    }
    bool Contains(const FloatBox& other) const;
    FloatBox With(const FloatBox& other) const;
    float HalfSurface() const;
};

/// A tree of boxes that move. A leaf has some room around its box, so that most small moves leave the
/// tree as it is. It keeps the surface of its boxes small, which is what searches pay for, and its depth
/// within a multiple of the logarithm of their number: so it doesn't matter where the boxes lie, even all
/// in one place, and how far one jumps.
class ProxyTree
{
    static constexpr std::uint32_t none = 0xffff'ffff;

public:
    struct Leaf
    {
        FloatBox box; ///< as it was given
        void* owner = nullptr;
        std::uint32_t parent = none;
    };

    /// Returns the leaf's number, which stays the same until the leaf is removed.
    std::uint32_t Insert(const FloatBox& box, void* owner);
    void Remove(std::uint32_t leaf);
    void Move(std::uint32_t leaf, const FloatBox& box);

    const Leaf& operator[](std::uint32_t leaf) const { return m_leaves[leaf]; }
    std::uint32_t NumberOf(const Leaf& leaf) const { return static_cast<std::uint32_t>(&leaf - m_leaves.data()); }

    /// Visits the leaves whose room overlaps the box.
    template <class Visit>
    void Search(const FloatBox& box, const Visit& visit) const;
    /// Visits the leaves whose room, and all boxes around it, are accepted.
    template <class Accept, class Visit>
    void SearchWhere(const Accept& accept, const Visit& visit) const;

private:
    /// A node or, with the highest bit set, a leaf.
    using Child = std::uint32_t;
    static constexpr Child leafBit = 0x8000'0000;

    /// One cache line: both children's boxes side by side, so that one look tells where to go on. The sides
    /// of an axis are the low ends of both, then the negative high ends of both.
    struct alignas(64) Node
    {
        __m128 sides[3];
        Child child[2];
        std::uint32_t parent;
        std::int32_t height;

        FloatBox GetBox(int side) const;
        void SetBox(int side, const FloatBox& box);
        FloatBox GetBox() const { return GetBox(0).With(GetBox(1)); }
    };

    int HeightOf(Child child) const { return child & leafBit ? 0 : m_nodes[child].height; }
    int SideOf(std::uint32_t parent, Child child) const { return m_nodes[parent].child[1] == child; }
    void SetParent(Child child, std::uint32_t parent);
    void Attach(std::uint32_t parent, int side, Child child, const FloatBox& box);

    void Link(std::uint32_t leaf, const FloatBox& box);
    void Unlink(std::uint32_t leaf);
    void UpdateFrom(std::uint32_t node);
    void Improve(std::uint32_t node);
    void Exchange(std::uint32_t node, int side, int grandchild);
    void UpdateHeight(Node& node);

    std::vector<Node> m_nodes;
    std::vector<Leaf> m_leaves;
    Child m_root = none;
    std::uint32_t m_freeNode = none; ///< free nodes and leaves are chained by their parents
    std::uint32_t m_freeLeaf = none;
};

template <class Visit>
void ProxyTree::Search(const FloatBox& box, const Visit& visit) const
{
    if (m_root == none)
        return;
    if (m_root & leafBit)
    {
        visit(m_leaves[m_root & ~leafBit]);
        return;
    }
    __m128 sides[3];
    for (int i = 0; i < 3; ++i)
        sides[i] = _mm_setr_ps(box.high[i], box.high[i], -box.low[i], -box.low[i]);
    // No tree of as many leaves as there are numbers is deeper.
    std::uint32_t waiting[160];
    int count = 0;
    waiting[count++] = m_root;
    while (count > 0)
    {
        const Node& node = m_nodes[waiting[--count]];
        const __m128 within =
            _mm_and_ps(_mm_and_ps(_mm_cmple_ps(node.sides[0], sides[0]), _mm_cmple_ps(node.sides[1], sides[1])),
                       _mm_cmple_ps(node.sides[2], sides[2]));
        const int ends = _mm_movemask_ps(within);
        const int overlaps = ends & ends >> 2;
        for (int side = 0; side < 2; ++side)
        {
            if (!(overlaps >> side & 1))
                continue;
            const Child child = node.child[side];
            if (child & leafBit)
                visit(m_leaves[child & ~leafBit]);
            else
                waiting[count++] = child;
        }
    }
}

template <class Accept, class Visit>
void ProxyTree::SearchWhere(const Accept& accept, const Visit& visit) const
{
    if (m_root == none)
        return;
    Child waiting[160];
    int count = 0;
    waiting[count++] = m_root;
    while (count > 0)
    {
        const Child next = waiting[--count];
        if (next & leafBit)
        {
            visit(m_leaves[next & ~leafBit]);
            continue;
        }
        const Node& node = m_nodes[next];
        for (int side = 0; side < 2; ++side)
        {
            if (accept(node.GetBox(side)))
                waiting[count++] = node.child[side];
        }
    }
}

} // namespace convex
