#pragma once

#include "solid/convex/queries/PlacedShape.h"

namespace convex
{

/// A convex that moves along a straight line. The parameter is 0 at the source and 1 at the target.
struct Motion
{
    const DT_Convex& convex;
    Vector source;
    Vector target;
};

/// Finds where the convex first meets the shape, not beyond the given parameter. The normal is as in
/// CastConvex.
bool FindFirstHit(const PlacedShape& shape, const Motion& motion, double& parameter, Vector& normal);

/// Learns which elements of a shape the convex passes.
class PassageReceiver
{
public:
    virtual SearchControl OnPassage(std::uint32_t element, double entry, double exit) = 0;

protected:
    ~PassageReceiver() = default;
};

SearchControl FindPassages(const PlacedShape& shape, const Motion& motion, PassageReceiver& receiver);

} // namespace convex
