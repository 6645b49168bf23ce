#pragma once

#include "cc/prof/shapes/Werkzeug.h"

namespace prof
{

/// A ball. The axial position is the height of its lowest point.
class Kugel : public Werkzeug
{
public:
    /// Throws WerkzeugFehler for a radius below 1e-9.
    Kugel(double radius, double axialPosition);

    double RadiusAtHeight(double z) const override;
    int IntersectLine(const Punkt& point, const double* motion, double travels[2]) const override;
    void ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const override;
    double Support(double axial, double radial) const override;
    int ClassifyPoint(const double* surfacePoint, const double* edge, const double* motion, int sense) const override;

protected:
    ProfileFoot NearestInProfile(double z, double r) const override;
    bool HeightOfTrace(const ProfileLine& trace, double& height) const override;
    bool HeightOfHyperbola(const SweptHyperbola& line, double& height) const override;
    void SectionExtremes(const EdgeSweep& sweep, SectionExtreme& first, SectionExtreme& second) const override;

private:
    double m_radius;
    double m_centreHeight;
};

} // namespace prof
