#pragma once

#include "misc/math/kxFloatExceptionGuard.h"

#include <atomic>
#include <cstddef>
#include <deque>
#include <mutex>
#include <new>
#include <utility>

namespace convex
{

/// The objects behind one kind of handle. Their places are never given back to the system, and a
/// place is taken again only after many others: so a handle that a caller still uses after destroying
/// it, or destroys twice, is known for what it is.
template <class T>
class HandleStore
{
public:
    template <class... Arguments>
    static T* Create(Arguments&&... arguments)
    {
        HandleStore& store = Instance();
        Place* place = store.Take();
        try
        {
            T* object = new (place->storage) T(std::forward<Arguments>(arguments)...);
            place->alive.store(true, std::memory_order_release);
            return object;
        }
        catch (...)
        {
            store.GiveBack(*place);
            throw;
        }
    }

    static bool IsAlive(const T* handle)
    {
        return handle != nullptr && PlaceOf(handle).alive.load(std::memory_order_acquire);
    }

    /// Does nothing when the handle isn't alive.
    static void Destroy(T* handle)
    {
        if (handle == nullptr || !PlaceOf(handle).alive.exchange(false))
            return;
        handle->~T();
        Instance().GiveBack(PlaceOf(handle));
    }

private:
    struct Place
    {
        alignas(T) std::byte storage[sizeof(T)];
        std::atomic<bool> alive = false;
        Place* nextFree = nullptr;
    };
    static constexpr int restingCount = 256;

    /// Lives to the end of the process, so that handles in static objects can still be destroyed.
    static HandleStore& Instance()
    {
        static HandleStore* store = new HandleStore;
        return *store;
    }

    static Place& PlaceOf(const T* handle)
    {
        static_assert(offsetof(Place, storage) == 0);
        return *reinterpret_cast<Place*>(const_cast<T*>(handle));
    }

    Place* Take()
    {
        const std::lock_guard lock(m_lock);
        if (m_freeCount <= restingCount)
            return &m_places.emplace_back();
        --m_freeCount;
        return std::exchange(m_firstFree, m_firstFree->nextFree);
    }

    void GiveBack(Place& place)
    {
        const std::lock_guard lock(m_lock);
        place.nextFree = nullptr;
        (m_freeCount == 0 ? m_firstFree : m_lastFree->nextFree) = &place;
        m_lastFree = &place;
        ++m_freeCount;
    }

    std::mutex m_lock;
    std::deque<Place> m_places;
    Place* m_firstFree = nullptr;
    Place* m_lastFree = nullptr;
    int m_freeCount = 0;
};

/// Runs the body of an exported function, which lets no exception out and springs no floating-point trap.
template <class Result, class Body>
Result Guarded(Result otherwise, const Body& body) noexcept
{
    const misc::kxFloatExceptionGuard silence(false);
    try
    {
        return body();
    }
    catch (...)
    {
        return otherwise;
    }
}
template <class Body>
void Guarded(const Body& body) noexcept
{
    const misc::kxFloatExceptionGuard silence(false);
    try
    {
        body();
    }
    catch (...)
    {
        // Out of memory; the functions leave things as they were.
    }
}

} // namespace convex
