/*
 * Measures a turning tool made of free solids. Nothing is stacked: the parts' boxes are joined
 * where they stand, in the tool's units, and the height comes from the holder or, when that has no
 * extent, from the insert.
 */
#include "cadcam/tools/generic/kxGenericExtrudedTool.h"

#include "cadcam/toolparts/solids/kxExtrudedSolidDefinition.h"
#include "cadcam/tools/ToolChecks.h"

namespace cadcam
{

using measures::Units;

kxGenericExtrudedTool::kxGenericExtrudedTool()
    : kxToolKind({kxCuttingPartDefinition<double>(Units::METRIC)}, Units::METRIC)
{
}

kxGenericExtrudedTool::kxGenericExtrudedTool(const kxCuttingPartDefinition<double>& cuttingPart, const Holder& holder,
                                             Units units)
    : kxToolKind({cuttingPart}, holder, Arbor(units), units)
{
}

kxTool::Box& kxGenericExtrudedTool::GetBoundingBox(Box& box, std::int32_t partMask) const
{
    // The caller's box may hold an earlier result, which Extend would keep.
    box = Box();
    if (partMask & CUTTING_PART)
        box.Extend(GetCuttingPart().GetBoundingBoxIn(GetUnits()));
    if (partMask & HOLDER_PART)
        box.Extend(GetHolder().GetBoundingBoxIn(GetUnits()));
    return box;
}

double kxGenericExtrudedTool::GetHeightBelowHolder() const
{
    const Box holderBox = GetHolder().GetBoundingBoxIn(GetUnits());
    const auto solid =
        holderBox.IsInitialized() ? GetHolder().GetSolidIn(GetUnits()) : GetCuttingPart().GetSolidIn(GetUnits());
    // Points into solid, which therefore has to stay alive until the return.
    const auto* const prism = GetSolidIf<kxExtrudedSolidDefinition<double>>(*solid);
    if (!prism)
        return 0;
    if (!holderBox.IsInitialized())
        return prism->GetProfilesBoundingBox().GetSizeY();

    // Only the sign of the depth counts: a holder box measuring 100 in Z and 20 in Y gives 80 for
    // a positive depth, 120 for a negative one and 100 for 0.
    const double depth = prism->Get3dPointMember().GetPoint().z;
    return holderBox.GetSizeZ() - holderBox.GetSizeY() * Sign(depth);
}

} // namespace cadcam
