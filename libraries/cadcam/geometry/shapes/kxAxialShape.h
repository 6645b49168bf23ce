#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/shapes/kx3dShape.h"

namespace cadcam
{

/// What the shapes about an axis share: two distinct centres on it.
template <class T>
class kxAxialShape : public kx3dShape<T>
{
public:
    const kxTPoint3d<T>& GetCenter1() const { return m_center1; }
    const kxTPoint3d<T>& GetCenter2() const { return m_center2; }

    /// Carries the shape, centred at the origin with its first centre on the lower y axis, into place.
    kxMatrix<T, 4, 4> GetPlacement() const;

protected:
    kxAxialShape(const kxTPoint3d<T>& center1, const kxTPoint3d<T>& center2, T tolerance)
    {
        ReplaceCenters(center1, center2, tolerance);
    }

    /// "center1 and center2 should be not equal" when they lie within the tolerance.
    void ReplaceCenters(const kxTPoint3d<T>& center1, const kxTPoint3d<T>& center2, T tolerance);
    T GetCenterDistance() const { return (m_center2 - m_center1).Length(); }
    /// The box of two discs about the centres, perpendicular to the axis.
    kx3dBoundingBox<T> GetBoxOfDiscs(T radius1, T radius2) const;

private:
    kxTPoint3d<T> m_center1;
    kxTPoint3d<T> m_center2;
};

extern template class kxAxialShape<float>;
extern template class kxAxialShape<double>;

} // namespace cadcam
