#include "cadcam/geodef/kxTHelix.h"

#include "cadcam/geodef/kxTCSijkGetter.h"
#include "cadcam/geometry/algebra/GeometryConstants.h"

#include <cmath>

namespace geoDef
{

namespace
{

template <class T>
constexpr T tolerance = cadcam::GeometryConstants<T>::relativeTolerance;

template <class T>
misc::kxAutoPointer<kxTAbstractCoordSystem3d<T>> CompleteAxes(const kxTAbstractCoordSystem3d<T>& system)
{
    const kxTCSijkGetter<T> axes(system);
    return CreateCoordSystem(axes.GetOrigin(), axes.GetI(), axes.GetJ(), axes.GetK());
}

} // namespace

template <class T>
bool kxTHelixBase<T>::operator==(const kxTHelixBase& other) const
{
    return std::abs(m_radius - other.m_radius) <= tolerance<T> &&
           std::abs(m_heightPerRadian - other.m_heightPerRadian) <= tolerance<T> &&
           std::abs(m_sweepAngle - other.m_sweepAngle) <= tolerance<T>;
}

template <class T, class CS>
kxTHelix<T, CS>::kxTHelix(const kxTArcCircle<T, CS>& arc, T heightPerRadian, const Parent& parent)
    : kxTHelix({arc.GetBaseGeometry().GetRadius(), arc.GetBaseGeometry().GetSweepAngle(), heightPerRadian},
               *CompleteAxes<T>(arc.GetCoordSystem()), parent)
{
}

template <class T, class CS>
typename kxTHelix<T, CS>::Vector kxTHelix<T, CS>::GetPointAtAngle(T angle) const
{
    const kxTHelixBase<T>& base = this->GetBaseGeometry();
    return this->ToGlobal(base.GetRadius() * std::cos(angle), base.GetRadius() * std::sin(angle),
                          base.GetHeightPerRadian() * angle);
}

template <class T, class CS>
bool kxTHelix<T, CS>::operator==(const kxTHelix& other) const
{
    if (this == &other)
        return true;
    const kxTCSijkGetter<T> axes(this->GetCoordSystem());
    const kxTCSijkGetter<T> others(other.GetCoordSystem());
    const auto agree = [](const Vector& a, const Vector& b) { return (a - b).SquaredLength() <= tolerance<T>; };
    return agree(axes.GetI(), others.GetI()) && agree(axes.GetJ(), others.GetJ()) &&
           agree(axes.GetK(), others.GetK()) && agree(axes.GetOrigin(), others.GetOrigin()) &&
           this->GetBaseGeometry() == other.GetBaseGeometry();
}

template <class T, class CS>
bool kxTHelix<T, CS>::IsEqual(const kxTHelix& other, T distanceTolerance, T cosineTolerance) const
{
    if (this == &other)
        return true;
    const kxTCSijkGetter<T> axes(this->GetCoordSystem());
    const kxTCSijkGetter<T> others(other.GetCoordSystem());
    return axes.GetI().Dot(others.GetI()) > cosineTolerance && axes.GetJ().Dot(others.GetJ()) > cosineTolerance &&
           axes.GetK().Dot(others.GetK()) > cosineTolerance &&
           (axes.GetOrigin() - others.GetOrigin()).SquaredLength() <= distanceTolerance * distanceTolerance &&
           this->GetBaseGeometry() == other.GetBaseGeometry();
}

template class kxTHelixBase<float>;
template class kxTHelixBase<double>;
template class kxTHelix<float>;
template class kxTHelix<double>;

} // namespace geoDef
