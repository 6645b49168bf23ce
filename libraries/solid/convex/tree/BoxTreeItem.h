#pragma once

#include "solid/convex/math/Lanes.h"

#include <cstdint>
#include <limits>
#include <span>

/// What a box tree is built from, and the two decisions that make it good: how to turn the box around some elements,
/// and where to part them. Both are heuristics; no answer of a query depends on them.
namespace convex
{

/// A box by its packed corners, in whatever frame. A new one is empty.
struct PackedBox
{
    Lanes low = Spread(std::numeric_limits<float>::infinity());
    Lanes high = Spread(-std::numeric_limits<float>::infinity());

    void Add(Lanes point) { Add(PackedBox{point, point}); }
    void Add(const PackedBox& other)
    {
        low = Min(low, other.low);
        high = Max(high, other.high);
    }
    /// Twice the middle, which orders as well.
    Lanes Middle() const { return low + high; }
    /// Half the surface, which is how often random queries meet the box.
    float Area() const
    {
        const Lanes size = high - low;
        return size[0] >= 0 ? size[0] * size[1] + size[1] * size[2] + size[2] * size[0] : 0;
    }
};

/// Of packed vectors, in all lanes. The fourth lanes must hold a zero between them.
inline Lanes PackedDot(Lanes a, Lanes b)
{
    const Lanes product = a * b;
    const Lanes sums = product + _mm_shuffle_ps(product, product, _MM_SHUFFLE(2, 3, 0, 1));
    return sums + _mm_shuffle_ps(sums, sums, _MM_SHUFFLE(1, 0, 3, 2));
}

/// An element, in units in which the whole mesh lies within 1 of the origin. Building a tree is mostly moving these
/// about, so one fills a cache line.
class BoxTreeItem
{
public:
    BoxTreeItem() = default;
    /// The first three corners; the last one repeats when there are fewer.
    BoxTreeItem(std::uint32_t number, const Vector (&corners)[3]) : m_number(number)
    {
        for (int i = 0; i < 3; ++i)
        {
            m_values[3 * i] = static_cast<float>(corners[i].x);
            m_values[3 * i + 1] = static_cast<float>(corners[i].y);
            m_values[3 * i + 2] = static_cast<float>(corners[i].z);
        }
    }

    std::uint32_t GetNumber() const { return m_number; }

    /// Packed, with anything finite in the fourth lane.
    Lanes GetCorner(int index) const { return _mm_loadu_ps(m_values + 3 * index); }

    /// The box along the axes of the box that the item was put in last, with anything finite in the fourth lanes.
    PackedBox GetBox() const
    {
        const Lanes high = _mm_loadu_ps(m_values + boxStart + 2);
        return {_mm_loadu_ps(m_values + boxStart), _mm_shuffle_ps(high, high, _MM_SHUFFLE(3, 3, 2, 1))};
    }
    void SetBox(const PackedBox& box)
    {
        _mm_storeu_ps(m_values + boxStart, box.low);
        const Lanes high = _mm_shuffle_ps(box.high, box.high, _MM_SHUFFLE(2, 1, 0, 0));
        _mm_storeu_ps(m_values + boxStart + 2, _mm_move_ss(high, Spread(box.low[2])));
    }

    /// Packed, and twice as long as the area is large.
    Lanes GetNormal() const
    {
        const auto rotated = [](Lanes v) { return _mm_shuffle_ps(v, v, _MM_SHUFFLE(3, 0, 2, 1)); };
        const Lanes a = GetCorner(1) - GetCorner(0);
        const Lanes b = GetCorner(2) - GetCorner(0);
        return rotated(a * rotated(b) - rotated(a) * b);
    }

private:
    static constexpr int boxStart = 9;

    std::uint32_t m_number = 0;
    float m_values[15] = {}; ///< the corners, then the low and the high corner of the box
};

/// Some neighbouring items and the boxes around their boxes and around the middles of these.
struct BoxTreeRange
{
    std::span<BoxTreeItem> items;
    PackedBox box;
    PackedBox middles;

    void Add(const PackedBox& ofItem)
    {
        box.Add(ofItem);
        middles.Add(ofItem.Middle());
    }
};

/// Axes at right angles along which the items fit a box well: the third is the normal of their main face, the others
/// follow its edges. The axes of the box around them all are taken where the items suggest nothing better.
Matrix FindAxes(std::span<const BoxTreeItem> items, const Matrix& outerAxes);

/// Reorders the items into two parts that queries meet as seldom as possible (the surface area heuristic). The range
/// becomes the first of them, and the second is returned.
BoxTreeRange Part(BoxTreeRange& range);
/// The same into parts of equal size.
BoxTreeRange Halve(BoxTreeRange& range);

} // namespace convex
