#pragma once

#include "cadcam/tools/AllTools.h"

namespace cadcam
{

/// Calls a generic function with the tool as its own class, and returns what that returns. A class that isn't one of
/// the library's tools arrives as kxTool.
template <class Function>
auto VisitTool(const kxTool& tool, Function function)
{
    using Result = decltype(function(tool));
    struct Visitor : kxToolVisitor
    {
        explicit Visitor(Function& function) : function(function) {}

#define KX_FORWARD_VISIT(Tool)                                                                                         \
    void Visit(const Tool& tool) override                                                                              \
    {                                                                                                                  \
        result = function(tool);                                                                                       \
    }
        KX_TOOL_CLASSES(KX_FORWARD_VISIT)
        KX_FORWARD_VISIT(kxTool)
#undef KX_FORWARD_VISIT

        Function& function;
        Result result{};
    } visitor(function);
    tool.AcceptVisitor(visitor);
    return visitor.result;
}

template <class Tool, class... Classes>
concept OneOf = (std::is_same_v<Tool, Classes> || ...);

} // namespace cadcam
