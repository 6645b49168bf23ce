/*
 * Keeps boxes in a binary tree whose nodes hold the boxes of their two children. A leaf has its
 * exact box, while its parent holds a wider one, so that small moves leave the tree as it is. Link
 * puts a leaf where it costs little surface and Unlink takes it out; a larger Move does both.
 * Afterwards UpdateFrom goes up to the root, renewing boxes and heights, and Improve rearranges
 * the nodes on the way. Unused nodes and leaves form two lists, chained through their parent
 * fields.
 */
#include "solid/convex/scene/ProxyTree.h"

#include <algorithm>

namespace convex
{

namespace
{

/// A leaf's room on either side, as a part of the box and at least of this much of its coordinates.
constexpr float room = 0.1f;
constexpr float leastRoom = 1e-5f;

/// By how many levels one half of a node may be deeper than the other.
constexpr int heightLimit = 8;

FloatBox WithRoom(const FloatBox& box)
{
    FloatBox wider;
    for (int i = 0; i < 3; ++i)
    {
        const float coordinate = std::max(std::abs(box.low[i]), std::abs(box.high[i]));
        // A box from 10 to 12 gets 0.2 for its size and 0.00012 for its coordinates on either
        // side. The second part gives room even to a flat box, and grows with the coordinates as
        // the spacing of floats does.
        const float add = (box.high[i] - box.low[i]) * room + coordinate * leastRoom;
        wider.low[i] = box.low[i] - add;
        wider.high[i] = box.high[i] + add;
    }
    return wider;
}

} // namespace

FloatBox::FloatBox(const AxisBox& box)
    : low{RoundedDown(box.low.x), RoundedDown(box.low.y), RoundedDown(box.low.z)}, high{RoundedUp(box.high.x),
                                                                                        RoundedUp(box.high.y),
                                                                                        RoundedUp(box.high.z)}
{
}

bool FloatBox::Contains(const FloatBox& other) const
{
    for (int i = 0; i < 3; ++i)
    {
        // Written as a negation so that a NaN counts as not contained.
        if (!(low[i] <= other.low[i] && other.high[i] <= high[i]))
            return false;
    }
    return true;
}

FloatBox FloatBox::With(const FloatBox& other) const
{
    FloatBox both;
    for (int i = 0; i < 3; ++i)
    {
        both.low[i] = std::min(low[i], other.low[i]);
        both.high[i] = std::max(high[i], other.high[i]);
    }
    return both;
}

float FloatBox::HalfSurface() const
{
    const float x = high[0] - low[0];
    const float y = high[1] - low[1];
    const float z = high[2] - low[2];
    return x * y + y * z + z * x;
}

FloatBox ProxyTree::Node::GetBox(int side) const
{
    FloatBox box;
    for (int i = 0; i < 3; ++i)
    {
        box.low[i] = sides[i][side];
        box.high[i] = -sides[i][side + 2];
    }
    return box;
}

void ProxyTree::Node::SetBox(int side, const FloatBox& box)
{
    for (int i = 0; i < 3; ++i)
    {
        // Upper bounds are stored negated, so a box grows when any of its numbers gets smaller. If
        // child 1 reaches from 2 to 5 in x, sides[0][1] is 2 and sides[0][3] is -5.
        sides[i][side] = box.low[i];
        sides[i][side + 2] = -box.high[i];
    }
}

std::uint32_t ProxyTree::Insert(const FloatBox& box, void* owner)
{
    // The leaf and the node that will hold it come first: nothing has changed when there is no memory.
    if (m_freeNode == none)
    {
        // Link takes a free node without asking, so one has to be there. If the leaf then finds no
        // memory, the node stays free for the next call.
        m_nodes.push_back({{}, {}, none, 0});
        m_freeNode = static_cast<std::uint32_t>(m_nodes.size() - 1);
    }
    if (m_freeLeaf == none)
    {
        m_leaves.emplace_back();
        m_freeLeaf = static_cast<std::uint32_t>(m_leaves.size() - 1);
    }
    const std::uint32_t leaf = m_freeLeaf;
    m_freeLeaf = m_leaves[leaf].parent;
    m_leaves[leaf] = Leaf();
    m_leaves[leaf].box = box;
    m_leaves[leaf].owner = owner;
    Link(leaf, WithRoom(box));
    return leaf;
}

void ProxyTree::Remove(std::uint32_t leaf)
{
    // Unlink needs the leaf's parent, which the list of free leaves overwrites below.
    Unlink(leaf);
    m_leaves[leaf].owner = nullptr;
    m_leaves[leaf].parent = m_freeLeaf;
    m_freeLeaf = leaf;
}

void ProxyTree::Move(std::uint32_t leaf, const FloatBox& box)
{
    m_leaves[leaf].box = box;
    const std::uint32_t parent = m_leaves[leaf].parent;
    if (parent != none && m_nodes[parent].GetBox(SideOf(parent, leaf | leafBit)).Contains(box))
        return;
    // This needs no memory: Unlink frees the node that Link takes, and a leaf alone in the tree
    // needs none.
    Unlink(leaf);
    Link(leaf, WithRoom(box));
}

void ProxyTree::SetParent(Child child, std::uint32_t parent)
{
    if (child & leafBit)
        m_leaves[child & ~leafBit].parent = parent;
    else
        m_nodes[child].parent = parent;
}

void ProxyTree::Attach(std::uint32_t parent, int side, Child child, const FloatBox& box)
{
    m_nodes[parent].child[side] = child;
    m_nodes[parent].SetBox(side, box);
    SetParent(child, parent);
}

/// Puts the leaf beside the node where it adds the least surface to the tree.
void ProxyTree::Link(std::uint32_t leaf, const FloatBox& box)
{
    const Child added = leaf | leafBit;
    if (m_root == none)
    {
        m_root = added;
        m_leaves[leaf].parent = none;
        return;
    }
    std::uint32_t above = none;
    int side = 0;
    Child sibling = m_root;
    FloatBox siblingBox = box;
    while (!(sibling & leafBit))
    {
        const Node& node = m_nodes[sibling];
        const FloatBox boxes[2] = {node.GetBox(0), node.GetBox(1)};
        const FloatBox whole = boxes[0].With(boxes[1]);
        const float joined = whole.With(box).HalfSurface();
        float cost[2];
        for (int i = 0; i < 2; ++i)
        {
            const float inside = node.child[i] & leafBit ? 0 : boxes[i].HalfSurface();
            // Going down widens this node and the child. If they grow from 11 to 14 and from 5 to
            // 6, that costs 4, while a new node above this one costs its whole surface of 14.
            // Beside a leaf a new node would be made, so nothing is taken off for it.
            cost[i] = boxes[i].With(box).HalfSurface() - inside + joined - whole.HalfSurface();
        }
        // A single leaf beside a deeper subtree would make the new node too uneven.
        if (node.height <= heightLimit && joined < std::min(cost[0], cost[1]))
        {
            siblingBox = whole;
            break;
        }
        above = sibling;
        // Among boxes in one place the lower half is as good.
        side = cost[1] < cost[0] || (cost[1] == cost[0] && HeightOf(node.child[1]) < HeightOf(node.child[0]));
        siblingBox = boxes[side];
        sibling = node.child[side];
    }
    // A leaf alone in the tree has no parent to hold its wider box, so that is made anew.
    if (above == none && (sibling & leafBit))
        siblingBox = WithRoom(m_leaves[sibling & ~leafBit].box);

    const std::uint32_t parent = m_freeNode;
    m_freeNode = m_nodes[parent].parent;
    m_nodes[parent].parent = above;
    if (above == none)
        m_root = parent;
    else
        m_nodes[above].child[side] = parent;
    // The node above still has the old box for this side until UpdateFrom gets there.
    Attach(parent, 0, sibling, siblingBox);
    Attach(parent, 1, added, box);
    UpdateFrom(parent);
}

void ProxyTree::Unlink(std::uint32_t leaf)
{
    const std::uint32_t parent = m_leaves[leaf].parent;
    if (parent == none)
    {
        m_root = none;
        return;
    }
    const int side = 1 - SideOf(parent, leaf | leafBit);
    const Child sibling = m_nodes[parent].child[side];
    const FloatBox siblingBox = m_nodes[parent].GetBox(side);
    const std::uint32_t above = m_nodes[parent].parent;
    // The sibling takes the parent's place. If it becomes the root, its box is dropped, since no
    // node holds one for the root.
    if (above == none)
    {
        m_root = sibling;
        SetParent(sibling, none);
    }
    else
    {
        Attach(above, SideOf(above, parent), sibling, siblingBox);
        UpdateFrom(above);
    }
    m_nodes[parent].parent = m_freeNode;
    m_freeNode = parent;
}

/// Boxes and heights of the node and all above it.
void ProxyTree::UpdateFrom(std::uint32_t node)
{
    while (node != none)
    {
        // Bottom up, because a node's height and box come from those below it.
        Improve(node);
        const Node& updated = m_nodes[node];
        const std::uint32_t above = updated.parent;
        if (above != none)
            m_nodes[above].SetBox(SideOf(above, node), updated.GetBox());
        node = above;
    }
}

/// Exchanges a child with one of the other child's if that makes the boxes smaller, or the tree more even
/// where it has to be.
void ProxyTree::Improve(std::uint32_t index)
{
    Node& node = m_nodes[index];
    const int height[2] = {HeightOf(node.child[0]), HeightOf(node.child[1])};
    if (std::abs(height[0] - height[1]) > heightLimit)
    {
        // With heights 12 and 3, side 1 is the lower one. It changes places with the deeper child
        // of side 0, of height 11, and both sides then have a height of 11 if the other grandchild
        // has 10.
        const int lower = height[0] > height[1];
        const Node& other = m_nodes[node.child[1 - lower]];
        Exchange(index, lower, HeightOf(other.child[1]) > HeightOf(other.child[0]));
        return;
    }
    float best = 0;
    int bestSide = -1;
    int bestGrandchild = 0;
    for (int side = 0; side < 2; ++side)
    {
        const Child other = node.child[1 - side];
        if (other & leafBit)
            continue;
        const float surface = node.GetBox(1 - side).HalfSurface();
        for (int i = 0; i < 2; ++i)
        {
            const Node& raised = m_nodes[other];
            const int staying = HeightOf(raised.child[1 - i]);
            // After the exchange the other child would hold this side's child and the grandchild
            // that stays. Only its box changes, as the node still covers the same leaves.
            const float gain = surface - node.GetBox(side).With(raised.GetBox(1 - i)).HalfSurface();
            // Neither the changed child nor the node itself may exceed the height limit
            // afterwards.
            const bool even = std::abs(staying - height[side]) <= heightLimit &&
                              std::abs(1 + std::max(staying, height[side]) - HeightOf(raised.child[i])) <= heightLimit;
            if (gain > best && even)
            {
                best = gain;
                bestSide = side;
                bestGrandchild = i;
            }
        }
    }
    if (bestSide >= 0)
        Exchange(index, bestSide, bestGrandchild);
    else
        UpdateHeight(node);
}

/// The child on the side changes places with a child of the other one.
void ProxyTree::Exchange(std::uint32_t index, int side, int grandchild)
{
    Node& node = m_nodes[index];
    const std::uint32_t otherIndex = node.child[1 - side];
    Node& other = m_nodes[otherIndex];
    // Child and box are copied first, because the first Attach overwrites both.
    const Child down = node.child[side];
    const FloatBox downBox = node.GetBox(side);
    Attach(index, side, other.child[grandchild], other.GetBox(grandchild));
    Attach(otherIndex, grandchild, down, downBox);
    // The lower node comes first, since the height of the upper one is computed from it.
    UpdateHeight(other);
    node.SetBox(1 - side, other.GetBox());
    UpdateHeight(node);
}

void ProxyTree::UpdateHeight(Node& node)
{
    node.height = 1 + std::max(HeightOf(node.child[0]), HeightOf(node.child[1]));
}

} // namespace convex
