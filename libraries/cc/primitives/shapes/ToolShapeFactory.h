#pragma once

#include "cc/primitives/shapes/ArcProfile.h"
#include "cc/prof/shapes/Werkzeug.h"

#include <memory>

namespace cc
{

/// Kernel shapes whose bottom lies at the axial position. All throw prof::WerkzeugFehler for numbers that aren't
/// finite.

/// Sizes below 1e-9 count as 1e-9.
std::unique_ptr<prof::Werkzeug> MakeCylinderShape(double height, double radius, double axialPosition);
/// A cylinder when the radii agree within 1e-9. Throws prof::WerkzeugFehler for sizes below 1e-9.
std::unique_ptr<prof::Werkzeug> MakeConeShape(double height, double bottomRadius, double topRadius,
                                              double axialPosition);
/// Without flat discs when their radius is 0. Throws prof::WerkzeugFehler for sizes below 1e-9.
std::unique_ptr<prof::Werkzeug> MakeLensShape(double height, double diameter, double flatnessRadius,
                                              double axialPosition);

/// The part of a round solid between two heights; the lower one comes to lie at the axial position. Throws
/// prof::WerkzeugFehler where the arc doesn't reach them.
std::unique_ptr<prof::Werkzeug> MakeBarrelShape(const ArcProfile& profile, double lower, double upper,
                                                double axialPosition);

} // namespace cc
