#include "cc/prof/motion/Bewegung.h"

#include "cc/prof/shapes/Werkzeug.h"
#include "misc/math/FastTrigonometry.h"

#include <algorithm>
#include <limits>

namespace prof
{

namespace
{

constexpr double defaultStart[3] = {0.0, 0.0, 0.0};
constexpr double defaultEnd[3] = {5.0, 0.0, 0.0};
constexpr double defaultAxis[3] = {0.0, 0.0, 1.0};

} // namespace

Bewegung::Bewegung() : Bewegung(defaultStart, defaultAxis, defaultEnd, defaultAxis) {}

Bewegung::Bewegung(const double* startPoint, const double* startAxis, const double* endPoint, const double* endAxis,
                   Turning turning)
    : m_start(startPoint, startAxis), m_turning(turning)
{
    double turned[3];
    m_start.DirectionToTool(endAxis, turned);
    const double across = Length2d(turned);
    m_tip[0] = turned[2];
    m_tip[1] = across;
    if (across >= 1e-12)
    {
        const double x = turned[0] / across;
        const double y = turned[1] / across;
        const double turn[9] = {-y, x, 0.0, -x, -y, 0.0, 0.0, 0.0, 1.0};
        double rotation[9];
        MultiplyMatrices(turn, m_start.toTool, rotation);
        m_start.SetRotation(rotation, startPoint);
    }
    else if (turned[2] > 0.0)
        m_tip[1] = 0.0;

    if (turning == Turning::Even)
        m_spin = m_angle = std::atan2(m_tip[1], m_tip[0]);
    else if (1.0 + m_tip[0] > 1e-13)
        m_spin = 2.0 * m_tip[1] / (1.0 + m_tip[0]); // halfway, where the chord comes closest to the centre
    else
        throw BewegungsFehler();

    LinearCombination(1.0, endPoint, -1.0, startPoint, m_displacement);
    m_start.DirectionToTool(m_displacement, m_toolDisplacement);
}

void Bewegung::TurnAt(double t, double& sine, double& cosine) const
{
    if (m_spin == 0.0)
    {
        sine = 0.0;
        cosine = 1.0;
        return;
    }
    if (m_turning == Turning::Even)
    {
        mathdef::FastSinCos(m_angle * t, sine, cosine);
        return;
    }
    const double y = t * m_tip[1];
    const double z = 1.0 + t * (m_tip[0] - 1.0);
    const double length = std::sqrt(y * y + z * z);
    sine = y / length;
    cosine = z / length;
}

void Bewegung::FrameAt(double t, ToolPlacement& placement) const
{
    double s;
    double c;
    TurnAt(t, s, c);
    const double* start = m_start.toTool;
    double rotation[9];
    std::copy(start, start + 3, rotation);
    LinearCombination(c, start + 3, s, start + 6, rotation + 3);
    LinearCombination(c, start + 6, -s, start + 3, rotation + 6);
    double origin[3];
    LinearCombination(1.0, m_start.toWorldOffset, t, m_displacement, origin);
    placement.SetRotation(rotation, origin);
}

double Bewegung::PointDistanceAt(double t, const Werkzeug& tool, const double* point) const
{
    ToolPlacement placement;
    FrameAt(t, placement);
    double local[3];
    double direction[3];
    double distance;
    placement.PointToTool(point, local);
    tool.DistanceToPoint(local, nullptr, nullptr, nullptr, nullptr, direction, distance);
    return distance;
}

/// Along the chord the angle is atan(m_spin (t - 1/2)) and a constant. Both bounds fall from the middle outwards.
TurnBounds Bewegung::TurnBetween(double t0, double t1) const
{
    const double drift = Length2d(m_toolDisplacement + 1);
    if (IsSteady())
        return {m_spin, m_spin * m_spin, drift};
    const double tangent = m_spin * (std::clamp(0.5, std::min(t0, t1), std::max(t0, t1)) - 0.5);
    const double speed = m_spin / (1.0 + tangent * tangent);
    return {speed, speed * speed * std::sqrt(1.0 + 4.0 * tangent * tangent), drift};
}

double Bewegung::SteadyWidthAt(double t) const
{
    return IsSteady() ? std::numeric_limits<double>::infinity() : std::max(0.5 * std::abs(t - 0.5), 1.0 / m_spin);
}

double Bewegung::HeightAt(const double* point, double t) const
{
    double local[3];
    m_start.PointToTool(point, local);
    double s;
    double c;
    TurnAt(t, s, c);
    return c * (local[2] - t * m_toolDisplacement[2]) - s * (local[1] - t * m_toolDisplacement[1]);
}

int Bewegung::HeightProfile(const double* point, double t0, double t1, double* parameters, double* heights) const
{
    double local[3];
    m_start.PointToTool(point, local);
    const double dy = m_toolDisplacement[1];
    const double dz = m_toolDisplacement[2];

    // Between these splits the sign of the rate at which the height changes turns round once at most.
    double splits[6] = {t0, 0.5 * (t0 + t1), t1, t1, t1, t1};
    double p[2];
    double q[2];
    if (m_turning == Turning::Even)
    {
        // The rate is p cos(angle t) + q sin(angle t), where (p, q) moves along a line. It vanishes where (p, q) is
        // square to the turning direction (cos, sin), and between the splits the angle of the two only grows or only
        // shrinks, by no more than a half-turn.
        p[0] = -dz - m_angle * local[1];
        p[1] = m_angle * dy;
        q[0] = dy - m_angle * local[2];
        q[1] = m_angle * dz;
        const double speed = p[1] * p[1] + q[1] * q[1];
        if (m_angle > 0.0 && speed > 0.0)
        {
            const double along = p[0] * p[1] + q[0] * q[1];
            const double spin = (p[0] * q[1] - q[0] * p[1]) / m_angle;
            SolveQuadratic(speed, 2.0 * along, p[0] * p[0] + q[0] * q[0] - spin, splits + 3);
            splits[5] = -along / speed;
        }
    }
    else
    {
        // The height is the quotient of a quadratic and the chord point's distance from the centre. Its rate has the
        // sign of the cubic p[0] + p[1] t + q[0] t^2 + q[1] t^3.
        const double e = m_tip[0] - 1.0;
        const double chord = e * e + m_tip[1] * m_tip[1];
        const double linear = e * local[2] - dz - m_tip[1] * local[1];
        const double quadratic = m_tip[1] * dy - e * dz;
        p[0] = linear - e * local[2];
        p[1] = e * linear + 2.0 * quadratic - chord * local[2];
        q[0] = 3.0 * e * quadratic;
        q[1] = chord * quadratic;
        SolveQuadratic(3.0 * q[1], 2.0 * q[0], p[1], splits + 3);
    }
    const auto rateAt = [&](double t)
    {
        if (m_turning == Turning::AlongChord)
            return p[0] + t * (p[1] + t * (q[0] + t * q[1]));
        double s;
        double c;
        mathdef::FastSinCos(m_angle * t, s, c);
        return c * (p[0] + t * p[1]) + s * (q[0] + t * q[1]);
    };
    for (int i = 3; i < 6; ++i)
        splits[i] = splits[i] > t0 && splits[i] < t1 ? splits[i] : t1;
    std::sort(splits, splits + 6);

    int pieces = 0;
    parameters[0] = t0;
    heights[0] = HeightAt(point, t0);
    const auto add = [&](double t)
    {
        if (!(t > parameters[pieces]))
            return;
        // A place that the height passes on its way up or down is no end of a piece.
        const double height = HeightAt(point, t);
        if (pieces > 0 && (heights[pieces] - heights[pieces - 1]) * (height - heights[pieces]) >= 0.0)
            --pieces;
        ++pieces;
        parameters[pieces] = t;
        heights[pieces] = height;
    };
    for (int i = 0; i + 1 < 6; ++i)
    {
        const double from = rateAt(splits[i]);
        const double to = rateAt(splits[i + 1]);
        if (from * to < 0.0)
            add(FindRoot(rateAt, splits[i], from, splits[i + 1], to, 0.0, 1e-13));
        add(splits[i + 1]);
    }
    return pieces;
}

} // namespace prof
