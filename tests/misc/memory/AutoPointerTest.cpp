/*
 * Checks the counting pointer by objects that keep a tally of how many of them are alive. Copies,
 * conversions, a chain, a released object and several threads each put the count to the test, and
 * the tally shows whether the object was deleted at the right moment. The last test covers the
 * lock class kxPointerCountBlock by itself.
 */
#include "misc/errors/kxException.h"
#include "misc/memory/kxAutoPointer.h"

#include <gtest/gtest.h>

#include <chrono>
#include <ctime>
#include <thread>
#include <vector>

using misc::kxAutoPointer;

namespace
{

// The tally belongs to the caller and is held by reference, so it has to outlive the objects.
struct Counted
{
    explicit Counted(int& alive) : m_alive(alive) { ++m_alive; }
    virtual ~Counted() { --m_alive; }

    kxAutoPointer<Counted> next;

private:
    int& m_alive;
};

struct Derived : Counted
{
    using Counted::Counted;
};

} // namespace

TEST(AutoPointer, DeletesTheObjectWithItsLastHolder)
{
    int alive = 0;
    kxAutoPointer<const Counted> base;
    {
        kxAutoPointer<Derived> derived(new Derived(alive));
        base = derived;
        // The pointer to the derived type and the one to its const base share one count, so the
        // object survives the end of this block.
        EXPECT_EQ(base.GetUseCount(), 2u);
    }
    EXPECT_EQ(alive, 1);
    base = nullptr;
    EXPECT_EQ(alive, 0);
}

TEST(AutoPointer, MovesAlongAChainThatItOwns)
{
    int alive = 0;
    kxAutoPointer<Counted> head(new Counted(alive));
    head->next = kxAutoPointer<Counted>(new Counted(alive));
    // The source lies inside the object that this assignment lets go. The second object must be
    // held before the first is deleted, or it would be lost with it.
    head = head->next;
    EXPECT_EQ(alive, 1);
    EXPECT_EQ(head.GetUseCount(), 1u);
}

TEST(AutoPointer, EmptyOneRefusesAccess)
{
    const kxAutoPointer<Counted> empty;
    try
    {
        (void)*empty;
        FAIL();
    }
    catch (const misc::kxException& error)
    {
        EXPECT_EQ(error.GetErrorCode(), 0u);
        EXPECT_EQ(error.GetMessage(), L"Accessing KX_NULL pointer");
    }
}

TEST(AutoPointer, ReleasedObjectOutlivesItsHolders)
{
    int alive = 0;
    Counted* object = nullptr;
    {
        kxAutoPointer<Counted> first(new Counted(alive));
        const kxAutoPointer<Counted> second = first;
        // Releasing counts for the object, not just for this holder: second still points to it but
        // does not delete it either, so the test does so itself.
        object = first.ReleaseOwnership();
    }
    EXPECT_EQ(alive, 1);
    delete object;
}

TEST(AutoPointer, CountsAcrossThreads)
{
    int alive = 0;
    const kxAutoPointer<Counted> shared(new Counted(alive));
    std::vector<std::thread> threads;
    // A lost update among the 4 * 20000 copies would leave a wrong count or delete the object too
    // early.
    for (int i = 0; i < 4; ++i)
        threads.emplace_back(
            [&shared]
            {
                for (int k = 0; k < 20000; ++k)
                    const kxAutoPointer<Counted> copy = shared;
            });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(shared.GetUseCount(), 1u);
    EXPECT_EQ(alive, 1);
}

TEST(AutoPointer, LeavesTheCoreToWhoHoldsTheLock)
{
    misc::kxPointerCountBlock block;
    block.Acquire();
    timespec used{};
    std::thread other(
        [&]
        {
            block.Acquire();
            // The clock counts only the processor time of this thread. It waits about 100 ms for
            // the lock, so using less than 30 ms shows that it sleeps instead of spinning.
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
        });
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    block.Release();
    // Only after joining may used be read here, as the other thread writes it.
    other.join();
    EXPECT_EQ(used.tv_sec, 0);
    EXPECT_LT(used.tv_nsec, 30'000'000) << "a real-time thread would keep the core";
}
