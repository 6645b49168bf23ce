/*
 * Walks a polyline in order and reports each segment that changes height to a virtual handler, as
 * a cylinder or as a cone.
 */
#include "cadcam/profiles/kxProfileToShapeIf.h"

#include <cmath>

namespace cadcam
{

template <class T>
void kxProfileToShapeIf<T>::Convert(const kx2dPolyLine<T>& profile)
{
    constexpr T smallestStep = 1e-6f;
    const auto& points = profile.GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const kxTPoint2d<T>& start = points[i - 1];
        const kxTPoint2d<T> step = points[i] - start;
        if (std::abs(step.y) <= smallestStep)
            continue;
        // From (2, 0) to (2, 5) comes OnCylinder(2, 5, 0), and on to (1, 7) comes OnCone(2, 1, 2,
        // 5).
        if (std::abs(step.x) <= smallestStep)
            OnCylinder(start.x, step.y, start.y);
        else
            OnCone(start.x, points[i].x, step.y, start.y);
    }
}

template class kxProfileToShapeIf<float>;
template class kxProfileToShapeIf<double>;

} // namespace cadcam
