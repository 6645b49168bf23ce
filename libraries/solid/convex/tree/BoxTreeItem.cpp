#include "solid/convex/tree/BoxTreeItem.h"

#include <algorithm>

namespace convex
{

namespace
{

using Items = std::span<const BoxTreeItem>;

/// Shorter vectors are rounding, or too short for their squares.
constexpr double shortest = 1e-15;

/// Thousands of items tell as much about their common direction as all.
constexpr std::size_t mostLookedAt = 4096;

std::size_t GetStride(Items items)
{
    return 1 + items.size() / mostLookedAt;
}

/// The item whose normal agrees best with those of the others, as far as a sample tells, and the area of all. The
/// sample is drawn by area: two large triangles may matter more than a thousand small ones.
struct Typical
{
    explicit Typical(Items items) : item(&items.front())
    {
        constexpr std::size_t sampleLimit = 8;
        const std::size_t stride = GetStride(items);
        float lengths[mostLookedAt + 1];
        std::size_t count = 0;
        for (std::size_t i = 0; i < items.size(); i += stride)
        {
            const Lanes normal = items[i].GetNormal();
            lengths[count] = Sqrt(PackedDot(normal, normal))[0];
            doubledArea += lengths[count++];
        }

        const double step = doubledArea / double(std::min(count, sampleLimit));
        Lanes normals[sampleLimit];
        const BoxTreeItem* sample[sampleLimit];
        std::size_t sampled = 0;
        double passed = 0;
        for (std::size_t i = 0; i < count; ++i)
        {
            passed += lengths[i];
            for (; sampled < sampleLimit && (double(sampled) + 0.5) * step < passed; ++sampled)
            {
                sample[sampled] = &items[i * stride];
                normals[sampled] = sample[sampled]->GetNormal() * Spread(1 / lengths[i]);
            }
        }

        float best = 0;
        for (std::size_t i = 0; i < sampled; ++i)
        {
            float agreement = 0;
            for (std::size_t k = 0; k < sampled; ++k)
                agreement += std::abs(PackedDot(normals[i], normals[k])[0]);
            if (agreement > best)
            {
                best = agreement;
                item = sample[i];
                normal = normals[i];
            }
        }
    }

