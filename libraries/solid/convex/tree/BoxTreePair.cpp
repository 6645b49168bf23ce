/*
 * Puts one tree's boxes into the frame of the other and bounds from below how far apart they are.
 * The constructor of a side condenses the way between the two frames into a turn, a single stretch
 * and a shear, and loads both margins into the side's view. GetBounds makes a probe of the other
 * box with these and lets the view measure it against a node's children. Once AddPlane has stored
 * a plane, a second bound from it can raise the least distance.
 */
#include "solid/convex/tree/BoxTreePair.h"

namespace convex
{

BoxTreePair::Side::Side(const PlacedShape& itsMesh, const PlacedShape& other)
    : mesh(itsMesh), tree(itsMesh.complex->GetTree()), view(itsMesh, other.size / itsMesh.leastScale)
{
    // From here on positions in both frames count from the centres of the trees.
    DT_Placement between = mesh.inverse * other.placement;
    between.origin = between * other.complex->GetTree().GetCentre() - tree.GetCentre();
    const Vector* column = between.basis.column;
    double factor = Norm(between.basis) / std::sqrt(3.0);
    // After giving up the view's scale is 0, so it reports nothing as apart; the replaced values
    // only keep the numbers below finite.
    if (!IsCoordinate(between.origin) || !IsCoordinate(factor * other.complex->GetTree().GetRadius()) ||
        !IsCoordinate(factor) || !IsCoordinate(1 / factor))
    {
        view.GiveUp();
        between = {};
        factor = 1;
    }

    double change = 0;
    for (int i = 0; i < 3; ++i)
    {
        // How far the dot products of the columns, freed of the stretch, are from those of unit
        // vectors at right angles. The largest row sum bounds what this adds to a squared length,
        // hence the root in the squareness; a mere rotation gives a change near 0 and a squareness
        // near 1.
        const Vector products =
            TransposedTimes(between.basis, column[i]) * (1 / (factor * factor)) - Matrix().column[i];
        change = std::max(change, std::abs(products.x) + std::abs(products.y) + std::abs(products.z));
        turn[i] = Packed(column[i] * (1 / factor));
    }
    stretch = static_cast<float>(factor);
    shear = static_cast<float>(change);
    squareness = static_cast<float>(1 / std::sqrt(1 + change));
    origin = Packed(between.origin);
    for (const DT_Convex* margin : {&mesh.convex, &other.convex})
    {
        view.AddBall(*margin);
        view.AddEllipsoids(*margin);
    }
}

[[gnu::always_inline]] inline Probe BoxTreePair::Side::MakeProbe(const Box& other) const
{
    const auto ofBox = [&](const LaneVector& v) { return SpreadLane(v, other.lane); };
    const auto turned = [&](const LaneVector& v) { return Dot({turn[0], turn[1], turn[2]}, v); };
    // A node stores two axes. The third comes from a cross product before the turn, as a shear
    // would not preserve it.
    const LaneVector first = ofBox(other.node->axis[0]);
    const LaneVector second = ofBox(other.node->axis[1]);
    const LaneVector own = ofBox(other.node->half);
    const Lanes factor = Spread(stretch);
    const LaneVector half{own.x * factor, own.y * factor, own.z * factor};
    const Lanes sheared = (half.x + half.y + half.z) * Spread(shear);
    return {Spread(turned(ofBox(other.node->centre)) * factor + origin),
            {{Spread(turned(first)), Spread(turned(second)), Spread(turned(Cross(first, second)))}},
            half,
            {sheared, sheared, sheared},
            squareness};
}

void BoxTreePair::AddPlane(const Vector& direction)
{
    const double length = Length(direction);
    if (!(length > 0))
        return;
    Vector normal = direction * (1 / length);
    double offset = 0;
    double size = 0;
    for (Side& side : m_sides)
    {
        // The dot product of this with a point of the tree's frame is that of the world, up to the
        // share of the origin, which goes into the offset. With a's centre at x = 10, b's at 0, a
        // ball of radius 1 around a and the normal along x, the offset is 1 - 10 = -9; boxes with
        // lowest products -2 and -3 are then -5 + 9 = 4 apart.
        const Vector local = TransposedTimes(side.mesh.placement.basis, normal);
        side.normal = Packed(local);
        offset += ExtentAlong(side.mesh.convex, normal) - Dot(normal, side.mesh.placement * side.tree.GetCentre());
        size += Length(local) * side.tree.GetRadius();
        // Side b is measured against the opposite normal, so that both normals point towards their
        // own mesh.
        normal = -normal;
    }
    m_planeOffset = RoundedUp(offset + BoxTree::rounding * size);
}

BoxTreeBounds BoxTreePair::GetBounds(int side, const BoxTreeNode& node, const Box& other) const
{
    const Side& own = m_sides[side];
    const LaneFrame frame = node.GetFrame();
    BoxTreeBounds bounds = own.view.GetBounds(node, frame, own.MakeProbe(other));
    if (std::isfinite(m_planeOffset))
    {
        const float ofOther =
            GetLowest(*other.node, other.node->GetFrame(), Spread(m_sides[1 - side].normal))[other.lane];
        bounds.least = Max(GetLowest(node, frame, Spread(own.normal)) + Spread(ofOther - m_planeOffset), bounds.least);
    }
    return bounds;
}

} // namespace convex
