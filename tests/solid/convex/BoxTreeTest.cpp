/*
 * Builds box trees over random polygons with different numbers of threads and checks them from the
 * top down. Walk collects the elements below each child and expects their corners in that child's
 * box, so each corner is tested once per level. The test then compares the visited order between
 * thread counts, moves some corners, refits the tree and walks it again. Elements are named by
 * their index in the polygons, and the order that Build returns leads from places in the tree to
 * those indices.
 */
#include "solid/convex/tree/BoxTree.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <numeric>

using convex::BoxTree;
using convex::BoxTreeChild;
using convex::BoxTreeNode;
using convex::Vector;

namespace
{

using Polygon = std::vector<Vector>;

/// Polygons of up to six corners, one after the other along a wave. Every tenth is large. Many triangles share their
/// longest edge with the next, as in the meshes of hosts.
std::vector<Polygon> MakePolygons(Random& random, int count)
{
    std::vector<Polygon> polygons;
    const auto offset = [&](double size)
    {
        const auto point = random.Point3d<double>(size);
        return Vector{point.x, point.y, point.z};
    };
    for (int i = 0; i < count; ++i)
    {
        const double along = 100.0 * i / count;
        const Vector middle{along, 9 * std::sin(along), 0};
        const double size = i % 10 == 0 ? 3 : 0.1;
        Polygon polygon;
        if (i % 3 == 1)
        {
            // The polygon before has i % 3 == 0 and so is surely a triangle. Its edge from 1 to 2
            // is taken in reverse, which makes both triangles turn the same way, and the new
            // corner lies about opposite to its corner 0.
            const Polygon& last = polygons.back();
            polygon = {last[2], last[1], last[1] + last[2] - last[0] + offset(0.1 * size)};
        }
        else if (i % 3 == 0 || random.Integer(0, 9) > 0)
            polygon = {middle, middle + offset(size), middle + offset(size)};
        else
        {
            // Only polygons with i % 3 == 2 get here, one in ten of them. The first half of the
            // row has at most four corners, the second up to six.
            for (int corners = random.Integer(1, i < count / 2 ? 4 : 6); corners > 0; --corners)
                polygon.push_back(middle + offset(size));
        }
        polygons.push_back(polygon);
    }
    return polygons;
}

/// Visits everything below a child, and expects it in the child's box and in those around it.
class Walk
{
public:
    Walk(const BoxTree& tree, const std::vector<Polygon>& polygons, std::span<const std::uint32_t> order)
        : m_tree(tree), m_polygons(polygons), m_order(order)
    {
        // The whole tree hangs below lane 0 of the top node.
        Visit(tree.GetTop(), 0);
    }

    std::vector<std::uint32_t> visited;

private:
    void Visit(const BoxTreeNode& node, int lane)
    {
        // What is added from here on lies below this child, whether it comes from a leaf or from
        // deeper calls.
        const std::size_t first = visited.size();
        const BoxTreeChild child = node.child[lane];
        if (child.IsNode())
        {
            const BoxTreeNode& below = m_tree[child.GetNode()];
            // Children fill the lanes from the front, so the first missing one ends the node.
            for (int i = 0; i < 4 && !below.child[i].IsMissing(); ++i)
                Visit(below, i);
        }
        else
        {
            for (std::uint32_t i = 0; i < child.GetCount(); ++i)
                visited.push_back(m_order[child.GetFirst() + i]);
        }
        // A failed assertion leaves only this call, and the callers go on. The test therefore asks
        // for fatal failures after each walk.
        ASSERT_GT(visited.size(), first);
        const convex::LaneFrame frame = node.GetFrame();
        const Vector half = node.half.Get(lane);
        const double halves[] = {half.x, half.y, half.z};
        for (std::size_t i = first; i < visited.size(); ++i)
        {
            for (const Vector& corner : m_polygons[visited[i]])
            {
                // The centres of the boxes are relative to the centre of the tree, so both are
                // subtracted.
                const Vector offset = corner - m_tree.GetCentre() - node.centre.Get(lane);
                for (int axis = 0; axis < 3; ++axis)
                    ASSERT_LE(std::abs(Dot(frame.axis[axis].Get(lane), offset)),
                              halves[axis] + BoxTree::rounding * m_tree.GetRadius());
            }
        }
    }

    const BoxTree& m_tree;
    const std::vector<Polygon>& m_polygons;
    std::span<const std::uint32_t> m_order;
};

} // namespace

TEST(BoxTree, HoldsEveryElementOnceAndInAllItsBoxes)
{
    Random random(14);
    for (const int count : {1, 2, 5, 100, 3000, 40'000})
    {
        const auto polygons = MakePolygons(random, count);
        const auto cornersOf = [&](std::uint32_t i) { return std::span<const Vector>(polygons[i]); };
        std::vector<std::uint32_t> all(count);
        std::iota(all.begin(), all.end(), 0);
        std::vector<std::uint32_t> onOneThread;
        // One thread must come first: its order is what the others are compared with.
        for (const int threads : {1, 3, 8})
        {
            SCOPED_TRACE(std::to_string(count) + " elements, threads: " + std::to_string(threads));
            BoxTree tree;
            const auto order = tree.Build(count, cornersOf, threads);
            Walk walk(tree, polygons, order);
            if (HasFatalFailure())
                return;
            if (threads == 1)
                onOneThread = walk.visited;
            EXPECT_EQ(walk.visited, onOneThread);
            // Sorting comes after the comparison of the orders. Sorted, the list equals 0 to count
            // - 1 only if no element is missing or visited twice.
            std::ranges::sort(walk.visited);
            EXPECT_EQ(walk.visited, all);

            auto moved = polygons;
            // Raises one corner of each polygon by up to 1, far more than the 0.1 that scales most
            // of them, so that old boxes wouldn't do.
            for (Polygon& polygon : moved)
                polygon.front().z += random.Number(0, 1);
            // Refit asks by place in the tree, unlike Build, which asks by element; hence the
            // detour through the order.
            tree.Refit(count, [&](std::uint32_t i) { return std::span<const Vector>(moved[order[i]]); });
            Walk(tree, moved, order);
            if (HasFatalFailure())
                return;
        }
    }
}
