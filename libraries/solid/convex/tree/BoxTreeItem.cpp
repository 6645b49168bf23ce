#include "solid/convex/tree/BoxTreeItem.h"

#include <algorithm>

namespace convex
{

namespace
{

using Items = std::span<const BoxTreeItem>;

/// Shorter vectors are rounding, or too short for their squares.
constexpr double shortest = 1e-15;

float PackedDot(Lanes a, Lanes b)
{
    const Lanes product = a * b;
    return product[0] + product[1] + product[2];
}

/// The item whose normal agrees best with those of the others, as far as a sample tells. The sample is drawn by area:
/// two large triangles may matter more than a thousand small ones.
const BoxTreeItem& FindTypical(Items items, double area)
{
    constexpr std::size_t sampleLimit = 8;
    const double step = area / double(std::min(items.size(), sampleLimit));
    const BoxTreeItem* sample[sampleLimit];
    Lanes normals[sampleLimit];
    std::size_t count = 0;
    double passed = 0;
    for (const BoxTreeItem& item : items)
    {
        passed += item.area;
        for (; count < sampleLimit && (double(count) + 0.5) * step < passed; ++count)
        {
            sample[count] = &item;
            normals[count] = item.GetNormal() * Spread(0.5f / item.area);
        }
    }

    const BoxTreeItem* typical = &items.front();
    float best = 0;
    for (std::size_t i = 0; i < count; ++i)
    {
        float agreement = 0;
        for (std::size_t k = 0; k < count; ++k)
            agreement += std::abs(PackedDot(normals[i], normals[k]));
        if (agreement > best)
        {
            best = agreement;
            typical = sample[i];
        }
    }
    return *typical;
}

/// The mean normal of the flat face that the typical item lies in; where that is no large face, of all that looks
/// about the same way. One triangle's normal won't do: its rounding, carried across a large face, makes the box thick.
Vector FindNormal(Items items, const BoxTreeItem& typical, double area)
{
    constexpr float flatCosine = 0.9999f;
    constexpr float alikeCosine = 0.5f;
    constexpr double largeShare = 0.2;
    const Lanes guess = typical.GetNormal() * Spread(0.5f / typical.area);
    Vector flat;
    Vector alike;
    for (const BoxTreeItem& item : items)
    {
        const Lanes normal = item.GetNormal();
        const float along = PackedDot(normal, guess);
        const Vector turned = Unpacked(along < 0 ? -normal : normal);
        if (std::abs(along) > 2 * item.area * alikeCosine)
            alike += turned;
        if (std::abs(along) > 2 * item.area * flatCosine)
            flat += turned;
    }
    return Normalised(Length(flat) > 2 * area * largeShare ? flat : alike);
}

/// Of four directions across the normal the one along which the items fit the smallest rectangle.
Vector FindBestDirection(Items items, const Vector& normal, const Vector (&directions)[4])
{
    constexpr std::size_t sampleLimit = 256;
    LaneVector along;
    for (int i = 0; i < 4; ++i)
        along.Set(i, directions[i]);
    const LaneVector across = Cross(Spread(Packed(normal)), along);
    PackedBox lengths;
    PackedBox widths;
    for (std::size_t i = 0; i < items.size(); i += 1 + items.size() / sampleLimit)
    {
        for (const Lanes corner : items[i].corner)
        {
            lengths.Add(Dot(along, Spread(corner)));
            widths.Add(Dot(across, Spread(corner)));
        }
    }
    const Lanes length = lengths.high - lengths.low;
    const Lanes width = widths.high - widths.low;
    const Lanes area = length * width;
    int best = 0;
    for (int i = 1; i < 4; ++i)
    {
        if (area[i] < area[best])
            best = i;
    }
    return directions[best];
}

/// Along which the middles of the items' boxes spread most.
int FindLongestAxis(Items items, PackedBox& middles)
{
    for (const BoxTreeItem& item : items)
        middles.Add(item.box.Middle());
    const Lanes extent = middles.high - middles.low;
    const int axis = extent[1] > extent[0] ? 1 : 0;
    return extent[2] > extent[axis] ? 2 : axis;
}

} // namespace

Matrix FindAxes(Items items, const Matrix& outerAxes)
{
    double area = 0;
    for (const BoxTreeItem& item : items)
        area += item.area;
    const BoxTreeItem& typical = FindTypical(items, area);
    const Vector normal = typical.area > shortest ? FindNormal(items, typical, area) : outerAxes.column[2];

    const auto flattened = [&](const Vector& v, const Vector& otherwise)
    {
        // Of a vector that is nearly the normal too little is left to be at right angles to it.
        constexpr double leastShare = 0.01;
        const Vector flat = v - normal * Dot(normal, v);
        const double length2 = Dot(flat, flat);
        return length2 > leastShare * Dot(v, v) && length2 > shortest * shortest ? flat * (1 / std::sqrt(length2))
                                                                                 : otherwise;
    };
    const Vector* outer = outerAxes.column;
    const Vector inherited =
        flattened(outer[std::abs(Dot(outer[0], normal)) < std::abs(Dot(outer[1], normal)) ? 0 : 1], {});
    const auto edge = [&](int from, int to)
    { return flattened(Unpacked(typical.corner[to] - typical.corner[from]), inherited); };
    const Vector first = FindBestDirection(items, normal, {inherited, edge(0, 1), edge(1, 2), edge(2, 0)});
    return {{first, Cross(normal, first), normal}};
}

std::size_t Halve(std::span<BoxTreeItem> items)
{
    PackedBox middles;
    const int axis = FindLongestAxis(items, middles);
    const std::size_t half = items.size() / 2;
    std::ranges::nth_element(items, items.begin() + half, {},
                             [axis](const BoxTreeItem& item) { return item.box.Middle()[axis]; });
    return half;
}

std::size_t Part(std::span<BoxTreeItem> items)
{
    constexpr int binCount = 16;
    PackedBox middles;
    const int axis = FindLongestAxis(items, middles);
    const float start = middles.low[axis];
    const float extent = middles.high[axis] - start;
    if (!(extent > shortest))
        return Halve(items);
    const float scale = binCount * 0.9999f / extent;
    const auto binOf = [&](const BoxTreeItem& item)
    { return static_cast<int>((item.box.Middle()[axis] - start) * scale); };

    PackedBox bins[binCount];
    std::size_t counts[binCount] = {};
    for (const BoxTreeItem& item : items)
    {
        const int bin = binOf(item);
        bins[bin].Add(item.box);
        ++counts[bin];
    }
    float costBelow[binCount];
    PackedBox box;
    std::size_t sum = 0;
    for (int i = 0; i < binCount - 1; ++i)
    {
        box.Add(bins[i]);
        sum += counts[i];
        costBelow[i + 1] = box.Area() * static_cast<float>(sum);
    }
    // The first and the last bin aren't empty, so neither part is.
    int cut = binCount / 2;
    float best = std::numeric_limits<float>::infinity();
    box = PackedBox();
    sum = 0;
    for (int i = binCount - 1; i > 0; --i)
    {
        box.Add(bins[i]);
        sum += counts[i];
        const float cost = costBelow[i] + box.Area() * static_cast<float>(sum);
        if (cost < best)
        {
            best = cost;
            cut = i;
        }
    }
    return items.size() -
           std::ranges::partition(items, [&](const BoxTreeItem& item) { return binOf(item) < cut; }).size();
}

} // namespace convex
