#include "cc/prof/shapes/Kegelstumpf.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/profile/ProfileRoutines.h"

#include <algorithm>

namespace prof
{

namespace
{

double FartherRim(double bottom, double bottomRadius, double top, double topRadius)
{
    return std::max(std::hypot(bottom, bottomRadius), std::hypot(top, topRadius));
}

} // namespace

Kegelstumpf::Kegelstumpf(double height, double bottomRadius, double topRadius, double axialPosition)
    : Stumpf(FartherRim(axialPosition, bottomRadius, axialPosition + height, topRadius), {axialPosition, bottomRadius},
             {axialPosition + height, topRadius}),
      m_bottomBisector(1.0), m_topBisector(1.0), m_sideNormal{0.0, 1.0}, m_slope(0.0)
{
    if (!(height >= 0.0 && bottomRadius >= 0.0 && topRadius >= 0.0))
        throw WerkzeugFehler();

    const double widening = topRadius - bottomRadius;
    m_sideLength = std::hypot(height, widening);
    if (height > 0.0)
    {
        m_sideNormal[0] = -widening / m_sideLength;
        m_sideNormal[1] = height / m_sideLength;
        m_slope = widening / height;
        // The product of the two bisectors is 1. The gentle one is written without cancellation.
        const double gentle = height / (m_sideLength + std::abs(widening));
        m_bottomBisector = widening > 0.0 ? gentle : 1.0 / gentle;
        m_topBisector = 1.0 / m_bottomBisector;
    }

    m_deepest.radius = bottomRadius - 0.5 * height * m_bottomBisector;
    m_deepest.depth = 0.5 * height;
    if (m_deepest.radius < 0.0)
    {
        // The bisector of the wider end reaches the axis at the deepest point.
        m_deepest.radius = 0.0;
        m_deepest.depth = widening > 0.0 ? topRadius / m_topBisector : bottomRadius / m_bottomBisector;
        if (widening != 0.0)
            m_deepest.height = widening > 0.0 ? m_top.height - m_deepest.depth : m_bottom.height + m_deepest.depth;
    }
}

SideFoot Kegelstumpf::NearestOnSide(double z, double r) const
{
    const double along = AlongSide(z, r);
    return {OutsideSide(z, r), {m_sideNormal[0], m_sideNormal[1]}, along <= 0.0 ? -1 : along >= m_sideLength ? 1 : 0};
}

bool Kegelstumpf::HeightOfTrace(const ProfileLine& trace, double& height) const
{
    const ProfileLine line = trace.FacingAt(m_deepest.height);
    if (line.RadiusAt(m_deepest.height) <= m_deepest.radius)
    {
        height = m_deepest.height;
        return true;
    }

    // The line comes nearer to the side towards one of the rims. Heights are counted from there into the shape.
    const bool down = m_sideNormal[1] * line.slope + m_sideNormal[0] >= 0.0;
    const Rim& rim = down ? m_bottom : m_top;
    const double bisector = down ? m_bottomBisector : m_topBisector;
    const double inward = down ? 1.0 : -1.0;
    const double slope = inward * line.slope;
    const double outside = line.RadiusAt(rim.height) - rim.radius;
    double fromRim;
    if (outside > 0.0)
        fromRim = -slope * outside / (slope * slope + 1.0);
    else
    {
        fromRim = -outside / (slope + bisector);
        if (slope > 0.0)
            fromRim = std::max(fromRim, -line.RadiusAt(rim.height) / slope); // where it meets the axis
    }
    height = rim.height + inward * fromRim;
    return true;
}

bool Kegelstumpf::HeightOfHyperbola(const SweptHyperbola& line, double& height) const
{
    const auto& [k, zw, c] = line;
    // Where the line is as steep as the side it comes nearest to it. A line that is steeper everywhere does so towards
    // the wider end.
    const double flatter = k * m_sideNormal[1] * m_sideNormal[1] - m_sideNormal[0] * m_sideNormal[0];
    bool down = m_slope < 0.0;
    if (flatter > 0.0)
    {
        const double z = zw - m_sideNormal[0] * c / std::sqrt(k * flatter);
        const double r = HyperbolaRadius(line, z);
        const double side = OutsideSide(z, r);
        if (side >= FaceDistance(z))
        {
            const double along = AlongSide(z, r);
            if (side <= 0.0 || (along >= 0.0 && along <= m_sideLength))
            {
                height = z;
                return true;
            }
            const Rim& rim = along < 0.0 ? m_bottom : m_top;
            height = HyperbolaFoot(line, rim.height, rim.radius);
            return true;
        }
        down = z < m_middle;
    }

    // The line runs through a disc, and is deepest where it crosses the bisector or the mid plane, or it misses the
    // disc's rim. Heights are counted from the rim into the shape.
    const Rim& rim = down ? m_bottom : m_top;
    const double bisector = down ? m_bottomBisector : m_topBisector;
    const double inward = down ? 1.0 : -1.0;
    const double waist = inward * (zw - rim.height);
    const double a = k - bisector * bisector;
    const double b = k * waist - bisector * rim.radius;
    const double bisectorAtWaist = rim.radius - bisector * waist;
    const double root = std::sqrt(std::max(0.0, k * bisectorAtWaist * bisectorAtWaist - a * c * c));
    const double crossing =
        b > 0.0 ? (b + root) / a : (k * waist * waist + c * c - rim.radius * rim.radius) / (b - root);
    if (crossing >= 0.0)
        height = rim.height + inward * std::min(crossing, m_middle - m_bottom.height);
    else
        height = HyperbolaFoot(line, rim.height, rim.radius);
    return true;
}

double Kegelstumpf::RadiusAtHeight(double z) const
{
    if (z < m_bottom.height || z > m_top.height)
        return 0.0;
    const double share = (z - m_bottom.height) / (m_top.height - m_bottom.height);
    return m_bottom.radius + share * (m_top.radius - m_bottom.radius);
}

double Kegelstumpf::Support(double axial, double radial) const
{
    return std::max(axial * m_bottom.height + radial * m_bottom.radius, axial * m_top.height + radial * m_top.radius);
}

void Kegelstumpf::ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const
{
    // Discs and sides count as a whole only when nothing but rounding tilts them.
    constexpr double level = 1e-12;
    const double across = Length2d(direction);
    if (across < level)
    {
        first = {ExtremePoint::Circle, {0.0, 0.0, m_bottom.height}, {}, m_bottom.radius};
        second = {ExtremePoint::Circle, {0.0, 0.0, m_top.height}, {}, m_top.radius};
        return;
    }
    for (const double sign : {1.0, -1.0})
    {
        ExtremePoint& extreme = sign > 0.0 ? first : second;
        const double x = sign * direction[0] / across;
        const double y = sign * direction[1] / across;
        const auto rimPoint = [&](const Rim& rim, double* out)
        {
            out[0] = rim.radius * x;
            out[1] = rim.radius * y;
            out[2] = rim.height;
        };
        // Component of the side's upward direction along the query.
        const double rise = sign * direction[2] * m_sideNormal[1] - across * m_sideNormal[0];
        extreme.kind = std::abs(rise) < level && m_sideLength > 0.0 ? ExtremePoint::Segment : ExtremePoint::Point;
        rimPoint(rise < 0.0 ? m_bottom : m_top, extreme.p);
        rimPoint(rise < 0.0 ? m_top : m_bottom, extreme.q);
    }
}

} // namespace prof
