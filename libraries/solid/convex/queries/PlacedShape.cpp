#include "solid/convex/queries/PlacedShape.h"

namespace convex
{

PlacedShape Place(const DT_Convex& convex, const DT_Complex* complex, const DT_Placement& placement,
                  const DT_Margin& margin)
{
    const double scale = UniformScale(placement.basis);
    PlacedShape placed{Placed(Grown(convex, margin), placement, scale), complex, placement, scale, {}, {}, scale};
    placed.toCentre = placement.basis * convex.centre;
    if (complex != nullptr)
    {
        placed.convex.centre = {};
        placed.inverse = Inverse(placement);
        if (scale == 0)
        {
            const Vector* column = placed.inverse.basis.column;
            const double stretch = Dot(column[0], column[0]) + Dot(column[1], column[1]) + Dot(column[2], column[2]);
            placed.leastScale = std::isfinite(stretch) ? 1 / std::sqrt(stretch) : 0;
        }
    }
    return placed;
}

void PlacedShape::MoveTo(const Vector& origin)
{
    if (complex != nullptr)
        inverse.origin = -(inverse.basis * origin);
    else
        convex.centre = toCentre + origin;
    placement.origin = origin;
}

double PlacedShape::GetSize() const
{
    if (complex == nullptr || complex->GetTree().IsEmpty())
        return convex.size;
    const AxisBox& box = complex->GetTree().GetBox();
    return convex.size + Length(placement.basis * (box.high - box.low));
}

AxisBox BoxOf(const PlacedShape& shape)
{
    AxisBox box = BoxOf(shape.convex);
    if (shape.complex == nullptr)
        return box;
    if (shape.complex->GetTree().IsEmpty())
        return {shape.placement.origin, shape.placement.origin};
    const AxisBox& own = shape.complex->GetTree().GetBox();
    const Vector centre = shape.placement * ((own.low + own.high) * 0.5);
    const Vector half = (own.high - own.low) * 0.5;
    const Vector* column = shape.placement.basis.column;
    for (int i = 0; i < 3; ++i)
    {
        const double extent =
            std::abs(column[0][i]) * half.x + std::abs(column[1][i]) * half.y + std::abs(column[2][i]) * half.z;
        box.low[i] += centre[i] - extent;
        box.high[i] += centre[i] + extent;
    }
    return box;
}

} // namespace convex
