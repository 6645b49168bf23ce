#pragma once

#include "cadcam/tools/kxTool.h"

/// Where the parts stand that a tool stacks along its axis. Heights such as GetHeightBelowHolder don't tell: they count
/// from the tool's lowest point, and a shaft or an arbor may reach below 0.
namespace cadcam
{

/// The heights in the tool at which their own z = 0 lies.
double GetArborBase(const kxTool& tool);
double GetHolderBase(const kxTool& tool);

} // namespace cadcam
