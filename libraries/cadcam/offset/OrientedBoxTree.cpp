/*
 * Packs boxes into a binary tree that lies flat in one array, each node before everything below
 * it. Each inner box is turned to the main axis of its leaves and fitted round them, then the
 * leaves are halved at the median and both halves are added in the same way. The searches rely on
 * this order and on the node sizes to step over whole branches.
 */
#include "cadcam/offset/OrientedBoxTree.h"

#include <limits>
#include <span>

namespace cadcam
{

namespace
{

using Point = OrientedBox::Point;

struct Range
{
    void Extend(double middle, double reach)
    {
        min = std::min(min, middle - reach);
        max = std::max(max, middle + reach);
    }

    // The empty range is inside out, so the first Extend sets both ends.
    double min = std::numeric_limits<double>::infinity();
    double max = -std::numeric_limits<double>::infinity();
};

/// How boxes lie in one direction.
struct Spread
{
    void Add(const OrientedBox& box, const Point& origin)
    {
        const double middle = DotProduct(direction, box.middle - origin), reach = box.GetReach(direction);
        whole.Extend(middle, reach);
        middles.Extend(middle, 0);
        reaches += reach;
    }
    /// The more, the better their halves come apart.
    double GetRoom(std::size_t count) const { return middles.max - middles.min - 4 * reaches / count; }

    // Has to stay the first member, since Add initializes a Spread with nothing but its direction.
    Point direction;
    Range whole{};
    Range middles{};
    // Sum of the half extents. GetRoom takes four times their average from the spread of the
    // middles: middles from 0 to 10 with an average reach of 1 leave 6.
    double reaches = 0;
};

/// The direction in which the axes of the boxes of nodes scatter most.
template <class Node>
Point GetMainAxis(std::span<Node> nodes)
{
    Point sum, doubled; // squared as complex numbers, opposite directions are the same
    const auto square = [](const Point& p) { return Point(p.x * p.x - p.y * p.y, 2 * p.x * p.y); };
    for (const Node& node : nodes)
    {
        const Point middle = node.box.middle - nodes.front().box.middle;
        sum += middle;
        // The half axis counts as well, so long boxes give a direction even if their middles
        // coincide.
        doubled += square(middle) + square(node.box.halfLength * node.box.axis);
    }
    // Moves the reference from the first middle to the mean. Middles at 0 and 4 on the x axis sum
    // up to 16, less 16 / 2 leaves 8, which is 2 * 2 + 2 * 2.
    doubled -= 1.0 / nodes.size() * square(sum);
    const double length = doubled.Length();
    // Both forms point along the square root, at half the angle. The choice by sign avoids a
    // difference of nearly equal numbers: (-4, 0) gives (0, 8), thus straight up.
    const Point root = doubled.x >= 0 ? Point(length + doubled.x, doubled.y) : Point(doubled.y, length - doubled.x);
    return length > 1e-100 ? root.GetNormalized() : Point(1, 0);
}

} // namespace

OrientedBox OrientedBox::Around(const OffsetCurve& curve, double from, double to, double margin)
{
    // For a line the divisions by zero curvature give infinity, and the minimum picks the other
    // value. With radius 10 and half 2 the height is 0.2, slightly more than the true 0.1993.
    const double half = (to - from) / 2, halfTurn = std::abs(curve.curvature) * half;
    const Point axis = curve.GetDirection(from + half);
    // No less than the arc falls back from its tangent in the middle, and reaches along it.
    const double height = std::min(halfTurn * half / 2, 2 / std::abs(curve.curvature));
    const double reach = std::min(half, 1 / std::abs(curve.curvature));
    return {curve.GetPoint(from + half) + std::copysign(height / 2, curve.curvature) * TurnLeft(axis), axis,
            reach + margin, height / 2 + margin};
}

OrientedBoxTree::OrientedBoxTree(const std::vector<OrientedBox>& boxes)
{
    std::vector<Node> leaves;
    leaves.reserve(boxes.size());
    for (const OrientedBox& box : boxes)
        leaves.push_back({box, 1, leaves.size()});
    m_nodes.reserve(2 * leaves.size());
    if (!leaves.empty())
        Add(leaves.data(), leaves.data() + leaves.size());
}

// Needs at least one leaf. It reorders the leaves in place, which does no harm as each carries the
// index of its box.
void OrientedBoxTree::Add(Node* first, Node* last)
{
    const std::span leaves(first, last);
    if (leaves.size() == 1)
    {
        m_nodes.push_back(*first);
        return;
    }
    const Point origin = first->box.middle, axis = GetMainAxis(leaves);
    Spread along{axis}, across{TurnLeft(axis)};
    for (const Node& leaf : leaves)
    {
        along.Add(leaf.box, origin);
        across.Add(leaf.box, origin);
    }
    const Point middle = origin + (along.whole.min + along.whole.max) / 2 * along.direction +
                         (across.whole.min + across.whole.max) / 2 * across.direction;
    // A tree of n leaves has 2n - 1 nodes, so 5 leaves make 9. The item of an inner node is never
    // read.
    m_nodes.push_back(
        {{middle, axis, (along.whole.max - along.whole.min) / 2, (across.whole.max - across.whole.min) / 2},
         2 * leaves.size() - 1,
         0});

    const Point direction = (along.GetRoom(leaves.size()) >= across.GetRoom(leaves.size()) ? along : across).direction;
    // Halving by count leaves neither side empty, even if all middles coincide, so the recursion
    // ends.
    Node* const half = first + leaves.size() / 2;
    std::ranges::nth_element(first, half, last, {},
                             [&](const Node& leaf) { return DotProduct(direction, leaf.box.middle); });
    Add(first, half);
    Add(half, last);
}

} // namespace cadcam
