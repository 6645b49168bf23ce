/*
 * Computes volume and area from the two radii and the centre distance; the surface mask affects
 * the area alone.
 */
#include "cadcam/geometry/shapes/kxCenterlineShape.h"

#include <cmath>
#include <numbers>

namespace cadcam
{

template <class T>
T kxCenterlineShape<T>::GetVolume() const
{
    // With equal radii the bracket is three times the squared radius, which cancels the 3.
    return GetLength() * std::numbers::pi_v<T> / 3 *
           (m_radius1 * m_radius2 + m_radius1 * m_radius1 + m_radius2 * m_radius2);
}

template <class T>
T kxCenterlineShape<T>::GetSurfaceArea() const
{
    T area = 0;
    if (m_surfaceMask & kxDisc1)
        area += m_radius1 * m_radius1;
    if (m_surfaceMask & kxDisc2)
        area += m_radius2 * m_radius2;
    // The hypotenuse is the slant height: radii 3 and 0 at length 4 give 5.
    if (m_surfaceMask & kxLateralSurface)
        area += (m_radius1 + m_radius2) * std::hypot(m_radius2 - m_radius1, GetLength());
    return std::numbers::pi_v<T> * area;
}

template class kxCenterlineShape<float>;
template class kxCenterlineShape<double>;

} // namespace cadcam
