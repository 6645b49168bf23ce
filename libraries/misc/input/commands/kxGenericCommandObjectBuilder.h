#pragma once

#include "misc/input/commands/kxCommand.h"
#include "misc/memory/kxAutoPointer.h"
#include "misc/text/kxstring.h"

#include <map>

namespace misc
{

/// Keeps one command for each action string.
class kxGenericCommandObjectBuilder
{
public:
    /// Codes of kxmiscException.
    static constexpr std::uint32_t unrecognizedAction = 8000;
    static constexpr std::uint32_t actionEmployed = 8001;

    virtual ~kxGenericCommandObjectBuilder() = default;

    /// The owner calls it once, after construction.
    virtual void RegisterCommands() = 0;
    void RegisterCommand(const std::pair<kxstring, kxAutoPointer<kxCommand>>& entry);
    /// The same object at every call.
    kxAutoPointer<kxCommand> GetCommand(const kxstring& actionString) const;

private:
    std::map<kxstring, kxAutoPointer<kxCommand>> m_commands;
};

} // namespace misc
