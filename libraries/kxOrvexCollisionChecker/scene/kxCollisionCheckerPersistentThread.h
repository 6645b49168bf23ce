#pragma once

#include <condition_variable>
#include <functional>
#include <future>
#include <mutex>
#include <thread>

/// A thread that lives as long as this object and runs one task at a time.
class kxCollisionCheckerPersistentThread
{
public:
    kxCollisionCheckerPersistentThread();
    /// Waits for a task that runs; one that hasn't begun is dropped.
    ~kxCollisionCheckerPersistentThread();

    /// The future holds what the work returns or throws. misc::kxException while another task waits to begin.
    template <class Work>
    auto Submit(Work work)
    {
        std::packaged_task<std::invoke_result_t<Work>()> task(std::move(work));
        auto future = task.get_future();
        Store(std::packaged_task<void()>(std::move(task)));
        return future;
    }

    /// Submits the work and waits until the thread has let go of it, so that an exception is the caller's alone.
    template <class Work>
    auto Execute(Work work)
    {
        auto future = Submit(std::move(work));
        future.wait();
        const std::lock_guard lock(m_mutex);
        return future.get();
    }

private:
    void Store(std::packaged_task<void()> task);
    void Run();

    std::mutex m_mutex; ///< held while a task runs
    std::condition_variable m_wakeUp;
    bool m_stop = false;
    std::packaged_task<void()> m_task;
    std::thread m_thread;
};
