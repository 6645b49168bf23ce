#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

namespace cadcam
{

/// A local coordinate system: an origin and three axes in the world's coordinates. The axes are used as
/// given; the transformations undo each other when they are perpendicular unit vectors. What must be
/// normalised and is zero throws kxcadcamException 2189.
class kxCoordinateFrame3d
{
public:
    using Vector = kxTPoint3d<double>;

    enum AxisIndex
    {
        xAxis = 0,
        yAxis = 1,
        zAxis = 2,
        explicitAxis = 3
    };

    struct Axis
    {
        Vector base;
        Vector direction;
        AxisIndex index;
    };

    kxCoordinateFrame3d() = default;
    explicit kxCoordinateFrame3d(const Vector& origin) : m_origin(origin) {}
    kxCoordinateFrame3d(const Vector& origin, const Vector& x, const Vector& y, const Vector& z)
        : m_origin(origin), m_x(x), m_y(y), m_z(z)
    {
    }

    bool operator==(const kxCoordinateFrame3d&) const = default;

    const Vector& GetOrigin() const { return m_origin; }
    const Vector& GetXAxis() const { return m_x; }
    const Vector& GetYAxis() const { return m_y; }
    const Vector& GetZAxis() const { return m_z; }
    void SetOrigin(const Vector& origin) { m_origin = origin; }
    void SetXAxis(const Vector& axis) { m_x = axis; }
    void SetYAxis(const Vector& axis) { m_y = axis; }
    void SetZAxis(const Vector& axis) { m_z = axis; }

    Vector TransformPointToLocal(const Vector& point) const { return TransformVectorToLocal(point - m_origin); }
    Vector TransformVectorToLocal(const Vector& v) const
    {
        return {DotProduct(v, m_x), DotProduct(v, m_y), DotProduct(v, m_z)};
    }
    Vector TransformPointToWorld(const Vector& p) const { return m_origin + p.x * m_x + p.y * m_y + p.z * m_z; }
    Vector TransformVectorToWorld(const Vector& v) const { return v.x * m_x + v.y * m_y + v.z * m_z; }
    Vector TransformDirectionToWorld(const Vector& v) const { return TransformVectorToWorld(v).GetNormalized(); }

    /// A principal axis, or for any other index the given one.
    static Axis MakeAxis(AxisIndex index, const Vector& base, const Vector& direction);
    /// The principal axis that base and direction, which isn't normalised, are within 1e-12.
    static AxisIndex ClassifyAxis(const Vector& base, const Vector& direction);

    /// The axis that MakeAxis gives, classified anew. With directionOnly it is a unit vector without a
    /// base; otherwise base and direction are both taken for points.
    Axis TransformAxisToLocal(AxisIndex index, const Vector& base, const Vector& direction, bool directionOnly) const;
    Axis TransformAxisToWorld(AxisIndex index, const Vector& base, const Vector& direction, bool directionOnly) const;

    /// Of the axes' directions, within 1e-6; their lengths don't matter.
    bool IsRightHandedOrthonormal() const;

private:
    Vector m_origin;
    Vector m_x{1, 0, 0};
    Vector m_y{0, 1, 0};
    Vector m_z{0, 0, 1};
};

} // namespace cadcam
