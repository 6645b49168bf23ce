/*
 * Builds a Rundscheibe whose edge width equals half its height, so both arcs get the minor radius
 * and join smoothly.
 */
#include "cc/prof/shapes/Torus.h"

#include "cc/prof/ProfExceptions.h"

#include <algorithm>

namespace prof
{

Torus::Torus(double majorRadius, double minorRadius, double axialPosition)
    : Rundscheibe(2.0 * minorRadius, std::max(majorRadius, 0.0), minorRadius, axialPosition)
{
    if (!(minorRadius >= 1e-9 && majorRadius >= -1e-9))
        throw WerkzeugFehler();
}

} // namespace prof
