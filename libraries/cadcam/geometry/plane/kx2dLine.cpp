/*
 * Works out a line's direction from its current end points, and instantiates the class for float
 * and double.
 */
#include "cadcam/geometry/plane/kx2dLine.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"

namespace cadcam
{

template <class T>
T kx2dLine<T>::GetDirectionAngle() const
{
    return GetPolarAngleDeg2d(this->GetEndPoint() - this->GetStartPoint());
}

template class kx2dLine<float>;
template class kx2dLine<double>;

} // namespace cadcam
