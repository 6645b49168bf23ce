#pragma once

#include "cadcam/tools/kxTool.h"

namespace cadcam
{

/// Puts a copy of the tool that it visits into the caller's pointer, which stays as it was when that fails.
class kxToolCloner : public kxToolVisitor
{
public:
    explicit kxToolCloner(misc::kxAutoPointer<kxTool>& result) : m_result(result) {}

    void Default(const kxTool& tool) override { m_result = tool.Clone(); }

private:
    misc::kxAutoPointer<kxTool>& m_result;
};

} // namespace cadcam
