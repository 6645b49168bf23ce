#pragma once

#include "cadcam/geometry/shapes/kxAxialShape.h"

#include <cstdint>

namespace cadcam
{

/// The surfaces that a body along a centre line consists of.
enum kxSurfaceMask : std::uint32_t
{
    kxLateralSurface = 1,
    kxDisc1 = 2, ///< at the first centre
    kxDisc2 = 4,
    kxAllSurfaces = 7
};

/// A body of revolution along the line between two centres, straight from the radius at the first
/// to the radius at the second: what cylinder, truncated cone and cone share. Centres within 1e-12
/// of each other throw kxException.
template <class T>
class kxCenterlineShape : public kxAxialShape<T>
{
public:
    /// Both check like the constructor; the shape keeps its centres when they fail.
    void SetCenters(const kxTPoint3d<T>& center1, const kxTPoint3d<T>& center2)
    {
        this->ReplaceCenters(center1, center2, distinct);
    }
    void SetCenter1(const kxTPoint3d<T>& center) { SetCenters(center, this->GetCenter2()); }
    void SetCenter2(const kxTPoint3d<T>& center) { SetCenters(this->GetCenter1(), center); }

    T GetLength() const { return this->GetCenterDistance(); }
    T GetRadius1() const { return m_radius1; }
    T GetRadius2() const { return m_radius2; }
    std::uint32_t GetSurfaceMask() const { return m_surfaceMask; }

    T GetVolume() const override;
    /// Of the surfaces that the mask names.
    T GetSurfaceArea() const override;

protected:
    kxCenterlineShape(const kxTPoint3d<T>& center1, T radius1, const kxTPoint3d<T>& center2, T radius2,
                      std::uint32_t surfaceMask)
        : kxAxialShape<T>(center1, center2, distinct), m_radius1(radius1), m_radius2(radius2),
          m_surfaceMask(surfaceMask)
    {
    }

private:
    static constexpr T distinct = T(1e-12);

    kx3dBoundingBox<T> CalculateBoundingBox() const override { return this->GetBoxOfDiscs(m_radius1, m_radius2); }

    T m_radius1;
    T m_radius2;
    std::uint32_t m_surfaceMask;
};

extern template class kxCenterlineShape<float>;
extern template class kxCenterlineShape<double>;

} // namespace cadcam
