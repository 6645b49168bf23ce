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

/// An element, in units in which the whole mesh lies within 1 of the origin.
struct BoxTreeItem
{
    Lanes corner[3]; ///< the first three; the last one repeats when there are fewer
    PackedBox box;   ///< along the axes of the box that it was put in last
    float area;
    std::uint32_t number;
    /// Where the corners after the third are kept.
    std::uint32_t firstFurther;
    std::uint32_t furtherCount;

    /// Twice as long as the area is large.
    Lanes GetNormal() const
    {
        const auto rotated = [](Lanes v) { return _mm_shuffle_ps(v, v, _MM_SHUFFLE(3, 0, 2, 1)); };
        const Lanes a = corner[1] - corner[0];
        const Lanes b = corner[2] - corner[0];
        return rotated(a * rotated(b) - rotated(a) * b);
    }
};

/// Axes at right angles along which the items fit a box well: the third is the normal of their main face, the others
/// follow its edges. The axes of the box around them all are taken where the items suggest nothing better.
Matrix FindAxes(std::span<const BoxTreeItem> items, const Matrix& outerAxes);

/// Reorders the items into two parts that queries meet as seldom as possible (the surface area heuristic), and returns
/// the size of the first.
std::size_t Part(std::span<BoxTreeItem> items);
/// The same into parts of equal size.
std::size_t Halve(std::span<BoxTreeItem> items);

} // namespace convex
