#pragma once

#include "cc/prof/shapes/Kegelstumpf.h"

namespace prof
{

/// A cylinder that is taller than wide.
class Zylinder_hoch : public Kegelstumpf
{
public:
    /// Throws WerkzeugFehler for sizes below 1e-9 and unless 2 radius < height.
    Zylinder_hoch(double height, double radius, double axialPosition);
};

/// A cylinder that is at least as wide as tall.
class Zylinder_flach : public Kegelstumpf
{
public:
    /// Throws WerkzeugFehler for sizes below 1e-9 and unless height <= 2 radius.
    Zylinder_flach(double height, double radius, double axialPosition);
};

} // namespace prof
