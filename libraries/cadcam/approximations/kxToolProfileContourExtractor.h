#pragma once

#include "cadcam/approximations/kxRevolvedToolApproximation.h"
#include "cadcam/tools/kxTool.h"

namespace cadcam
{

/// Hands out the exact profiles of a tool's parts, with their arcs. It works on a copy of the tool. Turning tools,
/// speed shapes and optic diamonds are refused with a kxException.
class kxToolProfileContourExtractor
{
public:
    explicit kxToolProfileContourExtractor(const kxTool& tool);

    /// As kxRevolvedToolApproximation::GetProfileContour. An empty pointer for a tool that isn't revolved.
    void GetContour(misc::kxAutoPointer<kx2dContour<double>>& contour, const ToolPartSelection& parts,
                    bool perPart) const;

private:
    misc::kxAutoPointer<kxTool> m_tool;
    misc::kxAutoPointer<kxRevolvedToolApproximation<double>> m_approximation;
};

} // namespace cadcam
