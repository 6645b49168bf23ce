#pragma once

#include "solid/convex/math/Lanes.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <span>

#include <emmintrin.h>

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

/// An element, or two triangles that make a quadrangle, in units in which the whole mesh lies within 1 of the origin.
class BoxTreeItem
{
public:
    static constexpr int cornerCount = 4;

    BoxTreeItem() = default;
    /// The first four corners; the last one repeats when there are fewer.
    BoxTreeItem(std::uint32_t number, const Vector (&corners)[cornerCount]) : m_number(number)
    {
        for (int i = 0; i < cornerCount; ++i)
        {
            m_values[3 * i] = static_cast<float>(corners[i].x);
            m_values[3 * i + 1] = static_cast<float>(corners[i].y);
            m_values[3 * i + 2] = static_cast<float>(corners[i].z);
        }
    }

    /// Of two triangles the first one's; the second has the next.
    std::uint32_t GetNumber() const { return m_number; }
    std::uint32_t GetElementCount() const { return m_elementCount; }

    /// Takes in the next element, if both are triangles that share their longest edge and lie nearly in one plane.
    /// Returns whether it has.
    bool Join(const BoxTreeItem& next);

    /// Packed, with anything finite in the fourth lane.
    Lanes GetCorner(int index) const { return _mm_loadu_ps(m_values + 3 * index); }

    /// Packed: all sides of a triangle, and three of a quadrangle's.
    Lanes GetSide(int index) const
    {
        const Lanes side = index < 2 ? GetCorner(index + 1) - GetCorner(index) : GetCorner(0) - GetCorner(3);
        return _mm_and_ps(side, _mm_castsi128_ps(_mm_setr_epi32(-1, -1, -1, 0)));
    }
    int GetLongestSide() const;

    /// The box along the axes of the box that the item was put in last, with anything finite in the fourth lanes.
    PackedBox GetBox() const
    {
        const Lanes high = _mm_loadu_ps(m_values + boxStart + 2);
        return {_mm_loadu_ps(m_values + boxStart), _mm_shuffle_ps(high, high, _MM_SHUFFLE(3, 3, 2, 1))};
    }
    /// Twice the middle of the box along one of the axes.
    float GetMiddle(int axis) const { return m_values[boxStart + axis] + m_values[boxStart + 3 + axis]; }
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
        const Lanes a = GetCorner(2) - GetCorner(0);
        const Lanes b = GetCorner(3) - GetCorner(1);
        return rotated(a * rotated(b) - rotated(a) * b);
    }

private:
    static constexpr int boxStart = 3 * cornerCount;

    bool IsTriangle() const { return std::equal(m_values + 6, m_values + 9, m_values + 9); }

    std::uint32_t m_number = 0;
    std::uint32_t m_elementCount = 1;
    float m_values[boxStart + 6] = {}; ///< the corners, then the low and the high corner of the box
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
