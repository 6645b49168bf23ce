/*
 * Looks up the ID of a tool part through a table of functions, so the text is fetched only at the
 * call.
 */
#pragma once

#include "kxOrvexCollisionChecker/kxCollisionCheckHelper.h"

/// By which events tell a single part.
inline misc::kxstring GetToolPartName(cadcam::ToolPartFlag part)
{
    constexpr cadcam::ToolParts<misc::kxstring (*)()> names{
        kxCollisionCheckHelper::GetToolCuttingPartID, kxCollisionCheckHelper::GetToolNonCuttingPartID,
        kxCollisionCheckHelper::GetToolArborPartID, kxCollisionCheckHelper::GetToolHolderPartID};
    return names[part]();
}
