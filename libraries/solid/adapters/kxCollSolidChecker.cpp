/*
 * Finds the tightest of several safety distances that two objects violate, by testing their leaves
 * in pairs. The constructor gathers the leaves once and stores the levels doubled. Check first
 * lets LeafPairs compare the leaves with what it saw last; if nothing has changed, nobody listens
 * and the last search was completed, the old answer stands. Otherwise FindLevel tries levels one
 * by one, beginning at the one where the previous search ended, which works only if the largest
 * comes first. Distance queries use the same leaves but neither levels nor ignore masks.
 */
#include "solid/adapters/kxCollSolidChecker.h"

#include "misc/errors/kxException.h"
#include "solid/adapters/ConvexValues.h"
#include "solid/adapters/kxCollSolidObject.h"
#include "solid/convex/queries/ComplexQueries.h"
#include "solid/convex/scene/DT_Object.h"

#include <algorithm>

namespace solid
{

using collision::ObjectPointer;

namespace
{

// The object is what the pointer holds, already cast by AsSolidObject, so the checks need no cast
// of their own. The pointer is kept for the receiver.
struct Leaf
{
    ObjectPointer pointer;
    const kxCollSolidObject* object;
    /// As the last check found them.
    std::uint64_t revision = 0;
    bool isIgnored = false;

    const DT_Object& GetConvex() const { return *object->GetConvexObject(); }
};

// A leaf that AsSolidObject refuses ends the making of the checker with its exception. An empty
// group gives no leaves, so there are no pairs and nothing is ever violated.
std::vector<Leaf> LeavesOf(const ObjectPointer& object)
{
    std::vector<Leaf> leaves;
    for (const ObjectPointer& leaf : collision::CollectLeaves(object))
        leaves.push_back({leaf, &AsSolidObject(leaf)});
    return leaves;
}

/// Returns whether any leaf has moved since the last time, or has begun or ceased to be ignored.
bool Update(std::vector<Leaf>& leaves, std::uint32_t ignoreMask)
{
    bool changed = false;
    // Goes on to the last leaf even after a change is found: one left out would keep its old
    // revision and be taken for moved at the next check.
    for (Leaf& leaf : leaves)
    {
        const std::uint64_t revision = leaf.GetConvex().GetRevision();
        const bool isIgnored = (leaf.object->GetPartFlags() & ignoreMask) != 0;
        changed = changed || revision != leaf.revision || isIgnored != leaf.isIgnored;
        leaf.revision = revision;
        leaf.isIgnored = isIgnored;
    }
    return changed;
}

/// Of two leaves the one whose axes the safety distance follows.
const Leaf& GetLeading(const Leaf& a, const Leaf& b)
{
    // Pairs compare by their first part, and false comes before true, so a complex leaf of rank 7,
    // (false, 7), leads a simple one of rank 2, (true, 2). On a tie, as between a clone and its
    // source, the first argument leads.
    const auto rank = [](const Leaf& leaf) { return std::pair(!leaf.GetConvex().IsComplex(), leaf.object->GetRank()); };
    return rank(b) < rank(a) ? b : a;
}

/// In the world. They follow the leaf's placement alone: the frame of the shape inside is nothing that a caller knows.
convex::Matrix GetSemiAxes(const Leaf& leaf, const Point& distance)
{
    // Each column is one axis of the leaf, scaled by its own distance. For a leaf turned a quarter
    // about z, a distance of (2, 0, 0) gives the first semi-axis (0, 2, 0).
    const convex::Matrix axes = ToPlacement(leaf.object->GetPlacement()).basis;
    return {{axes.column[0] * distance.x, axes.column[1] * distance.y, axes.column[2] * distance.z}};
}

/// Two leaves that are within the distance have overlapping boxes of these, whichever leads.
convex::AxisBox GetSurroundings(const Leaf& leaf, const Point& distance)
{
    // Each leaf grows by its own axes, so one of the two boxes has the growth of whichever leaf
    // leads. The growth of the other only makes the test coarser.
    const double reach = convex::Norm(GetSemiAxes(leaf, distance));
    const convex::AxisBox box = leaf.GetConvex().GetBoxForScene({});
    return {box.low - convex::Vector{reach, reach, reach}, box.high + convex::Vector{reach, reach, reach}};
}

/// Keeps the first contact and wants no more.
struct FirstContact final : convex::ContactReceiver
{
    std::uint32_t elements[2] = {};
    convex::Witnesses witnesses;

