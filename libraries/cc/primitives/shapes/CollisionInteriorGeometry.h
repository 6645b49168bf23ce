#pragma once

#include <utility>

namespace cc
{

/// The cavity of a hollow piece of a tool: a cone, or with equal radii a cylinder, from the bottom of the piece
/// upwards.
struct CollisionInteriorGeometry
{
    double bottomRadius;
    double topRadius;
    double height;

    double GetRadiusAt(double z) const { return bottomRadius + (topRadius - bottomRadius) * (z / height); }

    /// The parts below and above a height.
    std::pair<CollisionInteriorGeometry, CollisionInteriorGeometry> Split(double z) const
    {
        return {{bottomRadius, GetRadiusAt(z), z}, {GetRadiusAt(z), topRadius, height - z}};
    }
};

struct CollisionInteriorCone : CollisionInteriorGeometry
{
    CollisionInteriorCone(double bottomRadius, double topRadius, double height)
        : CollisionInteriorGeometry{bottomRadius, topRadius, height}
    {
    }
};

struct CollisionInteriorCylinder : CollisionInteriorGeometry
{
    CollisionInteriorCylinder(double radius, double height) : CollisionInteriorGeometry{radius, radius, height} {}
};

} // namespace cc
