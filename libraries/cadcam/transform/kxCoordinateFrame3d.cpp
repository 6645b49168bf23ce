/*
 * Converts axes between a local frame and the world and names the result if it is a principal axis
 * of the target system. MakeAxis first turns an index into a concrete base and direction, the
 * frame then transforms these, and Classify finds the index anew, since the x axis of one system
 * is in general no principal axis of the other.
 */
#include "cadcam/transform/kxCoordinateFrame3d.h"

namespace cadcam
{

namespace
{

using Frame = kxCoordinateFrame3d;
using Vector = Frame::Vector;

// Indexed by AxisIndex, so the order must follow the values xAxis = 0, yAxis = 1 and zAxis = 2.
constexpr Vector principalAxes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

Frame::Axis Classify(const Vector& base, const Vector& direction)
{
    return {base, direction, Frame::ClassifyAxis(base, direction)};
}

} // namespace

Frame::Axis kxCoordinateFrame3d::MakeAxis(AxisIndex index, const Vector& base, const Vector& direction)
{
    if (index == xAxis || index == yAxis || index == zAxis)
        return {{}, principalAxes[index], index};
    return {base, direction, explicitAxis};
}

Frame::AxisIndex kxCoordinateFrame3d::ClassifyAxis(const Vector& base, const Vector& direction)
{
    constexpr double tolerance = 1e-12;
    // Directions such as (2, 0, 0) or (-1, 0, 0) match no entry and stay explicit.
    for (const AxisIndex index : {xAxis, yAxis, zAxis})
        if (base.Length() <= tolerance && (direction - principalAxes[index]).Length() <= tolerance)
            return index;
    return explicitAxis;
}

Frame::Axis kxCoordinateFrame3d::TransformAxisToLocal(AxisIndex index, const Vector& base, const Vector& direction,
                                                      bool directionOnly) const
{
    const Axis axis = MakeAxis(index, base, direction);
    if (directionOnly)
        return Classify({}, TransformVectorToLocal(axis.direction).GetNormalized());
    // With the origin at (1, 0, 0) and default axes, xAxis becomes base (-1, 0, 0) and direction
    // (0, 0, 0), thus an explicit axis.
    return Classify(TransformPointToLocal(axis.base), TransformPointToLocal(axis.direction));
}

Frame::Axis kxCoordinateFrame3d::TransformAxisToWorld(AxisIndex index, const Vector& base, const Vector& direction,
                                                      bool directionOnly) const
{
    const Axis axis = MakeAxis(index, base, direction);
    if (directionOnly)
        return Classify({}, TransformDirectionToWorld(axis.direction));
    return Classify(TransformPointToWorld(axis.base), TransformPointToWorld(axis.direction));
}

bool kxCoordinateFrame3d::IsRightHandedOrthonormal() const
{
    const Vector x = m_x.GetNormalized(), y = m_y.GetNormalized(), z = m_z.GetNormalized();
    const auto arePerpendicular = [](const Vector& a, const Vector& b) { return std::abs(DotProduct(a, b)) <= 1e-6f; };
    // Perpendicular axes can still be left-handed: with z reversed the difference has length 2,
    // squared 4. The limit 1e-12 is the square of 1e-6.
    return arePerpendicular(x, y) && arePerpendicular(y, z) && arePerpendicular(x, z) &&
           (CrossProduct(x, y).GetNormalized() - z).SquaredLength() <= 1e-12f;
}

} // namespace cadcam