    // The Stop is also how LeafPairs learns of a contact: it takes a search that ends with
    // Continue for one that found nothing.
    convex::SearchControl OnContact(std::uint32_t first, std::uint32_t second, const convex::Witnesses& found) override
    {
        elements[0] = first;
        elements[1] = second;
        witnesses = found;
        return convex::SearchControl::Stop;
    }
};

std::vector<Point> AlongAllAxes(const std::vector<double>& levels)
{
    std::vector<Point> perAxis;
    for (const double level : levels)
        perAxis.emplace_back(level, level, level);
    return perAxis;
}

} // namespace

/// Asks the convex library about two leaves at a time. A scene would do the same, but every move of a leaf would have
/// to update the scenes of all its checkers, and making a checker would write to the objects that others are testing.
class kxCollSolidChecker::LeafPairs
{
public:
    // Members are initialized in the order of their declaration, so both lists of leaves must stay
    // declared ahead of the separations, whose number is the product of their sizes: 3 and 4
    // leaves make 12.
    LeafPairs(const ObjectPointer& first, const ObjectPointer& second, const Receiver& receiver)
        : m_first(LeavesOf(first)), m_second(LeavesOf(second)), m_separations(m_first.size() * m_second.size()),
          m_receiver(receiver)
    {
    }

    /// To be called before AreWithin. False when that would only repeat its last answers, and nobody listens to it.
    bool Prepare(std::uint32_t firstMask, std::uint32_t secondMask)
    {
        // Both updates run before the results are joined. Inside the || the second would be
        // skipped whenever the first reports a change, and its leaves would keep outdated values.
        const bool firstChanged = Update(m_first, firstMask);
        const bool secondChanged = Update(m_second, secondMask);
        return firstChanged || secondChanged || m_receiver;
    }

    bool AreWithin(const Point& distance)
    {
        // Between two groups one look at all of the second rules out most leaves of the first.
        const bool areGroups = m_first.size() > 1 && m_second.size() > 1;
        convex::AxisBox aroundSecond;
        // Ignored leaves are included too, which can only enlarge the box and so never rules out a
        // pair that matters.
        for (std::size_t k = 0; areGroups && k < m_second.size(); ++k)
            aroundSecond.Add(GetSurroundings(m_second[k], distance));

        bool found = false;
        for (std::size_t i = 0; i < m_first.size(); ++i)
        {
            if (m_first[i].isIgnored || (areGroups && !GetSurroundings(m_first[i], distance).Overlaps(aroundSecond)))
                continue;
            // Every pair has its own separation, kept from one call to the next. With 4 leaves in
            // the second object, i = 2 and k = 1 use number 9.
            for (std::size_t k = 0; k < m_second.size(); ++k)
            {
                if (m_second[k].isIgnored ||
                    !AreWithin(m_first[i], m_second[k], distance, m_separations[i * m_second.size() + k]))
                    continue;
                // Without a receiver one pair settles the answer; with one the loops go on, so
                // that it hears of the other pairs as well.
                if (!m_receiver)
                    return true;
                found = true;
            }
        }
        return found;
    }

    // Ignored leaves are measured too. If either object has no leaves, the result is noDistance
    // and both points keep the values they came with.
    double GetDistance(Point& firstPoint, Point& secondPoint) const
    {
        double best = noDistance;
        for (const Leaf& a : m_first)
        {
            for (const Leaf& b : m_second)
            {
                convex::Witnesses closest;
                const double distance =
                    convex::FindClosestPoints(a.GetConvex().GetPlaced(), b.GetConvex().GetPlaced(), best, closest);
                // Written as a negation so that a NaN is passed over as well. On a tie the earlier
                // pair stays.
                if (!(distance < best))
                    continue;
                best = distance;
                firstPoint = ToPoint(closest.a);
                secondPoint = ToPoint(closest.b);
            }
        }
        return best;
    }

    Axes axes = Axes::OfLeaves;

private:
    bool AreWithin(const Leaf& a, const Leaf& b, const Point& distance, convex::Separation& separation) const
    {
        const Leaf& leading = axes == Axes::OfLeaves ? GetLeading(a, b) : axes == Axes::OfFirst ? a : b;
        const convex::Matrix semiAxes = GetSemiAxes(leading, distance);
        if (a.GetConvex().IsFarFrom(b.GetConvex(), semiAxes))
            return false;
        // The witnesses go nowhere but to the receiver, so without one it's enough to ask whether
        // the two leaves intersect.
        const auto query = m_receiver ? convex::ContactQuery::CommonPoint : convex::ContactQuery::Intersection;
        FirstContact contact;
        if (convex::FindContactsWithin(a.GetConvex().GetPlaced(), b.GetConvex().GetPlaced(), query, semiAxes,
                                       separation, contact) == convex::SearchControl::Continue)
            return false;
        if (m_receiver)
        {
            const auto geometry = [](const convex::Vector& point)
            { return misc::kxAutoPointer(new cadcam::kx3dPoint<double>(ToPoint(point))); };
            m_receiver->OnCollision(a.pointer, b.pointer, geometry(contact.witnesses.a), geometry(contact.witnesses.b),
                                    contact.elements[0], contact.elements[1]);
        }
        return true;
    }

