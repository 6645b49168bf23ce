#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/shapes/kx3dShape.h"

namespace cadcam
{

/// A box turned about an axis through its centre. The axis may have any length but 0: its corners
/// and its bounding box then throw kxcadcamException 2189.
template <class T>
class kxBox : public kx3dShape<T>
{
public:
    kxBox() : kxBox({}, 50, 50, 50) {}
    /// The angle is in degrees, right-handed about the axis.
    kxBox(const kxTPoint3d<T>& center, T sizeX, T sizeY, T sizeZ, const kxTPoint3d<T>& axis = {0, 0, 1}, T angle = 0)
        : m_center(center), m_sizeX(sizeX), m_sizeY(sizeY), m_sizeZ(sizeZ), m_axis(axis), m_angle(angle)
    {
    }
    template <PointPointer<T> Pointer>
    kxBox(const Pointer& center, T sizeX, T sizeY, T sizeZ, const Pointer& axis, T angle)
        : kxBox(kx3dShape<T>::CoordinatesOf(center), sizeX, sizeY, sizeZ, kx3dShape<T>::CoordinatesOf(axis), angle)
    {
    }

    template <PointPointer<T> Pointer>
    kxBox(const Pointer& center, T sizeX, T sizeY, T sizeZ)
        : kxBox(kx3dShape<T>::CoordinatesOf(center), sizeX, sizeY, sizeZ)
    {
    }

    using kx3dShape<T>::AcceptVisitor;
    void AcceptVisitor(kx3dShapeVisitor<T>& visitor) const override { visitor.Visit(*this); }

    /// The centre.
    const kxTPoint3d<T>& GetPoint1() const { return m_center; }
    /// The axis of the rotation.
    const kxTPoint3d<T>& GetPoint2() const { return m_axis; }
    T GetSizeX() const { return m_sizeX; }
    T GetSizeY() const { return m_sizeY; }
    T GetSizeZ() const { return m_sizeZ; }
    T GetAngle() const { return m_angle; }

    /// Carries the box, centred at the origin with its edges along the axes, into place.
    kxMatrix<T, 4, 4> GetPlacement() const;
    /// 0 or 1 for the lower or upper end of the box's own x, y and z edges.
    kxTPoint3d<T> GetCorner(int x, int y, int z) const { return GetCorner(GetPlacement(), x, y, z); }

    T GetVolume() const override { return m_sizeX * m_sizeY * m_sizeZ; }
    T GetSurfaceArea() const override { return 2 * (m_sizeY * m_sizeZ + m_sizeX * m_sizeY + m_sizeZ * m_sizeX); }

private:
    kx3dBoundingBox<T> CalculateBoundingBox() const override;
    kxTPoint3d<T> GetCorner(const kxMatrix<T, 4, 4>& placement, int x, int y, int z) const;

    kxTPoint3d<T> m_center;
    T m_sizeX;
    T m_sizeY;
    T m_sizeZ;
    kxTPoint3d<T> m_axis;
    T m_angle;
};

extern template class kxBox<float>;
extern template class kxBox<double>;

} // namespace cadcam
