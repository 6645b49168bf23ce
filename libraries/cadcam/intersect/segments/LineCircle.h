#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace cadcam
{

/// How far rounding may move a point of geometries of a scale.
template <class T>
constexpr T GetRounding(T scale)
{
    return 4 * std::numeric_limits<T>::epsilon() * scale;
}

/// Where an infinite line meets the circle of an arc. Seen from the foot of the centre on the line, not from
/// its start: from far away a quadratic equation loses small circles.
template <class T>
struct LineCircle
{
    LineCircle(const kx2dLine<T>& line, const kx2dArc<T>& arc)
    {
        const kxTPoint2d<T> along = line.GetEndPoint() - line.GetStartPoint();
        const kxTPoint2d<T> toCenter = arc.GetCenter() - line.GetStartPoint();
        length = line.GetLength();
        const T distance = std::abs(CrossProduct(along, toCenter)) / length;
        foot = DotProduct(along, toCenter) / (length * length);
        squaredHalfChord = (arc.GetRadius() - distance) * (arc.GetRadius() + distance);
    }

    /// Parameters on the line, first the one farther from its start. Equal where it touches the circle.
    std::array<T, 2> GetRoots() const
    {
        const T half = std::copysign(std::sqrt(std::max(T(0), squaredHalfChord)) / length, foot);
        return {foot + half, foot - half};
    }

    T length;
    T foot;             ///< the parameter of the point next to the centre
    T squaredHalfChord; ///< negative where the line passes the circle
};

/// What a line cuts from the circle when it leaves it by no more than rounding: half a chord, squared.
template <class T>
constexpr T GetTouch(T radius, T rounding)
{
    return (2 * radius + rounding) * rounding;
}

} // namespace cadcam
