/*
 * Turns every visit that a derived visitor leaves alone into a call of the virtual Default, which
 * throws. A visitor can therefore override single families, or Default alone as a catch-all.
 */
#include "cadcam/tools/visitors/kxToolBranchVisitor.h"

#include "cadcam/tools/AllTools.h"

namespace cadcam
{

#define KX_DEFINE_VISIT(Tool)                                                                                          \
    void kxToolBranchVisitor::Visit(const Tool& tool)                                                                  \
    {                                                                                                                  \
        Default(tool);                                                                                                 \
    }
// Overriding one Visit in a derived class hides the other overloads there, unless it has a using
// declaration.
KX_DEFINE_VISIT(kxSpeedShapeTool)
KX_DEFINE_VISIT(kxOpticDiamondTool)
KX_DEFINE_VISIT(kxGenericTool)
KX_DEFINE_VISIT(kxSawingTool)
KX_DEFINE_VISIT(kxWireTool)
KX_DEFINE_VISIT(kxExtrudedTool)
KX_DEFINE_VISIT(kxRevolvedTool)
KX_DEFINE_VISIT(kxTool)

void kxToolBranchVisitor::Default(const kxTool&)
{
    throw kxcadcamException(kxcadcamException::visitNotImplemented);
}

} // namespace cadcam
