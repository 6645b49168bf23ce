#include "cc/prof/AsyTonne.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/ProfileRoutines.h"

#include <algorithm>

namespace prof
{

namespace
{

constexpr double tolerance = 1e-9;

} // namespace

double AsyTonne::MedialRadius(double bottomRadius, double topRadius, double height, double arcRadius)
{
    const double widening = topRadius - bottomRadius;
    const double chord = std::hypot(height, widening);
    if (!(height >= tolerance && bottomRadius >= tolerance && topRadius >= tolerance && 0.5 * chord <= arcRadius))
        throw WerkzeugFehler();

    // The arc's centre, counted from the bottom rim.
    const double toChord = std::sqrt((arcRadius - 0.5 * chord) * (arcRadius + 0.5 * chord));
    const double up = 0.5 * height + toChord * widening / chord;
    const double inwards = toChord * height / chord - 0.5 * widening;
    if (!(up >= -tolerance && up <= height + tolerance && std::min(inwards, inwards + widening) >= -tolerance))
        throw WerkzeugFehler();

    // The points as near to the bottom as to the side lie on a parabola that begins at the rim.
    const double drop = height * (arcRadius - up);
    return bottomRadius - drop / (inwards + std::sqrt(std::max(0.0, inwards * inwards - drop)));
}

AsyTonne::AsyTonne(double bottomRadius, double topRadius, double height, double arcRadius, double axialPosition)
    : AsyTonne(ProfileArc(axialPosition, bottomRadius, axialPosition + height, topRadius, arcRadius),
               {axialPosition, bottomRadius}, {axialPosition + height, topRadius},
               MedialRadius(bottomRadius, topRadius, height, arcRadius))
{
}

AsyTonne::AsyTonne(const ProfileArc& side, const Rim& bottom, const Rim& top, double medialRadius)
    : Werkzeug_irreg(side.FarthestFrom(0.0, 0.0), bottom.height, top.height), m_side(side), m_bottom(bottom),
      m_top(top), m_middle(0.5 * (bottom.height + top.height)), m_medialRadius(medialRadius),
      m_deepestHeight(DeepestHeight()),
      m_greatestDepth(-std::max(FaceDistance(m_deepestHeight), NearestOnSide(m_deepestHeight, 0.0).distance))
{
}

double AsyTonne::DeepestHeight() const
{
    if (m_medialRadius >= 0.0)
        return m_middle;
    // The point of the axis that is nearest to the arc's centre, as far as it is nearer to the side than to the discs.
    const double centre = m_side.GetCentreZ();
    const auto toBisector = [&](const Rim& rim)
    {
        return 0.5 * rim.radius * (rim.radius - 2.0 * m_side.GetCentreR()) /
               (m_side.GetRadius() - std::abs(centre - rim.height));
    };
    return std::max(m_bottom.height + toBisector(m_bottom), std::min(centre, m_top.height - toBisector(m_top)));
}

AsyTonne_flach::AsyTonne_flach(double bottomRadius, double topRadius, double height, double arcRadius,
                               double axialPosition)
    : AsyTonne(bottomRadius, topRadius, height, arcRadius, axialPosition)
{
    if (!(GetMedialRadius() >= 0.0))
        throw WerkzeugFehler();
}

AsyTonne_hoch::AsyTonne_hoch(double bottomRadius, double topRadius, double height, double arcRadius,
                             double axialPosition)
    : AsyTonne(bottomRadius, topRadius, height, arcRadius, axialPosition)
{
    if (!(GetMedialRadius() < 0.0))
        throw WerkzeugFehler();
}

/// Distance from the nearer disc's plane, negative between them.
inline double AsyTonne::FaceDistance(double z) const
{
    return std::max(m_bottom.height - z, z - m_top.height);
}

/// Points nearer to the axis than the arc's centre are nearer to a disc than to the side.
inline ProfileArc::Foot AsyTonne::NearestOnSide(double z, double r) const
{
    return m_side.NearestTo(z, std::max(r, m_side.GetCentreR()));
}

ProfileFoot AsyTonne::NearestFromOutside(double z, double r, const ProfileArc::Foot& side) const
{
    if (z > m_top.height && r <= m_top.radius)
        return ProfileFoot::Facing(z - m_top.height, 1.0, 0.0, m_top.height, r);
    if (z < m_bottom.height && r <= m_bottom.radius)
        return ProfileFoot::Facing(m_bottom.height - z, -1.0, 0.0, m_bottom.height, r);
    if (side.beyond != 0)
    {
        const Rim& rim = side.beyond < 0 ? m_bottom : m_top;
        return ProfileFoot::Corner(z, r, rim.height, rim.radius);
    }
    return ProfileFoot::Facing(side.distance, side.facing[0], side.facing[1], z - side.distance * side.facing[0],
                               r - side.distance * side.facing[1]);
}

ProfileFoot AsyTonne::NearestInProfile(double z, double r) const
{
    const ProfileArc::Foot side = NearestOnSide(z, r);
    const double faces = FaceDistance(z);
    const double distance = std::max(side.distance, faces);
    if (distance > 0.0)
    {
        // What lies within the tolerance of the surface touches it.
        const ProfileFoot foot = NearestFromOutside(z, r, side);
        if (foot.distance > tolerance)
            return foot;
    }

    if (distance <= tolerance - m_greatestDepth)
        return ProfileFoot::Shared(distance, z, r, FacingSet::Any);
    const bool down = z < m_middle;
    if (side.distance < faces - tolerance)
        return ProfileFoot::Facing(std::min(faces, 0.0), down ? -1.0 : 1.0, 0.0, z, r);
    const double slope = -side.facing[0] / side.facing[1];
    if (r <= tolerance)
        return ProfileFoot::Shared(distance, z, r, slope > 0.0 ? FacingSet::LowerCone : FacingSet::UpperCone, slope);
    if (side.distance <= faces + tolerance)
        return ProfileFoot::Shared(distance, z, r, down ? FacingSet::LowerFan : FacingSet::UpperFan, slope);
    return ProfileFoot::Facing(std::min(side.distance, 0.0), side.facing[0], side.facing[1], z, r);
}

namespace
{

double RadiusOf(const SweptHyperbola& line, double z)
{
    return HyperbolaRadius(line, z);
}

double RadiusOf(const ProfileLine& line, double z)
{
    return line.RadiusAt(z);
}

/// Height of the line's point that is nearest to a profile point.
double FootOn(const SweptHyperbola& line, double z, double r)
{
    const double point[2] = {z, r};
    double height;
    HyperbolaPointDistance(point, line, height);
    return height;
}

/// This line ends where it meets the axis.
double FootOn(const ProfileLine& line, double z, double r)
{
    const double height = (z + line.slope * (r - line.offset)) / (1.0 + line.slope * line.slope);
    return line.RadiusAt(height) < 0.0 ? -line.offset / line.slope : height;
}

} // namespace

template <class Line>
double AsyTonne::HeightOn(const Line& line) const
{
    if (RadiusOf(line, m_deepestHeight) <= m_medialRadius)
        return m_deepestHeight;

    const double foot = FootOn(line, m_side.GetCentreZ(), m_side.GetCentreR());
    const ProfileArc::Foot side = NearestOnSide(foot, RadiusOf(line, foot));
    if (side.distance > 0.0 ? side.beyond == 0 : side.distance >= FaceDistance(foot))
        return foot;

    const Rim& rim = foot < m_middle ? m_bottom : m_top;
    const bool beyond = FaceDistance(foot) > 0.0;
    if (beyond && RadiusOf(line, rim.height) > rim.radius)
        return FootOn(line, rim.height, rim.radius);

    // The line runs through the disc, and is deepest where the side comes as near as the disc.
    const auto excess = [&](double z)
    { return NearestOnSide(z, RadiusOf(line, z)).distance + std::abs(z - rim.height); };
    const double start = beyond ? rim.height : foot;
    return FindRoot(excess, start, excess(start), m_deepestHeight, excess(m_deepestHeight), 1e-14, 1e-16);
}

bool AsyTonne::HeightOfTrace(const ProfileLine& trace, double& height) const
{
    height = HeightOn(trace.FacingAt(m_deepestHeight));
    return true;
}

bool AsyTonne::HeightOfHyperbola(const SweptHyperbola& line, double& height) const
{
    height = HeightOn(line);
    return true;
}

double AsyTonne::RadiusAtHeight(double z) const
{
    if (z < m_bottom.height || z > m_top.height)
        return 0.0;
    // Squares of the distance from the arc's centre, across the axis: at the bottom and what it grows by from there.
    const double start = m_bottom.radius - m_side.GetCentreR();
    const double height = z - m_bottom.height;
    const double growth = height * (2.0 * (m_side.GetCentreZ() - m_bottom.height) - height);
    return m_bottom.radius + growth / (start + std::sqrt(std::max(0.0, start * start + growth)));
}

void AsyTonne::ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const
{
    const double across = Length2d(direction);
    if (across < 1e-12)
    {
        first = {ExtremePoint::Circle, {0.0, 0.0, m_bottom.height}, {}, m_bottom.radius};
        second = {ExtremePoint::Circle, {0.0, 0.0, m_top.height}, {}, m_top.radius};
        return;
    }
    for (const double sign : {1.0, -1.0})
    {
        double reach[2];
        m_side.Support(sign * direction[2], across, reach);
        const double scale = sign * reach[1] / across;
        (sign > 0.0 ? first
                    : second) = {ExtremePoint::Point, {scale * direction[0], scale * direction[1], reach[0]}, {}, 0.0};
    }
}

int AsyTonne::ClassifyPoint(const double* surfacePoint, const double* edge, const double*, int) const
{
    const ProfileTurn turn(surfacePoint);
    const double z = surfacePoint[2];
    const ProfileArc::Foot side = NearestOnSide(z, turn.GetRadius());
    const double faces = FaceDistance(z);
    const double face[3] = {0.0, 0.0, z < m_middle ? -1.0 : 1.0};
    if (side.distance < faces - tolerance)
        return ClassifySurfaceNormals(face, nullptr, edge);
    double outward[3];
    turn.FromProfile(side.facing, outward);
    return ClassifySurfaceNormals(outward, side.distance > faces + tolerance ? nullptr : face, edge);
}

} // namespace prof
