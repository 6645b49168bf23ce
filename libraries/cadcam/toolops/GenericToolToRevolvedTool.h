#pragma once

#include "cadcam/toolparts/solids/kxWireSolidDefinition.h"
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"
#include "cadcam/tools/generic/kxGenericTool.h"

/// The way back for the generic tools that are really revolved ones.

namespace cadcam
{

/// Empty for a tool with two parts of a kind. Arbor and holder are stacked, wherever they were placed. Throws for a
/// cutting or non-cutting part that isn't revolved, or placed otherwise than by a move along the axis.
misc::kxAutoPointer<kxGenericRevolvedTool> ConvertToGenericRevolvedTool(const kxGenericTool& tool);

/// The list's one part with its profile where its placement puts it, lowered by the shift: the part itself when that
/// moves nothing. An empty part unless the list has exactly one; nothing when it isn't placed along the axis.
/// std::bad_cast when a solid that must be moved isn't revolved.
misc::kxAutoPointer<kxCuttingPartDefinition<double>> MakeShaftCuttingPart(const kxGenericTool::CuttingParts& parts,
                                                                          measures::Units units, double shift);
misc::kxAutoPointer<kxNonCuttingPartDefinition<double>>
MakeShaftNonCuttingPart(const kxGenericTool::NonCuttingParts& parts, measures::Units units, double shift);

/// A revolved tool, or a generic one whose only cutting part is revolved. The pointer may be null.
bool IsRevolvedLikeTool(const kxTool* tool);
/// Of a generic tool whose only cutting part is a wire; else null.
const kxWireSolidDefinition<double>* GetSingleWireSolidDefinition(const kxTool* tool);

} // namespace cadcam
