#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"

/// Where the arcs of barrel cutters meet. In a point x is the radius and y the height above the tip.

namespace cadcam
{

/// The corner between the flat tip and the barrel's arc.
struct kxBarrelFillet
{
    kxTPoint2d<double> filletCenter;
    kxTPoint2d<double> arcCenter;
    kxTPoint2d<double> tipPlanePoint;   ///< where the fillet leaves the tip plane
    kxTPoint2d<double> arcTangentPoint; ///< where it meets the arc
};

/// A ball at the tip, the tilted arc, and a fillet into the shank.
struct kxBarrelTaperProfile
{
    kxTPoint2d<double> tipCenter;
    kxTPoint2d<double> arcCenter;
    kxTPoint2d<double> tipPlanePoint; ///< where the arc, continued, meets the tip plane
    kxTPoint2d<double> tipTangentPoint;
    kxTPoint2d<double> upperTangentPoint;
    kxTPoint2d<double> upperCenter; ///< its height is the least flute length
    double upperCrossingHeight = 0; ///< where the arc, continued, comes back to the tool's radius
};

/// All three throw kxcadcamException when the dimensions have no such profile.
kxBarrelFillet GetBarrelMillFilletParameters(double maximumRadius, double profileRadius, double cornerRadius,
                                             double centerHeight);
kxBarrelFillet GetBarrelAdvancedMillFilletParameters(double profileRadius, double cornerRadius, double centerHeight,
                                                     double centerRadius);
/// The taper angle, in degrees, is that of the arc's chord from the ball to the tool's radius.
kxBarrelTaperProfile GetBarrelTaperMillProfileParameters(double diameter, double taperAngle, double cornerRadius,
                                                         double profileRadius, double upperCornerRadius);

} // namespace cadcam
