#pragma once

namespace misc
{

/// An action as an object, which input can be bound to.
class kxCommand
{
public:
    virtual ~kxCommand() = default;
    virtual void Execute() = 0;
};

} // namespace misc
