#pragma once

#include "cadcam/tools/kxTool.h"

namespace cadcam
{

/// Decides whether two tools are of one class and equal in units, height, parameters and parts.
class kxToolComparator
{
public:
    kxToolComparator(const kxTool& first, const kxTool& second) : m_first(first), m_second(second) {}

    bool AreEqual() const;

private:
    const kxTool& m_first;
    const kxTool& m_second;
};

} // namespace cadcam
