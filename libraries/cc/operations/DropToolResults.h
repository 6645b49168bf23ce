#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"

namespace cc
{

/// Stands in a drop's result for a coordinate that doesn't exist.
constexpr double noCoordinate = -1e308;
constexpr cadcam::kxTPoint3d<double> noPoint(noCoordinate, noCoordinate, noCoordinate);

/// The line on which a tool is dropped. The tool's axis points along the direction, and the tool falls against it.
struct DropLine
{
    cadcam::kxTPoint3d<double> point;
    cadcam::kxTPoint3d<double> direction;
};

/// Where the origin of a dropped tool comes to rest. It is free when it has met nothing.
struct DropTool3dResult
{
    bool isFree = true;
    cadcam::kxTPoint3d<double> point = noPoint;
    cadcam::kxTPoint3d<double> contactPoint = noPoint;
};

/// The same for an upright tool.
struct DropTool2dResult
{
    bool isFree = true;
    double z = noCoordinate;
    cadcam::kxTPoint3d<double> contactPoint;
};

} // namespace cc
