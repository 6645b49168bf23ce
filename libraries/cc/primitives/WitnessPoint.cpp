/*
 * Leaves the contact point to the primitive's own FindContactPoint, chosen by its run-time type;
 * one that isn't a kxCollAnalyticGeo ends in an exception.
 */
#include "cc/primitives/WitnessPoint.h"

#include "cc/primitives/kxCollAnalyticGeo.h"

namespace cc
{

kxCollPrimitiveGeo::Point CalculateWitnessPoint(const kxCollPrimitiveGeo& primitive, const kxFrame& frame,
                                                const collTri& triangle)
{
    const auto* solid = dynamic_cast<const kxCollAnalyticGeo*>(&primitive);
    if (!solid)
        throw CollCoreException(0, L"not implemented for this geo");
    return solid->FindContactPoint(frame, triangle);
}

} // namespace cc
