#pragma once

#include "cadcam/toolparts/kxToolShaft.h"
#include "cadcam/tools/kxTool.h"

/// New tools with the class, units and parameters of a given one, and other parts. Their constructors check them anew.

namespace cadcam
{

/// For revolved tools, saws and generic extruded tools; the last two take no arbor. Others throw visitNotImplemented.
misc::kxAutoPointer<kxTool> RecreateTool(const misc::kxAutoPointer<const kxTool>& tool, const kxTool::Holder& holder,
                                         const kxTool::Arbor& arbor);

/// These two take the units from the tool, and the first also the text of a generic revolved one.
misc::kxAutoPointer<kxTool> CreateGenericRevolvedTool(const misc::kxAutoPointer<const kxTool>& tool,
                                                      const kxTool::Holder& holder, const kxTool::Arbor& arbor,
                                                      const kxToolShaft::PartList& shaftParts);
misc::kxAutoPointer<kxTool> CreateGenericExtrudedTool(const misc::kxAutoPointer<const kxTool>& tool,
                                                      const kxTool::Holder& holder,
                                                      const kxCuttingPartDefinition<double>& cuttingPart);

} // namespace cadcam
