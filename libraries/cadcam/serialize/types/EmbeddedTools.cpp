// Tools among the other values. One reader or writer serves all tools of a stream, since they may share meshes.

#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/tools/kxBITools.h"
#include "cadcam/serialize/tools/kxBOTools.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"
#include "cadcam/toolops/kxToolRecord.h"

namespace cadcam
{

namespace
{

// Versions that brought the first name, the meshes and the flag into the tool's record. Below them
// the reader uses an empty name, no meshes and false.
constexpr std::uint32_t firstNameSince = 151;
constexpr std::uint32_t meshesSince = 266;
constexpr std::uint32_t flagSince = 1061;

} // namespace

misc::kxBinInputStream& kxBICadcamTypes::ReadTool(kxTool*& tool, measures::Units units)
{
    // Made for the first tool and then kept, because it has to know the meshes of earlier tools.
    if (!m_tools)
        m_tools = std::make_shared<kxBITools>(m_stream, m_version, m_basic.shortLayout, m_basic.wideCharacters,
                                              m_basic.longSizes, m_lostData);
    // Set anew before each tool, as the reader is shared and the last caller may have given other
    // units.
    m_tools->SetDefaultUnits(units);
    return m_tools->ReadTool(tool);
}

misc::kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxTool& tool)
{
    if (!m_tools)
        m_tools = std::make_shared<kxBOTools>(m_stream, m_shortLayout);
    return m_tools->WriteTool(tool);
}

// Passes the end of a record on to both writers that store meshes. The one for tools exists only
// once a tool has been written.
void kxBOCadcamTypes::EndRecord(bool isKept)
{
    m_geometry.EndRecord(isKept);
    if (m_tools)
        m_tools->EndRecord(isKept);
}

// Everything is read into locals and assigned at the end, so a failure leaves the record as it
// was.
misc::kxBinInputStream& kxBICadcamTypes2::ReadToolMeshesRecord(kxToolRecord& record)
{
    // Must start as null, since ReadTool doesn't touch it where an old stream has no tool.
    kxTool* read = nullptr;
    ReadTool(read, measures::Units::METRIC);
    // Takes ownership at once, so that the tool is freed if a later read throws.
    const misc::kxAutoPointer<kxTool> tool(read);
    const auto name = m_version >= firstNameSince ? ReadValue<misc::kxstring>(m_basic) : misc::kxstring();
    const int number = ReadValue<int>(m_basic);
    const double profileTolerance = ReadValue<double>(m_basic);
    const auto secondName = ReadValue<misc::kxstring>(m_basic);

    kxToolRecord::Meshes meshes;
    for (std::uint64_t count = m_version >= meshesSince ? m_basic.ReadSize() : 0; count > 0; --count)
    {
        const int key = ReadValue<int>(m_basic);
        // The index creates the entry for a new key; a key that comes twice is read into the same
        // entry.
        m_geometry.ReadFormerDoubleMesh(meshes[key]);
    }
    kxToolRecord complete(tool, name, secondName, number, profileTolerance, meshes);
    complete.SetFlag(m_version >= flagSince && ReadValue<bool>(m_basic));
    record = complete;
    return m_stream;
}

// The record must have a tool, which is written without a test for null. The flag comes last, as
// in the reader.
misc::kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxToolRecord& record)
{
    *this << *record.GetTool();
    WriteFields(m_basic, record.GetName(), static_cast<int>(record.GetNumber()), record.GetProfileTolerance(),
                record.GetSecondName());
    WriteCount(m_basic, record.GetMeshes().size());
    for (const auto& [key, mesh] : record.GetMeshes())
    {
        m_basic << int(key);
        m_geometry.WriteMesh(mesh);
    }
    return m_basic << record.GetFlag();
}

} // namespace cadcam
