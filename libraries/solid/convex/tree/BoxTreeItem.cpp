#include "solid/convex/tree/BoxTreeItem.h"

#include <algorithm>

namespace convex
{

namespace
{

using Items = std::span<const BoxTreeItem>;

/// Shorter vectors are rounding, or too short for their squares.
constexpr double shortest = 1e-15;

/// The normals of the items, four side by side. Thousands of items tell as much about their common direction as all.
class Normals
{
public:
    explicit Normals(Items items) : m_stride(1 + items.size() / (4 * groupLimit))
    {
        for (std::size_t i = 0; i < items.size(); ++m_count)
        {
            Lanes normals[4] = {};
            for (Lanes& normal : normals)
            {
                if (i < items.size())
                    normal = items[i].GetNormal();
                i += m_stride;
            }
            _MM_TRANSPOSE4_PS(normals[0], normals[1], normals[2], normals[3]);
            m_x[m_count] = normals[0];
            m_y[m_count] = normals[1];
            m_z[m_count] = normals[2];
        }
    }

    std::size_t GetGroupCount() const { return m_count; }
    LaneVector operator[](std::size_t group) const { return {m_x[group], m_y[group], m_z[group]}; }
    std::size_t GetItem(std::size_t group, int lane) const { return (4 * group + lane) * m_stride; }

private:
    static constexpr std::size_t groupLimit = 1024;

    std::size_t m_stride;
    std::size_t m_count = 0;
    Lanes m_x[groupLimit];
    Lanes m_y[groupLimit];
    Lanes m_z[groupLimit];
};

float Sum(Lanes a)
{
    return a[0] + a[1] + (a[2] + a[3]);
}

/// The item whose normal agrees best with those of the others, as far as a sample tells. The sample is drawn by area:
/// two large triangles may matter more than a thousand small ones.
struct Typical
{
    explicit Typical(const Normals& normals)
    {
        for (std::size_t group = 0; group < normals.GetGroupCount(); ++group)
            doubledArea += Sum(Sqrt(Dot(normals[group], normals[group])));

        constexpr int sampleSize = 8;
        std::size_t items[sampleSize];
        LaneVector sample[sampleSize / 4];
        int count = 0;
        const double step = doubledArea / sampleSize;
        double next = step / 2;
        double passed = 0;
        for (std::size_t group = 0; group < normals.GetGroupCount(); ++group)
        {
            const Lanes lengths = Sqrt(Dot(normals[group], normals[group]));
            const double end = passed + Sum(lengths);
            for (int lane = 0; lane < 4 && next < end; ++lane)
            {
                passed += lengths[lane];
                for (; next < passed && count < sampleSize; next += step, ++count)
                {
                    items[count] = normals.GetItem(group, lane);
                    sample[count / 4].Set(count % 4, Normalised(normals[group].Get(lane)));
                }
            }
            passed = end;
        }

        float best = 0;
        for (int i = 0; i < count; ++i)
        {
            const LaneVector candidate = SpreadLane(sample[i / 4], i % 4);
            const float agreement = Sum(Abs(Dot(candidate, sample[0])) + Abs(Dot(candidate, sample[1])));
            if (agreement > best)
            {
                best = agreement;
                item = items[i];
                normal = candidate;
            }
        }
    }

