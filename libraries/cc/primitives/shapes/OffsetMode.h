#pragma once

#include <cstdint>

namespace cc
{

/// What becomes of the ends of a cylinder, a cone or a truncated primitive when it is offset. Checks don't read it.
/// Truncated primitives know the first two only. A primitive with any other number has no offset copy.
struct OffsetMode
{
    enum : std::uint32_t
    {
        FreeEnds = 0,    ///< both move, and keep sharp edges
        CoveredEnds = 1, ///< neighbours cover both, so only the side moves
        RoundEnds = 2,   ///< free ones that get round edges when the primitive grows
        RoundBottom = 3,
        RoundTop = 4,
        CoveredWhenGrowing = 6,
        Final = 7 ///< the result of an offset that can't be offset again
    };
};

/// The same for lenses.
struct LensMode
{
    enum : std::uint32_t
    {
        TipWithCorner = 4, ///< the lower cap is the tip of a tool whose corner may be rounded
        Scaled = 5,
        WithRim = 6,
        Final = 7
    };
};

} // namespace cc