    const BoxTreeItem* item;
    Lanes normal{}; ///< of length 1, or 0 where nothing has an area
    double doubledArea = 0;
};

/// The mean normal of the flat face that the typical item lies in; where that is no large face, of all that looks
/// about the same way. One triangle's normal won't do: its rounding, carried across a large face, makes the box thick.
Vector FindNormal(Items items, const Typical& typical)
{
    constexpr float flatCosine = 0.9999f;
    constexpr float alikeCosine = 0.5f;
    constexpr double largeShare = 0.2;
    constexpr std::size_t blockSize = 64; // sums in single precision are exact enough for so many
    Vector flat;
    Vector alike;
    const std::size_t stride = GetStride(items);
    for (std::size_t start = 0; start < items.size(); start += blockSize * stride)
    {
        Lanes flatSum{};
        Lanes alikeSum{};
        for (std::size_t i = start; i < std::min(items.size(), start + blockSize * stride); i += stride)
        {
            const Lanes normal = items[i].GetNormal();
            const Lanes along = PackedDot(normal, typical.normal);
            const Lanes turned = TimesSign(normal, along);
            const Lanes along2 = along * along;
            const Lanes length2 = PackedDot(normal, normal);
            const auto sumIf = [&](Lanes& sum, float cosine)
            { sum += _mm_and_ps(turned, _mm_cmpgt_ps(along2, Spread(cosine * cosine) * length2)); };
            sumIf(alikeSum, alikeCosine);
            sumIf(flatSum, flatCosine);
        }
        flat += Unpacked(flatSum);
        alike += Unpacked(alikeSum);
    }
    return Normalised(Length(flat) > typical.doubledArea * largeShare ? flat : alike);
}

/// What is left of a direction at right angles to the normal. Of one that is nearly the normal that is too little.
constexpr float leastShare = 0.01f;

/// Of four directions the one along which, seen from the normal, the items fit the smallest rectangle. The first one is
/// known to be far from the normal.
int FindBestDirection(Items items, const Vector& normal, Lanes (&directions)[4])
{
    constexpr std::size_t sampleLimit = 256;
    _MM_TRANSPOSE4_PS(directions[0], directions[1], directions[2], directions[3]);
    const LaneVector given{directions[0], directions[1], directions[2]};
    const LaneVector up = Spread(Packed(normal));
    const Lanes height = Dot(given, up);
    const LaneVector flat{given.x - up.x * height, given.y - up.y * height, given.z - up.z * height};
    const Lanes length2 = Dot(flat, flat);
    const Lanes perLength = Spread(1) / Sqrt(Max(length2, Spread(std::numeric_limits<float>::min())));
    const LaneVector along{flat.x * perLength, flat.y * perLength, flat.z * perLength};
    const LaneVector across = Cross(up, along);
    PackedBox lengths;
    PackedBox widths;
    for (std::size_t i = 0; i < items.size(); i += 1 + items.size() / sampleLimit)
    {
        for (int k = 0; k < 3; ++k)
        {
            const LaneVector corner = Spread(items[i].GetCorner(k));
            lengths.Add(Dot(along, corner));
            widths.Add(Dot(across, corner));
        }
    }
    const Lanes area = (lengths.high - lengths.low) * (widths.high - widths.low);
    const int usable = _mm_movemask_ps(_mm_cmpgt_ps(length2, Dot(given, given) * Spread(leastShare)));
    int best = 0;
    for (int i = 1; i < 4; ++i)
    {
        if ((usable >> i & 1) != 0 && area[i] < area[best])
            best = i;
    }
    return best;
}

/// Along which the middles of the items' boxes spread most.
int FindLongestAxis(const PackedBox& middles)
{
    const Lanes extent = middles.high - middles.low;
    const int axis = extent[1] > extent[0] ? 1 : 0;
    return extent[2] > extent[axis] ? 2 : axis;
}

BoxTreeRange MakeRange(std::span<BoxTreeItem> items)
{
    BoxTreeRange range{items, {}, {}};
    for (const BoxTreeItem& item : items)
        range.Add(item.GetBox());
    return range;
}

} // namespace

Matrix FindAxes(Items items, const Matrix& outerAxes)
{
    const Typical typical(items);
    const Vector normal = typical.normal[0] != 0 || typical.normal[1] != 0 || typical.normal[2] != 0
                              ? FindNormal(items, typical)
                              : outerAxes.column[2];

    const Vector* outer = outerAxes.column;
    const Vector& inherited = outer[std::abs(Dot(outer[0], normal)) < std::abs(Dot(outer[1], normal)) ? 0 : 1];
    const BoxTreeItem& item = *typical.item;
    const Lanes corners[] = {item.GetCorner(0), item.GetCorner(1), item.GetCorner(2)};
    const Lanes edges[] = {corners[1] - corners[0], corners[2] - corners[1], corners[0] - corners[2]};
    Lanes directions[] = {Packed(inherited), edges[0], edges[1], edges[2]};
    const int best = FindBestDirection(items, normal, directions);
    const Vector direction = best == 0 ? inherited : Unpacked(edges[best - 1]);
    const Vector first = Normalised(direction - normal * Dot(normal, direction));
    return {{first, Cross(normal, first), normal}};
}

BoxTreeRange Halve(BoxTreeRange& range)
{
    const std::span<BoxTreeItem> items = range.items;
    const int axis = FindLongestAxis(range.middles);
    const std::size_t half = items.size() / 2;
    std::ranges::nth_element(items, items.begin() + half, {},
                             [axis](const BoxTreeItem& item) { return item.GetBox().Middle()[axis]; });
    range = MakeRange(items.first(half));
    return MakeRange(items.subspan(half));
}

BoxTreeRange Part(BoxTreeRange& range)
{
    constexpr int binCount = 16;
    const std::span<BoxTreeItem> items = range.items;
    const int axis = FindLongestAxis(range.middles);
    const float start = range.middles.low[axis];
    const float extent = range.middles.high[axis] - start;
    if (!(extent > shortest))
        return Halve(range);
    const float scale = binCount * 0.9999f / extent;
    const auto binOf = [&](const PackedBox& box) { return static_cast<int>((box.Middle()[axis] - start) * scale); };

    BoxTreeRange bins[binCount];
    std::size_t counts[binCount] = {};
    for (const BoxTreeItem& item : items)
    {
        const PackedBox box = item.GetBox();
        const int bin = binOf(box);
        bins[bin].Add(box);
        ++counts[bin];
    }
    // What lies below each bin, and what from there on.
    BoxTreeRange below[binCount];
    float costBelow[binCount];
    std::size_t sum = 0;
    for (int i = 0; i < binCount - 1; ++i)
    {
        below[i + 1] = below[i];
        below[i + 1].box.Add(bins[i].box);
        below[i + 1].middles.Add(bins[i].middles);
        sum += counts[i];
        costBelow[i + 1] = below[i + 1].box.Area() * static_cast<float>(sum);
    }
    // The first and the last bin aren't empty, so neither part is.
    int cut = binCount / 2;
    float best = std::numeric_limits<float>::infinity();
    sum = 0;
    for (int i = binCount - 1; i > 0; --i)
    {
        if (i < binCount - 1)
        {
            bins[i].box.Add(bins[i + 1].box);
            bins[i].middles.Add(bins[i + 1].middles);
        }
        sum += counts[i];
        const float cost = costBelow[i] + bins[i].box.Area() * static_cast<float>(sum);
        if (cost < best)
        {
            best = cost;
            cut = i;
        }
    }
    const std::size_t secondSize =
        std::ranges::partition(items, [&](const BoxTreeItem& item) { return binOf(item.GetBox()) < cut; }).size();
    range = below[cut];
    range.items = items.first(items.size() - secondSize);
    BoxTreeRange second = bins[cut];
    second.items = items.last(secondSize);
    return second;
}

} // namespace convex
