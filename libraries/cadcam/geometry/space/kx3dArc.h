#pragma once

#include "cadcam/geometry/bounds/kxPublishedValue.h"
#include "cadcam/geometry/space/kx3dGeometry.h"

namespace cadcam
{

/// A circular arc in space, counter-clockwise about its normal from one radius vector to another.
/// Coinciding radius vectors make an arc without length: a full circle can't be told.
template <class T>
class kx3dArc : public kx3dGeometry<T>
{
public:
    kx3dArc() = default;
    /// The normal need not be of unit length. The given end points become the arc's own; they and
    /// the radii must agree within the tolerance, else kxcadcamException 2021.
    kx3dArc(const kxTPoint3d<T>& center, const kxTPoint3d<T>& startVector, const kxTPoint3d<T>& endVector,
            const kxTPoint3d<T>& normal, const kxTPoint3d<T>& start, const kxTPoint3d<T>& end, T tolerance);

    void AcceptConstVisitor(kx3dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }

    const kxTPoint3d<T>& GetCenter() const { return m_center; }
    /// From the centre to the end points, and the normal about which the arc runs counter-clockwise,
    /// all in the direction of travel.
    const kxTPoint3d<T>& GetStartVector() const { return m_reversed ? m_endVector : m_startVector; }
    const kxTPoint3d<T>& GetEndVector() const { return m_reversed ? m_startVector : m_endVector; }
    kxTPoint3d<T> GetNormal() const { return m_reversed ? -m_normal : m_normal; }
    T GetRadius() const { return m_startVector.Length(); }
    /// Degrees in [0, 360).
    T GetSweepAngle() const;
    /// The size that tolerances of the arc are relative to.
    T GetToleranceScale() const;

    /// kxcadcamException 2189 when the normal is zero.
    const kx3dBoundingBox<T>& GetBoundingBox() const override;
    const kxTPoint3d<T>& GetStartPoint() const override { return m_start; }
    const kxTPoint3d<T>& GetEndPoint() const override { return m_end; }
    bool IsContinuous(T) const override { return true; }
    T GetLength() const override;
    void Reverse() override;

private:
    kx3dBoundingBox<T> CalculateBoundingBox() const;

    kxTPoint3d<T> m_center;
    kxTPoint3d<T> m_startVector;
    kxTPoint3d<T> m_endVector;
    kxTPoint3d<T> m_normal;
    bool m_reversed = false;
    kxTPoint3d<T> m_start;
    kxTPoint3d<T> m_end;
    kxPublishedValue<kx3dBoundingBox<T>> m_box;
};

extern template class kx3dArc<float>;
extern template class kx3dArc<double>;

} // namespace cadcam
