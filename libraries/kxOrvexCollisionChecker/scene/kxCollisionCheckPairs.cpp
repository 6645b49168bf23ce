/*
 * Keeps the collision pairs and builds the checkers that a check runs. A pair is owned by m_pairs
 * and also listed in both of its objects, where FindPair looks it up by ids in either order.
 * MakeLeafPairs makes one checker for each combination of the two objects' leaves, with the tool
 * first whatever the order of the pair, so settings and results given by side have to be swapped
 * on the way in and out. Adding or removing a pair ends in OnPairsChanged, which drops the list
 * used by the check.
 */
#include "kxOrvexCollisionChecker/scene/kxCollisionCheck.h"

#include "kxOrvexCollisionChecker/objects/ToolPartGeometry.h"
#include "kxOrvexCollisionChecker/pairs/kxDynamicCollisionChecker.h"
#include "kxOrvexCollisionChecker/pairs/kxStaticCollisionChecker.h"

#include <algorithm>

using misc::kxAutoPointer;
using misc::kxstring;
using enum kxOrvexCollisionCheckException::errorIDD;

namespace
{

// The parts must be exactly one kind to get a distance of their own; a mask that combines kinds
// falls through to the general distance.
double GetSafetyDistanceOfParts(const SafetyDistanceSettings& safety, unsigned int parts)
{
    if (!safety.toolPartDistancesSet)
        return safety.safetyDistance;
    switch (parts)
    {
    case cadcam::CUTTING_PART:
        return 0;
    case cadcam::NON_CUTTING_PART:
        return safety.nonCuttingPart;
    case cadcam::ARBOR_PART:
        return safety.arbor;
    case cadcam::HOLDER_PART:
        return safety.holder;
    default:
        return safety.safetyDistance;
    }
}

// The settings are stored in the order of the pair, but the checker has the tool first.
void SetIgnoredParts(kxCollisionChecker& checker, const PairSettings& settings, bool hasToolSecond)
{
    if (hasToolSecond)
        checker.SetIgnoredParts(settings.ignoredPartsOfSecond, settings.ignoredPartsOfFirst);
    else
        checker.SetIgnoredParts(settings.ignoredPartsOfFirst, settings.ignoredPartsOfSecond);
}

// Makes the following push_back unable to throw for lack of memory. Growing to 2n + 1 (0, 1, 3, 7)
// avoids a reallocation at each addition, which reserving just one more place could cause.
void MakeRoomForOne(auto& pairs)
{
    if (pairs.size() == pairs.capacity())
        pairs.reserve(2 * pairs.size() + 1);
}

} // namespace

void kxCollisionCheck::AddCollisionPair(const kxstring& id1, const kxstring& id2, const Threshold& threshold)
{
    ObjectState* const first = FindObject(id1);
    ObjectState* const second = FindObject(id2);
    if (!first || !second || first == second)
        throw kxCollisionCheckFormatException(invalidCollisionPair, id1 + L", " + id2);
    // A known pair is only enabled again and keeps the settings it has.
    if (FindPair(id1, id2))
        return EnableCollisionPair(id1, id2, true);

    auto pair = std::make_unique<CollisionPair>(first, second, PairSettings(), m_nextSweptCheck);
    if (threshold)
        pair->settings.zones = threshold;
    // Whatever can throw, up to the reservations below, comes before the first push_back. A pair
    // that is refused is therefore never listed in one place and absent from another.
    pair->leaves = MakeLeafPairs(*pair, first->body, second->body, pair->settings, m_dynamicCollisionEnabled);
    UpdateSweepExpected(*pair, true);
    pair->active = pair->AreObjectsEnabled();

    MakeRoomForOne(first->pairs);
    MakeRoomForOne(second->pairs);
    MakeRoomForOne(m_pairs);
    first->pairs.push_back(pair.get());
    second->pairs.push_back(pair.get());
    m_pairs.push_back(std::move(pair));
    OnPairsChanged();
}

