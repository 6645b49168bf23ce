#pragma once

#include "cadcam/tools/ToolClasses.h"

namespace cadcam
{

/// Does what depends on the class of a tool. Whatever isn't overridden ends in Default.
class kxToolVisitor
{
public:
    virtual ~kxToolVisitor() = default;

#define KX_DECLARE_VISIT(Tool) virtual void Visit(const Tool& tool);
    KX_TOOL_CLASSES(KX_DECLARE_VISIT)
#undef KX_DECLARE_VISIT

    /// A tool of none of these classes.
    virtual void Visit(const kxTool& tool);
    /// Throws visitNotImplemented.
    virtual void Default(const kxTool& tool);
};

} // namespace cadcam
