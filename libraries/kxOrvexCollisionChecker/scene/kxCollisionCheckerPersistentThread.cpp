/*
 * Runs tasks one after another on a thread that sleeps in between. Store leaves a task in pending
 * and wakes Run, which keeps the mutex while the task runs.
 */
#include "kxOrvexCollisionChecker/scene/kxCollisionCheckerPersistentThread.h"

#include "misc/errors/kxException.h"
#include "misc/math/kxFloatExceptionGuard.h"

kxCollisionCheckerPersistentThread::kxCollisionCheckerPersistentThread()
{
    m_worker.Get();
}

// The thread is the last member, so the mutex and the other members exist before Run uses them.
kxCollisionCheckerPersistentThread::Worker::Worker() : thread([this] { Run(); }) {}

kxCollisionCheckerPersistentThread::Worker::~Worker()
{
    {
        const std::lock_guard lock(mutex);
        stop = true;
    }
    wakeUp.notify_one();
    thread.join();
}

void kxCollisionCheckerPersistentThread::Worker::Store(std::packaged_task<void()> task)
{
    {
        const std::lock_guard lock(mutex);
        if (pending.valid())
            throw misc::kxException(0, L"Task not completed");
        pending = std::move(task);
    }
    wakeUp.notify_one();
}

void kxCollisionCheckerPersistentThread::Worker::Run()
{
    const misc::kxFloatExceptionGuard silence(false);
    std::unique_lock lock(mutex);
    for (;;)
    {
        wakeUp.wait(lock, [this] { return stop || pending.valid(); });
        if (stop)
            return;
        pending();
        // Dropped under the lock, so Execute, which takes the mutex after its wait, finds the work
        // already destroyed.
        pending = {};
    }
}
