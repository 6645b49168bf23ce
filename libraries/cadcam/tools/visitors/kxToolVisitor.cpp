#include "cadcam/tools/visitors/kxToolVisitor.h"

#include "cadcam/tools/AllTools.h"

namespace cadcam
{

#define KX_DEFINE_VISIT(Tool)                                                                                          \
    void kxToolVisitor::Visit(const Tool& tool)                                                                        \
    {                                                                                                                  \
        Default(tool);                                                                                                 \
    }
KX_TYPED_REVOLVED_TOOL_CLASSES(KX_DEFINE_VISIT)
KX_OTHER_TOOL_CLASSES(KX_DEFINE_VISIT)
KX_DEFINE_VISIT(kxTool)

// For the classes that aren't in AllTools.h yet.
#define KX_REFUSE_VISIT(Tool)                                                                                          \
    void kxToolVisitor::Visit(const Tool&)                                                                             \
    {                                                                                                                  \
        throw kxcadcamException(kxcadcamException::visitNotImplemented);                                               \
    }
KX_TURNING_TOOL_CLASSES(KX_REFUSE_VISIT)
KX_REFUSE_VISIT(kxSpeedShapeTool)

void kxToolVisitor::Default(const kxTool&)
{
    throw kxcadcamException(kxcadcamException::visitNotImplemented);
}

} // namespace cadcam
