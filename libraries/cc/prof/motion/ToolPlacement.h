#pragma once

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/ProfMath.h"

namespace prof
{

/// The right-handed rotation that turns a unit axis onto z, with the axis as its third row.
void RotateAxisOntoZ(const double* axis, double* rotation);

/// Where a tool stands: the rigid transform between the world's coordinates and the tool's. It throws TippunktFehler as
/// long as it isn't set.
struct ToolPlacement
{
    double toTool[9];        ///< rotation from world to tool
    double toToolOffset[3];  ///< tool = toTool world + toToolOffset
    double toWorld[9];       ///< the transpose
    double toWorldOffset[3]; ///< the tool's origin
    bool valid = false;

    ToolPlacement() = default;
    /// The tool's origin at a point, its z axis along a unit axis.
    ToolPlacement(const double* point, const double* axis);

    /// Takes a rotation from world to tool and the tool's origin.
    void SetRotation(const double* rotation, const double* origin)
    {
        for (int row = 0; row < 3; ++row)
        {
            toToolOffset[row] = -Dot(rotation + 3 * row, origin);
            toWorldOffset[row] = origin[row];
            for (int column = 0; column < 3; ++column)
            {
                toTool[3 * row + column] = rotation[3 * row + column];
                toWorld[3 * column + row] = rotation[3 * row + column];
            }
        }
        valid = true;
    }

    void PointToTool(const double* point, double* out) const
    {
        DirectionToTool(point, out);
        out[0] += toToolOffset[0];
        out[1] += toToolOffset[1];
        out[2] += toToolOffset[2];
    }

    void DirectionToTool(const double* direction, double* out) const
    {
        if (!valid)
            throw TippunktFehler();
        MultiplyMatrixVector(toTool, direction, out);
    }

    void PointToWorld(const double* point, double* out) const
    {
        DirectionToWorld(point, out);
        out[0] += toWorldOffset[0];
        out[1] += toWorldOffset[1];
        out[2] += toWorldOffset[2];
    }

    void DirectionToWorld(const double* direction, double* out) const
    {
        if (!valid)
            throw TippunktFehler();
        MultiplyMatrixVector(toWorld, direction, out);
    }
};

} // namespace prof
