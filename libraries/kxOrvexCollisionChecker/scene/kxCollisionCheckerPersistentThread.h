#pragma once

#include "platform/Process.h"

#include <condition_variable>
#include <functional>
#include <future>
#include <mutex>
#include <thread>

/// A thread that lives as long as this object and runs one task at a time. A forked child gets one of its own.
class kxCollisionCheckerPersistentThread
{
public:
    kxCollisionCheckerPersistentThread();

    /// The future holds what the work returns or throws. misc::kxException while another task waits to begin.
    template <class Work>
    auto Submit(Work work)
    {
        std::packaged_task<std::invoke_result_t<Work>()> task(std::move(work));
        auto future = task.get_future();
        m_worker.Get().Store(std::packaged_task<void()>(std::move(task)));
        return future;
    }

    /// Submits the work and waits until the thread has let go of it, so that an exception is the caller's alone.
    template <class Work>
    auto Execute(Work work)
    {
        auto future = Submit(std::move(work));
        future.wait();
        const std::lock_guard lock(m_worker.Get().mutex);
        return future.get();
    }

private:
    struct Worker
    {
        Worker();
        /// Waits for a task that runs; one that hasn't begun is dropped.
        ~Worker();

        void Store(std::packaged_task<void()> task);
        void Run();

        std::mutex mutex; ///< held while a task runs
        std::condition_variable wakeUp;
        bool stop = false;
        std::packaged_task<void()> pending;
        std::thread thread;
    };

    platform::OfThisProcess<Worker> m_worker;
};
