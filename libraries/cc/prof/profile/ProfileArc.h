#pragma once

#include "cc/prof/profile/ProfileFoot.h"

namespace prof
{

/// An arc of a profile that bulges outwards. Pairs are (z, r). It is kept by its crest, half-way between the ends, and
/// its curvature: a nearly straight arc loses no digits that way, though its centre lies far off.
class ProfileArc
{
public:
    /// The outside lies to the left of the way from start to end (seen with z to the right and r up). Throws
    /// WerkzeugFehler when the radius is smaller than half the distance of the ends.
    ProfileArc(double startZ, double startR, double endZ, double endR, double radius);
    /// An arc of up to half a circle about a centre. The ends must lie on it.
    ProfileArc(double centreZ, double centreR, double startZ, double startR, double endZ, double endR, double radius);

    double GetRadius() const { return m_radius; }
    double GetCentreZ() const { return m_crest[0] - m_radius * m_normal[0]; }
    double GetCentreR() const { return m_crest[1] - m_radius * m_normal[1]; }

    SideFoot NearestTo(double z, double r) const
    {
        const double dz = z - m_crest[0];
        const double dr = r - m_crest[1];
        const double x = dz * m_normal[1] - dr * m_normal[0];
        const double y = dz * m_normal[0] + dr * m_normal[1];
        // The vector from the centre in units of the radius, along the chord and across it.
        const double along = m_curvature * x;
        const double across = 1.0 + m_curvature * y;
        const double length = std::sqrt(along * along + across * across);
        const double scale = length > 0.0 ? 1.0 / length : 0.0;
        SideFoot foot;
        foot.distance = (m_curvature * (x * x + y * y) + 2.0 * y) / (1.0 + length);
        foot.facing[0] = scale * (along * m_normal[1] + across * m_normal[0]);
        foot.facing[1] = scale * (across * m_normal[1] - along * m_normal[0]);
        foot.beyond = std::abs(x) * m_endCosine <= across * m_halfChord ? 0 : x < 0.0 ? -1 : 1;
        return foot;
    }

    /// The arc's point that lies farthest along a unit direction.
    void Support(double z, double r, double* point) const
    {
        const double along = z * m_normal[1] - r * m_normal[0];
        const double across = z * m_normal[0] + r * m_normal[1];
        const bool within = m_radius * std::abs(along) * m_endCosine <= across * m_halfChord;
        const double x = within ? m_radius * along : std::copysign(m_halfChord, along);
        const double y = within ? -x * along / (1.0 + across) : -m_sagitta;
        point[0] = m_crest[0] + x * m_normal[1] + y * m_normal[0];
        point[1] = m_crest[1] - x * m_normal[0] + y * m_normal[1];
    }

    double FarthestFrom(double z, double r) const;

private:
    /// The distance of the centre from the chord is given.
    void Place(double startZ, double startR, double endZ, double endR, double toChord);

    double m_crest[2];
    double m_normal[2]; ///< outwards at the crest
    double m_radius;
    double m_curvature;
    double m_halfChord;
    double m_sagitta;   ///< height of the crest above the chord
    double m_endCosine; ///< of the angle between the normals at the crest and at the ends
};

} // namespace prof
