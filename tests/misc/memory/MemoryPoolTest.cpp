/*
 * Allocates, frees and reuses memory through fixed-size pools, a heap for arbitrary sizes and
 * per-thread owners of both, then through a list that works on top of them. The allocator tests
 * fill one arena exactly, so that the next request shows what happens at its border. The list test
 * runs a random sequence of operations beside std::list and compares both after each step. A last
 * test asks a type-erased value for its type.
 */
#include "misc/memory/kxAnyType.h"
#include "misc/memory/kxMemoryPoolList.h"
#include "support/Exceptions.h"

#include <cstring>
#include <list>
#include <random>
#include <set>
#include <thread>

using namespace misc;

TEST(MemoryPool, CutsNodesOutOfArenas)
{
    // The loop below takes exactly this many nodes, which makes the following Alloc the first one
    // that needs a second arena.
    constexpr std::size_t perArena = 2520;
    kxMemoryPool pool(104, perArena);
    EXPECT_MESSAGE(pool.Alloc(105), L"Allocation request size too big");

    std::set<char*> nodes;
    // A request for 50 bytes still yields a whole node, so all 104 bytes may be written. Nodes
    // that were cut smaller would overwrite each other here.
    for (std::size_t i = 0; i < perArena; ++i)
        nodes.insert(static_cast<char*>(std::memset(pool.Alloc(50), 0xFF, 104)));
    ASSERT_EQ(nodes.size(), perArena);
    // With 2520 distinct nodes the first and the last start 2519 * 104 = 261976 bytes apart.
    EXPECT_EQ(*nodes.rbegin() - *nodes.begin(), 104 * std::ptrdiff_t(perArena - 1)) << "one block without gaps";

    void* const inSecondArena = pool.Alloc(104);
    EXPECT_FALSE(nodes.contains(static_cast<char*>(inSecondArena)));
    pool.Free(inSecondArena);
    // The node was the sole one in use in its arena, and freeing it gave up that arena. The second
    // call therefore finds no owner for the address.
    EXPECT_MESSAGE(pool.Free(inSecondArena), L"kxMemoryPool::Free: Node not allocated by one of our arenas");

    pool.Free(*nodes.begin());
    // A freed node is handed out again before another arena is opened. This also puts all nodes
    // back in use, so that the loop below frees each of them once.
    EXPECT_EQ(pool.Alloc(104), *nodes.begin());
    for (char* const node : nodes)
        pool.Free(node);
    EXPECT_TRUE(nodes.contains(static_cast<char*>(pool.Alloc(104)))) << "the last arena stays";
}

