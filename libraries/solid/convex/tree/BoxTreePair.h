#pragma once

#include "solid/convex/tree/BoxTreeView.h"

namespace convex
{

/// Two placed meshes whose elements are compared: the two trees are searched together. Of two boxes that are near
/// each other the larger is opened, and the smaller is the probe for its children.
class BoxTreePair
{
public:
    BoxTreePair(const PlacedShape& a, const PlacedShape& b) : m_sides{{a, b}, {b, a}} {}

    /// A direction from b to a that parted two elements; it often parts what lies around them, too.
    void AddPlane(const Vector& direction);

    /// Visits pairs of elements that may be at most the limit apart in the world, the nearer ones
    /// first as far as a quick look tells. The visitor gets an element of a and one of b, and may lower the limit.
    template <class Visitor>
    SearchControl Search(const float& limit, const Visitor& visitor) const
    {
        if (m_sides[0].tree.IsEmpty() || m_sides[1].tree.IsEmpty())
            return SearchControl::Continue;
        return Search({&m_sides[0].tree.GetTop(), 0}, {&m_sides[1].tree.GetTop(), 0}, limit, visitor);
    }

private:
    struct Box
    {
        const BoxTreeNode* node;
        int lane;

        BoxTreeChild GetChild() const { return node->child[lane]; }
        float GetSize() const { return node->half.x[lane] + node->half.y[lane] + node->half.z[lane]; }
    };

    /// One tree, and how the boxes of the other lie in its frame.
    struct Side
    {
        Side(const PlacedShape& itsMesh, const PlacedShape& other);

        Probe MakeProbe(const Box& other) const;

        const PlacedShape& mesh;
        const BoxTree& tree;
        float stretch; ///< what lengths are multiplied by on the way from the other frame, on average
        float shear;   ///< how far the dot products of unit vectors change on it beyond that
        float squareness;
        Lanes turn[3]; ///< the packed columns of that way, without the stretch
        Lanes origin;
        BoxTreeView view;
        Lanes normal{}; ///< of the plane, towards this mesh
    };

    /// For the children of a node of one side. As in a BoxTreeFilter, the plane has no say in the order.
    BoxTreeBounds GetBounds(int side, const BoxTreeNode& node, const Box& other) const;

    template <class Visitor>
    SearchControl Search(const Box& a, const Box& b, const float& limit, const Visitor& visitor) const;
    template <class Visitor>
    static SearchControl VisitElements(BoxTreeChild a, BoxTreeChild b, const Visitor& visitor);

    Side m_sides[2];
    /// Two boxes are apart by the sum of their lowest dot products with the normals, less this.
    float m_planeOffset = std::numeric_limits<float>::infinity();
};

template <class Visitor>
SearchControl BoxTreePair::Search(const Box& a, const Box& b, const float& limit, const Visitor& visitor) const
{
    const BoxTreeChild ofA = a.GetChild();
    const BoxTreeChild ofB = b.GetChild();
    if (!ofA.IsNode() && !ofB.IsNode())
        return VisitElements(ofA, ofB, visitor);
    const bool opensA = !ofB.IsNode() || (ofA.IsNode() && a.GetSize() >= b.GetSize() * m_sides[0].stretch);
    const int side = opensA ? 0 : 1;
    const std::uint32_t index = (opensA ? ofA : ofB).GetNode();
    const BoxTreeNode& node = m_sides[side].tree[index];

    WaitingChild waiting[4];
    for (WaitingChild* top = PushChildren(node, index, GetBounds(side, node, opensA ? b : a), limit, waiting);
         top != waiting;)
    {
        const Box child{&node, (--top)->lane};
        if (top->least <= limit &&
            Search(opensA ? child : a, opensA ? b : child, limit, visitor) == SearchControl::Stop)
            return SearchControl::Stop;
    }
    return SearchControl::Continue;
}

template <class Visitor>
SearchControl BoxTreePair::VisitElements(BoxTreeChild a, BoxTreeChild b, const Visitor& visitor)
{
    for (std::uint32_t i = 0; i < a.GetCount(); ++i)
    {
        for (std::uint32_t k = 0; k < b.GetCount(); ++k)
        {
            if (visitor(a.GetFirst() + i, b.GetFirst() + k) == SearchControl::Stop)
                return SearchControl::Stop;
        }
    }
    return SearchControl::Continue;
}

} // namespace convex
