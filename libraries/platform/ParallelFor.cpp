#include "platform/ParallelFor.h"

#include <algorithm>
#include <atomic>
#include <exception>

namespace platform
{

namespace
{

/// The run time of OpenMP is opaque to the thread sanitizer. All that the threads share stands here and is ordered by
/// atomics, which it sees.
class Loop
{
public:
    Loop(std::size_t count, std::size_t chunk, const std::function<void(std::size_t)>& body)
        : m_count(count), m_chunk(std::max<std::size_t>(chunk, 1)), m_body(body)
    {
        m_next.store(0, std::memory_order_release);
    }

    void Work() noexcept
    {
        m_next.load(std::memory_order_acquire);
        for (std::size_t first; (first = m_next.fetch_add(m_chunk, std::memory_order_relaxed)) < m_count;)
            for (std::size_t index = first; index < std::min(first + m_chunk, m_count); ++index)
                Call(index);
        m_finished.fetch_add(1, std::memory_order_release);
    }

    void Finish()
    {
        m_finished.load(std::memory_order_acquire);
        if (m_failure)
            std::rethrow_exception(m_failure);
    }

private:
    void Call(std::size_t index) noexcept
    {
        try
        {
            m_body(index);
        }
        catch (...)
        {
            if (!m_hasFailed.exchange(true))
                m_failure = std::current_exception();
        }
    }

    const std::size_t m_count;
    const std::size_t m_chunk;
    const std::function<void(std::size_t)>& m_body;
    std::atomic<std::size_t> m_next;
    std::atomic<int> m_finished = 0;
    std::atomic<bool> m_hasFailed = false;
    std::exception_ptr m_failure;
};

[[gnu::no_sanitize_thread]] void WorkInTeam(Loop& loop, int threads)
{
#pragma omp parallel num_threads(threads)
    loop.Work();
}

} // namespace

void ParallelFor(std::size_t count, int threads, std::size_t chunk, const std::function<void(std::size_t)>& body)
{
    Loop loop(count, chunk, body);
    if (threads >= 2)
        WorkInTeam(loop, threads);
    else
        loop.Work();
    loop.Finish();
}

} // namespace platform