    std::size_t item = 0;
    LaneVector normal;      ///< of length 1, or 0 where nothing has an area
    double doubledArea = 0; ///< of all
};

/// The normals of the flat face that the typical item lies in, added up; where that is no large face, of all that looks
/// about the same way. One triangle's normal won't do: its rounding, carried across a large face, makes the box thick.
Vector AddNormals(const Normals& normals, const Typical& typical)
{
    constexpr float flatCosine = 0.9999f;
    constexpr float alikeCosine = 0.5f;
    constexpr double largeShare = 0.2;
    constexpr std::size_t blockSize = 16; // sums in single precision are exact enough for so many
    Vector flat;
    Vector alike;
    for (std::size_t start = 0; start < normals.GetGroupCount(); start += blockSize)
    {
        LaneVector flatSum;
        LaneVector alikeSum;
        for (std::size_t group = start; group < std::min(normals.GetGroupCount(), start + blockSize); ++group)
        {
            const LaneVector some = normals[group];
            const Lanes along = Dot(some, typical.normal);
            const Lanes along2 = along * along;
            const Lanes length2 = Dot(some, some);
            const auto sumIf = [&](LaneVector& sum, float cosine)
            {
                const Lanes isIn = _mm_cmpgt_ps(along2, Spread(cosine * cosine) * length2);
                const auto turned = [&](Lanes a) { return _mm_and_ps(TimesSign(a, along), isIn); };
                sum = {sum.x + turned(some.x), sum.y + turned(some.y), sum.z + turned(some.z)};
            };
            sumIf(alikeSum, alikeCosine);
            sumIf(flatSum, flatCosine);
        }
        flat += Vector{Sum(flatSum.x), Sum(flatSum.y), Sum(flatSum.z)};
        alike += Vector{Sum(alikeSum.x), Sum(alikeSum.y), Sum(alikeSum.z)};
    }
    return Length(flat) > typical.doubledArea * largeShare ? flat : alike;
}

/// The first one lies along the direction as far as that is at right angles to the normal.
Matrix MakeAxes(const Vector& normal, const Vector& direction)
{
    const Vector first = Normalised(direction - normal * Dot(normal, direction));
    return {{first, Cross(normal, first), normal}};
}

/// The longest side of a triangle is one of the smallest rectangle around it. Refuses what has next to no area.
bool FindAxes(const BoxTreeItem& item, Matrix& axes)
{
    constexpr double leastArea = 1e-5;
    const Vector side = Unpacked(item.GetSide(item.GetLongestSide()));
    const Vector normal = Unpacked(item.GetNormal());
    const double doubledArea = Length(normal);
    if (!(doubledArea > leastArea * Dot(side, side)))
        return false;
    axes = MakeAxes(normal * (1 / doubledArea), side);
    return true;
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
        for (int k = 0; k < BoxTreeItem::cornerCount; ++k)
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

bool BoxTreeItem::Join(const BoxTreeItem& next)
{
    constexpr float leastCosine = 0.95f;
    if (!IsTriangle() || !next.IsTriangle())
        return false;
    const int side = GetLongestSide();
    const int nextSide = next.GetLongestSide();
    const auto isShared = [&](int corner, int ofNext)
    { return (_mm_movemask_ps(_mm_cmpeq_ps(GetCorner(corner), next.GetCorner(ofNext % 3))) & 0b111) == 0b111; };
    if (!isShared(side, nextSide + 1) || !isShared((side + 1) % 3, nextSide))
        return false;
    const Lanes normal = GetNormal();
    const Lanes nextNormal = next.GetNormal();
    const float along = PackedDot(normal, nextNormal)[0];
    if (!(along > 0 && along * along > leastCosine * leastCosine * PackedDot(normal, normal)[0] *
                                           PackedDot(nextNormal, nextNormal)[0]))
        return false;

    const Lanes ring[] = {GetCorner(side), next.GetCorner((nextSide + 2) % 3), GetCorner((side + 1) % 3),
                          GetCorner((side + 2) % 3)};
    // Each one's fourth lane is written over.
    for (int i = 0; i < cornerCount; ++i)
        _mm_storeu_ps(m_values + 3 * i, ring[i]);
    ++m_elementCount;
    return true;
}

int BoxTreeItem::GetLongestSide() const
{
    int longest = 0;
    float length2 = 0;
    for (int i = 0; i < 3; ++i)
    {
        const Lanes side = GetSide(i);
        const float other2 = PackedDot(side, side)[0];
        if (other2 <= length2)
            continue;
        longest = i;
        length2 = other2;
    }
    return longest;
}

Matrix FindAxes(Items items, const Matrix& outerAxes)
{
    if (Matrix axes; items.size() == 1 && FindAxes(items.front(), axes))
        return axes;
    const Normals normals(items);
    const Typical typical(normals);
    const Vector sum = AddNormals(normals, typical);
    const Vector normal = Length(sum) > 0 ? Normalised(sum) : outerAxes.column[2];

    const Vector* outer = outerAxes.column;
    const Vector& inherited = outer[std::abs(Dot(outer[0], normal)) < std::abs(Dot(outer[1], normal)) ? 0 : 1];
    const BoxTreeItem& item = items[typical.item];
    Lanes directions[] = {Packed(inherited), item.GetSide(0), item.GetSide(1), item.GetSide(2)};
    const int best = FindBestDirection(items, normal, directions);
    return MakeAxes(normal, best == 0 ? inherited : Unpacked(item.GetSide(best - 1)));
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
    constexpr int mostBins = 16;
    constexpr std::size_t itemsPerBin = 2;
    const std::span<BoxTreeItem> items = range.items;
    const int binCount = static_cast<int>(std::min<std::size_t>(items.size() / itemsPerBin, mostBins));
    const int axis = FindLongestAxis(range.middles);
    const float start = range.middles.low[axis];
    const float extent = range.middles.high[axis] - start;
    if (!(extent > shortest))
        return Halve(range);
    const float scale = static_cast<float>(binCount) * 0.9999f / extent;
    const auto binOf = [&](const BoxTreeItem& item)
    { return static_cast<int>((item.GetMiddle(axis) - start) * scale); };

    BoxTreeRange bins[mostBins];
    float counts[mostBins] = {};
    for (const BoxTreeItem& item : items)
    {
        const int bin = binOf(item);
        bins[bin].Add(item.GetBox());
        ++counts[bin];
    }
    // The first and the last bin aren't empty, so neither part is.
    float costAbove[mostBins];
    BoxTreeRange second;
    float count = 0;
    for (int i = binCount - 1; i > 0; --i)
    {
        second.box.Add(bins[i].box);
        count += counts[i];
        costAbove[i] = second.box.Area() * count;
    }
    int cut = binCount / 2;
    float best = std::numeric_limits<float>::infinity();
    BoxTreeRange first;
    count = 0;
    for (int i = 1; i < binCount; ++i)
    {
        first.box.Add(bins[i - 1].box);
        count += counts[i - 1];
        const float cost = first.box.Area() * count + costAbove[i];
        if (cost < best)
        {
            best = cost;
            cut = i;
        }
    }
    const auto merge = [&](int from, int to)
    {
        BoxTreeRange part;
        for (int i = from; i < to; ++i)
        {
            part.box.Add(bins[i].box);
            part.middles.Add(bins[i].middles);
        }
        return part;
    };
    range = merge(0, cut);
    second = merge(cut, binCount);
    second.items = std::ranges::partition(items, [&](const BoxTreeItem& item) { return binOf(item) < cut; });
    range.items = items.first(items.size() - second.items.size());
    return second;
}

} // namespace convex
