/*
 * Builds four kinds of truncated cone, which differ only in which radius must be the larger and
 * whether the height counts as tall or flat. Kegelstumpf gets the sizes first, and RequireKind
 * then rejects a cone of another kind.
 */
#include "cc/prof/shapes/Konus.h"

#include "cc/prof/ProfExceptions.h"

#include <cmath>

namespace prof
{

namespace
{

/// Whether a cone of these sizes narrows from the wide radius to the narrow one and is tall or flat.
void RequireKind(double height, double wide, double narrow, bool tall)
{
    // The negated test also rejects NaN, and equal radii fail as well. For radii 4 and 1 the bound
    // is 2 sqrt(4) = 4: height 5 is tall, height 4 itself still flat.
    if (!(height >= 1e-9 && narrow >= 1e-9 && wide > narrow && (height > 2.0 * std::sqrt(wide * narrow)) == tall))
        throw WerkzeugFehler();
}

} // namespace

Konus_links_hoch::Konus_links_hoch(double height, double bottomRadius, double topRadius, double axialPosition)
    : Kegelstumpf(height, bottomRadius, topRadius, axialPosition)
{
    RequireKind(height, topRadius, bottomRadius, true);
}

Konus_rechts_hoch::Konus_rechts_hoch(double height, double bottomRadius, double topRadius, double axialPosition)
    : Kegelstumpf(height, bottomRadius, topRadius, axialPosition)
{
    RequireKind(height, bottomRadius, topRadius, true);
}

Konus_links_flach::Konus_links_flach(double height, double bottomRadius, double topRadius, double axialPosition)
    : Kegelstumpf(height, bottomRadius, topRadius, axialPosition)
{
    RequireKind(height, topRadius, bottomRadius, false);
}

Konus_rechts_flach::Konus_rechts_flach(double height, double bottomRadius, double topRadius, double axialPosition)
    : Kegelstumpf(height, bottomRadius, topRadius, axialPosition)
{
    RequireKind(height, bottomRadius, topRadius, false);
}

} // namespace prof
