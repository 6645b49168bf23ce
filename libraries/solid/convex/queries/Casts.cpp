#include "solid/convex/queries/Casts.h"

#include "solid/convex/queries/ConvexQueries.h"
#include "solid/convex/tree/BoxTreeView.h"

namespace convex
{

namespace
{

/// Where a moving convex begins to meet the boxes of a tree: the parameter bounds them. Along each axis of a box it
/// is between the two faces for a while, and it meets the box while it is so along all three (the slab test).
class MotionFilter
{
public:
    MotionFilter(const PlacedShape& mesh, const Motion& motion) : m_probe(MakeProbe(mesh, motion.convex, motion.source))
    {
        const Vector way = mesh.inverse.basis * (motion.target - motion.source);
        const double size = mesh.complex->GetTree().GetRadius() + Length(m_probe.half.Get(0)) + Length(way);
        const double margin =
            motion.convex.radius / mesh.leastScale * (1 + BoxTree::rounding) + BoxTree::rounding * size;
        // Under a placement that flattens the mesh it may be anywhere.
        const bool isUsable = IsCoordinate(way) && IsCoordinate(margin);
        m_isPoint = m_probe.half.Get(0) == Vector();
        m_way = Spread(Packed(isUsable ? way : Vector()));
        m_margin = Spread(isUsable ? RoundedUp(margin) : infinity);
    }

    BoxTreeBounds GetBounds(const BoxTreeNode& node) const
    {
        const LaneFrame frame = node.GetFrame();
        const LaneVector toBox = node.centre - m_probe.centre;
        Lanes first{};
        Lanes last = Spread(infinity);
        const auto clip = [&](const LaneVector& axis, Lanes half)
        {
            // What stands still along the axis is between the faces always or never.
            constexpr float slowest = 1e-20f;
            const Lanes speed = Dot(axis, m_way);
            const Lanes perSpeed = Spread(1.0f) / Max(Abs(speed), Spread(slowest));
            const Lanes ahead = TimesSign(Dot(axis, toBox), speed);
            Lanes front = half + m_margin;
            Lanes back = front;
            if (!m_isPoint)
            {
                const LaneVector along = m_probe.frame.Measure(axis);
                front += m_probe.GetExtent(along, -speed);
                back += m_probe.GetExtent(along, speed);
            }
            first = Max(first, (ahead - front) * perSpeed);
            last = Min(last, (ahead + back) * perSpeed);
        };
        clip(frame.axis[0], node.half.x);
        clip(frame.axis[1], node.half.y);
        clip(frame.axis[2], node.half.z);
        return {first, first > last ? Spread(infinity) : first};
    }

private:
    static constexpr float infinity = std::numeric_limits<float>::infinity();

    Probe m_probe;
    bool m_isPoint; ///< a ray or a ball
    LaneVector m_way;
    Lanes m_margin;
};

/// From where it enters to where it leaves: the second is found from the other end.
bool FindPassage(const DT_Convex& element, const Motion& motion, double& entry, double& exit)
{
    Vector normal;
    entry = 1;
    if (!CastConvex(element, motion.convex, motion.source, motion.target, entry, normal))
        return false;
    // Where it passes in no time, as a point does a triangle, rounding may put the exit before the entry or lose it.
    double fromTarget = 1;
    const bool leaves = CastConvex(element, motion.convex, motion.target, motion.source, fromTarget, normal);
    exit = leaves ? std::max(entry, 1 - fromTarget) : entry;
    return true;
}

} // namespace

bool FindFirstHit(const PlacedShape& shape, const Motion& motion, double& parameter, Vector& normal)
{
    if (shape.complex == nullptr)
        return CastConvex(shape.convex, motion.convex, motion.source, motion.target, parameter, normal);
    PlacedElement element(shape);
    bool hit = false;
    float limit = RoundedUp(parameter);
    shape.complex->GetTree().Search(
        MotionFilter(shape, motion), limit,
        [&](std::uint32_t i)
        {
            if (CastConvex(element.Get(i), motion.convex, motion.source, motion.target, parameter, normal))
            {
                hit = true;
                limit = RoundedUp(parameter);
            }
            return SearchControl::Continue;
        });
    return hit;
}

SearchControl FindPassages(const PlacedShape& shape, const Motion& motion, PassageReceiver& receiver)
{
    const auto pass = [&](const DT_Convex& element, std::uint32_t number)
    {
        double entry = 0;
        double exit = 0;
        return FindPassage(element, motion, entry, exit) ? receiver.OnPassage(number, entry, exit)
                                                         : SearchControl::Continue;
    };
    if (shape.complex == nullptr)
        return pass(shape.convex, 0);
    PlacedElement element(shape);
    constexpr float limit = 1;
    return shape.complex->GetTree().Search(MotionFilter(shape, motion), limit,
                                           [&](std::uint32_t i) { return pass(element.Get(i), element.GetNumber(i)); });
}

} // namespace convex
