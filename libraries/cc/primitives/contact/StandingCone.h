#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

namespace cc
{

/// A solid truncated cone, or a cylinder, on the z axis.
struct StandingCone
{
    using Point = cadcam::kxTPoint3d<double>;

    double bottom;
    double top;
    double bottomRadius;
    double topRadius;

    bool Contains(const Point& point) const;
    bool TouchesTriangle(const Point& a, const Point& b, const Point& c) const;
    /// Of the cone's section at a height between the bottom and the top.
    double GetRadiusAt(double height) const;
};

} // namespace cc
