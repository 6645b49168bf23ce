#pragma once

#include "kxOrvexCollisionChecker/kxCollisionCheckHelper.h"

#include <array>

struct NamedToolPart
{
    cadcam::ToolPartFlag flag;
    misc::kxstring (*getName)();
};

/// From the tip upwards. The index of a part is its place here.
inline constexpr std::array<NamedToolPart, 4> namedToolParts{
    {{cadcam::CUTTING_PART, kxCollisionCheckHelper::GetToolCuttingPartID},
     {cadcam::NON_CUTTING_PART, kxCollisionCheckHelper::GetToolNonCuttingPartID},
     {cadcam::ARBOR_PART, kxCollisionCheckHelper::GetToolArborPartID},
     {cadcam::HOLDER_PART, kxCollisionCheckHelper::GetToolHolderPartID}}};
