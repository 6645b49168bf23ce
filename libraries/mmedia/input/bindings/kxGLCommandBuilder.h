/*
 * Makes the commands of the actions in GetActions and registers each under its action string. The
 * builder holds one service and one input state and hands both to each newCommand, so all commands
 * made here share them.
 */
#pragma once

#include "misc/input/commands/kxGenericCommandObjectBuilder.h"
#include "misc/input/keys/kxKeyMappingActionStringSheet.h"
#include "mmedia/input/bindings/Actions.h"
#include "mmedia/input/commands/kxGLCommand.h"

namespace mmedia
{

/// The commands of the viewer's actions, all on one service and one input state.
class kxGLCommandBuilder : public misc::kxGenericCommandObjectBuilder
{
public:
    kxGLCommandBuilder(kxAutoPointer<misc::kxKeyMappingActionStringSheet> sheet, ActionServicePointer service,
                       InputStatePointer input)
        : m_sheet(std::move(sheet)), m_service(std::move(service)), m_input(std::move(input))
    {
    }

    void RegisterCommands() override
    {
        // A row with a null newCommand is skipped, so its string gets no command here. The raw
        // pointer from newCommand goes straight into a kxAutoPointer.
        for (const Action& action : GetActions())
            if (action.newCommand)
                RegisterCommand(
                    {action.actionString, kxAutoPointer<misc::kxCommand>(action.newCommand(m_service, m_input))});
    }

private:
    kxAutoPointer<misc::kxKeyMappingActionStringSheet> m_sheet;
    ActionServicePointer m_service;
    InputStatePointer m_input;
};

} // namespace mmedia
