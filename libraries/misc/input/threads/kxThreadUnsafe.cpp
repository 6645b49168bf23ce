/*
 * Runs a virtual body on a thread of its own that its owner can pause, resume and end by request.
 * The constructor starts the thread at once, but ThreadEntry first waits in Sleep, as the suspend
 * count begins at 1. Suspend and End leave requests that the body meets at its next Sleep.
 */
#include "misc/input/threads/kxThreadUnsafe.h"

#include "misc/errors/kxException.h"
#include "platform/ThreadHandles.h"
#include "platform/Threads.h"

namespace misc
{

kxThreadUnsafe::kxThreadUnsafe() : m_thread(&kxThreadUnsafe::ThreadEntry, this) {}

kxThreadUnsafe::~kxThreadUnsafe()
{
    End();
}

void kxThreadUnsafe::End()
{
    m_stop.request_stop();
    if (m_thread.joinable())
        m_thread.join();
}

void kxThreadUnsafe::ThreadEntry()
{
    std::uint32_t exitCode = 0;
    std::exception_ptr error;
    try
    {
        if (Sleep({}))
            exitCode = Run();
    }
    catch (...)
    {
        error = std::current_exception();
    }
    // Outcome and end are published in one locked step, so whoever sees IsAlive return false also
    // finds the final exit code or exception.
    const std::lock_guard guard(m_lock);
    m_exitCode = exitCode;
    m_error = std::move(error);
    m_isAlive = false;
}

bool kxThreadUnsafe::Sleep(std::chrono::milliseconds duration)
{
    std::unique_lock guard(m_lock);
    // The predicate is constantly false, so a Resume doesn't cut the delay short; the time or a
    // stop request ends it.
    m_changed.wait_for(guard, GetStopToken(), duration, [] { return false; });
    m_changed.wait(guard, GetStopToken(), [this] { return m_suspendCount == 0; });
    return !m_stop.stop_requested();
}

std::uint32_t kxThreadUnsafe::Resume()
{
    const std::lock_guard guard(m_lock);
    m_changed.notify_all();
    return m_suspendCount = 0;
}

std::uint32_t kxThreadUnsafe::Suspend()
{
    const std::lock_guard guard(m_lock);
    return m_suspendCount++;
}

bool kxThreadUnsafe::IsAlive() const
{
    const std::lock_guard guard(m_lock);
    return m_isAlive;
}

std::uint32_t kxThreadUnsafe::GetExitCode() const
{
    const std::lock_guard guard(m_lock);
    if (m_error)
        std::rethrow_exception(m_error);
    return m_exitCode;
}

bool kxThreadUnsafe::SetPriority(const kxThreadPriority& priority)
{
    using namespace platform::threadPriority;
    // Indexed by the enumerator's value: Lowest, 4, gives belowNormal - 1. A negative value
    // becomes a huge index and is refused as well.
    constexpr int levels[] = {normal + 2, normal + 1, belowNormal, idle, belowNormal - 1, normal, realTime};
    const auto index = static_cast<std::size_t>(priority);
    if (index >= std::size(levels))
        throw kxException(0, L"Internal error");
    return ApplyPriority(levels[index]);
}

bool kxThreadUnsafe::UseCallerPriority()
{
    return ApplyPriority(platform::GetThreadPriority());
}

bool kxThreadUnsafe::ApplyPriority(int priority)
{
    // Under the lock, a thread that is alive stays so.
    const std::lock_guard guard(m_lock);
    return m_isAlive && platform::TrySetThreadPriority(m_thread, priority);
}

} // namespace misc
