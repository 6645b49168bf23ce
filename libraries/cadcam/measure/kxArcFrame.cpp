/*
 * Builds a right-angled pair of radius vectors in the arc's plane and measures turns against it.
 */
#include "cadcam/measure/kxArcFrame.h"

#include "cadcam/measure/kxPlane.h"
#include "misc/units/Angles.h"

namespace cadcam
{

// The normal needs m_center and m_across needs the two vectors before it, so the members must stay
// declared in this order.
template <class T>
kxArcFrame<T>::kxArcFrame(const kx3dArc<T>& arc)
    : m_center(arc.GetCenter()), m_normal(MakePlaneFromNormalAndPoint(arc.GetNormal(), m_center).normal),
      m_start(arc.GetStartVector()), m_across(CrossProduct(m_normal, m_start))
{
}

template <class T>
T kxArcFrame<T>::GetTurn(const kxTPoint3d<T>& vector) const
{
    const T angle = std::atan2(DotProduct(vector, m_across), DotProduct(vector, m_start));
    // atan2 gives angles down to -180, and the modulo brings -90 to 270.
    return measures::FloorModulo<T>(angle * measures::degreesPerRadian<T>, 360);
}

template <class T>
kxTPoint3d<T> kxArcFrame<T>::GetRadiusVector(const kxTPoint3d<T>& vector) const
{
    const kxTPoint2d<T> direction(DotProduct(vector, m_start), DotProduct(vector, m_across));
    return (direction.x * m_start + direction.y * m_across) / direction.Length();
}

template class kxArcFrame<float>;
template class kxArcFrame<double>;

} // namespace cadcam
