/*
 * Cuts a cylinder or cone in two at a height. Both pieces are built anew from the radii of the
 * solid at their ends, with the mode of the whole but the tolerance of the caller.
 */
#include "cc/primitives/reshape/SplitPrimitive.h"

#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"

namespace cc
{

std::pair<std::unique_ptr<kxCollPrimitiveGeo>, std::unique_ptr<kxCollPrimitiveGeo>>
SplitPrimitive(const kxCollPrimitiveGeo& primitive, double height, const kxTolerance& tolerance)
{
    // What lies in the plane of a face doesn't collide. The pieces overlap, so that no triangle slips in between.
    constexpr double overlap = 1e-8;
    const auto* whole = dynamic_cast<const kxCollConicGeo*>(&primitive);
    if (!whole)
        throw misc::kxException(0, L"Splitter not implemented for this geometry");

    const double bottom = whole->GetBottomHeight();
    const auto makePiece = [&](double from, double to) -> std::unique_ptr<kxCollPrimitiveGeo>
    {
        const double bottomRadius = whole->GetSolid().GetRadiusAt(from);
        const double topRadius = whole->GetSolid().GetRadiusAt(to);
        if (bottomRadius == topRadius)
            return std::make_unique<kxCollCylinder>(from, bottomRadius, to - from, whole->GetMode(), tolerance);
        return std::make_unique<kxCollCone>(from, bottomRadius, topRadius, to - from, whole->GetMode(), tolerance);
    };
    const double cut = bottom + height;
    // With a bottom of 0, a top of 10 and a height of 4, the pieces run from 0 to 4.00000001 and
    // from 4 to 10. The minimum keeps the overlap from reaching past the top.
    return {makePiece(bottom, std::min(cut + overlap, whole->GetTopHeight())), makePiece(cut, whole->GetTopHeight())};
}

} // namespace cc
