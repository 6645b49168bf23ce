#pragma once

#include <cstdint>
#include <optional>

/// How fast the processor runs.
namespace platform
{

/// What the system says of the first processor, if anything.
std::optional<std::uint64_t> GetReportedClockMHz();

/// The processor's own count of its cycles.
std::uint64_t ReadTimeStampCounter();

} // namespace platform
