#pragma once

#include <atomic>
#include <cstring>
#include <thread>
#include <type_traits>

namespace cadcam
{

/// A value that a const operation computes on first demand and every thread may read: computed
/// locally, stored once. Its owner invalidates it whenever it changes.
template <class V>
class kxPublishedValue
{
    static_assert(std::is_trivially_copyable_v<V>);

public:
    kxPublishedValue() = default;
    kxPublishedValue(const kxPublishedValue& other) { *this = other; }
    kxPublishedValue& operator=(const kxPublishedValue& other)
    {
        const bool valid = other.m_state.load(std::memory_order_acquire) == State::Valid;
        if (valid)
            m_value = other.m_value;
        m_state.store(valid ? State::Valid : State::Stale, std::memory_order_release);
        return *this;
    }

    /// For changing operations only.
    void Invalidate() { m_state.store(State::Stale, std::memory_order_relaxed); }

    /// The reference stays good until the owner changes.
    template <class Compute>
    const V& Get(Compute compute) const
    {
        return m_state.load(std::memory_order_acquire) == State::Valid ? m_value : Publish(compute());
    }

    const V& Publish(const V& value) const
    {
        for (State state = m_state.load(std::memory_order_acquire);;)
        {
            if (state == State::Valid && std::memcmp(&m_value, &value, sizeof value) == 0)
                return m_value;
            if (state != State::Writing &&
                m_state.compare_exchange_weak(state, State::Writing, std::memory_order_acquire))
            {
                m_value = value;
                m_state.store(State::Valid, std::memory_order_release);
                return m_value;
            }
            if (state == State::Writing)
            {
                std::this_thread::yield();
                state = m_state.load(std::memory_order_acquire);
            }
        }
    }

private:
    enum class State : unsigned char
    {
        Stale,
        Writing,
        Valid
    };

    mutable V m_value{};
    mutable std::atomic<State> m_state = State::Stale;
};

} // namespace cadcam
