/*
 * Turns the dimensions of a tool into m_edge, a function from the height above the tip to the
 * radius. The constructor reads the dimensions, then the Describe for the tool's class builds
 * m_edge from helpers such as Flank, Barrel and RoundOff. GetShaftRadius lays the shoulder, and
 * the cone that leads to it, over that edge. GetRadius stacks the shaft, the arbor on top of it
 * and the holder on top of the arbor, and the largest radius at a height wins. The edges capture
 * copies of their numbers and not the outline itself, so they stay valid when an outline is
 * copied.
 */
#pragma once

#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/tools/revolved/BarrelMills.h"
#include "cadcam/tools/revolved/DrillingTools.h"
#include "cadcam/tools/revolved/MillingTools.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

/// The radius of a typed revolved tool at every height, in closed form from its dimensions: circles and lines as
/// functions of the height. It knows nothing of contours or primitives. Arbor and holder must be revolved and solid.
class RevolvedToolOutline
{
public:
    explicit RevolvedToolOutline(const cadcam::kxTypedRevolvedTool& tool)
        : m_radius(tool.GetDiameter() / 2), m_flute(tool.GetFluteLength()), m_shaft(tool.GetShoulderLength()),
          m_shoulder(tool.GetShoulderDefinitionExtender().GetShoulderDiameter() / 2),
          m_shoulderBase(tool.GetShoulderDefinitionExtender().GetShoulderBaseLength()),
          m_hasShoulder(tool.HasShoulderExtension()), m_arbor(GetProfile(tool.GetArbor(), tool)),
          m_holder(GetProfile(tool.GetHolder(), tool))
    {
// The cast finds the class at run time, and overload resolution then picks its Describe. A class
// without an overload of its own falls to the one that takes auto.
#define KX_DESCRIBE(Tool)                                                                                              \
    if (const auto* const typed = dynamic_cast<const cadcam::Tool*>(&tool))                                            \
        Describe(*typed);
        // Must run before the cone's base is settled below, since FindTopOfForm calls m_edge. A
        // Describe that sets m_coneBase itself keeps its value, as 0 stands for not set.
        KX_TYPED_REVOLVED_TOOL_CLASSES(KX_DESCRIBE)
#undef KX_DESCRIBE
        if (m_coneBase == 0)
            m_coneBase = std::max(m_flute, FindTopOfForm());
    }

    /// Of an arbor that reaches below the tip, else 0.
    double GetBottom() const
    {
        // The arbor's heights count from the top of the shaft: with a shaft of 30 and an arbor
        // that goes down to -35, the bottom is -5.
        return m_arbor.GetPoints().empty() ? 0 : std::min(0.0, m_shaft + m_arbor.GetBoundingBox().min.y);
    }
    double GetTop() const
    {
        return GetHolderBase() + GetTop(m_holder);
    }

    /// 0 where none of the selected parts is.
    double GetRadius(double z, std::int32_t partMask = cadcam::ALL_TOOL_PARTS) const
    {
        double radius = 0;
        // The end of the flute itself still counts as cutting.
        if (z >= 0 && z <= m_shaft && partMask & (z <= m_flute ? cadcam::CUTTING_PART : cadcam::NON_CUTTING_PART))
            radius = GetShaftRadius(z);
        if (partMask & cadcam::ARBOR_PART)
            radius = std::max(radius, GetRadius(m_arbor, z - m_shaft));
        if (partMask & cadcam::HOLDER_PART)
            radius = std::max(radius, GetRadius(m_holder, z - GetHolderBase()));
        return radius;
    }

    /// The largest of a chain of lines at this height.
    static double GetRadius(const cadcam::kx2dPolyLine<double>& profile, double z)
    {
        // Stays 0 at heights that the profile doesn't reach, and for an empty profile.
        double radius = 0;
        const auto& points = profile.GetPoints();
        for (std::size_t i = 1; i < points.size(); ++i)
        {
            const auto &a = points[i - 1], &b = points[i];
            // Level lines are skipped, as they would divide by zero. Both ends of the others
            // count, so a step yields its wider side: on (5,0), (5,10), (8,10), (8,20) the radius
            // at 10 is 8.
            if (a.y != b.y && (z - a.y) * (z - b.y) <= 0)
                radius = std::max(radius, a.x + (b.x - a.x) * (z - a.y) / (b.y - a.y));
        }
        return radius;
    }

private:
    using Edge = std::function<double(double)>;
    static constexpr double degree = std::numbers::pi / 180;

