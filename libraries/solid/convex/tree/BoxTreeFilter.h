#pragma once

#include "solid/convex/queries/PlacedShape.h"

#include <array>

namespace convex
{

/// What a box tree is searched with: where a placed convex lies in the tree's frame, and planes that
/// are known to have it on one side. It tells of four boxes at once how near they may be to the
/// convex, and never says too far.
class BoxTreeFilter
{
public:
    /// The mesh's elements count with the margin that its placement brings.
    BoxTreeFilter(const PlacedShape& mesh, const DT_Convex& convex);

    /// A direction that parted the convex from an element often parts it from what lies around, too.
    /// It points from the convex to the mesh.
    void AddPlane(const Vector& direction);

    /// The distance, in the world, that the children have at least. The planes have no say in the order,
    /// so that a search meets elements in the same order whatever was known before.
    BoxTreeBounds GetBounds(const BoxTreeNode& node) const;

private:
    /// The boxes whose nearest corner reaches beyond the offset lie apart by as much.
    struct Plane
    {
        __m128 normal[3];
        __m128 offset;
    };
    static constexpr int planeLimit = 2;

    /// What rounding may add to a distance along a direction of the tree's frame.
    double RoundingAlong(const Vector& direction) const;
    static __m128 DistanceBeyond(const Plane& plane, const BoxTreeNode& node);

    const PlacedShape& m_mesh;
    const DT_Convex& m_convex;
    /// The convex's box in the tree's frame.
    __m128 m_low[3];
    __m128 m_high[3];
    __m128 m_scale;
    /// The convex's box along its own axes, which fits a slanting one much better.
    __m128 m_ownAxes[3][3];
    __m128 m_ownLow[3];
    __m128 m_ownHigh[3];
    std::array<Plane, planeLimit> m_planes;
    int m_planeCount = 0;
    int m_nextPlane = 0;
};

} // namespace convex
