#pragma once

#include "cadcam/tools/generic/kxGenericTool.h"

/// Grows a generic tool by a positive distance or shrinks it by a negative one, part by part, with
/// kxSolidDefinitionOffsetter. The new parts share the placements of the old ones. Gaps that open between shrunk parts
/// stay open; each step says so on the debug output.
class kxGenericToolOffsetter
{
public:
    using ToolPointer = misc::kxAutoPointer<cadcam::kxGenericTool>;

    /// Both steps. The distances are in the tool's units.
    static ToolPointer Offset(const cadcam::kxGenericTool& tool, double offset, double tolerance);

    static ToolPointer OffsetGenericTool(const cadcam::kxGenericTool& tool, double offset, double tolerance);
    /// A copy of the offset tool.
    static ToolPointer CloseGaps(const cadcam::kxGenericTool& offsetTool, const cadcam::kxGenericTool& tool,
                                 double offset, double tolerance);
};
