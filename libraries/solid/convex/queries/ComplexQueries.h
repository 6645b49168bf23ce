#pragma once

#include "solid/convex/queries/ConvexQueries.h"
#include "solid/convex/queries/PlacedShape.h"

namespace convex
{

/// What is asked of every two elements that may meet.
enum class ContactQuery
{
    Intersection, ///< no witnesses
    CommonPoint,
    PenetrationDepth
};

/// Learns of the contacts that a query finds.
class ContactReceiver
{
public:
    /// Elements have the caller's numbers, 0 for a convex.
    virtual SearchControl OnContact(std::uint32_t first, std::uint32_t second, const Witnesses& witnesses) = 0;

protected:
    ~ContactReceiver() = default;
};

/// Reports every pair of elements that meet, or are at most the clearance apart when only their
/// intersection is asked for.
SearchControl FindContacts(const PlacedShape& a, const PlacedShape& b, ContactQuery query, double clearance,
                           Separation& separation, ContactReceiver& receiver);

/// The same with one of the two grown by an ellipsoid, whose semi-axes are given in the world.
SearchControl FindContactsWithin(const PlacedShape& a, const PlacedShape& b, ContactQuery query, const Matrix& semiAxes,
                                 Separation& separation, ContactReceiver& receiver);

/// As for two convexes: the closest of all pairs of elements. Where many are equally close, as between parallel faces,
/// it may be a pair that is farther by about 1.5e-6 of the two shapes' radii together; never when the shapes meet.
double FindClosestPoints(const PlacedShape& a, const PlacedShape& b, double bound, Witnesses& witnesses);

} // namespace convex
