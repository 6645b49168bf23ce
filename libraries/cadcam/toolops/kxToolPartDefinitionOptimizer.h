#pragma once

#include "cadcam/tools/kxTool.h"

namespace cadcam
{

/// Brings the parts of a tool into normal form: revolved profiles are normalized once more, and a typed turning tool
/// becomes a generic extruded one. The shape stays.
class kxToolPartDefinitionOptimizer
{
public:
    using ToolPointer = misc::kxAutoPointer<const kxTool>;
    using SolidPointer = misc::kxAutoPointer<kxSolidDefinition<double>>;

    /// Points to a new tool afterwards; the old one isn't changed. After an error that is a plain copy.
    static void Optimize(ToolPointer& tool);

    /// The same for one kind of tool each; the first for typed revolved tools and saws.
    static ToolPointer OptimizeHolderAndArbor(const ToolPointer& tool);
    static ToolPointer OptimizeGenericRevolvedTool(const ToolPointer& tool);
    static ToolPointer OptimizeGenericExtrudedTool(const ToolPointer& tool);
    static ToolPointer OptimizeGenericTool(const ToolPointer& tool);

    /// Always a new solid; a copy for the kinds that aren't revolved.
    static SolidPointer OptimizeSolidDefinition(const kxSolidDefinition<double>& solid);
    static SolidPointer OptimizePartSolid(const kxToolPartDefinition<double>& part)
    {
        return OptimizeSolidDefinition(*part.GetSolidDefinition());
    }
    static SolidPointer CloneSolidDefinition(const kxSolidDefinition<double>& solid) { return solid.Clone(); }
    /// The part takes the units of the solid.
    static void ReplacePartSolid(kxToolPartDefinition<double>& part, const kxSolidDefinition<double>& solid);
};

} // namespace cadcam
