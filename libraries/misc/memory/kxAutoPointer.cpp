#include "misc/memory/kxAutoPointer.h"

#include "misc/errors/kxException.h"

#include <chrono>
#include <thread>

namespace misc
{

void YieldThread() noexcept
{
    std::this_thread::yield();
}

void kxPointerCountBlock::AcquireLater() noexcept
{
    // A real-time thread yields only to its equals. If an ordinary one of the same core holds the lock, it gets on
    // while we sleep.
    constexpr int mostYields = 100;
    for (int yields = 0; lock.exchange(1, std::memory_order_acquire) != 0; ++yields)
        if (yields < mostYields)
            YieldThread();
        else
            std::this_thread::sleep_for(std::chrono::microseconds(50));
}

void ThrowNullPointerAccess()
{
    throw kxException(0, L"Accessing KX_NULL pointer");
}

} // namespace misc
