#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"

namespace cc
{

/// Where a primitive stands. The axis is the primitive's own; the reference direction fixes the rotation about it and
/// needn't be perpendicular.
class kxFrame
{
public:
    using Point = cadcam::kxTPoint3d<double>;

    /// At the origin, with the axis along z and the reference direction along x.
    kxFrame() = default;
    /// Normalises both directions. Throws kxcadcamException 2189 for a zero one, CollCoreException for numbers that
    /// aren't finite.
    kxFrame(const Point& origin, const Point& axis, const Point& referenceDirection);

    bool operator==(const kxFrame&) const = default;

    const Point& GetOrigin() const { return m_origin; }
    const Point& GetAxis() const { return m_axis; }
    const Point& GetReferenceDirection() const { return m_referenceDirection; }

    /// Both throw CollCoreException for numbers that aren't finite: a primitive placed there would touch nothing.
    void SetOrigin(const Point& origin);
    /// Takes a unit vector.
    void SetAxis(const Point& axis);

    /// The point of the axis at a height above the origin.
    Point GetAxisPoint(double height) const { return m_origin + height * m_axis; }

    /// From the frame's coordinates to the world's. z runs along the axis and x towards the reference direction. Throws
    /// kxcadcamException 2189 when both are parallel, except for the reference direction (1, 0, 0).
    cadcam::kxMatrix<double, 4, 4> ToMatrix() const;

private:
    Point m_origin;
    Point m_axis{0.0, 0.0, 1.0};
    Point m_referenceDirection{1.0, 0.0, 0.0};
};

} // namespace cc
