#pragma once

#include <cmath>

namespace prof
{

/// The outward directions in which the surface feature nearest to a profile point faces. Outside a shape there is
/// always a single one. A point inside can be equally near to several features, and then faces a whole set. The slope s
/// of such a set is dr/dz along the shape's side there, so that the side faces along (z, r) = (-s, 1).
enum class FacingSet
{
    Single,    ///< one direction
    Any,       ///< a deepest point, such as the centre of a ball: no direction is distinguished
    LowerFan,  ///< from the side's direction to straight down: between a bottom face and the side
    UpperFan,  ///< from the side's direction to straight up: between a top face and the side
    MidFan,    ///< between (-s, 1) and (s, 1): between two sides that mirror each other
    LowerCone, ///< the side's directions all round the axis and what they enclose, about straight down (s > 0)
    UpperCone, ///< the same about straight up (s < 0)
};

/// What of one side of a profile lies nearest to a point, or of the line or circle that continues the side.
struct SideFoot
{
    double distance;  ///< negative inside
    double facing[2]; ///< unit outward direction (z, r); zero at the centre of a circle
    int beyond;       ///< -1 or 1 when the foot lies before the side's start or after its end, else 0
};

/// What of a shape lies nearest to a point, in the half-plane that holds the axis and the point. Pairs are (z, r):
/// height first, distance from the axis second.
struct ProfileFoot
{
    double distance = 0.0;  ///< positive outside, minus the depth inside
    double facing[2] = {};  ///< unit outward direction; only for FacingSet::Single
    double contact[2] = {}; ///< the surface point for a point outside, else the point itself
    FacingSet set = FacingSet::Single;
    double slope = 0.0;

    /// A feature that faces along (facingZ, facingR).
    static ProfileFoot Facing(double distance, double facingZ, double facingR, double contactZ, double contactR)
    {
        return {distance, {facingZ, facingR}, {contactZ, contactR}, FacingSet::Single, 0.0};
    }

    /// A point (z, r) inside that several features share. A depth that rounding turned positive becomes 0.
    static ProfileFoot Shared(double distance, double z, double r, FacingSet set, double slope = 0.0)
    {
        return {distance < 0.0 ? distance : 0.0, {0.0, 0.0}, {z, r}, set, slope};
    }

    /// The point (z, r) against a corner of the profile, seen from outside.
    static ProfileFoot Corner(double z, double r, double cornerZ, double cornerR)
    {
        const double dz = z - cornerZ;
        const double dr = r - cornerR;
        const double distance = std::sqrt(dz * dz + dr * dr);
        if (!(distance > 0.0))
            return Shared(0.0, z, r, FacingSet::Any);
        return Facing(distance, dz / distance, dr / distance, cornerZ, cornerR);
    }

    /// The point (z, r) against the profile's arc of the given centre and radius, from outside or inside.
    static ProfileFoot Arc(double z, double r, double centreZ, double centreR, double radius)
    {
        const double dz = z - centreZ;
        const double dr = r - centreR;
        const double length = std::sqrt(dz * dz + dr * dr);
        if (length < 1e-9)
            return Shared(-radius, z, r, FacingSet::Any);
        const double fz = dz / length;
        const double fr = dr / length;
        if (length <= radius)
            return Facing(length - radius, fz, fr, z, r);
        return Facing(length - radius, fz, fr, centreZ + radius * fz, centreR + radius * fr);
    }
};

} // namespace prof
