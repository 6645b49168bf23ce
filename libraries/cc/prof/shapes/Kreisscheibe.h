#pragma once

#include "cc/prof/shapes/Kegelstumpf.h"

namespace prof
{

/// A horizontal disc without thickness. It has no inside, so its distances are never negative.
class Kreisscheibe : public Kegelstumpf
{
public:
    /// The radius can be 0.
    Kreisscheibe(double radius, double axialPosition);

    /// A disc has no range of heights: throws WerkzeugFehler.
    double RadiusAtHeight(double z) const override;
    /// The face that leads the motion is in effect when the disc arrives, the other one when it leaves.
    int ClassifyPoint(const double* surfacePoint, const double* edge, const double* motion, int sense) const override;

private:
    double m_radius;
};

} // namespace prof
