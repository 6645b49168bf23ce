/*
 * Keeps boxes in a binary tree where the box of an inner node holds those of its two children.
 * Insert and Move hang a leaf in through Link, Remove and Move take it out through Unlink, and
 * both then refit and rebalance the path up to the root. Nodes refer to each other by index, and
 * unused ones form a chain that starts at m_firstFree. Unlink frees the parent that the next Link
 * needs, so Move allocates nothing.
 */
#include "solid/convex/ProxyTree.h"

#include "solid/convex/BoxTree.h"

#include <algorithm>

namespace convex
{

namespace
{

/// A leaf's room on either side, as a part of the box and at least of this much of its coordinates.
constexpr float room = 0.1f;
constexpr float leastRoom = 1e-5f;

// An extent from 100 to 110 grows by 10 * 0.1 + 110 * 1e-5 = 1.0011 on either side. The second
// term leaves room around a flat box that lies away from the origin.
FloatBox WithRoom(const FloatBox& box)
{
    const __m128 sign = _mm_set1_ps(-0.0f);
    const __m128 coordinates = _mm_max_ps(_mm_andnot_ps(sign, box.low), _mm_andnot_ps(sign, box.high));
    const __m128 add = (box.high - box.low) * _mm_set1_ps(room) + coordinates * _mm_set1_ps(leastRoom);
    return {box.low - add, box.high + add};
}

} // namespace

// Rounds outwards, so that no part of the exact box is lost.
FloatBox::FloatBox(const AxisBox& box)
    : low(_mm_setr_ps(RoundedDown(box.low.x), RoundedDown(box.low.y), RoundedDown(box.low.z), 0)),
      high(_mm_setr_ps(RoundedUp(box.high.x), RoundedUp(box.high.y), RoundedUp(box.high.z), 0))
{
}

float FloatBox::HalfSurface() const
{
    const __m128 size = high - low;
    return size[0] * size[1] + size[1] * size[2] + size[2] * size[0];
}

std::uint32_t ProxyTree::Insert(const FloatBox& box, void* owner)
{
    // Both nodes first: nothing has changed when there is no memory for them.
    const std::uint32_t leaf = MakeNode();
    m_leaves[leaf] = {box, owner};
    m_nodes[leaf].box = WithRoom(box);
    if (m_root == none)
    {
        m_root = leaf;
        return leaf;
    }
    try
    {
        // Link takes this node from the head of the chain as the new parent, so it can't run out
        // of memory with the tree half changed.
        const std::uint32_t spare = MakeNode();
        m_nodes[spare].parent = m_firstFree;
        m_firstFree = spare;
    }
    catch (...)
    {
        m_nodes[leaf].parent = m_firstFree;
        m_firstFree = leaf;
        throw;
    }
    Link(leaf);
    return leaf;
}

// The leaf's number goes to the head of the chain, so the next Insert hands it out again.
void ProxyTree::Remove(std::uint32_t leaf)
{
    Unlink(leaf);
    m_nodes[leaf].parent = m_firstFree;
    m_firstFree = leaf;
}

void ProxyTree::Move(std::uint32_t leaf, const FloatBox& box)
{
    m_leaves[leaf].box = box;
    // The tree sees only the box with room; a box that moves or shrinks within it costs no
    // relinking.
    if (m_nodes[leaf].box.Contains(box))
        return;
    Unlink(leaf);
    m_nodes[leaf].box = WithRoom(box);
    Link(leaf);
}

/// Free nodes are chained by their parents.
std::uint32_t ProxyTree::MakeNode()
{
    if (m_firstFree == none)
    {
        // The leaves grow first: if the nodes then fail to, the extra leaf does no harm, as the
        // next call asks for the same size.
        m_leaves.resize(m_nodes.size() + 1);
        m_nodes.emplace_back();
        return static_cast<std::uint32_t>(m_nodes.size() - 1);
    }
    const std::uint32_t node = m_firstFree;
    m_firstFree = m_nodes[node].parent;
    m_nodes[node] = Node();
    return node;
}

/// Puts the leaf beside the node where it enlarges the boxes least, low enough to keep the balance.
/// There is a free node for the parent of the two.
void ProxyTree::Link(std::uint32_t leaf)
{
    m_nodes[leaf].parent = none;
    if (m_root == none)
    {
        m_root = leaf;
        return;
    }
    const FloatBox box = m_nodes[leaf].box;
    std::uint32_t sibling = m_root;
    while (!m_nodes[sibling].IsLeaf())
    {
        const Node& node = m_nodes[sibling];
        const float joined = node.box.With(box).HalfSurface();
        const float inherited = joined - node.box.HalfSurface();
        float cost[2];
        for (int i = 0; i < 2; ++i)
        {
            const Node& child = m_nodes[node.child[i]];
            // Going down costs the growth of this node plus that of an inner child, or the whole
            // new parent above a leaf. If this node grows from 10 to 12, a leaf child with a joint
            // surface of 6 costs 8, an inner child growing from 5 to 6 costs 3.
            cost[i] = child.box.With(box).HalfSurface() + inherited;
            if (!child.IsLeaf())
                cost[i] -= child.box.HalfSurface();
        }
        // Stopping higher up would put a leaf beside a tall subtree, more than one rotation could
        // even out.
        if (node.height == 1 && joined < cost[0] && joined < cost[1])
            break;
        sibling = node.child[cost[1] < cost[0]];
    }

    const std::uint32_t parent = MakeNode();
    const std::uint32_t above = m_nodes[sibling].parent;
    m_nodes[parent].parent = above;
    m_nodes[parent].child[0] = sibling;
    m_nodes[parent].child[1] = leaf;
    ReplaceChild(above, sibling, parent);
    m_nodes[sibling].parent = parent;
    m_nodes[leaf].parent = parent;
    UpdateAncestors(parent);
}

void ProxyTree::Unlink(std::uint32_t leaf)
{
    const std::uint32_t parent = m_nodes[leaf].parent;
    if (parent == none)
    {
        m_root = none;
        return;
    }
    const std::uint32_t above = m_nodes[parent].parent;
    // The comparison gives 1 when the leaf is child 0, and so picks the other child.
    const std::uint32_t sibling = m_nodes[parent].child[m_nodes[parent].child[0] == leaf];
    ReplaceChild(above, parent, sibling);
    m_nodes[sibling].parent = above;
    m_nodes[parent].parent = m_firstFree;
    m_firstFree = parent;
    UpdateAncestors(above);
}

void ProxyTree::ReplaceChild(std::uint32_t parent, std::uint32_t child, std::uint32_t by)
{
    if (parent == none)
        m_root = by;
    else
        m_nodes[parent].child[m_nodes[parent].child[1] == child] = by;
}

void ProxyTree::Update(std::uint32_t node)
{
    const Node& first = m_nodes[m_nodes[node].child[0]];
    const Node& second = m_nodes[m_nodes[node].child[1]];
    m_nodes[node].box = first.box.With(second.box);
    m_nodes[node].height = 1 + std::max(first.height, second.height);
}

void ProxyTree::UpdateAncestors(std::uint32_t node)
{
    while (node != none)
    {
        Update(node);
        // Balance may have put another node in this place; going on from that one's parent avoids
        // visiting it twice.
        node = m_nodes[Balance(node)].parent;
    }
}

/// Lifts the higher child when it is more than one level higher than the other. Returns the node that
/// then stands in the place of the given one.
std::uint32_t ProxyTree::Balance(std::uint32_t node)
{
    const std::uint32_t* child = m_nodes[node].child;
    const int difference = m_nodes[child[1]].height - m_nodes[child[0]].height;
    if (std::abs(difference) <= 1)
        return node;
    const int side = difference > 0;
    // Lifted and moved are copied before any link changes, because the child pointers look into
    // the nodes themselves.
    const std::uint32_t lifted = child[side];
    const std::uint32_t above = m_nodes[node].parent;
    const std::uint32_t* grandchild = m_nodes[lifted].child;
    const int higher = m_nodes[grandchild[1]].height > m_nodes[grandchild[0]].height;
    // The lower grandchild changes sides. With children of heights 1 and 3 and grandchildren of 2
    // and 1, the node gets height 2 and the lifted one 3. Sides have no order, so one rotation is
    // enough.
    const std::uint32_t moved = grandchild[1 - higher];

    ReplaceChild(above, node, lifted);
    m_nodes[lifted].parent = above;
    m_nodes[node].child[side] = moved;
    m_nodes[moved].parent = node;
    m_nodes[lifted].child[1 - higher] = node;
    m_nodes[node].parent = lifted;
    // The node now lies below the lifted one, whose box and height are computed from it.
    Update(node);
    Update(lifted);
    return lifted;
}

} // namespace convex
