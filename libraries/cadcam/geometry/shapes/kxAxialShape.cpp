#include "cadcam/geometry/shapes/kxAxialShape.h"

#include "misc/errors/kxException.h"

#include <cmath>
#include <limits>

namespace cadcam
{

template <class T>
kxMatrix<T, 4, 4> kxAxialShape<T>::GetPlacement() const
{
    const kxTPoint3d<T> y = (m_center2 - m_center1).GetNormalized();
    kxTPoint3d<T> x = CrossProduct({1, 0, 0}, y);
    kxTPoint3d<T> z;
    // Squares next to the smallest numbers have too few digits left for a length.
    if (x.SquaredLength() > std::numeric_limits<T>::min() / std::numeric_limits<T>::epsilon())
    {
        x.Normalize();
        z = CrossProduct(x, y).GetNormalized();
    }
    else
    {
        z = CrossProduct(y, {0, 0, 1}).GetNormalized();
        x = CrossProduct(y, z).GetNormalized();
    }
    const kxTPoint3d<T> origin = (m_center1 + m_center2) / T(2);
    return kxMatrix<T, 4, 4>({x.x, y.x, z.x, origin.x, x.y, y.y, z.y, origin.y, x.z, y.z, z.z, origin.z, 0, 0, 0, 1});
}

template <class T>
void kxAxialShape<T>::ReplaceCenters(const kxTPoint3d<T>& center1, const kxTPoint3d<T>& center2, T tolerance)
{
    if (!((center2 - center1).Length() > tolerance))
        throw misc::kxException(0, L"center1 and center2 should be not equal");
    // The arguments may be this shape's own centres.
    const kxTPoint3d<T> newCenter2 = center2;
    m_center1 = center1;
    m_center2 = newCenter2;
    this->InvalidateBox();
}

template <class T>
kx3dBoundingBox<T> kxAxialShape<T>::GetBoxOfDiscs(T radius1, T radius2) const
{
    // A disc reaches as far along a coordinate axis as the sine of that axis's angle with the normal.
    const kxTPoint3d<T> axis = (m_center2 - m_center1).GetNormalized();
    const kxTPoint3d<T> reach(std::hypot(axis.y, axis.z), std::hypot(axis.z, axis.x), std::hypot(axis.x, axis.y));
    kx3dBoundingBox<T> box(m_center1 - radius1 * reach, m_center1 + radius1 * reach);
    box.Extend(m_center2 - radius2 * reach);
    box.Extend(m_center2 + radius2 * reach);
    return box;
}

template class kxAxialShape<float>;
template class kxAxialShape<double>;

} // namespace cadcam
