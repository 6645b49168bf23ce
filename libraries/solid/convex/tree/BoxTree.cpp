#include "solid/convex/tree/BoxTree.h"

#include "platform/ParallelFor.h"
#include "solid/convex/tree/BoxTreeItem.h"

#include <algorithm>

namespace convex
{

namespace
{

/// Testing a box costs a fraction of testing an element.
constexpr std::size_t leafSize = 2;

/// From so many elements on it counts how long the tree takes to build: neighbouring triangles are joined, which halves
/// the work, and threads share it. For small meshes the tree is better that finds its pairs itself.
constexpr std::uint32_t largeMesh = 20'000;

bool IsLeaf(std::span<const BoxTreeItem> items)
{
    return items.size() == 1 ||
           (items.size() == leafSize && items[0].GetElementCount() + items[1].GetElementCount() == leafSize);
}

/// Below this depth ranges are halved whatever their boxes, which bounds the depth of the tree.
constexpr int deepest = 40;

/// Parts the part with the largest box again until there are four. Returns how many there are.
int PartInFour(BoxTreeRange (&parts)[4], int depth)
{
    int count = 1;
    for (; count < 4; ++count)
    {
        BoxTreeRange* largest = nullptr;
        for (BoxTreeRange& part : std::span(parts, count))
        {
            if (!IsLeaf(part.items) && (largest == nullptr || part.box.Area() > largest->box.Area()))
                largest = &part;
        }
        if (largest == nullptr)
            break;
        parts[count] = depth > deepest || largest->items.size() <= 2 * leafSize ? Halve(*largest) : Part(*largest);
    }
    return count;
}

} // namespace

/// Reads the elements, tells the tree where they lie, and makes or refits its nodes.
class BoxTree::Builder
{
public:
    Builder(BoxTree& tree, std::uint32_t count, const CornersOf& cornersOf, bool joinTriangles = false) : m_tree(tree)
    {
        m_items.reserve(count);
        AxisBox box;
        for (std::uint32_t i = 0; i < count; ++i)
        {
            for (const Vector& corner : cornersOf(i))
                box.Add(corner);
        }
        const Vector centre = (box.low + box.high) * 0.5;
        const double radius = Length(box.high - centre);
        // A power of two, so that scaling rounds nothing.
        m_unit = std::isnormal(radius) ? std::ldexp(2.0, std::ilogb(radius)) : 1;
        for (std::uint32_t i = 0; i < count; ++i)
        {
            AddItem(i, cornersOf(i), centre);
            if (joinTriangles && i > 0 && m_furtherCorners.empty() && m_items.end()[-2].Join(m_items.back()))
                m_items.pop_back();
        }
        tree.m_box = box;
        tree.m_centre = centre;
        tree.m_radius = radius;
    }

    platform::LargeVector<std::uint32_t> Build(std::uint32_t count, int threads)
    {
        // Few trees have more.
        m_tree.m_nodes.reserve(count / 4 + 1);
        Branch all{FitBox(m_tree.m_top, 0, {}, m_items)};
        all.axes = SetBestBox(m_tree.m_top, 0, all.range, {});
        std::vector<Branch> later;
        m_tree.m_top.child[0] = MakeNode(m_tree.m_nodes, all, count < largeMesh ? nullptr : &later);
        MakeBranches(later, threads);
        return NumberElements(count);
    }

    /// Returns the items below the node.
    std::span<BoxTreeItem> Refit(BoxTreeNode& node)
    {
        BoxTreeItem* first = m_items.data() + m_items.size();
        std::size_t count = 0;
        for (int lane = 0; lane < 4 && !node.child[lane].IsMissing(); ++lane)
        {
            const BoxTreeChild child = node.child[lane];
            const std::span<BoxTreeItem> items = child.IsNode()
                                                     ? Refit(m_tree.m_nodes[child.GetNode()])
                                                     : std::span(m_items).subspan(child.GetFirst(), child.GetCount());
            FitBox(node, lane, items);
            first = std::min(first, items.data());
            count += items.size();
        }
        return {first, count};
    }

private:
    void AddItem(std::uint32_t number, std::span<const Vector> corners, const Vector& centre)
    {
        const std::size_t last = corners.size() - 1;
        const auto scaled = [&](std::size_t i) { return (corners[std::min(i, last)] - centre) * (1 / m_unit); };
        m_items.emplace_back(number, (const Vector(&)[4]){scaled(0), scaled(1), scaled(2), scaled(3)});
        for (std::size_t i = BoxTreeItem::cornerCount; i <= last; ++i)
            m_furtherCorners.emplace_back(number, Packed(scaled(i)));
    }