    static cadcam::kx2dPolyLine<double> GetProfile(const cadcam::kxToolPartDefinition<double>& part,
                                                   const cadcam::kxTool& tool)
    {
        // Taken in the tool's units, so that heights and radii can be combined with those of the
        // shaft.
        return CastToRevolvedSolidDefinition(*part.GetSolidIn(tool.GetUnits())).GetProfilePolyLine(1e-6);
    }
    static double GetTop(const cadcam::kx2dPolyLine<double>& profile)
    {
        return profile.GetPoints().empty() ? 0 : profile.GetBoundingBox().max.y;
    }
    double GetHolderBase() const
    {
        return m_shaft + GetTop(m_arbor);
    }

    double GetShaftRadius(double z) const
    {
        if (!m_hasShoulder)
            return m_edge(z);
        // Asked before the cone's base, so a shoulder that begins below that base replaces the
        // edge there. Only with m_staysWithinShoulder does the wider of the two count.
        if (z >= m_shoulderBase)
            return m_staysWithinShoulder && z <= m_coneBase ? std::max(m_shoulder, m_edge(z)) : m_shoulder;
        if (z <= m_coneBase)
            return m_edge(z);
        const double side = m_edge(m_coneBase);
        // Reached only between the two bases, so the divisor is positive. From a side of 5 at
        // height 10 to a shoulder of 8 at height 20, the radius at 15 is 6.5.
        return side + (m_shoulder - side) * (z - m_coneBase) / (m_shoulderBase - m_coneBase);
    }

    /// Where an edge that widens upwards becomes a cylinder.
    double FindTopOfForm() const
    {
        double low = 0, high = m_shaft;
        // Bisects for the lowest height with the final radius, which the edge is taken to have at
        // 1e6. An edge that is full from the tip on ends near 0, and one that isn't full within
        // the shaft gives m_shaft.
        for (int i = 0; i < 60; ++i)
        {
            const double middle = (low + high) / 2;
            (m_edge(middle) < m_edge(1e6) - 1e-13 ? low : high) = middle;
        }
        return high;
    }

    /// Half the chord of a circle at this distance from its centre.
    static double Chord(double radius, double distance)
    {
        // Beyond the circle the chord is 0 and not NaN. The Describe for kxRadMill relies on this
        // above its corner.
        return std::sqrt(std::max(0.0, radius * radius - distance * distance));
    }

    /// A flat tip of this radius, a corner, and a flank at an angle from the axis that is negative when it narrows.
    static Edge Flank(double flat, double corner, double angle, double limit = 1e300)
    {
        const double sine = std::sin(angle * degree), cosine = std::cos(angle * degree);
        return [=](double z)
        {
            // Corner and flank meet where the flank is tangent. With a corner of 2 and 30 degrees
            // that is at height 1, where both add 1.732 to the flat. Without a corner the flank
            // starts at the tip, and a negative angle moves the change above the corner's centre.
            const bool isOnCorner = z < corner * (1 - sine);
            return std::min(limit,
                            flat + (isOnCorner ? Chord(corner, z - corner) : (corner + (z - corner) * sine) / cosine));
        };
    }

    /// A corner on the tip plane that touches a larger circle from inside, and that circle up to a height.
    static Edge Barrel(double corner, double radius, double centerX, double centerZ, double top)
    {
        // Circles that touch from inside have their centres radius - corner apart, which places
        // the corner's centre at height corner. The touching point lies on the line through both
        // centres, a full radius from the larger one.
        const double flat = centerX + Chord(radius - corner, centerZ - corner);
        const double touch = centerZ - (centerZ - corner) * radius / (radius - corner);
        return [=](double z)
        { return z < touch ? flat + Chord(corner, z - corner) : centerX + Chord(radius, std::min(z, top) - centerZ); };
    }

