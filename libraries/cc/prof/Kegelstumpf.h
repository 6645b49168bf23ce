#pragma once

#include "cc/prof/Werkzeug.h"

namespace prof
{

/// A truncated cone: two horizontal discs and the straight side between their rims. It answers for every shape of that
/// kind; cylinders have equal radii, and the disc has no height.
///
/// Inside, three distances compete: to the bottom, to the top and to the side. Where two of them are equal runs a
/// bisector, from each rim inwards. In a flat shape the two bisectors meet off the axis, and the deepest points are a
/// disc at mid height; in a tall one they end on the axis, and the deepest points lie there.
class Kegelstumpf : public Werkzeug_irreg
{
public:
    double RadiusAtHeight(double z) const override;
    int IntersectLine(const Punkt& point, const double* motion, double travels[2]) const override;
    void ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const override;
    int ClassifyPoint(const double* surfacePoint, const double* edge, const double* motion, int sense) const override;

protected:
    /// Throws WerkzeugFehler for a negative size. The subclasses say which shapes they accept.
    Kegelstumpf(double height, double bottomRadius, double topRadius, double axialPosition);

    ProfileFoot NearestInProfile(double z, double r) const override;
    bool HeightOfTrace(const ProfileLine& trace, double& height) const override;
    bool HeightOfHyperbola(const SweptHyperbola& line, double& height) const override;
    void SectionExtremes(const EdgeSweep& sweep, SectionExtreme& first, SectionExtreme& second) const override;

private:
    /// A disc's rim. The bisector leaves it towards the axis and the shape's middle: its radius shrinks by this much
    /// per unit of height.
    struct Rim
    {
        double height;
        double radius;
        double bisector;
    };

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
    ProfileFoot NearestFromOutside(double z, double r, double side) const;

    Rim m_bottom;
    Rim m_top;
    double m_middle;        ///< mid height
    double m_sideNormal[2]; ///< unit outward normal (z, r) of the side
    double m_sideLength;
    double m_slope;         ///< of the side: growth of the radius per unit of height
    double m_deepestHeight; ///< of the deepest points, of one of them where they are a stretch of the axis
    double m_deepestRadius; ///< of the disc of deepest points; 0 when they lie on the axis
    double m_greatestDepth;
};

} // namespace prof
