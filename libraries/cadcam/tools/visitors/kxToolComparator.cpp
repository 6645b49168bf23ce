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
    if (m_first.GetType() == ToolType::GenericSawing)
        return true; // has no height
    // Endless wires make both heights infinite, and those have no difference.
    const double first = m_first.GetPartsHeight(ALL_TOOL_PARTS);
    const double second = m_second.GetPartsHeight(ALL_TOOL_PARTS);
    return first == second || std::abs(first - second) <= field::followed;
}

} // namespace cadcam
