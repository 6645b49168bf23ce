/*
 * Both cylinders are a Kegelstumpf with the same radius at each end, whose sizes are tested once
 * the base is built; the tests are negated, so NaN throws too.
 */
#include "cc/prof/shapes/Zylinder.h"

#include "cc/prof/ProfExceptions.h"

namespace prof
{

Zylinder_hoch::Zylinder_hoch(double height, double radius, double axialPosition)
    : Kegelstumpf(height, radius, radius, axialPosition)
{
    if (!(height >= 1e-9 && radius >= 1e-9 && 2.0 * radius < height))
        throw WerkzeugFehler();
}

Zylinder_flach::Zylinder_flach(double height, double radius, double axialPosition)
    : Kegelstumpf(height, radius, radius, axialPosition)
{
    if (!(height >= 1e-9 && radius >= 1e-9 && height <= 2.0 * radius))
        throw WerkzeugFehler();
}

} // namespace prof
