#pragma once

#include "cc/prof/ProfileArc.h"
#include "cc/prof/Stumpf.h"

namespace prof
{

/// An asymmetric barrel: two horizontal discs and between their rims a side that bulges outwards in one arc, with its
/// centre at a height of the barrel.
class AsyTonne : public Stumpf
{
public:
    /// Radius of the disc of points that are half the height below both faces and no nearer to the side. A barrel with
    /// a negative one is tall. Throws WerkzeugFehler when no barrel has these sizes.
    static double MedialRadius(double bottomRadius, double topRadius, double height, double arcRadius);

    double RadiusAtHeight(double z) const override;
    void ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const override;

protected:
    /// Throws WerkzeugFehler when no barrel of that kind has these sizes, and for a height or a radius below 1e-9.
    AsyTonne(double bottomRadius, double topRadius, double height, double arcRadius, double axialPosition, bool tall);

    SideFoot NearestOnSide(double z, double r) const override;
    bool HeightOfTrace(const ProfileLine& trace, double& height) const override;
    bool HeightOfHyperbola(const SweptHyperbola& line, double& height) const override;

private:
    AsyTonne(const ProfileArc& side, const Rim& bottom, const Rim& top);

    double DeepestHeight() const;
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
