#pragma once

#include "cadcam/offset/OffsetCurve.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>
#include <vector>

namespace cadcam
{

/// A rectangle that may lie at any angle.
struct OrientedBox
{
    using Point = OffsetCurve::Point;

    /// Holds a curve between two places, with a margin all round.
    static OrientedBox Around(const OffsetCurve& curve, double from, double to, double margin);

    /// How far it reaches from its middle in a direction of length 1.
    double GetReach(const Point& direction) const
    {
        return halfLength * std::abs(DotProduct(axis, direction)) + halfWidth * std::abs(CrossProduct(axis, direction));
    }
    double GetSquaredDistance(const Point& point) const
    {
        const double along = std::max(0.0, std::abs(DotProduct(axis, point - middle)) - halfLength);
        const double across = std::max(0.0, std::abs(CrossProduct(axis, point - middle)) - halfWidth);
        return along * along + across * across;
    }
    bool Overlaps(const OrientedBox& other) const { return !HasSideBefore(other) && !other.HasSideBefore(*this); }

    Point middle;
    Point axis{1, 0}; ///< of length 1
    double halfLength = 0;
    double halfWidth = 0;

private:
    bool HasSideBefore(const OrientedBox& other) const
    {
        const Point apart = other.middle - middle;
        return std::abs(DotProduct(axis, apart)) > halfLength + other.GetReach(axis) ||
               std::abs(CrossProduct(axis, apart)) > halfWidth + other.GetReach(TurnLeft(axis));
    }
};

/// Finds the boxes near a point or a box, in whatever order they came. Its own boxes turn with what they hold:
/// upright ones would all overlap round slanted needles, and all seem near from the middle of a ring.
///
/// A search gives the indices of the boxes to a function for as long as that returns true.
class OrientedBoxTree
{
public:
    using Point = OffsetCurve::Point;

    OrientedBoxTree() = default;
    explicit OrientedBoxTree(const std::vector<OrientedBox>& boxes);

    template <class GoesOnAfter>
    void SearchOverlapping(const OrientedBox& box, const GoesOnAfter& goesOnAfter) const
    {
        for (std::size_t i = 0; i < m_nodes.size();)
        {
            const Node& node = m_nodes[i];
            if (!node.box.Overlaps(box))
                i += node.size;
            else if (node.size > 1 || goesOnAfter(node.item))
                ++i;
            else
                return;
        }
    }

    /// The nearer ones tend to come first. The function may lower the limit.
    template <class GoesOnAfter>
    void SearchNear(const Point& point, const double& limit, const GoesOnAfter& goesOnAfter) const
    {
        if (!m_nodes.empty())
            SearchNear(m_nodes.data(), point, limit, goesOnAfter);
    }

private:
    /// Followed by its first child with all below that, then by the second.
    struct Node
    {
        OrientedBox box;
        std::size_t size; ///< of its part of the tree, in nodes
        std::size_t item; ///< of a leaf
    };

    void Add(Node* first, Node* last);

    template <class GoesOnAfter>
    static bool SearchNear(const Node* node, const Point& point, const double& limit, const GoesOnAfter& goesOnAfter)
    {
        if (node->size == 1)
            return goesOnAfter(node->item);
        const Node *nearer = node + 1, *further = nearer + nearer->size;
        double toNearer = nearer->box.GetSquaredDistance(point), toFurther = further->box.GetSquaredDistance(point);
        if (toFurther < toNearer)
        {
            std::swap(nearer, further);
            std::swap(toNearer, toFurther);
        }
        return (toNearer > limit * limit || SearchNear(nearer, point, limit, goesOnAfter)) &&
               (toFurther > limit * limit || SearchNear(further, point, limit, goesOnAfter));
    }

    std::vector<Node> m_nodes;
};

} // namespace cadcam
