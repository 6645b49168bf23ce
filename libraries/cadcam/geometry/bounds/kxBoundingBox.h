#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"

namespace cadcam
{

[[noreturn]] void ThrowUninitializedBox();

namespace detail
{

/// Runs a test for every coordinate of a point type until one fails.
template <class T, class Test>
constexpr bool AllAxes(const kxTPoint2d<T>*, Test test)
{
    return test(&kxTPoint2d<T>::x) && test(&kxTPoint2d<T>::y);
}
template <class T, class Test>
constexpr bool AllAxes(const kxTPoint3d<T>*, Test test)
{
    return test(&kxTPoint3d<T>::x) && test(&kxTPoint3d<T>::y) && test(&kxTPoint3d<T>::z);
}

template <class Point>
using Scalar = decltype(Point::x);

} // namespace detail

/// An axis-aligned box; what the boxes of both dimensions share. A box without extent is a valid
/// box; a box is empty when all its fields hold the sentinels of the empty box.
template <class Point>
struct kxBoundingBox
{
    using T = detail::Scalar<Point>;

    Point min;
    Point max;

    constexpr kxBoundingBox()
    {
        ForAxes(
            [this](auto axis)
            {
                min.*axis = GeometryConstants<T>::emptyBox;
                max.*axis = -GeometryConstants<T>::emptyBox;
            });
    }
    /// Spanned by two corners in any order.
    constexpr kxBoundingBox(const Point& p, const Point& q) : min(p), max(p) { Extend(q); }

    constexpr bool operator==(const kxBoundingBox&) const = default;

    constexpr bool IsInitialized() const { return !(*this == kxBoundingBox()); }
    /// "Uninitialized bounding box used" for the empty box.
    void CheckInitialized() const
    {
        if (!IsInitialized())
            ThrowUninitializedBox();
    }

    constexpr void Extend(const Point& point)
    {
        ForAxes(
            [&](auto axis)
            {
                if (point.*axis < min.*axis)
                    min.*axis = point.*axis;
                if (point.*axis > max.*axis)
                    max.*axis = point.*axis;
            });
    }
    constexpr void Extend(const kxBoundingBox& other)
    {
        ForAxes(
            [&](auto axis)
            {
                if (other.min.*axis < min.*axis)
                    min.*axis = other.min.*axis;
                if (other.max.*axis > max.*axis)
                    max.*axis = other.max.*axis;
            });
    }

    /// Zero for the empty box, as the sizes along the axes.
    T GetDiagonal() const { return IsInitialized() ? (max - min).Length() : T(0); }
    constexpr T GetSizeX() const { return GetSize(&Point::x); }
    constexpr T GetSizeY() const { return GetSize(&Point::y); }

    /// Touching boxes overlap; an empty box overlaps nothing.
    constexpr bool Overlaps(const kxBoundingBox& other, T tolerance = 0) const
    {
        return detail::AllAxes(
            &min, [&](auto axis)
            { return !(min.*axis - tolerance > other.max.*axis) && !(other.min.*axis - tolerance > max.*axis); });
    }

protected:
    template <class Action>
    static constexpr void ForAxes(Action action)
    {
        detail::AllAxes(static_cast<const Point*>(nullptr),
                        [&](auto axis)
                        {
                            action(axis);
                            return true;
                        });
    }

    constexpr T GetSize(T Point::*axis) const { return IsInitialized() ? max.*axis - min.*axis : T(0); }

    /// Every minimum less, every maximum plus the amount. A negative extent makes the box empty.
    void InflateBy(const Point& amount)
    {
        CheckInitialized();
        min -= amount;
        max += amount;
        if (!detail::AllAxes(&min, [this](auto axis) { return !(max.*axis < min.*axis); }))
            *this = kxBoundingBox();
    }
};

} // namespace cadcam
