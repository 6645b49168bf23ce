#pragma once

#include "cadcam/tools/kxTool.h"

/// Where the parts stand that a tool stacks along its axis. The heights that a tool tells count from its lowest point,
/// and a generic revolved tool may have that elsewhere than at 0.
namespace cadcam
{

/// The heights in the tool at which their own z = 0 lies.
double GetArborBase(const kxTool& tool);
double GetHolderBase(const kxTool& tool);

} // namespace cadcam
