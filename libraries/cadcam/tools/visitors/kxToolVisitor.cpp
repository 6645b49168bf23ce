/*
 * Passes each visit that isn't overridden to the virtual Default, which throws unless a derived
 * visitor replaces it.
 */
#include "cadcam/tools/visitors/kxToolVisitor.h"

#include "cadcam/tools/AllTools.h"

namespace cadcam
{

#define KX_DEFINE_VISIT(Tool)                                                                                          \
    void kxToolVisitor::Visit(const Tool& tool)                                                                        \
    {                                                                                                                  \
        Default(tool);                                                                                                 \
    }
// The header declares its overloads from the same list, so a class added there gets both
// declaration and definition.
KX_TOOL_CLASSES(KX_DEFINE_VISIT)
KX_DEFINE_VISIT(kxTool)

void kxToolVisitor::Default(const kxTool&)
{
    throw kxcadcamException(kxcadcamException::visitNotImplemented);
}

} // namespace cadcam
