#pragma once

#include "solid/convex/math/AxisBox.h"
#include "solid/convex/math/DT_Placement.h"

/// What comes through the C interface: nothing in it is trusted.
namespace convex
{

/// False for a null pointer and for values that are no coordinates.
inline bool Read(const double* values, Vector& vector)
{
    if (values == nullptr)
        return false;
    vector = {values[0], values[1], values[2]};
    return IsCoordinate(vector);
}
inline bool Read(const double* minimum, const double* maximum, AxisBox& box)
{
    return Read(minimum, box.low) && Read(maximum, box.high) && box.low.x <= box.high.x && box.low.y <= box.high.y &&
           box.low.z <= box.high.z;
}

/// Sixteen elements, column after column; the last row isn't looked at.
template <class T>
DT_Placement ReadMatrix(const T* m)
{
    return {{{{m[0], m[1], m[2]}, {m[4], m[5], m[6]}, {m[8], m[9], m[10]}}}, {m[12], m[13], m[14]}};
}

inline void Write(const Vector& vector, double* values)
{
    if (values == nullptr)
        return;
    values[0] = vector.x;
    values[1] = vector.y;
    values[2] = vector.z;
}

} // namespace convex
