/*
 * Sets up a circular arc of a profile in the (z, r) plane and measures the farthest distance from
 * a point to it. Both constructors reduce their input to the same fields and don't keep the
 * centre. The arc bulges to the left of the way from start to end and spans at most a half circle.
 */
#include "cc/prof/ProfileArc.h"

#include "cc/prof/ProfExceptions.h"

namespace prof
{

ProfileArc::ProfileArc(double startZ, double startR, double endZ, double endR, double radius)
    : m_radius(radius), m_curvature(1.0 / radius)
{
    const double dz = endZ - startZ;
    const double dr = endR - startR;
    const double chord = std::hypot(dz, dr);
    m_halfChord = 0.5 * chord;
    if (!(m_halfChord > 0.0 && m_halfChord <= radius && std::isfinite(radius)))
        throw WerkzeugFehler();
    // Both forms avoid subtracting nearly equal numbers on flat arcs. For radius 5 and half chord
    // 3, toChord is sqrt(2 * 8) = 4 and the sagitta 9 / 9 = 1.
    const double toChord = std::sqrt((radius - m_halfChord) * (radius + m_halfChord));
    const double sagitta = m_halfChord * m_halfChord / (radius + toChord);
    m_endCosine = toChord * m_curvature;
    m_normal[0] = -dr / chord;
    m_normal[1] = dz / chord;
    m_crest[0] = startZ + 0.5 * dz + sagitta * m_normal[0];
    m_crest[1] = startR + 0.5 * dr + sagitta * m_normal[1];
}

ProfileArc::ProfileArc(double centreZ, double centreR, double startZ, double startR, double endZ, double endR,
                       double radius)
    : m_radius(radius), m_curvature(1.0 / radius)
{
    const double dz = endZ - startZ;
    const double dr = endR - startR;
    const double chord = std::hypot(dz, dr);
    if (!(chord > 0.0 && radius > 0.0 && std::isfinite(radius)))
        throw WerkzeugFehler();
    m_halfChord = 0.5 * chord;
    m_normal[0] = -dr / chord;
    m_normal[1] = dz / chord;
    // Measured from the given centre, so a chord that rounding has made longer than the diameter
    // is accepted. The clamp turns a slightly negative value into a half circle.
    const double toChord = std::max(0.0, (startZ - centreZ) * m_normal[0] + (startR - centreR) * m_normal[1]);
    const double sagitta = m_halfChord * m_halfChord / (radius + toChord);
    m_endCosine = toChord * m_curvature;
    m_crest[0] = startZ + 0.5 * dz + sagitta * m_normal[0];
    m_crest[1] = startR + 0.5 * dr + sagitta * m_normal[1];
}

double ProfileArc::FarthestFrom(double z, double r) const
{
    const SideFoot foot = NearestTo(z, r);
    // The circle's farthest point lies opposite to the nearest one.
    double farthest[2];
    Support(-foot.facing[0], -foot.facing[1], farthest);
    return std::hypot(farthest[0] - z, farthest[1] - r);
}

} // namespace prof
