#pragma once

#include <cstddef>
#include <functional>

namespace platform
{

/// Calls the body once for every index below the count, on a team of OpenMP threads that take the indices in chunks.
/// With fewer than two threads no team is started. An exception doesn't stop the loop: the first one is thrown when
/// all indices are done. The thread count of the host's own loops stays as it is.
///
/// Pass a large body as std::cref(body), and the call allocates nothing.
void ParallelFor(std::size_t count, int threads, std::size_t chunk, const std::function<void(std::size_t)>& body);

} // namespace platform
