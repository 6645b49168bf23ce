#pragma once

/// Every concrete tool class.

#include "cadcam/tools/generic/kxGenericExtrudedTool.h"
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"
#include "cadcam/tools/generic/kxGenericTool.h"
#include "cadcam/tools/revolved/BarrelMills.h"
#include "cadcam/tools/revolved/DrillingTools.h"
#include "cadcam/tools/revolved/MillingTools.h"
#include "cadcam/tools/special/SawingTools.h"
#include "cadcam/tools/special/kxOpticDiamondTool.h"
#include "cadcam/tools/special/kxSpeedShapeTool.h"
#include "cadcam/tools/special/kxWireTool.h"
#include "cadcam/tools/turning/TurningTools.h"
#include "cadcam/tools/turning/kxContourTurningTool.h"
