/*
 * Scales the normal to unit length before taking the offset from the point, so that differences
 * from the offset are true distances.
 */
#include "cadcam/measure/kxPlane.h"

#include "misc/errors/kxException.h"

namespace cadcam
{

template <class T>
kxPlane<T> MakePlaneFromNormalAndPoint(const kxTPoint3d<T>& normal, const kxTPoint3d<T>& point)
{
    const T length = normal.Length();
    // The negated comparison also refuses a length that is NaN.
    if (!(length > GeometryConstants<T>::relativeTolerance))
        throw misc::kxException(0, L"Can't build plane.");
    // Normal (0, 0, 2) and point (1, 1, 3) give offset 3, not 6.
    const kxTPoint3d<T> unit = normal / length;
    return {unit, DotProduct(unit, point)};
}

template kxPlane<float> MakePlaneFromNormalAndPoint(const kxTPoint3d<float>&, const kxTPoint3d<float>&);
template kxPlane<double> MakePlaneFromNormalAndPoint(const kxTPoint3d<double>&, const kxTPoint3d<double>&);

} // namespace cadcam
