/*
 * Commands sit in a map by action string, and both a repeated and an unknown string are answered
 * with a kxmiscException.
 */
#include "misc/input/commands/kxGenericCommandObjectBuilder.h"

#include "misc/errors/kxmiscException.h"

namespace misc
{

void kxGenericCommandObjectBuilder::RegisterCommand(const std::pair<kxstring, kxAutoPointer<kxCommand>>& entry)
{
    // A failed insert changes nothing, so the command registered first stays.
    if (!m_commands.insert(entry).second)
        throw kxmiscException(actionEmployed);
}

kxAutoPointer<kxCommand> kxGenericCommandObjectBuilder::GetCommand(const kxstring& actionString) const
{
    const auto found = m_commands.find(actionString);
    if (found == m_commands.end())
        throw kxmiscException(unrecognizedAction);
    return found->second;
}

} // namespace misc
