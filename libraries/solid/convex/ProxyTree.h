#pragma once

#include "solid/convex/AxisBox.h"

#include <cstdint>
#include <vector>

#include <xmmintrin.h>

namespace convex
{

/// A box in single precision that holds the one it was made from; the fourth lanes mean nothing.
struct FloatBox
{
    __m128 low;
    __m128 high;

    FloatBox() = default;
    explicit FloatBox(const AxisBox& box);
    FloatBox(__m128 lowest, __m128 highest) : low(lowest), high(highest) {}

    /// Touching boxes overlap.
    bool Overlaps(const FloatBox& other) const
    {
        const __m128 apart = _mm_or_ps(_mm_cmpgt_ps(low, other.high), _mm_cmpgt_ps(other.low, high));
        return (_mm_movemask_ps(apart) & 7) == 0;
    }
    bool Contains(const FloatBox& other) const
    {
        const __m128 beyond = _mm_or_ps(_mm_cmpgt_ps(low, other.low), _mm_cmpgt_ps(other.high, high));
        return (_mm_movemask_ps(beyond) & 7) == 0;
    }
    FloatBox With(const FloatBox& other) const { return {_mm_min_ps(low, other.low), _mm_max_ps(high, other.high)}; }
    float HalfSurface() const;
};

/// A balanced tree of boxes that move. A leaf stands for a box with some room around it, so that most
/// small moves leave the tree as it is. Its cost grows with the logarithm of the number of boxes,
/// wherever they lie and however far they jump.
class ProxyTree
{
public:
    static constexpr std::uint32_t none = 0xffff'ffff;

    struct Leaf
    {
        FloatBox box; ///< as it was given
        void* owner = nullptr;
    };

    /// Returns the leaf's number, which stays the same until the leaf is removed.
    std::uint32_t Insert(const FloatBox& box, void* owner);
    void Remove(std::uint32_t leaf);
    void Move(std::uint32_t leaf, const FloatBox& box);

    const Leaf& operator[](std::uint32_t leaf) const { return m_leaves[leaf]; }

    /// Visits the leaves whose box and all around it are accepted; these boxes have some room.
    template <class Accept, class Visit>
    void Search(const Accept& accept, const Visit& visit) const
    {
        // A balanced tree of four thousand million leaves is less deep than this.
        std::uint32_t waiting[64];
        int count = 0;
        if (m_root != none)
            waiting[count++] = m_root;
        while (count > 0)
        {
            const std::uint32_t index = waiting[--count];
            const Node& node = m_nodes[index];
            if (!accept(node.box))
                continue;
            if (node.IsLeaf())
            {
                visit(m_leaves[index]);
                continue;
            }
            waiting[count++] = node.child[0];
            waiting[count++] = node.child[1];
        }
    }

private:
    struct Node
    {
        FloatBox box;
        std::uint32_t child[2] = {none, none};
        std::uint32_t parent = none;
        int height = 0;

        bool IsLeaf() const { return height == 0; }
    };

    std::uint32_t MakeNode();
    void Link(std::uint32_t leaf);
    void Unlink(std::uint32_t leaf);
    void ReplaceChild(std::uint32_t parent, std::uint32_t child, std::uint32_t by);
    void Update(std::uint32_t node);
    void UpdateAncestors(std::uint32_t node);
    std::uint32_t Balance(std::uint32_t node);

    std::vector<Node> m_nodes;
    std::vector<Leaf> m_leaves; ///< by the numbers of their nodes
    std::uint32_t m_root = none;
    std::uint32_t m_firstFree = none;
};

} // namespace convex
