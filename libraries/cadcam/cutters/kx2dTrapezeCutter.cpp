#include "cadcam/cutters/kx2dTrapezeCutter.h"

#include <cmath>

namespace intersect
{

using namespace cadcam;

template <class T>
bool kx2dTrapezeCutter<T>::IsPointInside(const kxTPoint2d<T>& point) const
{
    constexpr T tolerance = GeometryConstants<T>::relativeTolerance;
    const kxTPoint2d<T>& start = this->m_axis.GetStartPoint();
    const kxTPoint2d<T> axis = this->m_axis.GetEndPoint() - start;
    const T length = axis.Length();
    const T along = DotProduct(point - start, axis) / length;
    const T across = std::abs(CrossProduct(point - start, axis)) / length;
    // The sides run at a slope against the axis, so they are nearer than they are across it.
    const T slope = (this->m_endHalfWidth - this->m_startHalfWidth) / length;
    const T toSide = (std::abs(this->m_startHalfWidth + slope * along) - across) / std::sqrt(1 + slope * slope);
    return along > tolerance && length - along > tolerance && toSide > tolerance;
}

template class kx2dTrapezeCutter<float>;
template class kx2dTrapezeCutter<double>;

} // namespace intersect
