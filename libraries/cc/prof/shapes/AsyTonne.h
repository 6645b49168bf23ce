#pragma once

#include "cc/prof/profile/ProfileArc.h"
#include "cc/prof/shapes/Stumpf.h"

namespace prof
{

/// An asymmetric barrel: two horizontal discs and between their rims a side that bulges outwards in one arc. A disc can
/// also shrink to a point, so every piece of a ball or of a torus with a filled hole is such a barrel.
class AsyTonne : public Stumpf
{
public:
    /// The arc's centre can lie at any height. Throws WerkzeugFehler unless bottom < top and the arc reaches both, at
    /// radii that aren't negative, each within 1e-9.
    AsyTonne(double centreZ, double centreR, double arcRadius, double bottom, double top);

    /// Radius of the disc of points that are half the height below both faces and no nearer to the side. A barrel with
    /// a negative one is tall. Throws WerkzeugFehler when no barrel has these sizes.
    static double MedialRadius(double bottomRadius, double topRadius, double height, double arcRadius);

    double RadiusAtHeight(double z) const override;
    void ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const override;
    double Support(double axial, double radial) const override;

protected:
    /// A barrel with the arc's centre at one of its heights. Throws WerkzeugFehler when no such barrel of that kind has
    /// these sizes, and for a height or a radius below 1e-9.
    AsyTonne(double bottomRadius, double topRadius, double height, double arcRadius, double axialPosition, bool tall);

    SideFoot NearestOnSide(double z, double r) const override;
    bool HeightOfTrace(const ProfileLine& trace, double& height) const override;
    bool HeightOfHyperbola(const SweptHyperbola& line, double& height) const override;

private:
    AsyTonne(const Rim& bottom, const Rim& top, double centreZ, double centreR, double arcRadius);
    AsyTonne(const ProfileArc& side, const Rim& bottom, const Rim& top);

    void SetDeepest(double medialRadius);
    template <class Line>
    double HeightOn(const Line& line) const;

    ProfileArc m_side;
};

/// A barrel that is wide enough for deepest points off the axis.
class AsyTonne_flach : public AsyTonne
{
public:
    AsyTonne_flach(double bottomRadius, double topRadius, double height, double arcRadius, double axialPosition);
};

/// A barrel whose deepest point lies on the axis.
class AsyTonne_hoch : public AsyTonne
{
public:
    AsyTonne_hoch(double bottomRadius, double topRadius, double height, double arcRadius, double axialPosition);
};

} // namespace prof
