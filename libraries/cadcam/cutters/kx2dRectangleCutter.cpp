/*
 * Tests whether a point lies in the rectangle around the axis, with the border and a tiny relative
 * margin included.
 */
#include "cadcam/cutters/kx2dRectangleCutter.h"

#include <cmath>

namespace intersect
{

using namespace cadcam;

template <class T>
bool kx2dRectangleCutter<T>::IsPointInside(const kxTPoint2d<T>& point) const
{
    constexpr T tolerance = std::is_same_v<T, float> ? T(1e-9) : T(1e-15);
    const kxTPoint2d<T>& start = this->m_axis.GetStartPoint();
    const kxTPoint2d<T> axis = this->m_axis.GetEndPoint() - start;
    const kxTPoint2d<T> vector = point - start;
    // Nothing is divided by the length: for an axis from (0, 0) to (2, 0), half-width 1 and point
    // (1, 1), along is 2 of 4, and both sides of the test across the axis are 2.
    const T along = DotProduct(vector, axis);
    const T whole = axis.SquaredLength();
    const T across = std::abs(this->m_startHalfWidth) * std::sqrt(whole);
    return along + tolerance * whole >= 0 && whole + tolerance * whole >= along &&
           std::abs(CrossProduct(vector, axis)) <= across + tolerance * across;
}

template class kx2dRectangleCutter<float>;
template class kx2dRectangleCutter<double>;

} // namespace intersect
