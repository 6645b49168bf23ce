/*
 * Rebuilds a tool with its revolved profiles normalized. Optimize clones the tool, asks for its
 * family and passes the clone to the function for that family. Each of these runs the solids
 * through OptimizeSolidDefinition and puts the results into a new tool, mostly by way of
 * RecreateTool and its companions. Solids that aren't revolved go the same way but come out as
 * clones.
 */
#include "cadcam/toolops/kxToolPartDefinitionOptimizer.h"

#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "cadcam/toolops/RecreateTool.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"
#include "cadcam/tools/generic/kxGenericTool.h"
#include "cadcam/tools/visitors/kxToolCaster.h"
#include "cadcam/tools/visitors/kxToolTypeQuery.h"
#include "cadcam/turning/kxTypedExtrudedToGenericExtrudedConverter.h"

namespace cadcam
{

namespace
{

using Optimizer = kxToolPartDefinitionOptimizer;
using ToolPointer = misc::kxAutoPointer<const kxTool>;

constexpr double turningProfileTolerance = 0.01;

// The new part is built from the normalized solid alone; the given part isn't changed.
template <class Part>
Part OptimizePart(const Part& part)
{
    return Part(*Optimizer::OptimizePartSolid(part));
}

} // namespace

ToolPointer Optimizer::OptimizeHolderAndArbor(const ToolPointer& tool)
{
    return RecreateTool(tool, OptimizePart(tool->GetHolder()), OptimizePart(tool->GetArbor()));
}

ToolPointer Optimizer::OptimizeGenericRevolvedTool(const ToolPointer& tool)
{
    const kxToolShaft shaft = kxToolCaster::CastToGenericRevolved(*tool).GetShaft();
    // Here the parts are changed in place through their pointers. The new solid is complete before
    // ReplacePartSolid touches the part, so nothing is read from a solid that is being replaced.
    for (const kxToolShaft::PartPointer& part : shaft.GetParts())
        ReplacePartSolid(*part, *OptimizePartSolid(*part));
    return CreateGenericRevolvedTool(tool, OptimizePart(tool->GetHolder()), OptimizePart(tool->GetArbor()),
                                     shaft.GetParts());
}

ToolPointer Optimizer::OptimizeGenericExtrudedTool(const ToolPointer& tool)
{
    // From here on holder and cutting part must come from the converted tool, since a typed
    // turning tool has no generic cutting part to read.
    const auto prisms = TypedToGenericExtrudedConverter::Convert(*tool, turningProfileTolerance);
    return CreateGenericExtrudedTool(prisms, OptimizePart(prisms->GetHolder()), OptimizePart(prisms->GetCuttingPart()));
}

ToolPointer Optimizer::OptimizeGenericTool(const ToolPointer& source)
{
    const kxGenericTool& tool = kxToolCaster::CastToGeneric(*source);
    // The list is taken by value, so exchanging the part pointers leaves the tool's own lists
    // alone. Placements are kept, and new auto deduces the part type, which lets one lambda serve
    // all four lists.
    const auto optimize = [](auto list)
    {
        for (auto& entry : list)
            entry.part = misc::kxAutoPointer(new auto(OptimizePart(*entry.part)));
        return list;
    };
    return ToolPointer(new kxGenericTool(optimize(tool.GetHolders()), optimize(tool.GetArbors()),
                                         optimize(tool.GetNonCuttingParts()), optimize(tool.GetCuttingParts()),
                                         tool.GetUnits()));
}

void Optimizer::Optimize(ToolPointer& tool)
{
    // The work is done on the clone. Each case assigns its result only when it is complete, so
    // after an exception the pointer still holds this clone.
    tool = tool->Clone();
    switch (kxToolTypeQuery(*tool).GetToolFamily())
    {
    case ToolFamily::Revolved:
    case ToolFamily::Sawing:
        // Generic revolved tools have shaft parts with solids of their own to normalize. For the
        // others RecreateTool takes over the parameters and only holder and arbor are renewed.
        tool = IsGenericRevolvedTool(*tool) ? OptimizeGenericRevolvedTool(tool) : OptimizeHolderAndArbor(tool);
        break;
    case ToolFamily::Extruded:
        tool = OptimizeGenericExtrudedTool(tool);
        break;
    case ToolFamily::Generic:
        tool = OptimizeGenericTool(tool);
        break;
    // Tools of other families stay plain clones.
    default:
        break;
    }
}

Optimizer::SolidPointer Optimizer::OptimizeSolidDefinition(const kxSolidDefinition<double>& solid)
{
    using namespace kxRevolvedProfileNormalization;
    const auto* const revolved = GetSolidIf<kxRevolvedSolidDefinition<double>>(solid);
    if (!revolved)
        return CloneSolidDefinition(solid);
    // Normalize works in place, so it gets a copy of the profile; the solid passed in stays as it
    // was.
    kx2dContour<double> profile(revolved->GetProfile());
    Normalize(profile, profileTolerance<double>);
    return SolidPointer(new kxRevolvedSolidDefinition<double>(profile, solid.GetUnits()));
}

void Optimizer::ReplacePartSolid(kxToolPartDefinition<double>& part, const kxSolidDefinition<double>& solid)
{
    // Units come first, so that the change acts on the old solid, which the next line replaces. In
    // the other order it would act on the new solid, which is already in these units.
    part.SetUnits(solid.GetUnits(), false);
    part.SetSolidDefinition(solid);
}

} // namespace cadcam
