/*
 * Expresses lenses by thickness and diameter as a Rundscheibe, whose edge width is what the flat
 * radius leaves of half the diameter.
 */
#include "cc/prof/shapes/Linse.h"

#include "cc/prof/ProfExceptions.h"

#include <algorithm>

namespace prof
{

// The maxima lift values that fall short by no more than the tolerance to the bounds the base
// constructor demands.
Linse_flach::Linse_flach(double thickness, double diameter, double flatRadius, double axialPosition)
    : Rundscheibe(thickness, std::max(flatRadius, 0.0),
                  std::max(0.5 * diameter - std::max(flatRadius, 0.0), 0.5 * thickness), axialPosition)
{
    if (!(thickness >= 1e-9 && flatRadius >= -1e-9 && 2.0 * flatRadius + thickness - 1e-9 <= diameter))
        throw WerkzeugFehler();
}

Linse::Linse(double thickness, double diameter, double axialPosition)
    : Linse_flach(thickness, diameter, 0.0, axialPosition)
{
    if (thickness > diameter)
        throw WerkzeugFehler();
}

} // namespace prof
