#include "cc/prof/AsyTonne.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/ProfileRoutines.h"

#include <algorithm>

namespace prof
{

double AsyTonne::MedialRadius(double bottomRadius, double topRadius, double height, double arcRadius)
{
    constexpr double tolerance = 1e-9;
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

AsyTonne::AsyTonne(double bottomRadius, double topRadius, double height, double arcRadius, double axialPosition,
                   bool tall)
    : AsyTonne(ProfileArc(axialPosition, bottomRadius, axialPosition + height, topRadius, arcRadius),
               {axialPosition, bottomRadius}, {axialPosition + height, topRadius})
{
    const double medialRadius = MedialRadius(bottomRadius, topRadius, height, arcRadius);
    if ((medialRadius < 0.0) != tall)
        throw WerkzeugFehler();
    if (tall)
        m_deepest.height = DeepestHeight();
    else
        m_deepest.radius = medialRadius;
    m_deepest.depth = -std::max(FaceDistance(m_deepest.height), NearestOnSide(m_deepest.height, 0.0).distance);
}

AsyTonne::AsyTonne(const ProfileArc& side, const Rim& bottom, const Rim& top)
    : Stumpf(side.FarthestFrom(0.0, 0.0), bottom, top), m_side(side)
{
}

/// The point of the axis that is nearest to the arc's centre, as far as it is nearer to the side than to the discs.
double AsyTonne::DeepestHeight() const
{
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
    if (RadiusOf(line, m_deepest.height) <= m_deepest.radius)
        return m_deepest.height;

    const double foot = FootOn(line, m_side.GetCentreZ(), m_side.GetCentreR());
    const SideFoot side = NearestOnSide(foot, RadiusOf(line, foot));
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
    return FindRoot(excess, start, excess(start), m_deepest.height, excess(m_deepest.height), 1e-15, 0.0);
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
        ExtremePoint& extreme = sign > 0.0 ? first : second;
        extreme = {ExtremePoint::Point, {scale * direction[0], scale * direction[1], reach[0]}, {}, 0.0};
    }
}

} // namespace prof
