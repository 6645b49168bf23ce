#include "cc/prof/motion/ToolPlacement.h"

#include <algorithm>

namespace prof
{

void RotateAxisOntoZ(const double* axis, double* rotation)
{
    // Even a tiny tilt moves what is far away, so only an axis without one is upright.
    const double across = Length2d(axis);
    if (across < 1e-100)
    {
        const double sign = axis[2] < 0.0 ? -1.0 : 1.0;
        const double diagonal[9] = {1.0, 0.0, 0.0, 0.0, sign, 0.0, 0.0, 0.0, sign};
        std::copy(diagonal, diagonal + 9, rotation);
        return;
    }
    const double x = axis[0] / across;
    const double y = axis[1] / across;
    const double rows[9] = {y, -x, 0.0, axis[2] * x, axis[2] * y, -across, axis[0], axis[1], axis[2]};
    std::copy(rows, rows + 9, rotation);
}

ToolPlacement::ToolPlacement(const double* point, const double* axis)
{
    double rotation[9];
    RotateAxisOntoZ(axis, rotation);
    SetRotation(rotation, point);
}

} // namespace prof
