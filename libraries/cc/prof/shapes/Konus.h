#pragma once

#include "cc/prof/shapes/Kegelstumpf.h"

namespace prof
{

/// Truncated cones. The radius of a links cone grows upwards, that of a rechts cone shrinks. A cone is tall (hoch) when
/// its height exceeds 2 sqrt(bottomRadius topRadius), at which a ball fits in that touches both discs and the side;
/// otherwise it is flat (flach). The constructors throw WerkzeugFehler for sizes below 1e-9 and for cones of another
/// kind.
class Konus_links_hoch : public Kegelstumpf
{
public:
    Konus_links_hoch(double height, double bottomRadius, double topRadius, double axialPosition);
};

class Konus_rechts_hoch : public Kegelstumpf
{
public:
    Konus_rechts_hoch(double height, double bottomRadius, double topRadius, double axialPosition);
};

class Konus_links_flach : public Kegelstumpf
{
public:
    Konus_links_flach(double height, double bottomRadius, double topRadius, double axialPosition);
};

class Konus_rechts_flach : public Kegelstumpf
{
public:
    Konus_rechts_flach(double height, double bottomRadius, double topRadius, double axialPosition);
};

} // namespace prof
