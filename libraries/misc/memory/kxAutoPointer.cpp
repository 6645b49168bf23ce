#include "misc/memory/kxAutoPointer.h"

#include "misc/errors/kxException.h"

#include <thread>

namespace misc
{

void YieldThread() noexcept
{
    std::this_thread::yield();
}

void ThrowNullPointerAccess()
{
    throw kxException(0, L"Accessing KX_NULL pointer");
}

} // namespace misc
