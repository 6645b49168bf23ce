#pragma once

#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/tools/revolved/MillingTools.h"
#include "cc/operations/CollOperation.h"

using ToolPointer = cc::CollOperation::ToolPointer;

constexpr measures::Units metric = measures::Units::METRIC;

/// From 40 to 70 above the tip: a cone from radius 8 to 14, and a cylinder of 20.
inline cadcam::kxTool::Holder MakeHolder()
{
    return cadcam::CreateHolderFromPoints(
        {{0.0, 0.0}, {8.0, 0.0}, {14.0, 15.0}, {20.0, 15.0}, {20.0, 30.0}, {0.0, 30.0}}, metric);
}

/// A mill of 10 mm: flutes up to 12, the shoulder up to 25, an arbor of 12 mm up to 40, and the holder.
template <class Mill, class... Own>
ToolPointer MakeMill(const cadcam::kxTool::Holder& holder, Own... own)
{
    return ToolPointer(
        new Mill(10.0, holder, 25.0, 12.0, cadcam::CreateArborFromCylinder(12.0, 15.0, metric), own..., metric));
}

inline ToolPointer MakeBallMill()
{
    return MakeMill<cadcam::kxSpherMill>(MakeHolder());
}

inline ToolPointer MakeBullMill()
{
    return MakeMill<cadcam::kxBullMill>(MakeHolder(), 2.0);
}

inline cc::kxCollOpPartParams GetPartsWithExtender()
{
    cc::kxCollOpPartParams parts = cc::kxCollOpPartParams::OfParts(cadcam::ALL_TOOL_PARTS);
    parts.extenderActive = true;
    parts.extenderLength = 2000.0;
    return parts;
}

inline cc::CollOperation
MakeOperation(const misc::kxAutoPointer<const cc::CollOptMesh>& mesh, const ToolPointer& tool,
              const cc::kxCollOpPartParams& parts = cc::kxCollOpPartParams::OfParts(cadcam::ALL_TOOL_PARTS))
{
    cc::CollOperation operation(metric, mesh, parts, 0.01);
    operation.SetTool(tool, {}, false);
    return operation;
}
