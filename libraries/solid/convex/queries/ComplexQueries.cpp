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

/// The same for an element that may be too vast to be measured as a whole. The parts of it that are near the other,
/// which reaches so far from its centre, tell whether the two meet, and where. How deep they do only the whole can
/// tell.
bool TestVastContact(PlacedElement& element, std::uint32_t i, const DT_Convex& other, double reach, ContactQuery query,
                     double clearance, Separation& separation, Witnesses& witnesses)
{
    const bool wantsDepth = query == ContactQuery::PenetrationDepth;
    const auto test = [&](const DT_Convex& part) {
        return TestContact(part, other, wantsDepth ? ContactQuery::Intersection : query, clearance, separation,
                           witnesses);
    };
    return element.TestNearby(i, other.centre, reach, test) &&
           (!wantsDepth || TestContact(element.Get(i), other, query, clearance, separation, witnesses));
}

/// The distance within which boxes may hold elements that count as touching.
float ContactLimit(const PlacedShape& a, const PlacedShape& b, double clearance)
{
    const double tolerance = std::sqrt(Tolerance.load(std::memory_order_relaxed));
    return RoundedUp(clearance + tolerance * (a.size + b.size));
}

/// Follows the closest pair while a search goes on.
///
/// Between parallel faces all pairs of elements tie, and a box can't prove its elements to be no nearer than the best
/// pair, because it allows for its rounding. So once ties pile up, the search settles for what is nearer by more than
/// that.
class ClosestPair
{
public:
    ClosestPair(const PlacedShape& a, const PlacedShape& b, double bound, Witnesses& witnesses)
        : m_size(a.size + b.size), m_bound(bound), m_limit(RoundedUp(bound)), m_witnesses(witnesses)
    {
    }

    template <class Filter>
    SearchControl Compare(const DT_Convex& a, const DT_Convex& b, Filter& filter)
    {
        Witnesses witnesses;
        const double distance = GjkClosestPoints(a, b, m_bound, m_direction, witnesses);
        if (distance == noDistance)
            return SearchControl::Continue;
        const double tie = tieWidth * (m_size + 2 * distance);
        m_tieCount = distance > m_distance - tie ? m_tieCount + 1 : 0;
        if (distance < m_distance)
        {
            m_distance = distance;
            m_witnesses = witnesses;
            filter.AddPlane(m_direction);
        }
        // What is nearer by less than the precision isn't worth a search.
        double wanted = m_distance * (1 - RelativeError2.load(std::memory_order_relaxed));
        if (m_tieCount >= manyTies)
            wanted = std::max(m_distance - tie, m_distance / 2);
        m_bound = m_tieCount >= manyTies ? wanted : m_distance + tie;
        m_limit = RoundedUp(wanted);
        return distance == 0 ? SearchControl::Stop : SearchControl::Continue;
    }

    const float& GetLimit() const { return m_limit; }
    double GetDistance() const { return m_distance; }

private:
    /// The boxes' allowance, and some more for the rounding of a mesh's own points.
    static constexpr double tieWidth = 1.5 * BoxTree::rounding;
    /// More than the pairs around two common corners.
    static constexpr int manyTies = 40;

    double m_size;
    double m_distance = noDistance;
    double m_bound;
    float m_limit;
    int m_tieCount = 0;
    Vector m_direction;
    Witnesses& m_witnesses;
};

