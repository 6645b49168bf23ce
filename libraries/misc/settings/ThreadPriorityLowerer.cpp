/*
 * Puts a thread of normal priority below normal for the life of an object and back to normal at
 * its end. Both steps act on the calling thread, so the object must be destroyed on the thread
 * that made it. Failures of the platform calls become kxException, which the constructor lets out
 * and the destructor swallows.
 */
#include "misc/settings/ThreadPriorityLowerer.h"

#include "misc/errors/kxException.h"
#include "platform/Threads.h"

#include <system_error>

namespace misc
{

namespace
{

int GetCurrentThreadPriority()
{
    try
    {
        return platform::GetThreadPriority();
    }
    catch (const std::system_error&)
    {
        throw kxException(0, L"misc::`anonymous-namespace'::GetCurrentThreadPriority: GetThreadPriority() failed!");
    }
}

void SetCurrentThreadPriority(int priority)
{
    try
    {
        platform::SetThreadPriority(priority);
    }
    catch (const std::system_error&)
    {
        throw kxException(0, L"misc::`anonymous-namespace'::SetCurrentThreadPriority: "
                             L"Change current thread priority failed!");
    }
}

} // namespace

ThreadPriorityLowerer::ThreadPriorityLowerer(bool lower)
{
    // Inside another lowerer the thread is below normal already, so the inner object stays
    // inactive and leaves the way back to the outer one.
    if (!lower || GetCurrentThreadPriority() != platform::threadPriority::normal)
        return;
    SetCurrentThreadPriority(platform::threadPriority::belowNormal);
    m_isActive = true;
}

ThreadPriorityLowerer::~ThreadPriorityLowerer()
{
    if (!m_isActive)
        return;
    try
    {
        SetCurrentThreadPriority(platform::threadPriority::normal);
    }
    catch (const kxException&)
    {
        // The thread stays below normal, which harms nothing but its speed.
    }
}

} // namespace misc
