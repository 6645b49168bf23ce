#pragma once

#include "misc/input/commands/kxCommand.h"
#include "mmedia/input/kxGLInputState.h"
#include "mmedia/input/view/kxOpenGLActionServiceIntf.h"

namespace mmedia
{

using ActionServicePointer = kxAutoPointer<kxOpenGLActionServiceIntf>;
using InputStatePointer = kxAutoPointer<kxGLInputState>;

/// A command that acts on a view. An empty pointer throws only when Execute needs it.
class kxGLCommand : public misc::kxCommand
{
public:
    explicit kxGLCommand(ActionServicePointer service) : m_service(std::move(service)) {}

protected:
    ActionServicePointer m_service;
};

/// One that depends on the event which it is run for.
class kxGLInputCommand : public kxGLCommand
{
public:
    kxGLInputCommand(ActionServicePointer service, InputStatePointer input)
        : kxGLCommand(std::move(service)), m_input(std::move(input))
    {
    }

protected:
    InputStatePointer m_input;
};

} // namespace mmedia
