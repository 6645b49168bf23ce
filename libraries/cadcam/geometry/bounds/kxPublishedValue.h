#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <thread>
#include <type_traits>

namespace cadcam
{

/// A value that a const operation computes on first demand and every thread may read: computed
/// locally, stored once. Its owner invalidates it whenever it changes.
template <class V>
class kxPublishedValue
{
    using Word [[gnu::may_alias]] = std::uint32_t;
    static_assert(std::is_trivially_copyable_v<V>);
    static_assert(sizeof(V) % sizeof(Word) == 0 && alignof(V) >= alignof(Word));

public:
    kxPublishedValue() = default;
    // Never throws, so a growing vector moves what holds a published value.
    kxPublishedValue(const kxPublishedValue& other) noexcept { *this = other; }
    kxPublishedValue& operator=(const kxPublishedValue& other) noexcept
    {
        const bool valid = other.m_state.load(std::memory_order_acquire) == State::Valid;
        if (valid)
            CopyWords(other.m_value, m_value);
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

    /// For an owner that can't tell when it changed: it computes the value each time.
    const V& Publish(const V& value) const
    {
        for (State state = m_state.load(std::memory_order_acquire);;)
        {
            if (state == State::Valid && Holds(value) && m_state.load(std::memory_order_acquire) == State::Valid)
                return m_value;
            if (state != State::Writing &&
                m_state.compare_exchange_weak(state, State::Writing, std::memory_order_acquire))
            {
                // When another thread has stored the same value meanwhile, somebody may read it already.
                if (!Holds(value))
                    CopyWords(value, m_value);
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

    static constexpr std::size_t wordCount = sizeof(V) / sizeof(Word);

    // One thread may compare or copy while another stores, so all go word by word. Whoever sees a new
    // word also sees that the state has left Valid, until the last word is there.

    bool Holds(const V& value) const
    {
        const auto* const stored = reinterpret_cast<const Word*>(&m_value);
        const auto* const wanted = reinterpret_cast<const Word*>(&value);
        for (std::size_t i = 0; i < wordCount; ++i)
            if (__atomic_load_n(stored + i, __ATOMIC_ACQUIRE) != wanted[i])
                return false;
        return true;
    }
    static void CopyWords(const V& source, V& target)
    {
        const auto* const from = reinterpret_cast<const Word*>(&source);
        auto* const to = reinterpret_cast<Word*>(&target);
        for (std::size_t i = 0; i < wordCount; ++i)
            __atomic_store_n(to + i, __atomic_load_n(from + i, __ATOMIC_ACQUIRE), __ATOMIC_RELEASE);
    }

    mutable V m_value{};
    mutable std::atomic<State> m_state = State::Stale;
};

} // namespace cadcam
