/*
 * Turns a convex into a probe in a tree's frame, and sets up what a view takes off its distances
 * so that they stay lower bounds. MakeProbe encloses the convex in the world, takes the result
 * through the inverse placement and measures how far the axes are from right angles afterwards.
 * The view's constructor derives scale and margin from the placement, and AddEllipsoids stores
 * stretched margins, whose reach GetEllipsoidsExtents sums up for GetBounds. Margins must be added
 * before bounds are asked for.
 */
#include "solid/convex/tree/BoxTreeView.h"

namespace convex
{

namespace
{

/// In the world: the sums of the axes, each times at most its half edge to either side.
struct Enclosure
{
    Vector centre;
    Matrix axes;
    Vector half;
    Probe::Form form = Probe::Form::Box;
    float ring[2] = {1, 1};
};

Enclosure Enclose(const DT_Convex& convex)
{
    if (convex.ellipsoidCount == 0)
    {
        const Matrix axes{{convex.axis[0], convex.axis[1], convex.axis[2]}};
        const double* radii = convex.ringRadius;
        const double radius = std::max(radii[0], radii[1]);
        const double height = convex.ringHeight[1];
        if (convex.kind == DT_Convex::Kind::Point)
            return {convex.centre, {}, {}};
        // The axes carry their own lengths here, so the half edges are 1; MakeProbe moves the
        // lengths over.
        if (convex.kind == DT_Convex::Kind::Box || convex.kind == DT_Convex::Kind::Ellipsoid)
            return {convex.centre,
                    axes,
                    {1, 1, 1},
                    convex.kind == DT_Convex::Kind::Box ? Probe::Form::Box : Probe::Form::Ellipsoid};
        // Ring radii become parts of the larger one: 2 and 1 give a half edge of 2 and rings of 1
        // and 0.5. Two radii of 0 would divide by zero and go to the general box below.
        if (convex.kind == DT_Convex::Kind::Rings && radius > 0)
            return {convex.centre,
                    axes,
                    {radius, height, radius},
                    Probe::Form::Rings,
                    {float(radii[0] / radius), float(radii[1] / radius)}};
    }
    const Matrix axes = OwnDirections(convex);
    // The box includes the ball, which is taken off again because views count balls in their
    // margin.
    const AxisBox box = BoxOf(convex, axes);
    const Vector ball{convex.radius, convex.radius, convex.radius};
    return {axes * ((box.low + box.high) * 0.5), axes, (box.high - box.low) * 0.5 - ball};
}

/// What nothing is apart from.
Probe MakeBoundlessProbe()
{
    // An eighth of the largest float leaves room to add up three half edges without reaching
    // infinity, where differences would turn into NaN.
    const LaneVector boundless = Spread(Spread(std::numeric_limits<float>::max() / 8));
    return {{}, Spread(Matrix()), boundless, {}};
}

} // namespace

Probe MakeProbe(const PlacedShape& mesh, const DT_Convex& convex, const Vector& shift)
{
    const Enclosure enclosure = Enclose(convex);
    const Vector centre = mesh.inverse * (enclosure.centre + shift) - mesh.complex->GetTree().GetCentre();
    Matrix axes = mesh.inverse.basis * enclosure.axes;
    Vector half;
    for (int i = 0; i < 3; ++i)
    {
        // A half edge of 1 on an axis that is 3 long becomes 3 on a unit axis. An axis of no
        // length stays zero, with a half edge of 0.
        const double length = Length(axes.column[i]);
        half[i] = enclosure.half[i] * length;
        axes.column[i] = axes.column[i] * (length > 0 ? 1 / length : 0);
    }
    // Under a placement that flattens the mesh any of it may be near.
    if (!IsCoordinate(centre) || !IsCoordinate(half))
        return MakeBoundlessProbe();

    const Vector* axis = axes.column;
    const double xy = std::abs(Dot(axis[0], axis[1]));
    const double yz = std::abs(Dot(axis[1], axis[2]));
    const double zx = std::abs(Dot(axis[2], axis[0]));
    // Along one axis the edges of the other two reach as far as their dot products with it let
    // them: 0.1 between x and y and a half edge of 5 in y add 0.5 in x. At right angles nothing is
    // added.
    const Vector sheared{xy * half.y + zx * half.z, xy * half.x + yz * half.z, zx * half.x + yz * half.y};
    return {Spread(Packed(centre)),
            Spread(axes),
            Spread(Packed(half)),
            Spread(Packed(sheared)),
            static_cast<float>(1 / (1 + xy + yz + zx)),
            enclosure.form,
            {enclosure.ring[0], enclosure.ring[1]}};
}

BoxTreeView::BoxTreeView(const PlacedShape& mesh, double otherSize) : m_mesh(mesh)
{
    // Rounding grows with the coordinates, so the loss is taken from the sizes of both bodies, in
    // the tree's frame, and then scaled to the world. The scale is rounded down and the margin up,
    // since either error the other way could report too large a distance.
    const double lost = BoxTree::rounding * (mesh.complex->GetTree().GetRadius() + otherSize);
    const bool isUsable = mesh.leastScale > 0 && IsCoordinate(lost);
    m_scale = isUsable ? static_cast<float>(mesh.leastScale * (1 - BoxTree::rounding)) : 0;
    m_margin = isUsable ? RoundedUp(lost * mesh.leastScale) : 0;
}

void BoxTreeView::AddEllipsoids(const DT_Convex& convex)
{
    for (int i = 0; i < convex.ellipsoidCount; ++i)
    {
        const Matrix semiAxes = m_mesh.inverse.basis * convex.ellipsoid[i];
        // One axis out of range makes the whole view give up, since leaving out a margin would
        // overstate distances.
        if (!std::ranges::all_of(semiAxes.column, [](const Vector& axis) { return IsCoordinate(axis); }))
            return GiveUp();
        for (int k = 0; k < 3; ++k)
            m_ellipsoids[m_ellipsoidCount][k] = Packed(semiAxes.column[k] * (1 + BoxTree::rounding));
        ++m_ellipsoidCount;
    }
}

LaneVector BoxTreeView::GetEllipsoidsExtents(const LaneFrame& directions) const
{
    LaneVector sum;
    for (int i = 0; i < m_ellipsoidCount; ++i)
    {
        const LaneFrame semiAxes{{Spread(m_ellipsoids[i][0]), Spread(m_ellipsoids[i][1]), Spread(m_ellipsoids[i][2])}};
        const auto extent = [&](const LaneVector& direction)
        {
            // An ellipsoid reaches as far in a direction as the vector of its semi-axes' dot
            // products with it is long: products of 3, 4 and 0 give 5. Reaches of several
            // ellipsoids add up, as the margins grow the body one after the other.
            const LaneVector along = semiAxes.Measure(direction);
            return Sqrt(Dot(along, along));
        };
        sum.x += extent(directions.axis[0]);
        sum.y += extent(directions.axis[1]);
        sum.z += extent(directions.axis[2]);
    }
    return sum;
}

} // namespace convex
