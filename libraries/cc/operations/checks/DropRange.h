#pragma once

#include "cc/operations/DropToolResults.h"

#include <optional>

namespace cc
{

class CollOptMesh;
class kxCollTool;

/// How far from a mesh the origin of a tool must stay so that the tool, without its extender, can't touch it.
double GetDropClearance(const kxCollTool& tool);

/// The stretch of a line on which a dropped tool can meet a mesh.
struct DropRange
{
    cadcam::kxTPoint3d<double> bottom;
    cadcam::kxTPoint3d<double> top;
    /// Where there is no such stretch, the drop is over before it begins.
    std::optional<DropTool3dResult> result;
};

/// Throws kxcadcamException 2189 for a line without a direction.
DropRange FindDropRange(const CollOptMesh& mesh, const kxCollTool& tool, const DropLine& line);

} // namespace cc