    /// A node to be made.
    struct Branch
    {
        BoxTreeRange range; ///< its boxes lie along the axes
        Matrix axes = {};
        int depth = 0;
        std::uint32_t parent = 0;
        int lane = 0; ///< of the parent
    };

    /// Makes all below the node, too, but for the small branches, where these are wanted in a list.
    BoxTreeChild MakeNode(Nodes& nodes, const Branch& branch, std::vector<Branch>* later) const
    {
        constexpr std::size_t fewestBranches = 32;
        BoxTreeRange parts[4] = {branch.range};
        const int count = PartInFour(parts, branch.depth);
        const auto index = static_cast<std::uint32_t>(nodes.size());
        nodes.emplace_back();
        BoxTreeNode node;
        for (int lane = 0; lane < count; ++lane)
        {
            BoxTreeRange& part = parts[lane];
            const Matrix axes = SetBestBox(node, lane, part, branch.axes);
            const Branch below{part, axes, branch.depth + 1, index, lane};
            if (IsLeaf(part.items))
                node.child[lane] =
                    BoxTreeChild::Elements(static_cast<std::uint32_t>(part.items.data() - m_items.data()),
                                           static_cast<std::uint32_t>(part.items.size()));
            else if (later != nullptr && part.items.size() <= m_items.size() / fewestBranches)
                later->push_back(below);
            else
                node.child[lane] = MakeNode(nodes, below, later);
        }
        nodes[index] = node;
        return BoxTreeChild::Node(index);
    }

    /// The nodes' order doesn't depend on the number of threads.
    void MakeBranches(const std::vector<Branch>& branches, int threads)
    {
        Nodes& nodes = m_tree.m_nodes;
        const auto childOf = [&](const Branch& branch) -> BoxTreeChild&
        { return nodes[branch.parent].child[branch.lane]; };
        if (threads <= 1)
        {
            for (const Branch& branch : branches)
            {
                const BoxTreeChild child = MakeNode(nodes, branch, nullptr);
                childOf(branch) = child;
            }
            return;
        }
        std::vector<Nodes> made(branches.size());
        platform::ParallelFor(branches.size(), threads, 1,
                              [&](std::size_t i) { MakeNode(made[i], branches[i], nullptr); });
        for (std::size_t i = 0; i < branches.size(); ++i)
        {
            const auto first = static_cast<std::uint32_t>(nodes.size());
            childOf(branches[i]) = BoxTreeChild::Node(first);
            for (BoxTreeNode& node : made[i])
            {
                for (BoxTreeChild& child : node.child)
                {
                    if (child.IsNode())
                        child = BoxTreeChild::Node(first + child.GetNode());
                }
                nodes.push_back(node);
            }
        }
    }

    /// Until now the leaves go by items. Returns the elements in their new order.
    platform::LargeVector<std::uint32_t> NumberElements(std::uint32_t count)
    {
        platform::LargeVector<std::uint32_t> order;
        order.reserve(count);
        platform::LargeVector<std::uint32_t> starts;
        starts.reserve(m_items.size() + 1);
        for (const BoxTreeItem& item : m_items)
        {
            starts.push_back(static_cast<std::uint32_t>(order.size()));
            for (std::uint32_t i = 0; i < item.GetElementCount(); ++i)
                order.push_back(item.GetNumber() + i);
        }
        starts.push_back(count);
        for (BoxTreeNode& node : m_tree.m_nodes)
        {
            for (BoxTreeChild& child : node.child)
            {
                if (child.IsMissing() || child.IsNode())
                    continue;
                const std::uint32_t first = starts[child.GetFirst()];
                child = BoxTreeChild::Elements(first, starts[child.GetFirst() + child.GetCount()] - first);
            }
        }
        return order;
    }

