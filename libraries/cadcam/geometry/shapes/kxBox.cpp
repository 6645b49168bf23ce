/*
 * Places a box by turning it about its centre and then moving it there. The corners, and through
 * them the bounding box, follow from that one placement.
 */
#include "cadcam/geometry/shapes/kxBox.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"

namespace cadcam
{

template <class T>
kxMatrix<T, 4, 4> kxBox<T>::GetPlacement() const
{
    kxMatrix<T, 4, 4> placement = MakeRotationMatrix(m_axis.GetNormalized(), m_angle);
    SetTranslation(placement, m_center);
    return placement;
}

template <class T>
kxTPoint3d<T> kxBox<T>::GetCorner(const kxMatrix<T, 4, 4>& placement, int x, int y, int z) const
{
    // Index 0 or 1 becomes minus or plus half the size: a size of 50 gives -25 or 25.
    kxTPoint3d<T> corner((x - T(0.5)) * m_sizeX, (y - T(0.5)) * m_sizeY, (z - T(0.5)) * m_sizeZ);
    corner.Transform(placement);
    return corner;
}

template <class T>
kx3dBoundingBox<T> kxBox<T>::CalculateBoundingBox() const
{
    const kxMatrix<T, 4, 4> placement = GetPlacement();
    kx3dBoundingBox<T> box;
    // The counter's three bits pick the ends: 5 is x upper, y lower, z upper.
    for (int corner = 0; corner < 8; ++corner)
        box.Extend(GetCorner(placement, corner & 1, corner >> 1 & 1, corner >> 2));
    return box;
}

template class kxBox<float>;
template class kxBox<double>;

} // namespace cadcam
