#include "solid/convex/tree/BoxTree.h"

#include "solid/convex/tree/BoxTreeItem.h"

#include <algorithm>

namespace convex
{

namespace
{

/// Testing a box costs a fraction of testing an element.
constexpr std::size_t leafSize = 2;

/// Below this depth ranges are halved whatever their boxes, which bounds the depth of the tree.
constexpr int deepest = 40;

/// Neighbouring items and the box around their boxes.
struct Range
{
    std::span<BoxTreeItem> items;
    PackedBox box;

    Range() = default;
    explicit Range(std::span<BoxTreeItem> itsItems) : items(itsItems)
    {
        for (const BoxTreeItem& item : items)
            box.Add(item.box);
    }
};

/// Parts the part with the largest box again until there are four. Returns how many there are.
int PartInFour(Range (&parts)[4], int depth)
{
    int count = 1;
    for (; count < 4; ++count)
    {
        Range* largest = nullptr;
        for (Range& part : std::span(parts, count))
        {
            if (part.items.size() > leafSize && (largest == nullptr || part.box.Area() > largest->box.Area()))
                largest = &part;
        }
        if (largest == nullptr)
            break;
        const std::span<BoxTreeItem> items = largest->items;
        const std::size_t middle = depth > deepest || items.size() <= 2 * leafSize ? Halve(items) : Part(items);
        *largest = Range(items.first(middle));
        parts[count] = Range(items.subspan(middle));
    }
    return count;
}

} // namespace

/// Reads the elements, tells the tree where they lie, and makes or refits its nodes.
class BoxTree::Builder
{
public:
    Builder(BoxTree& tree, std::uint32_t count, const CornersOf& cornersOf) : m_tree(tree)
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
            AddItem(i, cornersOf(i), centre);
        tree.m_box = box;
        tree.m_centre = centre;
        tree.m_radius = radius;
    }

    std::vector<std::uint32_t> Build()
    {
        // No tree has more, and growing step by step would take a third of the time.
        m_tree.m_nodes.reserve(m_items.size() / 2 + 1);
        const Matrix axes = SetBestBox(m_tree.m_top, 0, Range(m_items), {});
        m_tree.m_top.child[0] = MakeNode(m_items, axes, 0);
        std::vector<std::uint32_t> order(m_items.size());
        std::ranges::transform(m_items, order.begin(), &BoxTreeItem::number);
        return order;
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
        BoxTreeItem item{};
        item.number = number;
        item.firstFurther = static_cast<std::uint32_t>(m_furtherCorners.size());
        for (std::size_t i = 0; i < std::max<std::size_t>(corners.size(), 3); ++i)
        {
            const Vector corner = (corners[std::min(i, corners.size() - 1)] - centre) * (1 / m_unit);
            item.box.Add(Packed(corner));
            if (i < 3)
                item.corner[i] = Packed(corner);
            else
                m_furtherCorners.push_back(corner);
        }
        item.furtherCount = static_cast<std::uint32_t>(m_furtherCorners.size()) - item.firstFurther;
        item.area = static_cast<float>(Length(Unpacked(item.GetNormal())) / 2);
        m_items.push_back(item);
    }

    /// The items' boxes lie along the axes.
    BoxTreeChild MakeNode(std::span<BoxTreeItem> items, const Matrix& axes, int depth)
    {
        Range parts[4] = {Range(items)};
        const int count = PartInFour(parts, depth);
        const auto index = static_cast<std::uint32_t>(m_tree.m_nodes.size());
        m_tree.m_nodes.emplace_back();
        BoxTreeNode node;
        for (int lane = 0; lane < count; ++lane)
        {
            const std::span<BoxTreeItem> part = parts[lane].items;
            const Matrix partAxes = SetBestBox(node, lane, parts[lane], axes);
            node.child[lane] = part.size() > leafSize
                                   ? MakeNode(part, partAxes, depth + 1)
                                   : BoxTreeChild::Elements(static_cast<std::uint32_t>(part.data() - m_items.data()),
                                                            static_cast<std::uint32_t>(part.size()));
        }
        m_tree.m_nodes[index] = node;
        return BoxTreeChild::Node(index);
    }

    /// Returns the axes that it has chosen. The range's box lies along the outer ones.
    Matrix SetBestBox(BoxTreeNode& node, int lane, const Range& range, const Matrix& outerAxes)
    {
        // Elements that lie every which way suggest axes that are worse than none.
        constexpr float clearlyLarger = 1.2f;
        const auto fit = [&](const Matrix& axes)
        {
            node.axis[0].Set(lane, axes.column[0]);
            node.axis[1].Set(lane, axes.column[1]);
            return FitBox(node, lane, range.items);
        };
        const Matrix axes = FindAxes(range.items, outerAxes);
        if (fit(axes).Area() <= clearlyLarger * range.box.Area())
            return axes;
        fit(outerAxes);
        return outerAxes;
    }

    /// Along the axes that the node has, exactly as queries will see them. The items' boxes follow.
    PackedBox FitBox(BoxTreeNode& node, int lane, std::span<BoxTreeItem> items) const
    {
        const LaneFrame frame = node.GetFrame();
        const Matrix axes{{frame.axis[0].Get(lane), frame.axis[1].Get(lane), frame.axis[2].Get(lane)}};
        const Matrix rows = Transposed(axes);
        const LaneVector packedRows{Packed(rows.column[0]), Packed(rows.column[1]), Packed(rows.column[2])};
        // Measured from close by, small boxes don't suffer the rounding of large coordinates once more.
        const Lanes origin = items.front().corner[0];
        const auto measure = [&](Lanes corner) { return Dot(packedRows, Spread(corner - origin)); };
        PackedBox box;
        for (BoxTreeItem& item : items)
        {
            PackedBox own;
            for (const Lanes corner : item.corner)
                own.Add(measure(corner));
            for (const Vector& corner : std::span(m_furtherCorners).subspan(item.firstFurther, item.furtherCount))
                own.Add(measure(Packed(corner)));
            item.box = own;
            box.Add(own);
        }
        const Vector low = Unpacked(box.low);
        const Vector high = Unpacked(box.high);
        node.centre.Set(lane, (Unpacked(origin) + axes * ((low + high) * 0.5)) * m_unit);
        node.half.Set(lane, (high - low) * (0.5 * m_unit));
        return box;
    }

    BoxTree& m_tree;
    double m_unit;
    std::vector<BoxTreeItem> m_items;
    std::vector<Vector> m_furtherCorners;
};

std::vector<std::uint32_t> BoxTree::Build(std::uint32_t count, const CornersOf& cornersOf)
{
    *this = BoxTree();
    if (count == 0)
        return {};
    std::vector<std::uint32_t> order = Builder(*this, count, cornersOf).Build();
    m_nodes.shrink_to_fit();
    return order;
}

void BoxTree::Refit(std::uint32_t count, const CornersOf& cornersOf)
{
    if (!IsEmpty())
        Builder(*this, count, cornersOf).Refit(m_top);
}

} // namespace convex
