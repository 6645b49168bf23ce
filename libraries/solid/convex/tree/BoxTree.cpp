#include "solid/convex/tree/BoxTree.h"

#include <algorithm>

namespace convex
{

namespace
{

/// Twice as many elements as this share a leaf only when they can't be parted. Testing a box costs a
/// fraction of testing an element.
constexpr std::uint32_t leafSize = 2;

constexpr int binCount = 16;

/// Below this depth ranges are halved whatever their boxes, which bounds the depth of the tree.
constexpr int deepest = 40;

/// Where a missing child lies.
constexpr float outOfReach = 1e30f;

struct PackedBox
{
    __m128 low = _mm_set1_ps(std::numeric_limits<float>::infinity());
    __m128 high = _mm_set1_ps(-std::numeric_limits<float>::infinity());

    void Add(const __m128& otherLow, const __m128& otherHigh)
    {
        low = _mm_min_ps(low, otherLow);
        high = _mm_max_ps(high, otherHigh);
    }
    /// Half the surface, which is how often random queries meet the box.
    float Area() const
    {
        const __m128 size = high - low;
        return size[0] >= 0 ? size[0] * size[1] + size[1] * size[2] + size[2] * size[0] : 0;
    }
};

} // namespace

/// An element's box in single precision, seen from the centre, with the element's number.
struct BoxTree::Item
{
    __m128 low;
    __m128 high;
    std::uint32_t number;

    /// Twice the middle, which orders as well.
    __m128 Middle() const { return low + high; }
};

struct BoxTree::Range
{
    std::uint32_t first;
    std::uint32_t last;
    PackedBox box;
};

namespace
{

/// Where to part a range so that queries meet as few elements as possible, by the surface of the two
/// boxes for a number of cuts across each axis.
template <class Item>
std::uint32_t Part(Item* items, std::uint32_t count, int depth)
{
    PackedBox middles;
    for (std::uint32_t i = 0; i < count; ++i)
        middles.Add(items[i].Middle(), items[i].Middle());
    const __m128 extent = middles.high - middles.low;
    int axis = extent[1] > extent[0] ? 1 : 0;
    axis = extent[2] > extent[axis] ? 2 : axis;

    const auto halve = [&]
    {
        std::nth_element(items, items + count / 2, items + count,
                         [axis](const Item& a, const Item& b) { return a.Middle()[axis] < b.Middle()[axis]; });
        return count / 2;
    };
    if (!(extent[axis] > 1e-30f) || depth > deepest || count <= 4)
        return halve();

    const float scale = binCount * 0.9999f / extent[axis];
    const float start = middles.low[axis];
    const auto binOf = [&](const Item& item) { return static_cast<int>((item.Middle()[axis] - start) * scale); };

    PackedBox bins[binCount];
    std::uint32_t counts[binCount] = {};
    for (std::uint32_t i = 0; i < count; ++i)
    {
        const int bin = binOf(items[i]);
        bins[bin].Add(items[i].low, items[i].high);
        ++counts[bin];
    }
    float costBelow[binCount];
    PackedBox box;
    std::uint32_t sum = 0;
    for (int i = 0; i < binCount - 1; ++i)
    {
        box.Add(bins[i].low, bins[i].high);
        sum += counts[i];
        costBelow[i + 1] = box.Area() * static_cast<float>(sum);
    }
    int cut = binCount / 2;
    float best = std::numeric_limits<float>::infinity();
    box = PackedBox();
    sum = 0;
    for (int i = binCount - 1; i > 0; --i)
    {
        box.Add(bins[i].low, bins[i].high);
        sum += counts[i];
        const float cost = costBelow[i] + box.Area() * static_cast<float>(sum);
        if (cost < best && sum > 0 && sum < count)
        {
            best = cost;
            cut = i;
        }
    }
    const auto middle = static_cast<std::uint32_t>(
        std::partition(items, items + count, [&](const Item& item) { return binOf(item) < cut; }) - items);
    return middle == 0 || middle == count ? halve() : middle;
}

} // namespace

std::vector<std::uint32_t> BoxTree::Build(const std::vector<AxisBox>& boxes)
{
    m_nodes.clear();
    m_box = AxisBox();
    for (const AxisBox& box : boxes)
        m_box.Add(box);
    m_centre = (m_box.low + m_box.high) * 0.5;

    std::vector<Item> items(boxes.size());
    for (std::size_t i = 0; i < boxes.size(); ++i)
    {
        const Vector low = boxes[i].low - m_centre;
        const Vector high = boxes[i].high - m_centre;
        items[i] = {_mm_setr_ps(RoundedDown(low.x), RoundedDown(low.y), RoundedDown(low.z), 0),
                    _mm_setr_ps(RoundedUp(high.x), RoundedUp(high.y), RoundedUp(high.z), 0),
                    static_cast<std::uint32_t>(i)};
    }
    if (!items.empty())
        MakeNode(items, {0, static_cast<std::uint32_t>(items.size()), {}}, 0);
    m_nodes.shrink_to_fit();

    std::vector<std::uint32_t> order(items.size());
    std::transform(items.begin(), items.end(), order.begin(), [](const Item& item) { return item.number; });
    return order;
}

std::uint32_t BoxTree::MakeNode(std::vector<Item>& items, const Range& range, int depth)
{
    const auto rangeOf = [&items](std::uint32_t first, std::uint32_t last)
    {
        Range part{first, last, {}};
        for (std::uint32_t i = first; i < last; ++i)
            part.box.Add(items[i].low, items[i].high);
        return part;
    };

    // The part with the largest box is parted again until there are four.
    Range parts[4] = {range.last - range.first > leafSize ? range : rangeOf(range.first, range.last)};
    int count = 1;
    while (count < 4)
    {
        int largest = -1;
        for (int i = 0; i < count; ++i)
        {
            const bool divisible = parts[i].last - parts[i].first > leafSize;
            if (divisible && (largest < 0 || parts[i].box.Area() > parts[largest].box.Area()))
                largest = i;
        }
        if (largest < 0)
            break;
        const Range part = parts[largest];
        const std::uint32_t middle = part.first + Part(items.data() + part.first, part.last - part.first, depth);
        parts[largest] = rangeOf(part.first, middle);
        parts[count++] = rangeOf(middle, part.last);
    }

    const auto index = static_cast<std::uint32_t>(m_nodes.size());
    BoxTreeNode node;
    for (int axis = 0; axis < 3; ++axis)
    {
        for (int i = 0; i < 4; ++i)
        {
            node.low[axis][i] = i < count ? parts[i].box.low[axis] : outOfReach;
            node.high[axis][i] = i < count ? parts[i].box.high[axis] : -outOfReach;
        }
    }
    m_nodes.push_back(node);
    for (int i = 0; i < count; ++i)
    {
        const std::uint32_t size = parts[i].last - parts[i].first;
        const BoxTreeChild child = size <= leafSize ? BoxTreeChild::Elements(parts[i].first, size)
                                                    : BoxTreeChild::Node(MakeNode(items, parts[i], depth + 1));
        m_nodes[index].child[i] = child;
    }
    return index;
}

void BoxTree::SetBox(BoxTreeNode& node, int child, const AxisBox& box) const
{
    for (int axis = 0; axis < 3; ++axis)
    {
        node.low[axis][child] = RoundedDown(box.low[axis] - m_centre[axis]);
        node.high[axis][child] = RoundedUp(box.high[axis] - m_centre[axis]);
    }
}

} // namespace convex
