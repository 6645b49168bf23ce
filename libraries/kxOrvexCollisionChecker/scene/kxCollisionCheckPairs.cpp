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

kxCollisionCheck::Threshold OrDistance(const kxCollisionCheck::Threshold& threshold, double distance)
{
    return threshold ? threshold : ProximityThresholdFactory::Create(distance);
}

} // namespace

void kxCollisionCheck::AddCollisionPair(const kxstring& id1, const kxstring& id2, const Threshold& threshold)
{
    ObjectState* const first = FindObject(id1);
    ObjectState* const second = FindObject(id2);
    if (!first || !second || first == second)
        throw kxCollisionCheckFormatException(invalidCollisionPair, id1 + L", " + id2);
    if (GetRecordsBetween(id1, id2).empty())
        AddRecords(MakePair({first, &first->body}, {second, &second->body}, threshold));
    else
        EnableCollisionPair(id1, id2, true);
}

kxCollisionCheck::PairRecords kxCollisionCheck::MakePair(const PairSide& first, const PairSide& second,
                                                         const Threshold& threshold)
{
    PairRecords records;
    for (const ObjectLeaf& p : first.body->leaves)
        for (const ObjectLeaf& q : second.body->leaves)
        {
            CollisionPairRecord record{first.object, second.object, p.id, q.id, true, false, nullptr};
            record.isSwapped = !first.body->tool && second.body->tool;
            if (first.body->tool)
                record.checker = MakeToolChecker(*first.body, p, *second.body, q, threshold);
            else if (second.body->tool)
                record.checker = MakeToolChecker(*second.body, q, *first.body, p, threshold);
            else
                record.checker = kxAutoPointer(
                    new kxStaticCollisionChecker(p.object, q.object, 0, OrDistance(threshold, GetSafetyDistance())));
            records.push_back(std::move(record));
        }
    return records;
}

kxAutoPointer<kxCollisionChecker> kxCollisionCheck::MakeToolChecker(const ObjectBody& tool, const ObjectLeaf& toolLeaf,
                                                                    const ObjectBody& other,
                                                                    const ObjectLeaf& otherLeaf,
                                                                    const Threshold& threshold)
{
    const Threshold zones = OrDistance(threshold, GetSafetyDistanceOfParts(m_safety, toolLeaf.parts));
    const kxAutoPointer<kxCollisionChecker> atRest(
        new kxStaticCollisionChecker(toolLeaf.object, otherLeaf.object, toolLeaf.depthObjects, m_tolerance, zones));
    if (!m_dynamicCollisionEnabled || !other.sweptMesh)
        return atRest;

    const kxAutoPointer motion(new kxToolMotionCheck(tool.tool, toolLeaf.parts, *other.sweptMesh, m_tolerance,
                                                     m_depthThresholds, zones,
                                                     GetPrimitivePrecision(m_tolerance, tool.approximationTolerance)));
    motion->MoveFirst(Matrix(toolLeaf.object->GetPlacement()));
    motion->MoveSecond(Matrix(otherLeaf.object->GetPlacement()));
    return kxAutoPointer<kxCollisionChecker>(new kxDynamicCollisionChecker(atRest, motion));
}

kxCollisionCheck::PairRecords kxCollisionCheck::RemakePairs(ObjectState& object, const ObjectBody& body)
{
    const auto side = [&](ObjectState* state) { return PairSide{state, state == &object ? &body : &state->body}; };
    std::map<std::pair<kxstring, kxstring>, std::pair<PairSide, PairSide>> pairs;
    for (const CollisionPairRecord* const record : object.pairs)
        pairs.try_emplace({record->firstObject->id, record->secondObject->id}, side(record->firstObject),
                          side(record->secondObject));

    PairRecords records;
    for (const auto& [ids, sides] : pairs)
        std::ranges::move(MakePair(sides.first, sides.second, nullptr), std::back_inserter(records));
    return records;
}

void kxCollisionCheck::AddRecords(PairRecords records)
{
    RefuseDuringCheck();
    for (CollisionPairRecord& made : records)
    {
        CollisionPairRecord& record = *m_pairs.emplace_back(std::make_unique<CollisionPairRecord>(std::move(made)));
        record.active = record.AreObjectsEnabled();
        record.firstObject->pairs.push_back(&record);
        record.secondObject->pairs.push_back(&record);
        m_threadCount.reset();
    }
}

void kxCollisionCheck::RemoveRecords(std::vector<CollisionPairRecord*> records)
{
    RefuseDuringCheck();
    for (CollisionPairRecord* const record : records)
    {
        std::erase(record->firstObject->pairs, record);
        std::erase(record->secondObject->pairs, record);
        m_threadCount.reset();
    }
    std::ranges::sort(records);
    std::erase_if(m_pairs, [&](const auto& record) { return std::ranges::binary_search(records, record.get()); });
}

