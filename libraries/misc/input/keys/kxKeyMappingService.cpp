/*
 * Keeps a current and a default mapping and fills both from files through one merge. A file is
 * parsed into a map of its own first, so the target changes only after the whole file was read.
 */
#include "misc/input/keys/kxKeyMappingService.h"

#include "misc/errors/kxmiscException.h"

namespace misc
{

void kxKeyMappingService::AddBinding(ActionKeyMap& mapping, const ActionKeyMap::value_type& binding) const
{
    if (!m_sheet->HasActionString(binding.first))
        throw kxmiscException(actionNotInSheet);
    mapping.insert(binding);
}

kxstring kxKeyMappingService::GetAction(const kxKeyCombination& combination) const
{
    for (const auto& [action, bound] : m_mapping)
        if (bound == combination)
            return action;
    return unknownAction;
}

bool kxKeyMappingService::LoadMapping(const kxstring& fileName)
{
    if (fileName.empty() || !MergeMapping(m_mapping, fileName))
        return false;
    // Stored only after success; a name here also stops LoadDefaultMapping from filling the
    // current mapping.
    m_mappingFileName = fileName;
    return true;
}

bool kxKeyMappingService::LoadDefaultMapping(const kxstring& fileName)
{
    if (!MergeMapping(m_defaultMapping, fileName))
        return false;
    m_defaultMappingFileName = fileName;
    if (m_mappingFileName.empty() && m_mapping.empty())
        m_mapping = m_defaultMapping;
    return true;
}

bool kxKeyMappingService::SaveMapping(const kxstring& fileName) const
{
    return kxKeyMappingParser(fileName, m_sheet).Write(m_mapping);
}

bool kxKeyMappingService::MergeMapping(ActionKeyMap& target, const kxstring& fileName) const
{
    ActionKeyMap merged;
    try
    {
        if (!kxKeyMappingParser(fileName, m_sheet).Parse(merged))
            return false;
    }
    catch (const kxException&)
    {
        return false;
    }
    // Takes from the target only the actions that the file lacks. With A and B in the target and a
    // new B in the file, the result is the old A and the new B.
    merged.merge(target);
    target.swap(merged);
    return true;
}

} // namespace misc
