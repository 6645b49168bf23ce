/*
 * Prepares the view for spinning on the press, takes the speed from the horizontal movement of
 * each step, and leaves the turning to timer ticks between Start and Stop.
 */
#include "mmedia/input/commands/kxGLCommandContinuousRotate.h"

namespace mmedia
{

namespace
{

constexpr std::uint32_t tickMilliseconds = 100;
constexpr double degreesPerPixel = 0.5;

} // namespace

// Reads the window at once, so the input state and its window must be set by now.
kxGLCommandContinuousRotate::kxGLCommandContinuousRotate(ActionServicePointer service, InputStatePointer input)
    : kxGLInputCommand(std::move(service), std::move(input)), m_timer(*m_input->window, tickMilliseconds)
{
}

void kxGLCommandContinuousRotate::Execute()
{
    m_service->SetContinuousRotation(true);
    if (m_input->dragStep)
    {
        const int pixels = m_input->currentPosition.x - m_input->previousPosition.x;
        // Keeps the speed of the last step that moved sideways.
        if (pixels == 0)
            return;
        // Ten pixels give 5 degrees a tick, about 50 a second.
        m_service->SetRotationStep(pixels * degreesPerPixel);
        m_service->ShowRotationCenter();
    }
    else if (m_input->buttonEvent == kxGLInputState::ButtonEvent::Press)
    {
        m_service->StoreViewInHistory();
        m_service->SetRotationCenterToSceneCenter();
        m_service->UpdateContinuousRotationAxis();
    }
}

void kxGLCommandContinuousRotate::Start()
{
    m_timer.Resume();
    m_isRunning = true;
}

std::uint32_t kxGLCommandContinuousRotate::Stop()
{
    m_isRunning = false;
    return m_timer.Suspend();
}

} // namespace mmedia
