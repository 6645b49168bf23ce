// Tools among the other values. One reader or writer serves all tools of a stream, since they may share meshes.

#include "cadcam/serialize/tools/kxBITools.h"
#include "cadcam/serialize/tools/kxBOTools.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"

namespace cadcam
{

misc::kxBinInputStream& kxBICadcamTypes::ReadTool(kxTool*& tool, measures::Units units)
{
    if (!m_tools)
        m_tools = std::make_shared<kxBITools>(m_stream, m_version, m_basic.shortLayout, m_basic.wideCharacters,
                                              m_basic.longSizes, m_lostData);
    m_tools->SetDefaultUnits(units);
    return m_tools->ReadTool(tool);
}

misc::kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxTool& tool)
{
    if (!m_tools)
        m_tools = std::make_shared<kxBOTools>(m_stream, m_shortLayout);
    return m_tools->WriteTool(tool);
}

void kxBOCadcamTypes::EndRecord(bool isKept)
{
    m_geometry.EndRecord(isKept);
    if (m_tools)
        m_tools->EndRecord(isKept);
}

} // namespace cadcam
