#pragma once

#include "solid/convex/queries/PlacedShape.h"

namespace convex
{

/// A simple body that stands for something else in the frame of a tree. All lanes are alike.
struct Probe
{
    /// What it is inside its box.
    enum class Form
    {
        Box,
        Rings, ///< a cylinder or cone about the second axis
        Ellipsoid
    };

    LaneVector centre;
    LaneFrame frame; ///< of about unit vectors, at right angles unless a placement shears
    LaneVector half;
    /// What a shear adds to the half edges when they are measured along the axes.
    LaneVector sheared;
    /// The dot products with all three axes, as a vector, are at most 1 / this as long as the vector itself.
    float squareness = 1;
    Form form = Form::Box;
    /// The radii of the lower and the upper ring, as parts of the half edges.
    float ring[2] = {1, 1};

    /// How far it reaches from its centre in a direction, which is given by its dot products with the axes; against
    /// that direction where the side is positive.
    [[gnu::always_inline]] Lanes GetExtent(const LaneVector& along, Lanes side) const
    {
        const LaneVector v{along.x * half.x, along.y * half.y, along.z * half.z};
        if (form == Form::Box)
            return Abs(v.x) + Abs(v.y) + Abs(v.z);
        if (form == Form::Ellipsoid)
            return Sqrt(Dot(v, v));
        const Lanes across = Sqrt(v.x * v.x + v.z * v.z);
        const Lanes down = TimesSign(v.y, side);
        return Max(across * Spread(ring[0]) + down, across * Spread(ring[1]) - down);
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
    const LaneVector fromBox = frame.Measure(between);
    LaneVector alongBox =
        Abs(fromBox) - node.half -
        LaneVector{probe.GetExtent(a, fromBox.x), probe.GetExtent(b, fromBox.y), probe.GetExtent(c, fromBox.z)};

    // The axes of the probe, as the boxes see them.
    const LaneFrame seen{{{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}}};
    const auto boxExtent = [&](const LaneVector& direction) { return Dot(Abs(direction), node.half); };
    const LaneVector toProbe = probe.frame.Measure(between);
    LaneVector alongProbe;
    if (probe.form == Probe::Form::Rings && m_ellipsoidCount == 0)
    {
        // A round probe has an axis towards every box.
        constexpr float shortest = 1e-18f;
        const Lanes across = Sqrt(toProbe.x * toProbe.x + toProbe.z * toProbe.z);
        const LaneVector outward{a.x * toProbe.x + a.z * toProbe.z, b.x * toProbe.x + b.z * toProbe.z,
                                 c.x * toProbe.x + c.z * toProbe.z};
        alongProbe.x = across - boxExtent(outward) / Max(across, Spread(shortest)) - Max(probe.half.x, probe.half.z) -
                       probe.sheared.x - probe.sheared.z;
        alongProbe.y = Abs(toProbe.y) - boxExtent(seen.axis[1]) - probe.half.y - probe.sheared.y;
        alongProbe.z = Spread(-std::numeric_limits<float>::max());
    }
    else
    {
        alongProbe = Abs(toProbe) - probe.half - probe.sheared -
                     LaneVector{boxExtent(seen.axis[0]), boxExtent(seen.axis[1]), boxExtent(seen.axis[2])};
    }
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
