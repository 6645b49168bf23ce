#pragma once

#include "misc/input/commands/kxCommand.h"
#include "misc/input/keys/kxKeyCombination.h"
#include "misc/memory/kxAutoPointer.h"

#include <span>

namespace mmedia
{

class kxOpenGLActionServiceIntf;
struct kxGLInputState;

/// All that is known of one thing which the user can do to the view.
struct Action
{
    using CommandFactory = misc::kxCommand* (*)(const misc::kxAutoPointer<kxOpenGLActionServiceIntf>&,
                                                const misc::kxAutoPointer<kxGLInputState>&);

    const wchar_t* actionString;
    /// In mapping files.
    const wchar_t* keyword;
    /// Null for an action without a command.
    CommandFactory newCommand = nullptr;
    /// The built-in binding; null for none.
    const wchar_t* keyName = nullptr;
    std::uint16_t modifiers = 0;
};

std::span<const Action> GetActions();

} // namespace mmedia
