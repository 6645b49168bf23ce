#include "solid/convex/queries/ComplexQueries.h"

#include "solid/convex/DT_Settings.h"
#include "solid/convex/tree/BoxTreeFilter.h"
#include "solid/convex/tree/BoxTreePair.h"

#include <algorithm>

namespace convex
{

namespace
{

bool TestContact(const DT_Convex& a, const DT_Convex& b, ContactQuery query, double clearance, Separation& separation,
                 Witnesses& witnesses)
{
    switch (query)
    {
    case ContactQuery::Intersection:
        return GjkIntersect(a, b, clearance, separation);
    case ContactQuery::CommonPoint:
        return GjkCommonPoint(a, b, separation, witnesses);
    case ContactQuery::PenetrationDepth:
        return HybridPenetrationDepth(a, b, separation, witnesses);
    }
    return false;
}

/// The distance within which boxes may hold elements that count as touching.
float ContactLimit(const PlacedShape& a, const PlacedShape& b, double clearance)
{
    const double tolerance = std::sqrt(Tolerance.load(std::memory_order_relaxed));
    return RoundedUp(clearance + tolerance * (a.GetSize() + b.GetSize()));
}

/// Follows the closest pair while a search goes on.
class ClosestPair
{
public:
    ClosestPair(double bound, Witnesses& witnesses) : m_bound(bound), m_limit(RoundedUp(bound)), m_witnesses(witnesses)
    {
    }

    /// True when no pair can be closer.
    template <class Filter>
    bool Compare(const DT_Convex& a, const DT_Convex& b, Filter& filter)
    {
        const double distance = GjkClosestPoints(a, b, m_bound, m_direction, m_witnesses);
        if (distance == noDistance)
            return false;
        m_distance = distance;
        // What is nearer by less than the precision isn't worth a search.
        m_bound = distance * (1 - RelativeError2.load(std::memory_order_relaxed));
        m_limit = RoundedUp(m_bound);
        filter.AddPlane(m_direction);
        return distance == 0;
    }

    const float& GetLimit() const { return m_limit; }
    double GetDistance() const { return m_distance; }

private:
    double m_distance = noDistance;
    double m_bound;
    float m_limit;
    Vector m_direction;
    Witnesses& m_witnesses;
};

bool FindMeshContacts(const PlacedShape& a, const PlacedShape& b, ContactQuery query, double clearance,
                      Separation& separation, ContactReceiver& receiver)
{
    BoxTreePair pair(a, b);
    pair.AddPlane(separation);
    PlacedElement elementOfA(a);
    PlacedElement elementOfB(b);
    Witnesses witnesses;
    const float limit = ContactLimit(a, b, clearance);
    return pair.Search(
        limit,
        [&](std::uint32_t i, std::uint32_t k)
        {
            if (TestContact(elementOfA.Get(i), elementOfB.Get(k), query, clearance, separation, witnesses))
                return receiver.OnContact(elementOfA.GetNumber(i), elementOfB.GetNumber(k), witnesses);
            pair.AddPlane(separation);
            return false;
        });
}

/// The convex is on the second side.
bool FindMeshConvexContacts(const PlacedShape& a, const PlacedShape& b, ContactQuery query, double clearance,
                            Separation& separation, ContactReceiver& receiver)
{
    BoxTreeFilter filter(a, b.convex);
    filter.AddPlane(separation);
    PlacedElement element(a);
    Witnesses witnesses;
    const float limit = ContactLimit(a, b, clearance);
    return a.complex->GetTree().Search(
        filter, limit,
        [&](std::uint32_t i)
        {
            if (TestContact(element.Get(i), b.convex, query, clearance, separation, witnesses))
                return receiver.OnContact(element.GetNumber(i), 0, witnesses);
            filter.AddPlane(separation);
            return false;
        });
}

/// Turns the answers about (b, a) into those about (a, b).
class SwappedReceiver final : public ContactReceiver
{
public:
    explicit SwappedReceiver(ContactReceiver& receiver) : m_receiver(receiver) {}

    bool OnContact(std::uint32_t first, std::uint32_t second, const Witnesses& witnesses) override
    {
        return m_receiver.OnContact(second, first, {witnesses.b, witnesses.a});
    }

private:
    ContactReceiver& m_receiver;
};

} // namespace

bool FindContacts(const PlacedShape& a, const PlacedShape& b, ContactQuery query, double clearance,
                  Separation& separation, ContactReceiver& receiver)
{
    if (a.complex != nullptr && b.complex != nullptr)
        return FindMeshContacts(a, b, query, clearance, separation, receiver);
    if (a.complex != nullptr)
        return FindMeshConvexContacts(a, b, query, clearance, separation, receiver);
    if (b.complex != nullptr)
    {
        SwappedReceiver swapped(receiver);
        Separation opposite = -separation;
        const bool ended = FindMeshConvexContacts(b, a, query, clearance, opposite, swapped);
        separation = -opposite;
        return ended;
    }
    Witnesses witnesses;
    return TestContact(a.convex, b.convex, query, clearance, separation, witnesses) &&
           receiver.OnContact(0, 0, witnesses);
}

bool FindContactsWithin(const PlacedShape& a, const PlacedShape& b, ContactQuery query, const Matrix& semiAxes,
                        Separation& separation, ContactReceiver& receiver)
{
    const Vector* axis = semiAxes.column;
    const double reach = std::sqrt(Dot(axis[0], axis[0]) + Dot(axis[1], axis[1]) + Dot(axis[2], axis[2]));
    if (reach == 0)
        return FindContacts(a, b, query, 0, separation, receiver);
    const double radius = UniformScale(semiAxes);
    if (radius > 0 && query == ContactQuery::Intersection)
        return FindContacts(a, b, query, radius, separation, receiver);

    PlacedShape grown = a;
    grown.convex.size += reach;
    if (radius > 0)
        grown.convex.radius += radius;
    else
        grown.convex.AddEllipsoid(semiAxes);
    return FindContacts(grown, b, query, 0, separation, receiver);
}

double FindClosestPoints(const PlacedShape& a, const PlacedShape& b, double bound, Witnesses& witnesses)
{
    if (a.complex == nullptr && b.complex == nullptr)
    {
        Vector direction;
        return GjkClosestPoints(a.convex, b.convex, bound, direction, witnesses);
    }
    if (a.complex == nullptr)
    {
        Witnesses swapped{witnesses.b, witnesses.a};
        const double distance = FindClosestPoints(b, a, bound, swapped);
        witnesses = {swapped.b, swapped.a};
        return distance;
    }

    ClosestPair closest(bound, witnesses);
    PlacedElement elementOfA(a);
    if (b.complex == nullptr)
    {
        BoxTreeFilter filter(a, b.convex);
        a.complex->GetTree().Search(filter, closest.GetLimit(),
                                    [&](std::uint32_t i)
                                    { return closest.Compare(elementOfA.Get(i), b.convex, filter); });
        return closest.GetDistance();
    }
    BoxTreePair pair(a, b);
    PlacedElement elementOfB(b);
    pair.Search(closest.GetLimit(), [&](std::uint32_t i, std::uint32_t k)
                { return closest.Compare(elementOfA.Get(i), elementOfB.Get(k), pair); });
    return closest.GetDistance();
}

} // namespace convex
