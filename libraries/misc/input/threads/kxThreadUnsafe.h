#pragma once

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <exception>
#include <mutex>
#include <thread>

namespace misc
{

enum class kxThreadPriority : std::int32_t
{
    Highest = 0,
    AboveNormal = 1,
    BelowNormal = 2,
    Idle = 3,
    Lowest = 4,
    Normal = 5,
    TimeCritical = 6
};

/// A thread whose body is Run, controlled from one other thread. It is created suspended: Run
/// begins at the first Resume.
///
/// Linux neither halts nor kills a thread from outside, so a body that lasts calls Sleep between its
/// steps, and the most derived destructor calls End.
class kxThreadUnsafe
{
public:
    /// std::system_error when the system has no thread to spare.
    kxThreadUnsafe();
    virtual ~kxThreadUnsafe();

    /// However often it was suspended. Returns 0.
    std::uint32_t Resume();
    /// Returns how often it was suspended before.
    std::uint32_t Suspend();
    /// Until Run has returned; also while suspended.
    bool IsAlive() const;
    /// What Run has returned, 0 until then. Throws what Run has thrown.
    std::uint32_t GetExitCode() const;

    /// False when the system refuses. kxException for a value without a name.
    bool SetPriority(const kxThreadPriority& priority);
    bool UseCallerPriority();

protected:
    virtual std::uint32_t Run() = 0;

    /// For Run: waits this long, and then while the thread is suspended. False when it shall end.
    bool Sleep(std::chrono::milliseconds duration);
    /// For Run's other waits: is triggered when the thread shall end.
    std::stop_token GetStopToken() const { return m_stop.get_token(); }
    /// Waits until Run has returned. If it hasn't begun, it never will.
    void End();

private:
    void ThreadEntry();
    bool ApplyPriority(int priority);

    mutable std::mutex m_lock;
    std::condition_variable_any m_changed;
    std::stop_source m_stop;
    std::uint32_t m_suspendCount = 1;
    bool m_isAlive = true;
    std::uint32_t m_exitCode = 0;
    std::exception_ptr m_error;
    std::thread m_thread;
};

} // namespace misc