SearchControl FindMeshContacts(const PlacedShape& a, const PlacedShape& b, ContactQuery query, double clearance,
                               Separation& separation, ContactReceiver& receiver)
{
    BoxTreePair pair(a, b);
    pair.AddPlane(separation);
    PlacedElement elementOfA(a);
    PlacedElement elementOfB(b);
    Witnesses witnesses;
    const float limit = ContactLimit(a, b, clearance);
    const double margins = a.convex.size + b.convex.size + clearance;
    const auto meet = [&](std::uint32_t i, std::uint32_t k)
    {
        const DT_Convex& ofA = elementOfA.Get(i);
        const DT_Convex& ofB = elementOfB.Get(k);
        if (ofA.size >= ofB.size && IsVast(ofA.size, ofB.size + margins)) [[unlikely]]
            return TestVastContact(elementOfA, i, ofB, ofB.size + margins, query, clearance, separation, witnesses);
        if (!IsVast(ofB.size, ofA.size + margins)) [[likely]]
            return TestContact(ofA, ofB, query, clearance, separation, witnesses);
        Separation opposite = -separation;
        const bool doMeet =
            TestVastContact(elementOfB, k, ofA, ofA.size + margins, query, clearance, opposite, witnesses);
        separation = -opposite;
        std::swap(witnesses.a, witnesses.b);
        return doMeet;
    };
    return pair.Search(limit,
                       [&](std::uint32_t i, std::uint32_t k)
                       {
                           if (meet(i, k))
                               return receiver.OnContact(elementOfA.GetNumber(i), elementOfB.GetNumber(k), witnesses);
                           pair.AddPlane(separation);
                           return SearchControl::Continue;
                       });
}

/// The convex is on the second side.
SearchControl FindMeshConvexContacts(const PlacedShape& a, const PlacedShape& b, ContactQuery query, double clearance,
                                     Separation& separation, ContactReceiver& receiver)
{
    BoxTreeFilter filter(a, b.convex);
    filter.AddPlane(separation);
    PlacedElement element(a);
    Witnesses witnesses;
    const float limit = ContactLimit(a, b, clearance);
    const double reach = b.convex.size + a.convex.size + clearance;
    const auto meets = [&](std::uint32_t i)
    {
        const DT_Convex& whole = element.Get(i);
        return IsVast(whole.size, reach)
                   ? TestVastContact(element, i, b.convex, reach, query, clearance, separation, witnesses)
                   : TestContact(whole, b.convex, query, clearance, separation, witnesses);
    };
    return a.complex->GetTree().Search(filter, limit,
                                       [&](std::uint32_t i)
                                       {
                                           if (meets(i))
                                               return receiver.OnContact(element.GetNumber(i), 0, witnesses);
                                           filter.AddPlane(separation);
                                           return SearchControl::Continue;
                                       });
}

/// Turns the answers about (b, a) into those about (a, b).
class SwappedReceiver final : public ContactReceiver
{
public:
    explicit SwappedReceiver(ContactReceiver& receiver) : m_receiver(receiver) {}

    SearchControl OnContact(std::uint32_t first, std::uint32_t second, const Witnesses& witnesses) override
    {
        return m_receiver.OnContact(second, first, {witnesses.b, witnesses.a});
    }

private:
    ContactReceiver& m_receiver;
};

} // namespace

SearchControl FindContacts(const PlacedShape& a, const PlacedShape& b, ContactQuery query, double clearance,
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
        const SearchControl control = FindMeshConvexContacts(b, a, query, clearance, opposite, swapped);
        separation = -opposite;
        return control;
    }
    Witnesses witnesses;
    if (!TestContact(a.convex, b.convex, query, clearance, separation, witnesses))
        return SearchControl::Continue;
    return receiver.OnContact(0, 0, witnesses);
}

SearchControl FindContactsWithin(const PlacedShape& a, const PlacedShape& b, ContactQuery query, const Matrix& semiAxes,
                                 Separation& separation, ContactReceiver& receiver)
{
    if (Norm(semiAxes) == 0)
        return FindContacts(a, b, query, 0, separation, receiver);
    const double radius = UniformScale(semiAxes);
    if (radius > 0 && query == ContactQuery::Intersection)
        return FindContacts(a, b, query, radius, separation, receiver);
    // The search of a tree knows the ellipsoids of its mesh exactly, but of a convex only a box.
    const bool growsA = a.complex != nullptr || b.complex == nullptr;
    PlacedShape grown = growsA ? a : b;
    grown.Grow(semiAxes);
    return FindContacts(growsA ? grown : a, growsA ? b : grown, query, 0, separation, receiver);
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

    ClosestPair closest(a, b, bound, witnesses);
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
