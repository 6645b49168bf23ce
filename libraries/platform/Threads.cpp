/*
 * Expresses thread priorities as Linux scheduling policies and reads them back. Both setters share
 * one mapping from number to policy. Many numbers fall on one policy, so reading returns the
 * constant that stands for it: after setting -5, it gives -1.
 */
#include "platform/Threads.h"

#include "platform/ThreadHandles.h"

#include <pthread.h>
#include <sched.h>

#include <algorithm>
#include <cerrno>
#include <system_error>
#include <thread>

namespace platform
{

unsigned GetProcessorCount()
{
    return std::max(1u, std::thread::hardware_concurrency());
}

// Scheduling policies instead of nice values, which an ordinary process can't raise again.

int GetThreadPriority()
{
    switch (sched_getscheduler(0))
    {
    case -1:
        throw std::system_error(errno, std::generic_category());
    case SCHED_OTHER:
        return threadPriority::normal;
    case SCHED_BATCH:
        return threadPriority::belowNormal;
    case SCHED_IDLE:
        return threadPriority::idle;
    default:
        return threadPriority::realTime;
    }
}

// Up to -15 the result is SCHED_IDLE, from -14 to -1 SCHED_BATCH, from 0 on SCHED_OTHER.
static int GetPolicy(int priority)
{
    return priority <= threadPriority::idle    ? SCHED_IDLE
           : priority < threadPriority::normal ? SCHED_BATCH
                                               : SCHED_OTHER;
}

void SetThreadPriority(int priority)
{
    // The system accepts only a static priority of 0 with these three policies.
    const sched_param parameters{};
    if (sched_setscheduler(0, GetPolicy(priority), &parameters) != 0)
        throw std::system_error(errno, std::generic_category());
}

bool TrySetThreadPriority(std::thread& thread, int priority)
{
    const sched_param parameters{};
    // The pthread functions return their error code and don't report through errno.
    return pthread_setschedparam(thread.native_handle(), GetPolicy(priority), &parameters) == 0;
}

} // namespace platform
