#pragma once

namespace misc
{

/// Lets the calling thread stand back for others during a scope, unless it does so already.
class ThreadPriorityLowerer
{
public:
    /// Throws kxException when the system refuses. Does nothing without lower, and to a real-time
    /// thread, which couldn't be raised again.
    explicit ThreadPriorityLowerer(bool lower);
    ~ThreadPriorityLowerer();
    ThreadPriorityLowerer(const ThreadPriorityLowerer&) = delete;
    ThreadPriorityLowerer& operator=(const ThreadPriorityLowerer&) = delete;

private:
    bool m_isActive = false;
};

} // namespace misc
