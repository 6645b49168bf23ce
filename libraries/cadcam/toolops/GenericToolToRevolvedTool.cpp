/*
 * Reduces a generic tool, whose parts are placed freely by matrices, to a revolved one, whose
 * parts are stacked on the axis. Placements of the cutting and non-cutting parts are worked into
 * their profiles, since the new tool is given no matrices. The cutting part comes first, because
 * the top of its box is the height from which the non-cutting part is measured. The queries at the
 * end look at a generic tool's single cutting part without converting anything.
 */
#include "cadcam/toolops/GenericToolToRevolvedTool.h"

#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/transform/ProfileTransformations.h"

namespace cadcam
{

namespace
{

using measures::Units;
using Revolved = kxRevolvedSolidDefinition<double>;

template <class Part>
misc::kxAutoPointer<Part> MakeShaftPart(const std::vector<kxPartPlacement<Part>>& parts, Units units, double shift)
{
    if (parts.size() != 1)
        return misc::kxAutoPointer(new Part(units));
    const auto& [part, placement] = parts.front();
    // Takes over just the z translation of the placement, so that the comparison fails for a
    // rotation or a sideways move.
    kxMatrix<double, 4, 4> alongAxis;
    alongAxis(2, 3) = (*placement)(2, 3);
    if (*placement != alongAxis)
        return nullptr;

    // With the part placed at z = 35 and a shift of 30 the profile rises by 5. Placed at 30 it
    // needs no move, and the list's own part is returned, not a copy.
    const double lift = alongAxis(2, 3) - shift;
    if (lift == 0)
        return part;
    const auto solid = part->GetSolidIn(units);
    // The profile is a reference into the solid, so the solid must stay alive until the translated
    // contour is made.
    const kx2dContour<double>& profile = dynamic_cast<const Revolved&>(*solid).GetProfile();
    return misc::kxAutoPointer(new Part(Revolved(TranslateContour(profile, lift), units)));
}

template <class Part>
Part GetFirstOrEmpty(const std::vector<kxPartPlacement<Part>>& parts, Units units)
{
    return parts.empty() ? Part(units) : *parts.front().part;
}

template <class Kind>
const Kind* GetSingleCuttingSolid(const kxTool* tool)
{
    // A dynamic_cast of a null pointer gives null, so a null tool ends here as well.
    const auto* const generic = dynamic_cast<const kxGenericTool*>(tool);
    if (!generic || generic->GetCuttingParts().size() != 1)
        return nullptr;
    return GetSolidIf<Kind>(*generic->GetCuttingParts().front().part->GetSolidDefinition());
}

} // namespace

misc::kxAutoPointer<kxCuttingPartDefinition<double>> MakeShaftCuttingPart(const kxGenericTool::CuttingParts& parts,
                                                                          Units units, double shift)
{
    return MakeShaftPart(parts, units, shift);
}

misc::kxAutoPointer<kxNonCuttingPartDefinition<double>>
MakeShaftNonCuttingPart(const kxGenericTool::NonCuttingParts& parts, Units units, double shift)
{
    return MakeShaftPart(parts, units, shift);
}

misc::kxAutoPointer<kxGenericRevolvedTool> ConvertToGenericRevolvedTool(const kxGenericTool& tool)
{
    bool hasSeveral = false;
    // The flag accumulates over the lists, so one list with two entries is enough to refuse the
    // tool.
    tool.GetParameters().ForEachList([&](const auto& list) { hasSeveral |= list.size() > 1; });
    if (hasSeveral)
        return nullptr;

    const Units units = tool.GetUnits();
    const auto cutting = MakeShaftCuttingPart(tool.GetCuttingParts(), units, 0);
    // The part is null when it isn't placed along the axis; the dereference is what throws then.
    const kxTool::Box box = cutting->GetBoundingBoxIn(units);
    // A cutting part that ends at z = 30 and a non-cutting part placed at 30 give a lift of 0. An
    // empty cutting part has no box, and then the heights stay as placed.
    const auto nonCutting =
        MakeShaftNonCuttingPart(tool.GetNonCuttingParts(), units, box.IsInitialized() ? box.max.z : 0);
    return misc::kxAutoPointer(new kxGenericRevolvedTool(GetFirstOrEmpty(tool.GetHolders(), units),
                                                         GetFirstOrEmpty(tool.GetArbors(), units), *nonCutting,
                                                         *cutting, units));
}

bool IsRevolvedLikeTool(const kxTool* tool)
{
    return dynamic_cast<const kxRevolvedTool*>(tool) || GetSingleCuttingSolid<Revolved>(tool);
}

const kxWireSolidDefinition<double>* GetSingleWireSolidDefinition(const kxTool* tool)
{
    return GetSingleCuttingSolid<kxWireSolidDefinition<double>>(tool);
}

} // namespace cadcam