    /// Returns the axes that it has chosen. The range's boxes lie along the outer ones, and then along these.
    Matrix SetBestBox(BoxTreeNode& node, int lane, BoxTreeRange& range, const Matrix& outerAxes) const
    {
        // Elements that lie every which way suggest axes that are worse than none.
        constexpr float clearlyLarger = 1.2f;
        const float outerArea = range.box.Area();
        const Matrix axes = FindAxes(range.items, outerAxes);
        range = FitBox(node, lane, axes, range.items);
        if (range.box.Area() <= clearlyLarger * outerArea)
            return axes;
        range = FitBox(node, lane, outerAxes, range.items);
        return outerAxes;
    }

    BoxTreeRange FitBox(BoxTreeNode& node, int lane, const Matrix& axes, std::span<BoxTreeItem> items) const
    {
        node.axis[0].Set(lane, axes.column[0]);
        node.axis[1].Set(lane, axes.column[1]);
        return FitBox(node, lane, items);
    }

    /// Along the axes that the node has, exactly as queries will see them. The items' boxes follow.
    BoxTreeRange FitBox(BoxTreeNode& node, int lane, std::span<BoxTreeItem> items) const
    {
        const LaneFrame frame = node.GetFrame();
        const Matrix axes{{frame.axis[0].Get(lane), frame.axis[1].Get(lane), frame.axis[2].Get(lane)}};
        const Matrix rows = Transposed(axes);
        const LaneVector packedRows{Packed(rows.column[0]), Packed(rows.column[1]), Packed(rows.column[2])};
        // Measured from close by, small boxes don't suffer the rounding of large coordinates once more.
        const Lanes origin = items.front().GetCorner(0);
        const auto measure = [&](Lanes corner) { return Dot(packedRows, Spread(corner - origin)); };
        BoxTreeRange range{items, {}, {}};
        for (BoxTreeItem& item : items)
        {
            PackedBox box;
            for (int i = 0; i < BoxTreeItem::cornerCount; ++i)
                box.Add(measure(item.GetCorner(i)));
            if (!m_furtherCorners.empty())
            {
                for (const auto& [number, corner] :
                     std::ranges::equal_range(m_furtherCorners, item.GetNumber(), {}, &FurtherCorner::number))
                    box.Add(measure(corner));
            }
            item.SetBox(box);
            range.Add(box);
        }
        const Vector low = Unpacked(range.box.low);
        const Vector high = Unpacked(range.box.high);
        node.centre.Set(lane, (Unpacked(origin) + axes * ((low + high) * 0.5)) * m_unit);
        node.half.Set(lane, (high - low) * (0.5 * m_unit));
        return range;
    }

    /// The fifth corner of a polygon, and those after it.
    struct FurtherCorner
    {
        std::uint32_t number; ///< of the element
        Lanes corner;
    };

    BoxTree& m_tree;
    double m_unit;
    platform::LargeVector<BoxTreeItem> m_items;
    std::vector<FurtherCorner> m_furtherCorners; ///< by the elements' numbers
};

platform::LargeVector<std::uint32_t> BoxTree::Build(std::uint32_t count, const CornersOf& cornersOf, int threads)
{
    *this = BoxTree();
    if (count == 0)
        return {};
    platform::LargeVector<std::uint32_t> order =
        Builder(*this, count, cornersOf, count >= largeMesh).Build(count, threads);
    // The end of a large array was never touched, and so takes no memory.
    if (m_nodes.capacity() * sizeof(BoxTreeNode) < platform::leastLargeSize)
        m_nodes.shrink_to_fit();
    return order;
}

void BoxTree::Refit(std::uint32_t count, const CornersOf& cornersOf)
{
    if (!IsEmpty())
        Builder(*this, count, cornersOf).Refit(m_top);
}

} // namespace convex
