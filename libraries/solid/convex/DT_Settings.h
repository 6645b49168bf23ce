#pragma once

#include <atomic>

namespace convex
{

/// For the whole process, set through the C interface. A distance is exact enough when it is proven to
/// this part of itself.
inline std::atomic<double> RelativeError2{1e-6};

/// Convexes touch when their squared distance is at most this part of their squared size.
inline std::atomic<double> Tolerance{0x1p-52};

} // namespace convex
