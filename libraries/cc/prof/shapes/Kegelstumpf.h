#pragma once

#include "cc/prof/shapes/Stumpf.h"

namespace prof
{

/// A truncated cone: two horizontal discs and the straight side between their rims. It answers for every shape of that
/// kind; cylinders have equal radii, and the disc has no height.
class Kegelstumpf : public Stumpf
{
public:
    double RadiusAtHeight(double z) const override;
    int IntersectLine(const Punkt& point, const double* motion, double travels[2]) const override;
    void ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const override;
    double Support(double axial, double radial) const override;

protected:
    /// Throws WerkzeugFehler for a negative size. The subclasses say which shapes they accept.
    Kegelstumpf(double height, double bottomRadius, double topRadius, double axialPosition);

    SideFoot NearestOnSide(double z, double r) const override;
    bool HeightOfTrace(const ProfileLine& trace, double& height) const override;
    bool HeightOfHyperbola(const SweptHyperbola& line, double& height) const override;
    void SectionExtremes(const EdgeSweep& sweep, SectionExtreme& first, SectionExtreme& second) const override;

private:
    /// How far a profile point lies outside the side's line; negative inside.
    double OutsideSide(double z, double r) const
    {
        return m_sideNormal[0] * (z - m_bottom.height) + m_sideNormal[1] * (r - m_bottom.radius);
    }
    /// Place of its foot on the side's line, from 0 at the bottom rim to the side's length at the top.
    double AlongSide(double z, double r) const
    {
        return m_sideNormal[1] * (z - m_bottom.height) - m_sideNormal[0] * (r - m_bottom.radius);
    }

    /// The bisectors run from the rims towards the axis and the shape's middle: their radius shrinks by this much per
    /// unit of height.
    double m_bottomBisector;
    double m_topBisector;
    double m_sideNormal[2]; ///< unit outward normal (z, r) of the side
    double m_sideLength;
    double m_slope; ///< of the side: growth of the radius per unit of height
};

} // namespace prof
