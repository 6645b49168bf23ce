/*
 * Builds records of tools and compares them by content. A typed turning tool is converted once, on
 * construction, so the record holds and compares its generic form.
 */
#include "cadcam/toolops/kxToolRecord.h"

#include "cadcam/tools/visitors/kxToolCaster.h"
#include "cadcam/tools/visitors/kxToolComparator.h"
#include "cadcam/turning/kxTypedExtrudedToGenericExtrudedConverter.h"

#include <algorithm>

namespace cadcam
{

kxToolRecord::kxToolRecord(const misc::kxAutoPointer<kxTool>& tool, const misc::kxstring& name,
                           const misc::kxstring& secondName, std::uint32_t number, double profileTolerance,
                           const Meshes& meshes)
    : m_tool(tool), m_name(name), m_secondName(secondName), m_number(number), m_profileTolerance(profileTolerance),
      m_meshes(meshes)
{
    // The tool is dereferenced, so this constructor needs one. A tolerance set later doesn't
    // repeat the conversion.
    if (kxToolCaster::IsTypedExtruded(*tool))
        m_tool = TypedToGenericExtrudedConverter::Convert(*tool, profileTolerance);
}

bool kxToolRecord::operator==(const kxToolRecord& other) const
{
    if (this == &other)
        return true;
    // With a tool missing the pointers decide: two empty records match here, an empty and a filled
    // one don't.
    const bool areToolsEqual =
        m_tool && other.m_tool ? kxToolComparator(*m_tool, *other.m_tool).AreEqual() : m_tool == other.m_tool;
    // Maps iterate in key order, so equal keys line up. The meshes are dereferenced and must not
    // be null.
    const auto isEqual = [](const auto& a, const auto& b)
    { return a.first == b.first && a.second->IsEqual(*b.second); };
    return areToolsEqual && std::ranges::equal(m_meshes, other.m_meshes, isEqual) && m_name == other.m_name &&
           m_secondName == other.m_secondName && m_number == other.m_number &&
           m_profileTolerance == other.m_profileTolerance && m_flag == other.m_flag;
}

} // namespace cadcam