std::vector<LeafPair> kxCollisionCheck::MakeLeafPairs(const CollisionPair& pair, const ObjectBody& first,
                                                      const ObjectBody& second, const PairSettings& settings,
                                                      bool sweep) const
{
    using Axes = kxStaticCollisionChecker::Axes;
    // Read from the bodies passed in, which need not be those the objects of the pair hold. With
    // two tools or none, the order of the pair stands.
    const bool hasToolSecond = !first.tool && second.tool;
    const ObjectBody& tool = hasToolSecond ? second : first; // or anything else, in a pair without a tool
    const ObjectBody& other = hasToolSecond ? first : second;
    const kxstring& toolId = hasToolSecond ? pair.second->id : pair.first->id;
    // A mesh leads over an object that isn't one; between two alike, the lower rank leads.
    const bool firstLeads = first.isMesh == second.isMesh ? pair.first->rank < pair.second->rank : first.isMesh;
    // Turns the leader into the checker's order. If the pair's first object leads but the tool is
    // second, the checker has that object as its second, hence OfSecond.
    const Axes axes = firstLeads != hasToolSecond ? Axes::OfFirst : Axes::OfSecond;

    std::vector<LeafPair> leaves;
    for (const ObjectLeaf& p : first.leaves)
        for (const ObjectLeaf& q : second.leaves)
        {
            const ObjectLeaf& toolLeaf = hasToolSecond ? q : p;
            const ObjectLeaf& otherLeaf = hasToolSecond ? p : q;
            // Between two tools the larger distance counts: a holder with 5 against an arbor with
            // 2 gives 5. Anything but a tool on the other side adds nothing. Zones set for the
            // pair override both.
            const double distance = std::max(GetSafetyDistanceOfParts(m_safety, toolLeaf.parts),
                                             other.tool ? GetSafetyDistanceOfParts(m_safety, otherLeaf.parts) : 0);
            const Threshold zones = settings.zones ? *settings.zones : ProximityThresholdFactory::Create(distance);
            kxAutoPointer<kxCollisionChecker> checker(new kxStaticCollisionChecker(
                toolLeaf.object, otherLeaf.object, toolLeaf.depthObjects, tool.tool ? m_tolerance : 0, zones, axes));
            // The swept checker wraps the static one, and is made only for a tool against an
            // object that has a swept mesh.
            if (sweep && tool.tool && other.sweptMesh)
                checker = kxAutoPointer<kxCollisionChecker>(new kxDynamicCollisionChecker(
                    checker, MakeMotionCheck(toolId, tool, toolLeaf.parts, *other.sweptMesh, zones)));
            SetIgnoredParts(*checker, settings, hasToolSecond);
            // Keeps the addresses of the leaves, in the order of the pair, so the bodies' leaves
            // must stay in place as long as the result is used.
            leaves.push_back({&pair, &p, &q, checker});
        }
    return leaves;
}

void kxCollisionCheck::UpdateSweepExpected(CollisionPair& pair, bool isPairOrToolNew) const
{
    // The first checker can speak for all, because MakeLeafPairs decides on sweeping by conditions
    // that are the same for each leaf. Without leaves there is nothing to ask: a new pair or tool
    // takes the current setting, otherwise the flag stays.
    if (!pair.leaves.empty())
        pair.isSweepExpected = dynamic_cast<const kxDynamicCollisionChecker*>(pair.leaves.front().checker.Get());
    else if (isPairOrToolNew)
        pair.isSweepExpected = m_dynamicCollisionEnabled;
}

kxAutoPointer<kxToolMotionCheck> kxCollisionCheck::MakeMotionCheck(const kxstring& id, const ObjectBody& tool,
                                                                   unsigned int parts, SweptMesh& mesh,
                                                                   const Threshold& zones) const
{
    try
    {
        return kxAutoPointer(new kxToolMotionCheck(*tool.tool, parts, mesh, m_tolerance, m_depthThresholds, zones,
                                                   GetPrimitivePrecision(m_tolerance, tool.approximationTolerance)));
    }
    catch (misc::kxException& error)
    {
        AddDetail(error, L"The tool " + id +
                             L" can't be swept. Switch dynamic collision off while you add the tool or the pair");
        throw;
    }
}

// Changes clones and puts them in place only when all have succeeded, so a throw leaves the pair
// as it was. The leaf pairs themselves don't move, and the list that points to them stays valid.
void kxCollisionCheck::ChangeCheckers(CollisionPair& pair, const std::function<void(kxCollisionChecker&)>& change)
{
    std::vector<kxAutoPointer<kxCollisionChecker>> changed;
    for (const LeafPair& leaves : pair.leaves)
        change(*changed.emplace_back(leaves.checker->Clone()));
    for (std::size_t i = 0; i < changed.size(); ++i)
        pair.leaves[i].checker = std::move(changed[i]);
}

void kxCollisionCheck::RemovePair(CollisionPair& pair)
{
    std::erase(pair.first->pairs, &pair);
    std::erase(pair.second->pairs, &pair);
    // Destroys the pair, so it comes after the two erasures that need its objects, and the
    // reference is dead from here on.
    std::erase_if(m_pairs, [&](const auto& entry) { return entry.get() == &pair; });
    OnPairsChanged();
}

void kxCollisionCheck::OnPairsChanged()
{
    m_leafPairs.clear();
    // ListLeafPairs takes the missing count as the sign to build the list anew.
    m_threadCount.reset();
}

CollisionPair* kxCollisionCheck::FindPair(const kxstring& id1, const kxstring& id2)
{
    const ObjectState* const a = FindObject(id1);
    const ObjectState* const b = FindObject(id2);
    // An unknown second id needs no test of its own, since no pair has a null object and the
    // search finds nothing.
    if (!a || a == b)
        return nullptr;
    const auto found = std::ranges::find_if(a->pairs, [&](const CollisionPair* pair)
                                            { return pair->first == b || pair->second == b; });
    return found == a->pairs.end() ? nullptr : *found;
}

