#pragma once

#include "cc/primitives/shapes/kxCollConicGeo.h"

namespace cc
{

/// What a cone can touch along a move, widened so that the turning of its axis doesn't matter: it keeps one axis and
/// travels straight.
struct kxConeHull
{
    using Point = kxFrame::Point;

    double growth = 0.0; ///< by which the cone is widened all round
    double bottomRadius = 0.0;
    double topRadius = 0.0;
    double height = 0.0;
    Point start; ///< of the middle of its bottom
    Point end;

    /// Nothing below is known when the cone stands still, or travels so steeply that no plane touches it all the way.
    bool isMotionless = true;
    bool isDegenerate = false;

    Point direction;
    /// The two planes along the direction that touch the cone's side, each by a point and the normal towards the cone.
    Point rimPoints[2];
    Point normals[2];
};

class kxCollCone : public kxCollKind<kxCollCone, kxCollConicGeo>
{
public:
    static constexpr const wchar_t* className = L"kxCollCone";

    /// A height from 0 to 1e-9 becomes 1e-9. Throws CollCoreException for other sizes below 1e-9, so for pointed cones
    /// too, and for numbers that aren't finite.
    kxCollCone(double axialPosition, double bottomRadius, double topRadius, double height, std::uint32_t mode,
               const kxTolerance& tolerance);

    /// Between the axis and the side, in radians; negative when the cone narrows upwards.
    double GetHalfAngle() const;

    /// Prepares the hull of a move. The axis is the one halfway; the growth is a share of the enclosing radius that
    /// covers how far its points stray from a straight path.
    void PrepareLinearMove(double growthShare, const kxFrameMove& move, const Point& axis);
    const kxConeHull& GetHull() const { return m_hull; }

private:
    kxConeHull m_hull;
};

} // namespace cc
