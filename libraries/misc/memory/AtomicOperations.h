#pragma once

#include <atomic>
#include <cstdint>

namespace misc
{

/// Stores newValue when the target holds the comparand. Returns what the target held.
inline std::uint32_t AtomicCompareExchange(std::atomic<std::uint32_t>& target, std::uint32_t newValue,
                                           std::uint32_t comparand)
{
    target.compare_exchange_strong(comparand, newValue);
    return comparand;
}

/// Both return what the target held.
inline std::uint32_t AtomicExchange(std::atomic<std::uint32_t>& target, std::uint32_t value)
{
    return target.exchange(value);
}
inline std::uint32_t AtomicAdd(std::atomic<std::uint32_t>& target, std::uint32_t value)
{
    return target.fetch_add(value);
}

/// Both return the new value.
inline std::uint32_t AtomicIncrement(std::atomic<std::uint32_t>& target)
{
    return target.fetch_add(1) + 1;
}
inline std::uint32_t AtomicDecrement(std::atomic<std::uint32_t>& target)
{
    return target.fetch_sub(1) - 1;
}

/// Gives up the rest of the calling thread's time slice.
void YieldThread() noexcept;

} // namespace misc
