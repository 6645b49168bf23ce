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
    /// Elements have the caller's numbers, 0 for a convex. True ends the query.
    virtual bool OnContact(std::uint32_t first, std::uint32_t second, const Witnesses& witnesses) = 0;

protected:
    ~ContactReceiver() = default;
};

/// Reports every pair of elements that meet, or are at most the clearance apart when only their
/// intersection is asked for.
/// Returns whether the receiver ended the query.
bool FindContacts(const PlacedShape& a, const PlacedShape& b, ContactQuery query, double clearance,
                  Separation& separation, ContactReceiver& receiver);

/// The same with the first shape grown by an ellipsoid, whose semi-axes are given in the world.
bool FindContactsWithin(const PlacedShape& a, const PlacedShape& b, ContactQuery query, const Matrix& semiAxes,
                        Separation& separation, ContactReceiver& receiver);

/// As for two convexes: the closest of all pairs of elements.
double FindClosestPoints(const PlacedShape& a, const PlacedShape& b, double bound, Witnesses& witnesses);

} // namespace convex
