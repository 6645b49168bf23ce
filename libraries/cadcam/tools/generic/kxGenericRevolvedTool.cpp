/*
 * Builds a revolved tool from free shaft profiles and finds its extent. The constructors bring the
 * shaft into the tool's units, so the bounding box can analyse the parts without converting them,
 * and then stacks arbor and holder on the result.
 */
#include "cadcam/tools/generic/kxGenericRevolvedTool.h"

#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/toolparts/ShaftPartVisitors.h"

namespace cadcam
{

using measures::Units;

kxGenericRevolvedTool::kxGenericRevolvedTool()
    : kxToolKind({}, Holder(Units::METRIC), CreateArborFromCylinder(1, 0.5, Units::METRIC), Units::METRIC)
{
}

kxGenericRevolvedTool::kxGenericRevolvedTool(const Holder& holder, const Arbor& arbor, const PartList& shaftParts,
                                             Units units)
    : kxToolKind({}, holder, arbor, units)
{
    m_parameters.shaft = kxToolShaft(shaftParts);
    // The base received an empty shaft, so these parts still have the caller's units at this
    // point.
    m_parameters.shaft.SetUnits(units);
}

kxGenericRevolvedTool::kxGenericRevolvedTool(const Holder& holder, const Arbor& arbor,
                                             const kxNonCuttingPartDefinition<double>& nonCuttingPart,
                                             const kxCuttingPartDefinition<double>& cuttingPart, Units units)
    : kxToolKind({}, holder, arbor, units)
{
    m_parameters.shaft = kxToolShaft(cuttingPart, nonCuttingPart);
    m_parameters.shaft.SetUnits(units);
}

kxTool::Box& kxGenericRevolvedTool::GetBoundingBox(Box& box, std::int32_t partMask) const
{
    const kxBasicToolShaftAnalyser shaft(GetShaftParts());
    box = Box();
    if (partMask & CUTTING_PART)
        box.Extend(shaft.GetCuttingBox());
    if (partMask & NON_CUTTING_PART)
        box.Extend(shaft.GetNonCuttingBox());

    // Takes the whole shaft whatever the mask says, or the arbor's place would depend on the parts
    // asked for. With cutting parts up to 20 and non-cutting ones up to 50, the stack starts from
    // 50 even for the arbor alone.
    Box stack = shaft.GetCuttingBox();
    stack.Extend(shaft.GetNonCuttingBox());
    return StackArborAndHolder(stack, box, partMask);
}

} // namespace cadcam
