#pragma once

#include <thread>

/// What one thread does to another.
namespace platform
{

/// As SetThreadPriority of Threads.h. False when the system refuses.
bool TrySetThreadPriority(std::thread& thread, int priority);

} // namespace platform
