#pragma once

#include "solid/convex/queries/PlacedShape.h"

#include <algorithm>
#include <tuple>

namespace convex
{

/// Two placed meshes whose elements are compared: the two trees are searched together.
class BoxTreePair
{
public:
    BoxTreePair(const PlacedShape& a, const PlacedShape& b);

    /// A direction from b to a that parted two elements; it often parts what lies around them, too.
    void AddPlane(const Vector& direction);

    /// Visits pairs of elements that may be at most the limit apart in the world, the nearer ones
    /// first as far as a quick look tells. The visitor gets an element of a and one of b, may lower
    /// the limit and ends the search with true.
    template <class Visitor>
    bool Search(const float& limit, const Visitor& visitor) const
    {
        const BoxTree& a = m_a.complex->GetTree();
        const BoxTree& b = m_b.complex->GetTree();
        return !a.IsEmpty() && !b.IsEmpty() && Search(a[0], b[0], limit, visitor);
    }

private:
    /// How boxes of one tree lie in the frame of the other.
    struct View
    {
        __m128 basis[3][3]; ///< by rows
        __m128 origin[3];
        __m128 margin[3]; ///< what both elements' margins and rounding add
        __m128 scale;     ///< from this frame to the world, at least
    };
    /// The direction in both frames; boxes are apart by the difference of their reach less the offset.
    struct Plane
    {
        __m128 inA[3];
        __m128 inB[3];
        __m128 offset;
    };

    static View MakeView(const PlacedShape& from, const PlacedShape& into);
    /// At i, how far child i of one node is at least from the children of the other.
    static void FindDistances(const View& view, const BoxTreeNode& from, const BoxTreeNode& into,
                              __m128 (&distances)[4]);
    /// At i, the pairs of child i of b and the children of a. As in a BoxTreeFilter, the plane has no say
    /// in the order.
    void GetBounds(const BoxTreeNode& a, const BoxTreeNode& b, BoxTreeBounds (&bounds)[4]) const;

    template <class Visitor>
    bool Search(const BoxTreeNode& a, const BoxTreeNode& b, const float& limit, const Visitor& visitor) const;

    const PlacedShape& m_a;
    const PlacedShape& m_b;
    View m_bInA;
    View m_aInB;
    Plane m_plane;
    bool m_hasPlane = false;
};

/// A node that holds one child of another, so that an element can wait for the other tree to get to
/// its elements.
inline BoxTreeNode OnlyChild(const BoxTreeNode& node, int child)
{
    BoxTreeNode only;
    for (int axis = 0; axis < 3; ++axis)
    {
        only.low[axis] = _mm_set1_ps(node.low[axis][child]);
        only.high[axis] = _mm_set1_ps(node.high[axis][child]);
    }
    only.child[0] = node.child[child];
    return only;
}

template <class Visitor>
bool BoxTreePair::Search(const BoxTreeNode& a, const BoxTreeNode& b, const float& limit, const Visitor& visitor) const
{
    struct Candidate
    {
        float order;
        float least;
        std::int8_t ofA;
        std::int8_t ofB;
    };
    Candidate candidates[16];
    int count = 0;
    BoxTreeBounds bounds[4];
    GetBounds(a, b, bounds);
    for (std::int8_t i = 0; i < 4 && !b.child[i].IsMissing(); ++i)
    {
        for (std::int8_t k = 0; k < 4 && !a.child[k].IsMissing(); ++k)
        {
            if (bounds[i].least[k] <= limit)
                candidates[count++] = {bounds[i].order[k], bounds[i].least[k], k, i};
        }
    }
    std::sort(candidates, candidates + count,
              [](const Candidate& x, const Candidate& y)
              { return std::tuple(x.order, x.ofA, x.ofB) < std::tuple(y.order, y.ofA, y.ofB); });

    for (int i = 0; i < count; ++i)
    {
        if (!(candidates[i].least <= limit))
            continue;
        const int ofA = candidates[i].ofA;
        const int ofB = candidates[i].ofB;
        const BoxTreeChild childA = a.child[ofA];
        const BoxTreeChild childB = b.child[ofB];
        if (childA.IsNode() || childB.IsNode())
        {
            const BoxTreeNode& nextA = childA.IsNode() ? m_a.complex->GetTree()[childA.GetNode()] : OnlyChild(a, ofA);
            const BoxTreeNode& nextB = childB.IsNode() ? m_b.complex->GetTree()[childB.GetNode()] : OnlyChild(b, ofB);
            if (Search(nextA, nextB, limit, visitor))
                return true;
            continue;
        }
        for (std::uint32_t elementA = 0; elementA < childA.GetCount(); ++elementA)
        {
            for (std::uint32_t elementB = 0; elementB < childB.GetCount(); ++elementB)
            {
                if (visitor(childA.GetFirst() + elementA, childB.GetFirst() + elementB))
                    return true;
            }
        }
    }
    return false;
}

} // namespace convex
