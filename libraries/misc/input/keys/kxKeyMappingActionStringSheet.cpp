/*
 * Looks up names in both directions over one map keyed by action string: an action string is found
 * by the map's own search, a keyword by a scan of the pairs. The getters throw for a missing name,
 * so callers that expect one ask the Has methods first.
 */
#include "misc/input/keys/kxKeyMappingActionStringSheet.h"

#include "misc/errors/kxmiscException.h"

#include <algorithm>

namespace misc
{

kxstring kxKeyMappingActionStringSheet::GetActionString(const kxstring& keyword) const
{
    const auto found = FindKeyword(keyword);
    if (found == m_pairs.end())
        throw kxmiscException(unknownKeyword);
    return found->first;
}

kxstring kxKeyMappingActionStringSheet::GetKeyword(const kxstring& actionString) const
{
    const auto found = m_pairs.find(actionString);
    if (found == m_pairs.end())
        throw kxmiscException(unknownActionString);
    return found->second;
}

bool kxKeyMappingActionStringSheet::HasActionString(const kxstring& actionString) const
{
    return m_pairs.contains(actionString);
}

bool kxKeyMappingActionStringSheet::HasKeyword(const kxstring& keyword) const
{
    return FindKeyword(keyword) != m_pairs.end();
}

void kxKeyMappingActionStringSheet::AddPair(const std::pair<kxstring, kxstring>& pair)
{
    // Only action strings must be unique; a repeated keyword is accepted.
    if (!m_pairs.insert(pair).second)
        throw kxmiscException(repeatedActionString);
}

auto kxKeyMappingActionStringSheet::FindKeyword(const kxstring& keyword) const -> Pairs::const_iterator
{
    // The map is walked in the order of its keys, which decides between equal keywords.
    return std::ranges::find(m_pairs, keyword, &Pairs::value_type::second);
}

} // namespace misc