    /// An edge that turns into the side by a corner which touches its circle from inside.
    Edge RoundOff(const Edge& edge, double corner, double radius, double centerX, double centerZ) const
    {
        // The same construction at the upper end, with the corner's centre set so that the corner
        // reaches m_radius at top and stays there. For a lens of radius 6, a corner of 1 and
        // m_radius 5, top is 3 and touch is 2.4, where both curves give 4.8.
        const double x = m_radius - corner, top = centerZ - Chord(radius - corner, x - centerX);
        const double touch = centerZ - (centerZ - top) * radius / (radius - corner);
        return [=](double z) { return z < touch ? edge(z) : x + Chord(corner, std::min(z, top) - top); };
    }
    Edge Lens(double flat, double radius, double corner) const
    {
        return RoundOff([=](double z) { return flat + Chord(radius, z - radius); }, corner, radius, flat, radius);
    }

    void EndAtFlute(const Edge& edge)
    {
        // Above the flute the edge keeps its last radius, from which the cone to the shoulder
        // starts. These edges may narrow upwards, so FindTopOfForm couldn't find their end.
        m_edge = [=, flute = m_flute](double z) { return edge(std::min(z, flute)); };
        m_coneBase = m_flute;
    }

    void Describe(const cadcam::kxEndMill&)
    {
        m_edge = Flank(m_radius, 0, 0);
    }
    void Describe(const cadcam::kxSpherMill&)
    {
        m_edge = Flank(0, m_radius, 0);
    }
    void Describe(const cadcam::kxBullMill& t)
    {
        m_edge = Flank(m_radius - t.GetCornerRadius(), t.GetCornerRadius(), 0);
    }
    void Describe(const cadcam::kxDrill& t)
    {
        m_edge = Flank(0, 0, t.GetTipAngle() / 2, m_radius);
    }
    void Describe(const cadcam::kxReamer& t)
    {
        // The chamfer distance is a fraction of the radius: 0.1 at radius 5 starts at 4.5 and is
        // full at height 0.5.
        m_edge = Flank(m_radius * (1 - t.GetChamferDistance()), 0, 45, m_radius);
    }
    void Describe(const cadcam::kxCntrBore&)
    {
        m_edge = Flank(m_radius, 0, 0);
    }
    void Describe(const cadcam::kxSpotDrill& t)
    {
        m_edge = Flank(0, 0, t.GetTipAngle() / 2, m_radius);
    }
    /// Taps and countersinks.
    void Describe(const auto& t)
    {
        m_edge = Flank(0, t.GetCornerRadius(), t.GetTipAngle() / 2, m_radius);
    }

    void Describe(const cadcam::kxChamferMill& t)
    {
        const double corner = t.GetCornerRadius(), angle = t.GetTaperAngle();
        // The tangent's length is taken off, so that the flank, extended down to the tip plane,
        // meets it at m_radius.
        m_edge =
            Flank(m_radius - corner * std::tan((90 - angle) / 2 * degree), corner, angle, t.GetOutsideDiameter() / 2);
    }
    void Describe(const cadcam::kxFaceMill& t)
    {
        m_edge = Flank(m_radius, t.GetCornerRadius(), t.GetTaperAngle(), t.GetOutsideDiameter() / 2);
    }
    void Describe(const cadcam::kxTaperMill& t)
    {
        m_edge = Flank(m_radius - t.GetCornerRadius(), t.GetCornerRadius(), t.GetTaperAngle());
        // This flank widens without a limit, so there is no final radius to search for.
        m_coneBase = std::max(m_flute, t.GetCornerRadius() * (1 - std::sin(t.GetTaperAngle() * degree)));
    }
    void Describe(const cadcam::kxDoveMill& t)
    {
        EndAtFlute(Flank(m_radius - t.GetCornerRadius(), t.GetCornerRadius(), -t.GetTaperAngle()));
    }
    void Describe(const cadcam::kxBoreBar& t)
    {
        EndAtFlute(Flank(m_radius - t.GetCornerRadius(), t.GetCornerRadius(), -t.GetTaperAngle()));
    }
    void Describe(const cadcam::kxRadMill& t)
    {
        const double corner = t.GetCornerRadius(), outside = m_radius + corner;
        // A hollow corner: with radius 3 and corner 2 it widens from 3 at the tip to 5 at height
        // 2.
        m_edge = [=](double z) { return outside - Chord(corner, z); };
    }
    void Describe(const cadcam::kxCtrDrill& t)
    {
        const double pilot = t.GetPilotDiameter() / 2, length = t.GetPilotLength();
        const Edge tip = Flank(0, 0, t.GetTipAngle() / 2, pilot),
                   cone = Flank(pilot, 0, t.GetShoulderAngle() / 2, m_radius);
        m_edge = [=](double z) { return z < length ? tip(z) : cone(z - length); };
    }
    void Describe(const cadcam::kxSlotMill& t)
    {
        const Edge lower = Flank(m_radius - t.GetCornerRadius(), t.GetCornerRadius(), 0);
        // The lower half is mirrored about the middle of the flute. The neck above is part of the
        // edge, so the shoulder is switched off.
        m_edge = [=, flute = m_flute, neck = m_shoulder](double z)
        { return z <= flute ? lower(std::min(z, flute - z)) : neck; };
        m_hasShoulder = false;
        m_coneBase = m_flute;
    }
    void Describe(const cadcam::kxLolMill& t)
    {
        // Where the ball has narrowed to the neck: radius 5 and an outside diameter of 6 give 5 +
        // 4 = 9.
        m_coneBase = m_radius + Chord(m_radius, t.GetOutsideDiameter() / 2);
        m_edge = [ball = m_radius, neck = m_coneBase](double z) { return Chord(ball, std::min(z, neck) - ball); };
        m_staysWithinShoulder = true;
    }

