#pragma once

#include "solid/convex/queries/PlacedShape.h"

namespace convex
{

/// A box, or the cylinder inside it, that stands for something else in the frame of a tree. All lanes are alike.
struct Probe
{
    LaneVector centre;
    LaneFrame frame; ///< of about unit vectors, at right angles unless a placement shears
    LaneVector half;
    /// How far the dot product with each axis varies to either side: the half edges, and what a shear adds.
    LaneVector reach;
    /// The dot products with all three axes, as a vector, are at most 1 / this as long as the vector itself.
    float squareness = 1;
    bool isRound = false; ///< about the second axis

    /// How far it reaches from its centre in a direction, which is given by its dot products with the axes.
    Lanes GetExtent(const LaneVector& along) const
    {
        if (!isRound)
            return Dot(Abs(along), half);
        const Lanes x = along.x * half.x;
        const Lanes z = along.z * half.z;
        return Sqrt(x * x + z * z) + Abs(along.y) * half.y;
    }
};

/// Around the convex without its ball, shifted by a vector of the world.
Probe MakeProbe(const PlacedShape& mesh, const DT_Convex& convex, const Vector& shift = {});

/// Tells how far a probe is at least from the boxes of a placed mesh's tree, by the separating axis test: along the
/// three axes of a box, and along those of the probe, the two are intervals, and the gaps between these are a lower
/// bound of their distance. It never says too far, whatever the rounding.
class BoxTreeView
{
public:
    /// The size of what the probes stand for is given in the tree's frame.
    BoxTreeView(const PlacedShape& mesh, double otherSize);

    /// Of a convex that grows one of the two sides only the ball counts, or only the ellipsoids.
    void AddBall(const DT_Convex& convex) { m_margin += RoundedUp(convex.radius); }
    void AddEllipsoids(const DT_Convex& convex);

    /// From now on nothing is known to be apart: for placements that flatten, or stretch beyond all measure.
    void GiveUp() { m_scale = 0; }

    /// In the world. Of boxes that overlap the probe, those come first that do so most deeply.
    BoxTreeBounds GetBounds(const BoxTreeNode& node, const LaneFrame& frame, const Probe& probe) const;

private:
    /// Each of two meshes may bring a margin, a stretched ball and a safety distance.
    static constexpr int ellipsoidLimit = 6;

    LaneVector GetEllipsoidsExtents(const LaneFrame& directions) const;

    const PlacedShape& m_mesh;
    float m_scale;  ///< from the tree's frame to the world, at least
    float m_margin; ///< in the world: balls and rounding
    int m_ellipsoidCount = 0;
    Lanes m_ellipsoids[ellipsoidLimit][3]; ///< packed semi-axes
};

/// The least dot product of a direction with a point of each box.
inline Lanes GetLowest(const BoxTreeNode& node, const LaneFrame& frame, const LaneVector& direction)
{
    return Dot(direction, node.centre) - Dot(Abs(frame.Measure(direction)), node.half);
}

[[gnu::always_inline]] inline BoxTreeBounds BoxTreeView::GetBounds(const BoxTreeNode& node, const LaneFrame& frame,
                                                                   const Probe& probe) const
{
    const LaneVector between = probe.centre - node.centre;
    const LaneVector a = probe.frame.Measure(frame.axis[0]);
    const LaneVector b = probe.frame.Measure(frame.axis[1]);
    const LaneVector c = probe.frame.Measure(frame.axis[2]);
    LaneVector alongBox = Abs(frame.Measure(between)) - node.half -
                          LaneVector{probe.GetExtent(a), probe.GetExtent(b), probe.GetExtent(c)};
    LaneVector alongProbe = Abs(probe.frame.Measure(between)) - probe.reach -
                            LaneVector{Dot(Abs({a.x, b.x, c.x}), node.half), Dot(Abs({a.y, b.y, c.y}), node.half),
                                       Dot(Abs({a.z, b.z, c.z}), node.half)};
    if (m_ellipsoidCount != 0)
    {
        alongBox = alongBox - GetEllipsoidsExtents(frame);
        alongProbe = alongProbe - GetEllipsoidsExtents(probe.frame);
    }

    const auto length2 = [](const LaneVector& gaps)
    {
        const LaneVector open{Max(gaps.x, Lanes{}), Max(gaps.y, Lanes{}), Max(gaps.z, Lanes{})};
        return Dot(open, open);
    };
    const auto widest = [](const LaneVector& gaps) { return Max(Max(gaps.x, gaps.y), gaps.z); };
    const Lanes distance =
        Sqrt(Max(length2(alongBox), length2(alongProbe) * Spread(probe.squareness * probe.squareness)));
    const Lanes depth = Min(Max(widest(alongBox), widest(alongProbe)), Lanes{});
    return {distance + depth, distance * Spread(m_scale) - Spread(m_margin)};
}

} // namespace convex
