/*
 * Computes the length of a helix from its parameters and refuses to give a bounding box.
 */
#include "cadcam/geometry/space/kx3dHelix.h"

#include "misc/errors/kxException.h"

#include <numbers>

namespace cadcam
{

template <class T>
const kx3dBoundingBox<T>& kx3dHelix<T>::GetBoundingBox() const
{
    throw misc::kxException(0, L"Bounding box for 3d Helix not implemented");
}

template <class T>
T kx3dHelix<T>::GetLength() const
{
    // Without a sweep the helix is a straight rise, and GetPitch would divide by zero.
    if (m_parameters.sweepAngle == 0)
        return std::abs(m_parameters.height);
    const T circumference = 2 * std::numbers::pi_v<T> * m_parameters.radiusVector.Length();
    // Unrolled, one turn is the hypotenuse over pitch and circumference.
    return std::abs(m_parameters.sweepAngle) / 360 * std::hypot(GetPitch(), circumference);
}

template class kx3dHelix<float>;
template class kx3dHelix<double>;

} // namespace cadcam
