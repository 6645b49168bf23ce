#pragma once

#include "solid/convex/tree/BoxTreeView.h"

namespace convex
{

/// What a box tree is searched with for the elements near a convex: where the convex lies in the tree's frame, and
/// planes that are known to have it on one side.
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
    /// The boxes whose lowest corner lies beyond the offset are apart by as much.
    struct Plane
    {
        Lanes normal; ///< packed
        float offset;
    };
    static constexpr int planeLimit = 2;

    const PlacedShape& m_mesh;
    const DT_Convex& m_convex;
    Probe m_probe;
    BoxTreeView m_view;
    Plane m_planes[planeLimit];
    int m_planeCount = 0;
    int m_nextPlane = 0;
};

} // namespace convex
