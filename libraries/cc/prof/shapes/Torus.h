#pragma once

#include "cc/prof/shapes/Rundscheibe.h"

namespace prof
{

/// A torus whose hole is filled: what a ball covers whose centre runs all over a horizontal disc.
class Torus : public Rundscheibe
{
public:
    /// The major radius is that of the disc, the minor one that of the ball; the axial position is the height of the
    /// lowest point. Throws WerkzeugFehler for a minor radius below 1e-9 and a major radius below -1e-9.
    Torus(double majorRadius, double minorRadius, double axialPosition);
};

} // namespace prof
