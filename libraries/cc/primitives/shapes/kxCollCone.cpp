/*
 * Describes a cone both as a kernel shape and as an exact solid, and works out a widened,
 * straight-travelling hull for a move. The constructor gives both descriptions the same raised
 * height, so they agree. PrepareLinearMove reads those sizes and replaces the stored hull as a
 * whole.
 */
#include "cc/primitives/shapes/kxCollCone.h"

#include "cc/primitives/shapes/ToolShapeFactory.h"

#include <cmath>

namespace cc
{

namespace
{

double RaiseFlatHeight(double height)
{
    // Negative heights and NaN pass through unchanged, so the shape factory still gets to refuse
    // them.
    return height >= 0.0 && height < 1e-9 ? 1e-9 : height;
}

} // namespace

kxCollCone::kxCollCone(double axialPosition, double bottomRadius, double topRadius, double height, std::uint32_t mode,
                       const kxTolerance& tolerance)
    : kxCollKind(StandingCone{axialPosition, axialPosition + RaiseFlatHeight(height), bottomRadius, topRadius}, mode,
                 tolerance,
                 TranslateKernelFailures(
                     [&] { return MakeConeShape(RaiseFlatHeight(height), bottomRadius, topRadius, axialPosition); }))
{
}

void kxCollCone::PrepareLinearMove(double growthShare, const kxFrameMove& move, const Point& axis)
{
    constexpr double tolerance = 1e-12;
    const double widening = GetTopRadius() - GetBottomRadius();
    const double side = std::hypot(GetHeight(), widening);

    kxConeHull hull;
    hull.growth = growthShare * GetEnclosingRadius();
    // Pushing the side out by the growth keeps its slope: radii 1 and 4 at height 4 have a side of
    // 5, and a growth of 1 makes them 1.5 and 6 at height 6.
    hull.bottomRadius = GetBottomRadius() + hull.growth * (side - widening) / GetHeight();
    hull.topRadius = GetTopRadius() + hull.growth * (side + widening) / GetHeight();
    hull.height = GetHeight() + 2.0 * hull.growth;
    hull.start = move.GetStart().GetOrigin() + (GetBottomHeight() - hull.growth) * axis;
    hull.end = move.GetEnd().GetOrigin() + (GetBottomHeight() - hull.growth) * axis;

    const Point travel = hull.end - hull.start;
    hull.isMotionless = travel.Length() <= tolerance;
    if (!hull.isMotionless)
    {
        // Outward normals of the side lean against the axis by the slope. Those square to the travel touch the sweep.
        hull.direction = travel.GetNormalized();
        const double along = DotProduct(hull.direction, axis);
        const Point across = hull.direction - along * axis;
        const double slope = widening / GetHeight();
        const double cosine = slope * along / across.Length();
        // For travel along the axis the quotient is infinite or NaN, so the length decides. Beyond
        // a cosine of 1 no side normal is square to the travel, and the root below would be NaN;
        // at 1 the two planes coincide.
        hull.isDegenerate = !(across.Length() > tolerance && std::abs(cosine) < 1.0);
        if (!hull.isDegenerate)
        {
            const Point forward = across.GetNormalized();
            const Point sideways = std::sqrt(1.0 - cosine * cosine) * CrossProduct(forward, axis);
            for (int i = 0; i < 2; ++i)
            {
                const Point outward = cosine * forward + (i == 0 ? 1.0 : -1.0) * sideways;
                hull.rimPoints[i] = hull.start + hull.bottomRadius * outward;
                hull.normals[i] = (slope * axis - outward).GetNormalized();
            }
        }
    }
    m_hull = hull;
}

double kxCollCone::GetHalfAngle() const
{
    return std::atan2(GetTopRadius() - GetBottomRadius(), GetHeight());
}

} // namespace cc
