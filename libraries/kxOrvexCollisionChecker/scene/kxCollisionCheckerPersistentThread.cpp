#include "kxOrvexCollisionChecker/scene/kxCollisionCheckerPersistentThread.h"

#include "misc/errors/kxException.h"

kxCollisionCheckerPersistentThread::kxCollisionCheckerPersistentThread() : m_thread([this] { Run(); }) {}

kxCollisionCheckerPersistentThread::~kxCollisionCheckerPersistentThread()
{
    {
        const std::lock_guard lock(m_mutex);
        m_stop = true;
    }
    m_wakeUp.notify_one();
    m_thread.join();
}

void kxCollisionCheckerPersistentThread::Store(std::packaged_task<void()> task)
{
    {
        const std::lock_guard lock(m_mutex);
        if (m_task.valid())
            throw misc::kxException(0, L"Task not completed");
        m_task = std::move(task);
    }
    m_wakeUp.notify_one();
}

void kxCollisionCheckerPersistentThread::Run()
{
    std::unique_lock lock(m_mutex);
    for (;;)
    {
        m_wakeUp.wait(lock, [this] { return m_stop || m_task.valid(); });
        if (m_stop)
            return;
        m_task();
        m_task = {};
    }
}
