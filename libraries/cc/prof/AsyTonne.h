#pragma once

#include "cc/prof/ProfileArc.h"
#include "cc/prof/Werkzeug.h"

namespace prof
{

/// An asymmetric barrel: two horizontal discs and between their rims a side that bulges outwards in one arc, with its
/// centre at a height of the barrel.
///
/// Inside, three distances compete: to the bottom, to the top and to the side. In a flat barrel the deepest points are
/// a disc at mid height, half the height below both faces. In a tall one such points would be nearer to the side, and
/// the deepest point lies on the axis.
class AsyTonne : public Werkzeug_irreg
{
public:
    /// Radius of the disc of points that are half the height below both faces and no nearer to the side. A barrel with
    /// a negative one is tall. Throws WerkzeugFehler when no barrel has these sizes.
    static double MedialRadius(double bottomRadius, double topRadius, double height, double arcRadius);

    double RadiusAtHeight(double z) const override;
    void ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const override;
    int ClassifyPoint(const double* surfacePoint, const double* edge, const double* motion, int sense) const override;

protected:
    AsyTonne(double bottomRadius, double topRadius, double height, double arcRadius, double axialPosition);

    double GetMedialRadius() const { return m_medialRadius; }

    ProfileFoot NearestInProfile(double z, double r) const override;
    bool HeightOfTrace(const ProfileLine& trace, double& height) const override;
    bool HeightOfHyperbola(const SweptHyperbola& line, double& height) const override;

private:
    struct Rim
    {
        double height;
        double radius;
    };

    AsyTonne(const ProfileArc& side, const Rim& bottom, const Rim& top, double medialRadius);

    double FaceDistance(double z) const;
    ProfileArc::Foot NearestOnSide(double z, double r) const;
    ProfileFoot NearestFromOutside(double z, double r, const ProfileArc::Foot& side) const;
    double DeepestHeight() const;
    template <class Line>
    double HeightOn(const Line& line) const;

    ProfileArc m_side;
    Rim m_bottom;
    Rim m_top;
    double m_middle; ///< mid height
    double m_medialRadius;
    double m_deepestHeight; ///< where the deepest points lie
    double m_greatestDepth;
};

/// A barrel that is wide enough for deepest points off the axis.
class AsyTonne_flach : public AsyTonne
{
public:
    /// Throws WerkzeugFehler when no flat barrel has these sizes, and for heights and radii below 1e-9.
    AsyTonne_flach(double bottomRadius, double topRadius, double height, double arcRadius, double axialPosition);
};

/// A barrel whose deepest point lies on the axis.
class AsyTonne_hoch : public AsyTonne
{
public:
    /// Throws WerkzeugFehler when no tall barrel has these sizes, and for heights and radii below 1e-9.
    AsyTonne_hoch(double bottomRadius, double topRadius, double height, double arcRadius, double axialPosition);
};

} // namespace prof
