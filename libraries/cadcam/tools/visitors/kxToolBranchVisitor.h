#pragma once

#include "cadcam/tools/ToolClasses.h"

namespace cadcam
{

/// Does what depends on the family of a tool. Whatever isn't overridden ends in Default.
class kxToolBranchVisitor
{
public:
    virtual ~kxToolBranchVisitor() = default;

    virtual void Visit(const kxSpeedShapeTool& tool);
    virtual void Visit(const kxOpticDiamondTool& tool);
    virtual void Visit(const kxGenericTool& tool);
    virtual void Visit(const kxSawingTool& tool);
    virtual void Visit(const kxWireTool& tool);
    virtual void Visit(const kxExtrudedTool& tool);
    virtual void Visit(const kxRevolvedTool& tool);
    /// A tool of none of these families.
    virtual void Visit(const kxTool& tool);
    /// Throws visitNotImplemented.
    virtual void Default(const kxTool& tool);
};

} // namespace cadcam
