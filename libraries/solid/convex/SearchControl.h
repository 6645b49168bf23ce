#pragma once

namespace convex
{

/// What a callback tells the search that calls it. A search passes it on: it returns Stop when a callback ended it.
enum class SearchControl
{
    Continue,
    Stop
};

} // namespace convex