TEST(MemoryHeap, ServesAndKeepsBlocksOfAnySize)
{
    kxMemoryHeap heap;
    std::vector<std::pair<char*, std::size_t>> blocks;
    // The sizes run 0, 1, 2, 4, 7, 11, 17 and so on. Each block is filled with the low byte of its
    // size, so a block that overlaps another one is noticed below.
    for (std::size_t size = 0; size < 100'000; size = size * 3 / 2 + 1)
        blocks.emplace_back(static_cast<char*>(std::memset(heap.Alloc(size), int(size & 0xFF), size)), size);
    for (const auto& [block, size] : blocks)
    {
        EXPECT_EQ(reinterpret_cast<std::uintptr_t>(block) % alignof(std::max_align_t), 0u);
        for (std::size_t i = 0; i < size; ++i)
            ASSERT_EQ(block[i], char(size & 0xFF));
        // Odd sizes are freed while later blocks are still unchecked, which shows that Free leaves
        // its neighbours alone. The even ones are still allocated when the heap is destroyed.
        if (size % 2)
            heap.Free(block);
    }
    heap.Free(nullptr);
    // The largest size there is: a header or rounding added to it would wrap round to a small
    // number.
    EXPECT_MESSAGE(heap.Alloc(std::size_t(-1)), L"Failed to allocate memory");
}

TEST(MemoryPoolManager, ThreadsOwnTheirPools)
{
    const auto pool = kxMemoryPoolManager::GetThreadPool(104);
    const auto heap = kxMemoryPoolManager::GetThreadHeap();
    EXPECT_EQ(pool, kxMemoryPoolManager::GetThreadPool(104));
    EXPECT_FALSE(pool == kxMemoryPoolManager::GetThreadPool(96));

    kxMemoryPoolList<std::string> fromThread;
    std::jthread(
        [&]
        {
            EXPECT_FALSE(pool == kxMemoryPoolManager::GetThreadPool(104));
            EXPECT_FALSE(heap == kxMemoryPoolManager::GetThreadHeap());
            // Made here, used and destroyed when this thread is gone.
            auto list = std::make_unique<kxMemoryPoolList<std::string>>();
            list->push_back("a text that is too long to stand in the string itself");
            // The target belongs to the outer thread and is read after the join, when the thread
            // that filled it has ended.
            fromThread = *list;
        })
        .join();
    EXPECT_EQ(fromThread.size(), 1u);

    kxMemoryPoolManager::ReleaseThreadData();
    // The handle keeps the released pool alive, so its address can't be taken by the new one and
    // the comparison means something.
    EXPECT_FALSE(pool == kxMemoryPoolManager::GetThreadPool(104));
    EXPECT_NO_THROW(pool->Free(pool->Alloc(104)));
}

TEST(MemoryPoolList, BehavesLikeAList)
{
    kxMemoryPoolList<std::string> list;
    std::list<std::string> expected;
    std::mt19937 random(1);
    for (int i = 0; i < 5000; ++i)
    {
        // The range includes the size itself, so the end position is drawn too.
        const std::ptrdiff_t at = expected.empty() ? 0 : random() % (expected.size() + 1);
        const auto position = std::next(list.begin(), at);
        const auto expectedPosition = std::next(expected.begin(), at);
        // Nothing can be erased at the end, so an insertion is forced there. Elsewhere three of
        // five draws insert, and the list grows until it is cleared.
        if (random() % 5 < 3 || expectedPosition == expected.end())
        {
            const std::string element = "element number " + std::to_string(i);
            EXPECT_EQ(*list.insert(position, element), element);
            expected.insert(expectedPosition, element);
        }
        else
        {
            const auto next = expected.erase(expectedPosition);
            // Iterators of two different lists can't be compared, so the test asks whether both
            // stand at their end.
            EXPECT_EQ(list.erase(position) == list.end(), next == expected.end());
        }
        if (expected.size() > 60)
        {
            list.clear();
            expected.clear();
        }
        ASSERT_TRUE(std::equal(list.begin(), list.end(), expected.begin(), expected.end()));
    }

    kxMemoryPoolList<std::string> copy(list);
    EXPECT_TRUE(copy == list);
    copy.push_back("one more");
    EXPECT_FALSE(copy == list);
    copy = list;
    EXPECT_TRUE(copy == list);
}

TEST(MemoryPoolList, RefusesPositionsOutsideTheList)
{
    kxMemoryPoolList<int> list;
    EXPECT_TRUE(list == kxMemoryPoolList<int>());
    const wchar_t* const atEnd = L"kxMemoryPoolList::const_iterator will run out of scope (operator ++)";
    EXPECT_MESSAGE(++list.end(), atEnd);
    // Erasing at the end fails with the text of operator ++, the same as stepping past it.
    EXPECT_MESSAGE(list.erase(list.end()), atEnd);
    list.push_back(1);
    // This iterator points at an element that clear() destroys. The insertion has to notice that
    // and leave the list empty.
    const auto stale = list.begin();
    list.clear();
    EXPECT_MESSAGE(list.insert(stale, 2), L"Invalide iterator!");
    EXPECT_TRUE(list.empty());
}

TEST(AnyType, KnowsWhatItHolds)
{
    const kxAutoPointer<const kxAnyType> holder(new kxTAnyType<int>(5));
    EXPECT_TRUE(IsOfType<int>(*holder));
    EXPECT_FALSE(IsOfType<unsigned int>(*holder));
    EXPECT_EQ(static_cast<const kxTAnyType<int>&>(*holder).GetValue(), 5);
}
