/*
 * Trims one line or arc against an inflated cutter: cuts it where it meets the border, then tests
 * the middle of every stretch between two neighbouring cuts.
 */
#include "cadcam/cutters/kx2dCutter.h"

#include "cadcam/measure/kxGeometryEvaluator.h"

namespace intersect
{

template <class T>
template <class Geometry>
void kx2dGeometryInflatedCutter<T>::Cut(const Geometry& geometry)
{
    auto& kept = this->m_keptIntervals;
    kept.clear();
    if (IsOnBoundary(geometry))
    {
        kept = {0, 1};
        return;
    }
    const std::vector<T> borders = GetIntersectionParameters(geometry);
    for (std::size_t i = 1; i < borders.size(); ++i)
    {
        const T middle = (borders[i - 1] + borders[i]) * T(0.5);
        if (IsPointInside(cadcam::kxGeometryEvaluator::GetPointFromParameter(geometry, middle)))
            continue;
        // Stretches that touch become one interval: with borders 0, 0.3, 0.5, 1 and only the last
        // stretch inside, {0, 0.3} grows to {0, 0.5}.
        if (!kept.empty() && kept.back() == borders[i - 1])
            kept.back() = borders[i];
        else
            kept.insert(kept.end(), {borders[i - 1], borders[i]});
    }
}

template class kx2dGeometryInflatedCutter<float>;
template class kx2dGeometryInflatedCutter<double>;

} // namespace intersect
