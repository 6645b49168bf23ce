#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/tools/ToolClasses.h"

namespace cadcam
{

/// Draws the outline of a typed revolved tool from its tip upwards, x being the radius and y the height, and cuts it
/// into the contours of the cutting and the non-cutting part.
///
/// The outline lies inside the tool by the offset: radii are less by it, and the pen starts that far above the tip.
/// Its pieces meet exactly, and none is without length.
class OutlinePen
{
public:
    using Point = kxTPoint2d<double>;
    using Contour = kx2dContour<double>;

    /// Lengths up to this count as none.
    static constexpr double nothing = 1e-12;

    OutlinePen(const kxTypedRevolvedTool& tool, double offset);

    double GetOffset() const { return m_offset; }
    const Point& GetPosition() const { return m_position; }
    /// The tops of the two parts.
    double GetCuttingHeight() const { return m_cuttingHeight; }
    double GetShaftHeight() const { return m_shaftHeight; }

    /// A radius less the offset, and 0 where nothing is left of it.
    double Reduce(double radius) const;
    /// That of the tool. Throws as ThrowOffsetTooLarge where nothing is left of it.
    double GetToolRadius() const;
    double GetToolRadius(const wchar_t* refusal) const;
    /// kxException "profile tolerance larger than toolRadius".
    [[noreturn]] static void ThrowOffsetTooLarge();

    void LineTo(const Point& end);
    /// For a height that the tool's dimensions prescribe: what has been drawn above it is cut off first.
    void LineUpTo(const Point& end);
    /// For a flank that moves outwards by the widening with each unit of height, as if the pen had started lower by the
    /// given amount. What has been drawn above the height is cut off in its place.
    void FlankUpTo(double height, double widening, double lowering);
    /// Angles are in degrees. A line leads to the start of the arc if the pen isn't there.
    void Arc(const Point& center, double radius, double startAngle, double sweepAngle);
    /// Counter-clockwise in the right half of its circle, from the direction of one point to that of the other.
    void ArcBetween(const Point& center, double radius, const Point& from, const Point& towards);
    /// An arc that leaves the tip plane at this distance from the axis. A sharp corner for a radius of 0.
    void Corner(double x, double radius, double sweepAngle);

    // The ways to the top of the non-cutting part.

    void CreateStraightShaftContour();
    /// By the shoulder, if the tool has one. A tip that is higher than the flutes goes on up to its base.
    void CreateShaftContour();
    /// From where the pen is, not from the top of the cutting part, to the base of the shoulder and on.
    void AddShoulder();

    /// Appends what lies below and above a height. Whatever the offset has pushed onto or across the axis is left out.
    void Split(double height, Contour& lower, Contour& upper) const;

private:
    void CutOffAbove(double height);
    double GetShoulderRadius() const;

    const kxTypedRevolvedTool& m_tool;
    double m_offset;
    double m_cuttingHeight;
    double m_shaftHeight;
    Point m_position;
    Contour m_outline;
};

} // namespace cadcam
