/*
 * Spreads the indices of a loop over the calling thread and a team of helper threads that is kept
 * between loops. A loop object hands out chunks through one atomic counter, so whoever is free
 * takes the next. The team publishes the loop, opens places and wakes helpers; the caller works
 * too, then withdraws the places nobody took and waits for the taken ones to be given back. Only
 * then may the loop object go out of scope. A thread-local place number marks threads inside a
 * loop, which keeps nested loops on one thread.
 */
#include "platform/ParallelFor.h"

#include "platform/FloatingPoint.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <exception>
#include <thread>
#include <vector>

#include <immintrin.h>

namespace platform
{

namespace
{

constexpr int outside = -1;
thread_local int placeInLoop = outside;

class Loop
{
public:
    Loop(std::size_t count, std::size_t chunk, const std::function<void(std::size_t)>& body)
        : m_count(count), m_chunk(std::max<std::size_t>(chunk, 1)), m_body(body)
    {
    }

    // Rounds up without an addition that could overflow: 10 indices in chunks of 4 make 2 + 1 = 3
    // chunks.
    std::size_t GetChunkCount() const { return m_count / m_chunk + (m_count % m_chunk != 0); }

    /// Returns the share of the indices that came to the calling thread.
    double Work() noexcept
    {
        std::size_t called = 0;
        // Each addition claims one chunk for one thread. With 10 indices in chunks of 4 the claims
        // start at 0, 4 and 8, the last is cut to two indices, and a claim at 12 ends the work.
        for (std::size_t first; (first = m_next.fetch_add(m_chunk, std::memory_order_relaxed)) < m_count;)
            for (std::size_t index = first; index < std::min(first + m_chunk, m_count); ++index, ++called)
                Call(index);
        return double(called) / double(std::max<std::size_t>(m_count, 1));
    }

    /// An index gives the same result on every thread.
    void Help() noexcept
    {
        SetFloatingPointControl(m_floatingPoint, floatingPoint::all);
        Work();
    }

    void ThrowFailure() const
    {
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
            // Only the thread that flips the flag writes the exception, so the pointer needs no
            // lock. It is read after the helpers have left.
            if (!m_hasFailed.exchange(true))
                m_failure = std::current_exception();
        }
    }

    const std::size_t m_count;
    const std::size_t m_chunk;
    const std::function<void(std::size_t)>& m_body;
    // Taken on the thread that starts the loop, for the helpers to adopt in Help.
    const std::uint32_t m_floatingPoint = GetFloatingPointControl();
    std::atomic<std::size_t> m_next = 0;
    std::atomic<bool> m_hasFailed = false;
    std::exception_ptr m_failure;
};

using Clock = std::chrono::steady_clock;

/// What it takes to wake a thread and to let it fall asleep again.
constexpr std::chrono::microseconds timeToWake(100);

/// A short wait is better spent awake. Returns whether it was one.
template <class Condition>
bool IsSoon(const Condition& condition)
{
    for (const Clock::time_point end = Clock::now() + timeToWake; !condition();)
    {
        if (Clock::now() > end)
            return false;
        _mm_pause();
    }
    return true;
}

} // namespace

class LoopHelpers::Team
{
public:
    ~Team()
    {
        // Set before the count changes, so that a helper woken by the new count sees it and ends.
        m_isDismissed = true;
        ++m_calls;
        m_calls.notify_all();
        for (std::thread& thread : m_threads)
            thread.join();
    }

