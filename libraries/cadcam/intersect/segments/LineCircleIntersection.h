#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"

namespace cadcam
{

/// Where a line passes a circle, as parameters of the line with t1 <= t2.
template <class T>
struct LineCircleIntersection
{
    bool found = false;
    T t1 = 0;
    T t2 = 0;
};

/// For the line point + t * direction. One without a direction meets nothing.
template <class T>
LineCircleIntersection<T> IntersectLineCircle(const kxTPoint2d<T>& point, const kxTPoint2d<T>& direction,
                                              const kxTPoint2d<T>& center, T radius)
{
    const T a = direction.SquaredLength();
    const T b = 2 * DotProduct(point - center, direction);
    const T c = (point - center).SquaredLength() - radius * radius;
    const T discriminant = b * b - 4 * a * c;
    if (!(discriminant >= 0 && a > 0))
        return {};
    const T root = std::sqrt(discriminant);
    return {true, (-b - root) / (2 * a), (root - b) / (2 * a)};
}

} // namespace cadcam
