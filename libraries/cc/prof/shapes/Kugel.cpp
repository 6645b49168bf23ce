/*
 * Answers the queries of Werkzeug for a ball in closed form, since everything follows from the
 * radius and the height of the centre on the axis. Lengths along a direction are taken as
 * multiples of the radius, so directions and plane normals have to be unit vectors.
 */
#include "cc/prof/shapes/Kugel.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/obstacles/Punkt.h"
#include "cc/prof/profile/ProfileRoutines.h"

#include <algorithm>

namespace prof
{

// The bounding radius counts from the origin: with radius 2 and axial position 1 the centre is at
// height 3 and the farthest point at 5.
Kugel::Kugel(double radius, double axialPosition)
    : Werkzeug(std::abs(radius + axialPosition) + radius, axialPosition, axialPosition + 2.0 * radius),
      m_radius(radius), m_centreHeight(axialPosition + radius)
{
    if (!(radius >= 1e-9))
        throw WerkzeugFehler();
}

ProfileFoot Kugel::NearestInProfile(double z, double r) const
{
    return ProfileFoot::Arc(z, r, m_centreHeight, 0.0, m_radius);
}

bool Kugel::HeightOfTrace(const ProfileLine& trace, double& height) const
{
    // Foot of the perpendicular from the centre on r = slope z + offset. Slope 1, offset 2 and
    // centre height 4 give (4 - 2) / 2 = 1.
    height = (m_centreHeight - trace.slope * trace.offset) / (trace.slope * trace.slope + 1.0);
    return true;
}

bool Kugel::HeightOfHyperbola(const SweptHyperbola& line, double& height) const
{
    HyperbolaAxisPointDistance(line, m_centreHeight, height);
    return true;
}

double Kugel::RadiusAtHeight(double z) const
{
    if (z < GetBottomHeight() || z > GetTopHeight())
        return 0.0;
    // The product of the two parts of the axis is the squared radius. The range check above keeps
    // it from being negative.
    return std::sqrt((z - GetBottomHeight()) * (GetTopHeight() - z));
}

int Kugel::IntersectLine(const Punkt& point, const double* motion, double travels[2]) const
{
    const double* p = point.GetPoint();
    // The ball moves, so the point runs backwards relative to it, and travels count in multiples
    // of motion. With radius 1, a point 3 ahead of the centre and a unit motion, contact begins at
    // 2 and ends at 4.
    const double fromCentre[3] = {p[0], p[1], p[2] - m_centreHeight};
    const double square = Dot(motion, motion);
    // Counted from the track's point nearest to the centre, a start far away costs no digits.
    const double nearest = square > 0.0 ? Dot(motion, fromCentre) / square : 0.0;
    double passing[3];
    LinearCombination(1.0, fromCentre, -nearest, motion, passing);
    const double inside = m_radius * m_radius - Dot(passing, passing);
    if (!(inside >= 0.0))
        return 0;
    if (square == 0.0)
        throw WerkzeugFehler(); // it never leaves
    const double half = std::sqrt(inside / square);
    travels[0] = nearest - half;
    travels[1] = nearest + half;
    return 2;
}

void Kugel::ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const
{
    const double centre[3] = {0.0, 0.0, m_centreHeight};
    first.kind = second.kind = ExtremePoint::Point;
    LinearCombination(1.0, centre, m_radius, direction, first.p);
    LinearCombination(1.0, centre, -m_radius, direction, second.p);
}

double Kugel::Support(double axial, double) const
{
    return axial * m_centreHeight + m_radius;
}

int Kugel::ClassifyPoint(const double* surfacePoint, const double* edge, const double*, int) const
{
    const double outward[3] = {surfacePoint[0], surfacePoint[1], surfacePoint[2] - m_centreHeight};
    return SideCode(Dot(outward, edge));
}

void Kugel::SectionExtremes(const EdgeSweep& sweep, SectionExtreme& first, SectionExtreme& second) const
{
    // Signed distance of the centre from the plane. Radius 5 and distance 3 leave a section circle
    // of radius 4; a plane that misses the ball gives radius 0 instead of the root of a negative
    // number.
    const double height = sweep.planeNormal[2] * m_centreHeight + sweep.planeOffset;
    const double radius = std::sqrt(std::max(0.0, m_radius * m_radius - height * height));
    const double centre[3] = {0.0, 0.0, m_centreHeight};
    double section[3];
    LinearCombination(1.0, centre, -height, sweep.planeNormal, section);
    LinearCombination(1.0, section, radius, sweep.lineNormal, first.point);
    LinearCombination(1.0, section, -radius, sweep.lineNormal, second.point);
}

} // namespace prof
