#include "cadcam/tools/visitors/kxToolComparator.h"

#include "cadcam/tools/ToolFields.h"

namespace cadcam
{

bool kxToolComparator::AreEqual() const
{
    if (&m_first == &m_second)
        return true;
    if (m_first.GetUnits() != m_second.GetUnits() || !m_first.IsEqual(m_second))
        return false;
    // A generic saw has no height.
    return m_first.GetType() == ToolType::GenericSawing ||
           std::abs(m_first.GetPartsHeight(ALL_TOOL_PARTS) - m_second.GetPartsHeight(ALL_TOOL_PARTS)) <=
               field::followed;
}

} // namespace cadcam
