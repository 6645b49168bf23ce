#pragma once

#include "solid/adapters/SolidShape.h"
#include "solid/convex/math/DT_Placement.h"

/// Points and placements between the geometry model and the inside of the convex library. For sources only.
namespace solid
{

inline convex::Vector ToVector(const Point& point)
{
    return {point.x, point.y, point.z};
}

inline Point ToPoint(const convex::Vector& vector)
{
    return {vector.x, vector.y, vector.z};
}

/// The last row isn't looked at.
inline convex::DT_Placement ToPlacement(const Matrix& m)
{
    return {{{{m[0], m[4], m[8]}, {m[1], m[5], m[9]}, {m[2], m[6], m[10]}}}, {m[3], m[7], m[11]}};
}

} // namespace solid