void kxCollisionCheck::EnableCollisionPair(const kxstring& id1, const kxstring& id2, bool enable)
{
    // An unknown pair is ignored. Enabling has no effect while AreObjectsEnabled is false.
    if (CollisionPair* const pair = FindPair(id1, id2))
        pair->active = enable && pair->AreObjectsEnabled();
}

void kxCollisionCheck::RemoveCollisionPair(const kxstring& id1, const kxstring& id2)
{
    if (CollisionPair* const pair = FindPair(id1, id2))
        RemovePair(*pair);
}

std::list<std::pair<kxstring, kxstring>> kxCollisionCheck::RemoveCollisionPairsInvolvingGivenObject(const kxstring& id)
{
    std::list<std::pair<kxstring, kxstring>> removed;
    const ObjectState* const object = FindObject(id);
    if (!object)
        return removed;
    // The ids are copied first, since removal destroys the pairs that lead to them.
    for (const CollisionPair* const pair : object->pairs)
        removed.emplace_back(pair->first->id, pair->second->id);
    // RemovePair shortens this very list, so the loop takes the last entry each time instead of
    // iterating.
    while (!object->pairs.empty())
        RemovePair(*object->pairs.back());
    return removed;
}

void kxCollisionCheck::SetSafetyDistances(const kxstring& id1, const kxstring& id2, const Threshold& threshold)
{
    CollisionPair* const pair = FindPair(id1, id2);
    if (!pair)
        throw misc::kxException(0, L"Given collision pair for setting proximity threshold does not exist!");
    // Without a threshold the general distance becomes the pair's own zones, which MakeLeafPairs
    // then prefers to the distances by part.
    const Threshold zones = threshold ? threshold : ProximityThresholdFactory::Create(GetSafetyDistance());
    ChangeCheckers(*pair, [&](kxCollisionChecker& checker) { checker.SetProximityThreshold(zones); });
    pair->settings.zones = zones;
}

void kxCollisionCheck::SetIgnoreObjectParts(const kxstring& id1, const kxstring& id2, unsigned int partsOfFirst,
                                            unsigned int partsOfSecond)
{
    CollisionPair* const pair = FindPair(id1, id2);
    if (!pair)
        throw misc::kxException(0, L"Given collision pair for setting ignore object parts does not exist!");
    // Brings the parts into the order of the pair. For a pair added as A, B, a call with B, A, 1,
    // 2 stores 2 for A and 1 for B.
    if (pair->first->id != id1)
        std::swap(partsOfFirst, partsOfSecond);
    const PairSettings settings{pair->settings.zones, partsOfFirst, partsOfSecond};
    ChangeCheckers(*pair,
                   [&](kxCollisionChecker& checker) { SetIgnoredParts(checker, settings, pair->HasToolSecond()); });
    pair->settings = settings;
}

void kxCollisionCheck::SetToolPartSafetyDistances(const SafetyDistanceSettings& settings)
{
    // Refuses now what every later pair would refuse.
    ProximityThresholdFactory::Create(std::vector{settings.holder, settings.arbor, settings.nonCuttingPart});
    m_safety = settings;
    // Once on, the flag isn't cleared by later settings without part distances.
    m_componentsChecking = m_componentsChecking || settings.toolPartDistancesSet;
}

kxOrvexCollisionChecker::SpatialInformation kxCollisionCheck::GetSpatialInformation(const kxstring& id1,
                                                                                    const kxstring& id2)
{
    for (const kxstring* const id : {&id1, &id2})
        if (!FindObject(*id))
            throw kxCollisionCheckFormatException(objectDoesNotExist, *id);
    const CollisionPair* const pair = FindPair(id1, id2);
    if (!pair)
        throw kxCollisionCheckFormatException(noCollisionPair, id1 + L", " + id2);

    // The starting distance is what a pair without leaves returns, with default points. Of equal
    // distances the first found is kept.
    kxOrvexCollisionChecker::SpatialInformation nearest{1e308, {}, {}};
    for (const LeafPair& leaves : pair->leaves)
    {
        kxOrvexCollisionChecker::SpatialInformation next;
        next.distance = leaves.checker->GetDistance(next.firstPoint, next.secondPoint);
        if (next.distance < nearest.distance)
            nearest = next;
    }
    // The checker's points come with the tool first. A reversed question and a tool in second
    // place cancel out: for a pair of mesh and tool asked as tool and mesh, the tool's point is
    // already first.
    if ((pair->first->id != id1) != pair->HasToolSecond())
        std::swap(nearest.firstPoint, nearest.secondPoint);
    return nearest;
}
