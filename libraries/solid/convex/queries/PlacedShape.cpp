/*
 * Puts a convex or a complex shape, grown by its margin, into the world and derives what queries
 * need from the placement: scale, inverse, size and bounding box. A new basis has to go through
 * SetPlacement, which works all of this out again, while MoveTo touches just what depends on the
 * origin. Of a complex shape the convex holds the margin alone, and PlacedElement tests the
 * elements one at a time.
 */
#include "solid/convex/queries/PlacedShape.h"

namespace convex
{

PlacedShape Place(const DT_Convex& convex, const DT_Complex* complex, const DT_Placement& placement,
                  const DT_Margin& margin)
{
    const DT_Convex own = Grown(convex, margin);
    PlacedShape placed;
    placed.convex = own;
    placed.complex = complex;
    placed.SetPlacement(own, placement);
    return placed;
}

void PlacedShape::SetPlacement(const DT_Convex& own, const DT_Placement& newPlacement)
{
    placement = newPlacement;
    scale = UniformScale(placement.basis);
    PlaceInto(own, placement, scale, convex);
    toCentre = placement.basis * own.centre;
    size = convex.size;
    if (complex == nullptr)
        return;
    // BoxOf adds the placed middle of the tree to the box of this convex, so a centre left here
    // would count the origin twice.
    convex.centre = {};
    inverse = Inverse(placement);
    // A uniform scale is one within rounding.
    leastScale = scale > 0 ? scale * (1 - 2 * basisRounding) : LeastScale(placement.basis, inverse.basis);
    // The tree's radius is in the shape's own frame. Without a uniform scale the norm bounds how
    // far the basis can stretch it.
    size += complex->GetTree().GetRadius() * (scale > 0 ? scale : Norm(placement.basis));
}

void PlacedShape::MoveTo(const Vector& origin)
{
    // The basis of the inverse doesn't depend on the origin. Under a scale of 2 an origin of (2,
    // 0, 0) gives the inverse the origin (-1, 0, 0).
    if (complex != nullptr)
        inverse.origin = -(inverse.basis * origin);
    else
        convex.centre = toCentre + origin;
    placement.origin = origin;
}

void PlacedShape::Grow(const Matrix& semiAxes)
{
    const double radius = UniformScale(semiAxes);
    const double reach = radius > 0 ? radius : Norm(semiAxes);
    convex.size += reach;
    size += reach;
    if (radius > 0)
        convex.radius += radius;
    else
        convex.AddEllipsoid(semiAxes);
}

AxisBox BoxOf(const PlacedShape& shape)
{
    AxisBox box = BoxOf(shape.convex);
    if (shape.complex == nullptr)
        return box;
    // An empty tree has no box to transform, so the result is the bare origin, without the margin.
    if (shape.complex->GetTree().IsEmpty())
        return {shape.placement.origin, shape.placement.origin};
    const AxisBox& own = shape.complex->GetTree().GetBox();
    const Vector centre = shape.placement * ((own.low + own.high) * 0.5);
    const Vector half = (own.high - own.low) * 0.5;
    const Vector* column = shape.placement.basis.column;
    // Half the size of the box around the turned box. A half of (1, 2, 0) under a quarter turn
    // about z becomes (2, 1, 0).
    const Vector extent = Abs(column[0]) * half.x + Abs(column[1]) * half.y + Abs(column[2]) * half.z;
    return {box.low + centre - extent, box.high + centre + extent};
}

bool PlacedElement::TestNearby(std::uint32_t element, const Vector& place, double reach,
                               const std::function<bool(const DT_Convex&)>& test)
{
    const std::optional<Triangle> triangle = m_mesh.complex->GetTriangle(element);
    if (!triangle || !IsVast(Get(element).size, reach))
        return test(Get(element));
    // In the mesh's own frame, where the corners are exact.
    const auto testPart = [&](const Triangle& part)
    {
        DT_Complex::Place(part, m_mesh.placement, m_convex);
        return test(m_convex) ? SearchControl::Stop : SearchControl::Continue;
    };
    // Dividing by the least scale gives a reach that is never too short: with 0.5, a reach of 3 in
    // the world is at most 6 in the mesh's frame.
    return VisitNearbyParts(*triangle, m_mesh.inverse * place, reach / m_mesh.leastScale, testPart) ==
           SearchControl::Stop;
}

} // namespace convex
