#pragma once

#include "platform/Process.h"

#include <cstddef>
#include <functional>

namespace platform
{

/// Threads that help with one loop after the other and sleep in between.
class LoopHelpers
{
public:
    LoopHelpers();
    ~LoopHelpers();

    /// Calls the body once for every index below the count: on the calling thread, and on up to threads - 1 helpers.
    /// They take the indices in chunks, and nobody waits for a helper who comes too late. Where a thread can't be
    /// started there are fewer. An exception doesn't stop the loop: the first one is thrown when all indices are done.
    /// A loop inside another runs on one thread.
    ///
    /// Pass a large body as std::cref(body), and the call allocates nothing once the helpers are there.
    void ParallelFor(std::size_t count, int threads, std::size_t chunk, const std::function<void(std::size_t)>& body);

private:
    class Team;

    Team* FindTeam() noexcept;

    OfThisProcess<Team> m_team;
};

/// The same with helpers who come for this loop alone, so it should take some milliseconds.
void ParallelFor(std::size_t count, int threads, std::size_t chunk, const std::function<void(std::size_t)>& body);

/// Whether the calling thread is at work in a loop with helpers.
bool IsInParallelLoop();
/// The calling thread's place among them; 0 for the one who called for help, and outside such a loop.
int GetPlaceInLoop();

} // namespace platform
