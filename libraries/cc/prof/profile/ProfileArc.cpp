/*
 * Builds a profile arc from its ends and either a radius or a centre, and finds its farthest
 * point. Both constructors reduce their input to the centre's distance from the chord, from which
 * Place derives the rest.
 */
#include "cc/prof/profile/ProfileArc.h"

#include "cc/prof/ProfExceptions.h"

#include <algorithm>

namespace prof
{

ProfileArc::ProfileArc(double startZ, double startR, double endZ, double endR, double radius)
    : m_radius(radius), m_curvature(1.0 / radius), m_halfChord(0.5 * std::hypot(endZ - startZ, endR - startR))
{
    if (!(m_halfChord <= radius))
        throw WerkzeugFehler();
    // The factored root keeps its digits when the radius is close to half the chord. Radius 5 and
    // ends 8 apart give sqrt(1 * 9) = 3.
    Place(startZ, startR, endZ, endR, std::sqrt((radius - m_halfChord) * (radius + m_halfChord)));
}

ProfileArc::ProfileArc(double centreZ, double centreR, double startZ, double startR, double endZ, double endR,
                       double radius)
    : m_radius(radius), m_curvature(1.0 / radius), m_halfChord(0.5 * std::hypot(endZ - startZ, endR - startR))
{
    const double area = (startR - centreR) * (endZ - startZ) - (startZ - centreZ) * (endR - startR);
    // The cross product over the chord's length is the centre's distance; rounding can turn it
    // negative for a half circle, hence the clamp.
    Place(startZ, startR, endZ, endR, std::max(0.0, 0.5 * area / m_halfChord));
}

void ProfileArc::Place(double startZ, double startR, double endZ, double endR, double toChord)
{
    if (!(m_halfChord > 0.0 && m_radius > 0.0 && std::isfinite(m_radius)))
        throw WerkzeugFehler();
    // Equals radius minus toChord without cancellation in flat arcs: 16 / (5 + 3) = 2.
    m_sagitta = m_halfChord * m_halfChord / (m_radius + toChord);
    m_endCosine = toChord * m_curvature;
    m_normal[0] = 0.5 * (startR - endR) / m_halfChord;
    m_normal[1] = 0.5 * (endZ - startZ) / m_halfChord;
    m_crest[0] = 0.5 * (startZ + endZ) + m_sagitta * m_normal[0];
    m_crest[1] = 0.5 * (startR + endR) + m_sagitta * m_normal[1];
}

double ProfileArc::FarthestFrom(double z, double r) const
{
    const SideFoot foot = NearestTo(z, r);
    // The circle's farthest point lies opposite to the nearest one.
    double farthest[2];
    // Where that opposite point is off the arc, Support yields the end nearer to it.
    Support(-foot.facing[0], -foot.facing[1], farthest);
    return std::hypot(farthest[0] - z, farthest[1] - r);
}

} // namespace prof
