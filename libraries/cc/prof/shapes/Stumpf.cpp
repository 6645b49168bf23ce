#include "cc/prof/shapes/Stumpf.h"

#include "cc/prof/profile/ProfileRoutines.h"

namespace prof
{

static constexpr double tolerance = 1e-9;

Stumpf::Stumpf(double boundingRadius, const Rim& bottom, const Rim& top)
    : Werkzeug_irreg(boundingRadius, bottom.height, top.height), m_bottom(bottom), m_top(top),
      m_middle(0.5 * (bottom.height + top.height)), m_deepest{m_middle, 0.0, 0.0}
{
}

/// Rounding can put a point of a disc, however far from the rim, outside a side that ends level with the disc.
ProfileFoot Stumpf::NearestFromOutside(double z, double r, const SideFoot& side) const
{
    if (z > m_top.height - tolerance && r <= m_top.radius)
        return ProfileFoot::Facing(z - m_top.height, 1.0, 0.0, m_top.height, r);
    if (z < m_bottom.height + tolerance && r <= m_bottom.radius)
        return ProfileFoot::Facing(m_bottom.height - z, -1.0, 0.0, m_bottom.height, r);
    if (side.beyond != 0)
    {
        const Rim& rim = side.beyond < 0 ? m_bottom : m_top;
        return ProfileFoot::Corner(z, r, rim.height, rim.radius);
    }
    return ProfileFoot::Facing(side.distance, side.facing[0], side.facing[1], z - side.distance * side.facing[0],
                               r - side.distance * side.facing[1]);
}

ProfileFoot Stumpf::NearestInProfile(double z, double r) const
{
    const SideFoot side = NearestOnSide(z, r);
    const double faces = FaceDistance(z);
    const double distance = std::max(side.distance, faces);
    const Rim& rim = z < m_middle ? m_bottom : m_top;
    bool onRim = false;
    if (distance > 0.0)
    {
        const ProfileFoot foot = NearestFromOutside(z, r, side);
        if (foot.distance > tolerance)
            return foot;
        // Within the tolerance the point touches the shape. Rounding spoils its direction from a rim.
        onRim = foot.contact[0] == rim.height && foot.contact[1] == rim.radius;
    }

    if (distance <= tolerance - m_deepest.depth)
        return ProfileFoot::Shared(distance, z, r, FacingSet::Any);
    // A side that ends level with its disc faces the same way.
    const bool isLevel = side.facing[1] <= tolerance;
    if (!isLevel &&
        (onRim || std::abs(side.distance - faces) <= tolerance || (side.distance > faces && r <= tolerance)))
    {
        const double slope = -side.facing[0] / side.facing[1];
        if (r <= tolerance)
            return ProfileFoot::Shared(distance, z, r, slope > 0.0 ? FacingSet::LowerCone : FacingSet::UpperCone,
                                       slope);
        return ProfileFoot::Shared(distance, z, r, z < m_middle ? FacingSet::LowerFan : FacingSet::UpperFan, slope);
    }
    if (side.distance > faces)
        return ProfileFoot::Facing(std::min(side.distance, 0.0), side.facing[0], side.facing[1], z, r);
    return ProfileFoot::Facing(std::min(faces, 0.0), z < m_middle ? -1.0 : 1.0, 0.0, z, r);
}

int Stumpf::ClassifyPoint(const double* surfacePoint, const double* edge, const double*, int) const
{
    // At a tip the side faces all round. What counts is where it leans most along the edge.
    const ProfileTurn turn(Length2d(surfacePoint) > tolerance ? surfacePoint : edge);
    const double z = surfacePoint[2];
    const SideFoot side = NearestOnSide(z, Length2d(surfacePoint));
    const double faces = FaceDistance(z);
    const double face[3] = {0.0, 0.0, z < m_middle ? -1.0 : 1.0};
    if (faces > side.distance + tolerance)
        return ClassifySurfaceNormals(face, nullptr, edge);
    double outward[3];
    turn.FromProfile(side.facing, outward);
    return ClassifySurfaceNormals(outward, side.distance > faces + tolerance ? nullptr : face, edge);
}

} // namespace prof
