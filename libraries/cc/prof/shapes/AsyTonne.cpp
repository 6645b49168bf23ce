#include "cc/prof/shapes/AsyTonne.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/profile/ProfileRoutines.h"

#include <algorithm>

namespace prof
{

namespace
{

constexpr double tolerance = 1e-9;

/// The points as near to the bottom as to the side lie on a parabola that begins at the rim. This is its radius at mid
/// height. The arc's centre is counted from the rim, upwards and inwards.
double MedialRadiusFrom(double bottomRadius, double up, double inwards, double arcRadius, double height)
{
    const double fromCentre = std::sqrt(std::max(0.0, (arcRadius - up) * (arcRadius - (height - up))));
    // A centre that lies far off would cost digits.
    if (inwards > height)
        return bottomRadius - height * (arcRadius - up) / (inwards + fromCentre);
    return bottomRadius - inwards + fromCentre;
}

/// Radius at a height of the circle about (centreZ, centreR).
double RadiusOnArc(double centreZ, double centreR, double arcRadius, double z)
{
    const double fromCentre = std::abs(z - centreZ);
    if (!(fromCentre <= arcRadius + tolerance))
        throw WerkzeugFehler();
    const double radius = centreR + std::sqrt(std::max(0.0, (arcRadius - fromCentre) * (arcRadius + fromCentre)));
    if (!(radius >= -tolerance))
        throw WerkzeugFehler();
    return std::max(radius, 0.0);
}

} // namespace

double AsyTonne::MedialRadius(double bottomRadius, double topRadius, double height, double arcRadius)
{
    const double widening = topRadius - bottomRadius;
    const double chord = std::hypot(height, widening);
    if (!(height >= tolerance && bottomRadius >= tolerance && topRadius >= tolerance && 0.5 * chord <= arcRadius))
        throw WerkzeugFehler();

    const double toChord = std::sqrt((arcRadius - 0.5 * chord) * (arcRadius + 0.5 * chord));
    const double up = 0.5 * height + toChord * widening / chord;
    const double inwards = toChord * height / chord - 0.5 * widening;
    if (!(up >= -tolerance && up <= height + tolerance && std::min(inwards, inwards + widening) >= -tolerance))
        throw WerkzeugFehler();
    return MedialRadiusFrom(bottomRadius, up, inwards, arcRadius, height);
}

AsyTonne::AsyTonne(double centreZ, double centreR, double arcRadius, double bottom, double top)
    : AsyTonne({bottom, RadiusOnArc(centreZ, centreR, arcRadius, bottom)},
               {top, RadiusOnArc(centreZ, centreR, arcRadius, top)}, centreZ, centreR, arcRadius)
{
}

AsyTonne::AsyTonne(const Rim& bottom, const Rim& top, double centreZ, double centreR, double arcRadius)
    : AsyTonne(ProfileArc(centreZ, centreR, bottom.height, bottom.radius, top.height, top.radius, arcRadius), bottom,
               top)
{
    if (!(bottom.height < top.height))
        throw WerkzeugFehler();
    SetDeepest(MedialRadiusFrom(bottom.radius, centreZ - bottom.height, bottom.radius - centreR, arcRadius,
                                top.height - bottom.height));
}

AsyTonne::AsyTonne(double bottomRadius, double topRadius, double height, double arcRadius, double axialPosition,
                   bool tall)
    : AsyTonne(ProfileArc(axialPosition, bottomRadius, axialPosition + height, topRadius, arcRadius),
               {axialPosition, bottomRadius}, {axialPosition + height, topRadius})
{
    const double medialRadius = MedialRadius(bottomRadius, topRadius, height, arcRadius);
    if ((medialRadius < 0.0) != tall)
        throw WerkzeugFehler();
    SetDeepest(medialRadius);
}

AsyTonne::AsyTonne(const ProfileArc& side, const Rim& bottom, const Rim& top)
    : Stumpf(side.FarthestFrom(0.0, 0.0), bottom, top), m_side(side)
{
}

void AsyTonne::SetDeepest(double medialRadius)
{
    if (medialRadius >= 0.0 || m_side.GetCentreR() >= 0.0)
        m_deepest.radius = std::max(medialRadius, 0.0);
    else
    {
        // The point of the axis that is nearest to the arc's centre, as far as it is nearer to the side than to the
        // discs. The centre lies beyond the axis.
        const double centreZ = m_side.GetCentreZ();
        const double centreR = m_side.GetCentreR();
        const auto toBisector = [&](const Rim& rim, double toCentre)
        {
            const double inwards = rim.radius - centreR;
            return 0.5 * (m_side.GetRadius() + toCentre) * rim.radius * (inwards - centreR) / (inwards * inwards);
        };
        m_deepest.height = std::max(m_bottom.height + toBisector(m_bottom, centreZ - m_bottom.height),
                                    std::min(centreZ, m_top.height - toBisector(m_top, m_top.height - centreZ)));
    }
    m_deepest.depth = -std::max(FaceDistance(m_deepest.height), NearestOnSide(m_deepest.height, 0.0).distance);
}

AsyTonne_flach::AsyTonne_flach(double bottomRadius, double topRadius, double height, double arcRadius,
                               double axialPosition)
    : AsyTonne(bottomRadius, topRadius, height, arcRadius, axialPosition, false)
{
}

AsyTonne_hoch::AsyTonne_hoch(double bottomRadius, double topRadius, double height, double arcRadius,
                             double axialPosition)
    : AsyTonne(bottomRadius, topRadius, height, arcRadius, axialPosition, true)
{
}

/// Points nearer to the axis than the arc's centre are nearer to a disc than to the side.
SideFoot AsyTonne::NearestOnSide(double z, double r) const
{
    return m_side.NearestTo(z, std::max(r, m_side.GetCentreR()));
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
    return HyperbolaFoot(line, z, r);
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
    if (RadiusOf(line, m_deepest.height) <= m_deepest.radius)
        return m_deepest.height;

    const double foot = FootOn(line, m_side.GetCentreZ(), m_side.GetCentreR());
    const SideFoot side = NearestOnSide(foot, RadiusOf(line, foot));
    if (side.distance > 0.0 ? side.beyond == 0 : side.distance >= FaceDistance(foot))
        return foot;

    const bool outside = side.distance > 0.0 || FaceDistance(foot) > 0.0;
    const bool isLow = side.distance > 0.0 ? side.beyond < 0 : foot < m_middle;
    const Rim& rim = isLow ? m_bottom : m_top;
    if (outside && RadiusOf(line, rim.height) > rim.radius)
        return FootOn(line, rim.height, rim.radius);

    // The line runs through the disc, and is deepest where the side comes as near as the disc.
    const auto excess = [&](double z)
    { return NearestOnSide(z, RadiusOf(line, z)).distance + std::abs(z - rim.height); };
    const double start = outside ? rim.height : foot;
    return FindRoot(excess, start, excess(start), m_deepest.height, excess(m_deepest.height), 1e-12, 0.0);
}

bool AsyTonne::HeightOfTrace(const ProfileLine& trace, double& height) const
{
    height = HeightOn(trace.FacingAt(m_deepest.height));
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
    // Squares of the distance from the arc's centre, across the axis: at the nearer rim and what it grows by from
    // there.
    const Rim& rim = z < m_middle ? m_bottom : m_top;
    const double start = rim.radius - m_side.GetCentreR();
    const double height = z - rim.height;
    const double growth = height * (2.0 * (m_side.GetCentreZ() - rim.height) - height);
    const double reach = start + std::sqrt(std::max(0.0, start * start + growth));
    return reach > 0.0 ? std::max(0.0, rim.radius + growth / reach) : rim.radius;
}

double AsyTonne::Support(double axial, double radial) const
{
    double reach[2];
    m_side.Support(axial, radial, reach);
    return axial * reach[0] + radial * reach[1];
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
        ExtremePoint& extreme = sign > 0.0 ? first : second;
        extreme = {ExtremePoint::Point, {scale * direction[0], scale * direction[1], reach[0]}, {}, 0.0};
    }
}

} // namespace prof