    void Describe(const cadcam::kxBarrelMill& t)
    {
        const double radius = t.GetProfileRadius(), centerX = m_radius - radius;
        // Puts the circle through the upper diameter at the flute's end.
        const double centerZ = m_flute - Chord(radius, t.GetUpperDiameter() / 2 - centerX);
        EndAtFlute(Barrel(t.GetCornerRadius(), radius, centerX, centerZ, m_flute));
    }
    void Describe(const cadcam::kxBarrelAdvancedMill& t)
    {
        EndAtFlute(Barrel(t.GetCornerRadius(), t.GetProfileRadius(), t.GetProfileCenterRadialPosition(),
                          t.GetProfileCenterAxialPosition(), m_flute));
    }
    void Describe(const cadcam::kxBarrelTangentMill& t)
    {
        const double radius = t.GetProfileRadius(), corner = t.GetCornerRadius();
        // This height brings the corner's centre onto the axis, so Barrel finds a flat of 0 and
        // the tip is a ball.
        const double centerZ = corner + Chord(radius - corner, radius - m_radius);
        m_edge = Barrel(corner, radius, m_radius - radius, centerZ, centerZ);
    }
    /// The chord from the ball to the tool's radius leans at the taper angle: so its length gives the arc's tilt.
    void Describe(const cadcam::kxBarrelTaperMill& t)
    {
        const double radius = t.GetProfileRadius(), ball = t.GetCornerRadius(), angle = t.GetTaperAngle() * degree;
        double tilt = angle;
        // The tilt also decides where the ball ends and so the chord's length, hence the repeated
        // substitution.
        for (int i = 0; i < 200; ++i)
            tilt = angle + std::asin((m_radius - ball * std::cos(tilt)) / std::sin(angle) / (2 * radius));
        const double centerX = -(radius - ball) * std::cos(tilt), centerZ = ball + (radius - ball) * std::sin(tilt);
        m_edge = RoundOff(Barrel(ball, radius, centerX, centerZ, centerZ), t.GetUpperCornerRadius(), radius, centerX,
                          centerZ);
    }
    void Describe(const cadcam::kxBarrelLensMill& t)
    {
        m_edge = Lens(0, t.GetProfileRadius(), t.GetCornerRadius());
    }
    void Describe(const cadcam::kxConvexTipMill& t)
    {
        m_edge = Lens(t.GetFlatnessRadius(), t.GetConvexTipRadius(), t.GetCornerRadius());
    }

    double m_radius;
    double m_flute;
    // Also the height at which the arbor's own zero lies.
    double m_shaft;
    double m_shoulder;
    double m_shoulderBase;
    bool m_hasShoulder;
    Edge m_edge;                        ///< as if there were no shoulder
    double m_coneBase = 0;              ///< where the cone to the shoulder's base starts
    bool m_staysWithinShoulder = false; ///< a ball that a shoulder within it doesn't end
    cadcam::kx2dPolyLine<double> m_arbor;
    cadcam::kx2dPolyLine<double> m_holder;
};
