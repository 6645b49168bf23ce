#pragma once

#include "cc/prof/shapes/Rundscheibe.h"

namespace prof
{

/// A lens with flat discs at its top and bottom. A flat radius of 0 leaves a lens whose faces are caps of balls.
class Linse_flach : public Rundscheibe
{
public:
    /// Throws WerkzeugFehler for a thickness below 1e-9, for a negative flat radius and unless
    /// 2 flatRadius + thickness <= diameter, each within 1e-9.
    Linse_flach(double thickness, double diameter, double flatRadius, double axialPosition);
};

/// A lens: what two balls of equal size have in common.
class Linse : public Linse_flach
{
public:
    /// Throws WerkzeugFehler unless 1e-9 <= thickness <= diameter.
    Linse(double thickness, double diameter, double axialPosition);
};

} // namespace prof