    std::vector<Leaf> m_first;
    std::vector<Leaf> m_second;
    std::vector<convex::Separation> m_separations; ///< of every pair, row after row
    Receiver m_receiver;
};

kxCollSolidChecker::kxCollSolidChecker(const Pointer& first, const Pointer& second, const Receiver& receiver,
                                       const std::vector<Point>& levels)
    : kxCollChecker(first, second), m_pairs(std::make_unique<LeafPairs>(first, second, receiver))
{
    for (const Point& level : levels)
    {
        // Doubled before the test, so that a level such as 1e308, finite by itself, is refused
        // when its double overflows.
        const convex::Vector distance = ToVector(level) * 2;
        if (!convex::IsCoordinate(distance))
            throw misc::kxException(0, L"A safety distance must be finite");
        m_distances.push_back(ToPoint(convex::DT_Margin(distance).Extent()));
    }
}

kxCollSolidChecker::kxCollSolidChecker(const Pointer& first, const Pointer& second, const Receiver& receiver,
                                       const std::vector<double>& levels)
    : kxCollSolidChecker(first, second, receiver, AlongAllAxes(levels))
{
}

kxCollSolidChecker::kxCollSolidChecker(const Pointer& first, const Pointer& second, const std::vector<double>& levels)
    : kxCollSolidChecker(first, second, Receiver(), levels)
{
}

kxCollSolidChecker::kxCollSolidChecker(const Pointer& first, const Pointer& second, const std::vector<Point>& levels)
    : kxCollSolidChecker(first, second, Receiver(), levels)
{
}

// Defined here because the header only declares LeafPairs, and the unique_ptr needs the complete
// class to delete it.
kxCollSolidChecker::~kxCollSolidChecker() = default;

bool kxCollSolidChecker::Check()
{
    // Without levels there is nothing to violate, and the search below would index an empty
    // vector.
    if (m_distances.empty())
        return false;
    if (m_pairs->Prepare(GetFirstIgnoreMask(), GetSecondIgnoreMask()))
        m_isAnswered = false; // and stays so if the search fails
    // Prepare has already noted the new revisions, so after a search that threw, the next call may
    // see no change. The flag is what makes it search again.
    if (!m_isAnswered)
        m_isViolated = FindLevel();
    m_isAnswered = true;
    return m_isViolated;
}

// Needs at least one level. With doubled distances 4, 2, 0 and objects 1 apart, a search from
// level 0 passes 4 and 2, fails at 0 and ends at level 1. If they then move 3 apart, level 1 fails
// and it steps back to level 0, where 3 is within 4.
bool kxCollSolidChecker::FindLevel()
{
    if (IsViolated(m_level))
    {
        while (!IsLastLevel() && IsViolated(m_level + 1))
            ++m_level;
        return true;
    }
    while (m_level > 0)
    {
        // The level is lowered before the test, so when none is violated it ends at 0, a valid
        // start for the next search.
        if (IsViolated(--m_level))
            return true;
    }
    return false;
}

bool kxCollSolidChecker::IsViolated(std::int32_t level)
{
    return m_pairs->AreWithin(m_distances[level]);
}

double kxCollSolidChecker::GetMinimalDistance(Point& firstPoint, Point& secondPoint) const
{
    return m_pairs->GetDistance(firstPoint, secondPoint);
}

void kxCollSolidChecker::SetAxes(Axes axes)
{
    m_pairs->axes = axes;
}

// FindLevel relies on this order but doesn't test it. Equal neighbours pass; (4, 1, 1) followed by
// (2, 2, 1) doesn't, because y grows.
bool kxCollSolidChecker::AreLevelsOrdered() const
{
    const auto grows = [](const Point& a, const Point& b) { return b.x > a.x || b.y > a.y || b.z > a.z; };
    return std::ranges::adjacent_find(m_distances, grows) == m_distances.end();
}

void kxCollSolidChecker::ShowCurrentScene() const
{
    throw misc::kxException(
        0, L"solid::kxCollSolidChecker::ShowCurrentScene - disabled (intended only for Quillark internal use)!");
}

// In all four overloads the new checker is complete before it is assigned, so if its constructor
// throws, the caller's pointer keeps what it held.
void CreateCollSolidChecker(CheckerPointer& checker, const ObjectPointer& first, const ObjectPointer& second,
                            const kxCollSolidChecker::Receiver& receiver, const std::vector<double>& levels)
{
    checker = CheckerPointer(new kxCollSolidChecker(first, second, receiver, levels));
}

void CreateCollSolidChecker(CheckerPointer& checker, const ObjectPointer& first, const ObjectPointer& second,
                            const kxCollSolidChecker::Receiver& receiver, const std::vector<Point>& levels)
{
    checker = CheckerPointer(new kxCollSolidChecker(first, second, receiver, levels));
}

void CreateCollSolidChecker(CheckerPointer& checker, const ObjectPointer& first, const ObjectPointer& second,
                            const std::vector<double>& levels)
{
    checker = CheckerPointer(new kxCollSolidChecker(first, second, levels));
}

void CreateCollSolidChecker(CheckerPointer& checker, const ObjectPointer& first, const ObjectPointer& second,
                            const std::vector<Point>& levels)
{
    checker = CheckerPointer(new kxCollSolidChecker(first, second, levels));
}

} // namespace solid
