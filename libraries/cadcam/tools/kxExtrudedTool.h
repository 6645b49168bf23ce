#pragma once

#include "cadcam/tools/kxMountedTool.h"

namespace cadcam
{

/// A turning tool: its insert and holder are prisms. The parts aren't validated.
class kxExtrudedTool : public kxMountedTool
{
public:
    using kxMountedTool::AcceptVisitor;
    void AcceptVisitor(kxToolBranchVisitor& visitor) const override { visitor.Visit(*this); }

protected:
    using kxMountedTool::kxMountedTool;
};

} // namespace cadcam