    void Run(Loop& loop, int helpers)
    {
        if (m_isWorthHelp)
        {
            Hire(helpers);
            m_loop = &loop;
            // Opened after the loop is set, because whoever takes a place uses the loop at once,
            // and before the call, because a helper that finds no free place goes back to sleep.
            m_places = std::min(helpers, int(m_threads.size())) * freePlace;
            ++m_calls;
            m_calls.notify_one();
        }
        const Clock::time_point start = Clock::now();
        placeInLoop = 0;
        const double share = loop.Work();
        placeInLoop = outside;
        // Judges by the whole loop: a caller who did a quarter of the indices needs only 25 of the
        // 100 microseconds. The result decides whether the next loop gets helpers.
        m_isWorthHelp = Clock::now() - start >= share * timeToWake;

        // Withdraws the free places in one step. A helper that comes later fails in TakePlace and
        // doesn't touch the loop.
        m_places &= takenPlaces;
        if (!IsSoon([this] { return m_places == 0; }))
            while (const int taken = m_places)
                m_places.wait(taken);
    }

private:
    static constexpr int freePlace = 1 << 16;
    static constexpr int takenPlaces = freePlace - 1;

    // Starts only the threads still missing. After a failure the next 1000 calls make do with
    // those already there.
    void Hire(int count) noexcept
    {
        if (m_loopsUntilHiring > 0)
        {
            --m_loopsUntilHiring;
            return;
        }
        try
        {
            for (int place = int(m_threads.size()) + 1; place <= count; ++place)
                m_threads.emplace_back([this, place] { Serve(place); });
        }
        catch (const std::exception&)
        {
            // No thread or no memory is to be had. Each attempt takes time.
            m_loopsUntilHiring = 1000;
        }
    }

    void Serve(int place) noexcept
    {
        placeInLoop = place;
        for (int heard = 0; !m_isDismissed;)
        {
            // Returns at once if the count has moved on since it was last heard, so a call made
            // while this helper was busy isn't missed.
            m_calls.wait(heard);
            heard = m_calls;
            if (m_places < freePlace)
                continue;
            // Who comes wakes two more, which is quicker than one who wakes all.
            m_calls.notify_one();
            m_calls.notify_one();
            if (!TakePlace())
                continue;
            m_loop->Help();
            if (--m_places == 0)
                m_places.notify_one();
            // Stays awake briefly, as the next loop often follows closely and waking costs more.
            IsSoon([&] { return m_calls != heard; });
        }
    }

    bool TakePlace()
    {
        int places = m_places;
        while (places >= freePlace)
            if (m_places.compare_exchange_weak(places, places - freePlace + 1))
                return true;
        return false;
    }

    std::vector<std::thread> m_threads;
    int m_loopsUntilHiring = 0;
    bool m_isWorthHelp = true; ///< as far as the last loop tells
    std::atomic<bool> m_isDismissed = false;
    std::atomic<int> m_calls = 0;
    /// Those taken and, above, those free: one number, so that nobody comes after the last has left.
    std::atomic<int> m_places = 0;
    Loop* m_loop = nullptr; ///< changes while no place is taken or free
};

LoopHelpers::LoopHelpers() = default;
LoopHelpers::~LoopHelpers() = default;

LoopHelpers::Team* LoopHelpers::FindTeam() noexcept
{
    try
    {
        return &m_team.Get();
    }
    catch (const std::bad_alloc&)
    {
        return nullptr;
    }
}

void LoopHelpers::ParallelFor(std::size_t count, int threads, std::size_t chunk,
                              const std::function<void(std::size_t)>& body)
{
    Loop loop(count, chunk, body);
    // The caller counts as one thread, and helpers beyond the number of chunks would find nothing:
    // 8 threads and 3 chunks give 2 helpers.
    const int helpers = int(std::min<std::size_t>(std::max(threads, 1), loop.GetChunkCount())) - 1;
    if (Team* const team = helpers > 0 && !IsInParallelLoop() ? FindTeam() : nullptr)
        team->Run(loop, helpers);
    else
        loop.Work();
    loop.ThrowFailure();
}

void ParallelFor(std::size_t count, int threads, std::size_t chunk, const std::function<void(std::size_t)>& body)
{
    LoopHelpers().ParallelFor(count, threads, chunk, body);
}

bool IsInParallelLoop()
{
    return placeInLoop != outside;
}

int GetPlaceInLoop()
{
    return std::max(placeInLoop, 0);
}

} // namespace platform