std::vector<CollisionPairRecord*> kxCollisionCheck::GetRecordsBetween(const kxstring& id1, const kxstring& id2)
{
    const ObjectState* const a = FindObject(id1);
    const ObjectState* const b = FindObject(id2);
    std::vector<CollisionPairRecord*> records;
    if (!a || a == b)
        return records;
    for (CollisionPairRecord* const record : a->pairs)
        if (record->firstObject == b || record->secondObject == b)
            records.push_back(record);
    return records;
}

void kxCollisionCheck::EnableCollisionPair(const kxstring& id1, const kxstring& id2, bool enable)
{
    for (CollisionPairRecord* const record : GetRecordsBetween(id1, id2))
        record->active = enable && record->AreObjectsEnabled();
}

void kxCollisionCheck::RemoveCollisionPair(const kxstring& id1, const kxstring& id2)
{
    RemoveRecords(GetRecordsBetween(id1, id2));
}

std::list<std::pair<kxstring, kxstring>> kxCollisionCheck::RemoveCollisionPairsInvolvingGivenObject(const kxstring& id)
{
    std::list<std::pair<kxstring, kxstring>> removed;
    const ObjectState* const object = FindObject(id);
    if (!object)
        return removed;
    for (const CollisionPairRecord* const record : object->pairs)
        removed.emplace_back(record->firstObject->id, record->secondObject->id);
    removed.unique(); // the records of one pair follow each other
    RemoveRecords(object->pairs);
    return removed;
}

void kxCollisionCheck::SetSafetyDistances(const kxstring& id1, const kxstring& id2, const Threshold& threshold)
{
    const std::vector<CollisionPairRecord*> records = GetRecordsBetween(id1, id2);
    if (records.empty())
        throw misc::kxException(0, L"Given collision pair for setting proximity threshold does not exist!");
    const Threshold zones = OrDistance(threshold, GetSafetyDistance());

    // A swept pair grows its tool by the distance, which can fail.
    std::vector<Threshold> before;
    try
    {
        for (const CollisionPairRecord* const record : records)
        {
            Threshold old = record->checker->GetProximityThreshold();
            record->checker->SetProximityThreshold(zones);
            before.push_back(std::move(old));
        }
    }
    catch (...)
    {
        for (std::size_t i = 0; i < before.size(); ++i)
            records[i]->checker->SetProximityThreshold(before[i]);
        throw;
    }
}

void kxCollisionCheck::SetIgnoreObjectParts(const kxstring& id1, const kxstring& id2, unsigned int partsOfFirst,
                                            unsigned int partsOfSecond)
{
    const std::vector<CollisionPairRecord*> records = GetRecordsBetween(id1, id2);
    if (records.empty())
        throw misc::kxException(0, L"Given collision pair for setting ignore object parts does not exist!");
    if (records.front()->GetCheckersFirstObject()->id != id1)
        std::swap(partsOfFirst, partsOfSecond);
    for (const CollisionPairRecord* const record : records)
        record->checker->SetIgnoredParts(partsOfFirst, partsOfSecond);
}

void kxCollisionCheck::SetToolPartSafetyDistances(const SafetyDistanceSettings& settings)
{
    // Refuses now what every later pair would refuse.
    ProximityThresholdFactory::Create(std::vector{settings.holder, settings.arbor, settings.nonCuttingPart});
    m_safety = settings;
    m_componentsChecking = m_componentsChecking || settings.toolPartDistancesSet;
}

kxOrvexCollisionChecker::SpatialInformation kxCollisionCheck::GetSpatialInformation(const kxstring& id1,
                                                                                    const kxstring& id2)
{
    for (const kxstring* const id : {&id1, &id2})
        if (!FindObject(*id))
            throw kxCollisionCheckFormatException(objectDoesNotExist, *id);
    const std::vector<CollisionPairRecord*> records = GetRecordsBetween(id1, id2);
    if (records.empty())
        throw kxCollisionCheckFormatException(noCollisionPair, id1 + L", " + id2);

    kxOrvexCollisionChecker::SpatialInformation nearest{1e308, {}, {}};
    for (const CollisionPairRecord* const record : records)
    {
        kxOrvexCollisionChecker::SpatialInformation next;
        next.distance = record->checker->GetDistance(next.firstPoint, next.secondPoint);
        if (next.distance < nearest.distance)
            nearest = next;
    }
    if (records.front()->GetCheckersFirstObject()->id != id1)
        std::swap(nearest.firstPoint, nearest.secondPoint);
    return nearest;
}
