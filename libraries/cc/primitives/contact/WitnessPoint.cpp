/*
 * Forwards the search for a contact point to primitives that derive from kxCollAnalyticGeo and
 * throws for the others.
 */
#include "cc/primitives/contact/WitnessPoint.h"

#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/shapes/kxCollAnalyticGeo.h"

namespace cc
{

kxCollPrimitiveGeo::Point CalculateWitnessPoint(const kxCollPrimitiveGeo& primitive, const kxFrame& frame,
                                                const collTri& triangle)
{
    if (const auto* solid = dynamic_cast<const kxCollAnalyticGeo*>(&primitive))
        return solid->FindContactPoint(frame, triangle);
    // The type only selects the message; a known primitive without a contact point throws just
    // like an unknown one.
    const bool isKnown = GetPrimitiveType(primitive) != kxCollPrimitiveType::Other;
    throw CollCoreException(0, isKnown ? L"not implemented for this geo" : L"primitive geo visited for witness calc");
}

} // namespace cc
