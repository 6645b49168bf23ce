#include "cadcam/geometry/kx2dLine.h"

#include "cadcam/geometry/AngleHelpers.h"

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
