#pragma once

namespace platform
{

/// Logical processors, at least 1.
unsigned GetProcessorCount();

/// 0 is normal; below 0 a thread stands back for others.
namespace threadPriority
{
inline constexpr int idle = -15;
inline constexpr int belowNormal = -1;
inline constexpr int normal = 0;
inline constexpr int realTime = 15;
} // namespace threadPriority

/// Of the calling thread. Throws std::system_error when the system doesn't tell.
int GetThreadPriority();

/// Of the calling thread. Any process may move a thread between normal and belowNormal. There is
/// no way back to realTime, and from idle only with special rights. Everything above normal sets
/// normal. Throws std::system_error when the system refuses.
void SetThreadPriority(int priority);

} // namespace platform
