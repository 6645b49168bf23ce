#pragma once

#include "misc/input/threads/kxEnhancedWinTimer.h"
#include "mmedia/input/commands/kxGLCommand.h"

namespace mmedia
{

/// Sets the view spinning: the horizontal speed at the end of a drag becomes the angle of a step.
/// Between Start and Stop the window gets a tick every 100 ms, for which it calls RotateStep.
class kxGLCommandContinuousRotate : public kxGLInputCommand
{
public:
    /// The ticks go to the window that the input state names now.
    kxGLCommandContinuousRotate(ActionServicePointer service, InputStatePointer input);

    void Execute() override;
    virtual void Start();
    /// Returns how often the timer was suspended before.
    virtual std::uint32_t Stop();
    virtual bool IsRunning() const { return m_isRunning; }

private:
    misc::kxEnhancedWinTimer m_timer;
    bool m_isRunning = false;
};

} // namespace mmedia
