/*
 * Finds the objects of a scene that meet and reports their contacts to a response table. Each
 * object has a member, which its proxy in the broad phase points back to. Test drops the removed
 * members, has new overlaps turned into pairs by AddPair, and then runs an exact query for the
 * pairs, whose contacts a Responder passes on to the callbacks. As callbacks may call the scene
 * again, Add, SetSafetyDistance and a nested Test do nothing during a test, Remove leaves the
 * emptied member in its place, and a scene destroyed meanwhile is only condemned.
 */
#include "solid/convex/scene/DT_Scene.h"

#include "solid/convex/Arguments.h"
#include "solid/convex/queries/ComplexQueries.h"

#include <algorithm>
#include <limits>

using namespace convex;

namespace
{

/// Calls the responses for the contacts of one pair of objects.
class Responder final : public ContactReceiver
{
public:
    Responder(const DT_RespTable& table, const DT_Object& first, const DT_Object& second, std::uint32_t firstClass,
              std::uint32_t secondClass, std::uint32_t& count)
        : m_table(table), m_first(first), m_second(second), m_firstId(first.GetId()), m_secondId(second.GetId()),
          m_firstClass(firstClass), m_secondClass(secondClass), m_count(count)
    {
    }

    SearchControl OnContact(std::uint32_t first, std::uint32_t second, const Witnesses& witnesses) override
    {
        // Counted before the callbacks run, so the contact that ends the search is included.
        ++m_count;
        DT_CollisionRecord record;
        void* client1 = m_first.GetClient();
        void* client2 = m_second.GetClient();
        Write(witnesses.a, record.point1);
        Write(witnesses.b, record.point2);
        record.element1 = first;
        record.element2 = second;
        // Callbacks get the object with the lower class first: for classes 2 and 0 everything is
        // swapped. With equal classes it is swapped too, so the second object of the pair comes
        // first.
        if (m_firstClass >= m_secondClass)
        {
            std::swap(client1, client2);
            std::swap(record.point1, record.point2);
            std::swap(record.element1, record.element2);
        }
        // Without its objects, which a callback may have destroyed, the search can't go on.
        const bool ends = CallResponses(m_table, m_firstClass, m_secondClass, client1, client2, &record) != 0 ||
                          !IsStill(m_first, m_firstId) || !IsStill(m_second, m_secondId);
        return ends ? SearchControl::Stop : SearchControl::Continue;
    }

private:
    // Being alive isn't enough, since a callback could destroy the object and create another at
    // the same address. That one has a different id.
    static bool IsStill(const DT_Object& object, std::uint64_t id)
    {
        return DT_Objects::IsAlive(&object) && object.GetId() == id;
    }

    const DT_RespTable& m_table;
    const DT_Object& m_first;
    const DT_Object& m_second;
    std::uint64_t m_firstId;
    std::uint64_t m_secondId;
    std::uint32_t m_firstClass;
    std::uint32_t m_secondClass;
    std::uint32_t& m_count;
};

} // namespace

DT_Scene::Member::Member(DT_Scene& itsScene, DT_Object& itsObject)
    : scene(&itsScene), object(&itsObject), id(itsObject.GetId()), isComplex(itsObject.IsComplex())
{
}

std::optional<std::uint32_t> DT_Scene::Member::FindClass(const DT_RespTable& table)
{
    // No table has revision 0, so a new member always looks its class up. Having no class is
    // remembered as well.
    if (m_tableRevision != table.GetRevision())
    {
        m_class = table.FindClass(*object);
        m_tableRevision = table.GetRevision();
    }
    return m_class;
}

DT_Scene::DT_Scene() : m_broadPhase(nullptr, nullptr, nullptr) {}

DT_Scene::~DT_Scene()
{
    // The objects may live on, and must not keep pointers to proxies that go away with the broad
    // phase.
    for (const std::unique_ptr<Member>& member : m_members)
    {
        if (member->object != nullptr)
            member->object->RemoveProxy(*member->proxy);
    }
}

void DT_Scene::Add(DT_Object& object)
{
    // A new member would shift the vector that TestAll is going through.
    if (m_testing)
        return;
    for (const BP_Proxy* proxy : object.GetProxies())
    {
        Member& member = *static_cast<Member*>(proxy->client);
        if (member.scene == this)
        {
            ++member.count;
            return;
        }
    }
    // An object that was removed and comes back would otherwise have two members with the same id.
    DropRemovedMembers();

    const auto place =
        std::upper_bound(m_members.begin(), m_members.end(), object.GetId(),
                         [](std::uint64_t id, const std::unique_ptr<Member>& member) { return id < member->id; });
    Member& member = **m_members.insert(place, std::make_unique<Member>(*this, object));
    try
    {
        member.proxy = m_broadPhase.CreateProxy(&member, object.GetBoxForScene(m_broadPhase.GetSafetyMargin()));
        object.AddProxy(*member.proxy);
    }
    catch (...)
    {
        // Without a proxy it was CreateProxy that failed. In both cases the member becomes a
        // removed one, which DropRemovedMembers clears away later.
        if (member.proxy != nullptr)
            m_broadPhase.DestroyProxy(*member.proxy);
        member.object = nullptr;
        ++m_removedCount;
        throw;
    }
}

void DT_Scene::Remove(DT_Object& object)
{
    for (const BP_Proxy* proxy : object.GetProxies())
    {
        Member& member = *static_cast<Member*>(proxy->client);
        if (member.scene != this)
            continue;
        if (--member.count == 0)
            Remove(member);
        // The loop can't go on, because removing the member has changed the object's list of
        // proxies.
        return;
    }
}

void DT_Scene::RemoveFromAll(DT_Object& object)
{
    while (!object.GetProxies().empty())
    {
        Member& member = *static_cast<Member*>(object.GetProxies().back()->client);
        member.scene->Remove(member);
    }
}

void DT_Scene::Remove(Member& member)
{
    // The object lets go of the proxy before it is destroyed. The member stays, as pairs may still
    // point to it, but its proxy pointer is no longer valid: check the object for null before
    // using it.
    member.object->RemoveProxy(*member.proxy);
    m_broadPhase.DestroyProxy(*member.proxy);
    member.object = nullptr;
    ++m_removedCount;
}

void DT_Scene::DropRemovedMembers()
{
    if (m_removedCount == 0)
        return;
    // Pairs go before members, because the check reads the second member, which must still exist.
    for (const std::unique_ptr<Member>& member : m_members)
        std::erase_if(member->pairs, [](const DT_OverlapPair& pair) { return pair.second->object == nullptr; });
    std::erase_if(m_members, [](const std::unique_ptr<Member>& member) { return member->object == nullptr; });
    m_removedCount = 0;
}

void DT_Scene::SetSafetyDistance(const Vector& distance)
{
    if (m_testing)
        return;
    // Each of two objects takes half the distance into its box, so a distance of 1 in every
    // direction reaches the broad phase as a margin of 0.5.
    const DT_Margin half(distance * 0.5);
    const Vector change = half.Extent() * 2 - m_safetyDistance;
    if (Dot(change, change) == 0)
        return;
    // The loop below uses every member's object and proxy, which removed members no longer have.
    DropRemovedMembers();
    m_safetyDistance = half.Extent() * 2;
    m_broadPhase.SetSafetyMargin(half.Extent());
    for (const std::unique_ptr<Member>& member : m_members)
        m_broadPhase.Move(*member->proxy, member->object->GetBoxForScene(half.Extent()));
}

void DT_Scene::AddPair(void* client1, void* client2)
{
    Member& member1 = *static_cast<Member*>(client1);
    Member& member2 = *static_cast<Member*>(client2);
    // False sorts before true, so a mesh with id 9 comes before a convex with id 4, and of two
    // convexes the one with the lower id comes first. Whichever way round the broad phase reports
    // two objects, the same member keeps the pair, and a pair that is already there isn't added
    // again.
    const auto rank = [](const Member& member) { return std::pair(!member.isComplex, member.id); };
    const bool inOrder = rank(member1) < rank(member2);
    Member& first = inOrder ? member1 : member2;
    Member& second = inOrder ? member2 : member1;
    const auto at = std::lower_bound(first.pairs.begin(), first.pairs.end(), second.id,
                                     [](const DT_OverlapPair& pair, std::uint64_t id) { return pair.id < id; });
    if (at == first.pairs.end() || at->id != second.id)
        first.pairs.insert(at, {second.id, &second, {}});
}

std::uint32_t DT_Scene::Test(const DT_RespTable& table)
{
    if (m_testing)
        return 0;
    DropRemovedMembers();
    const bool haveMoved = m_broadPhase.FindNewOverlaps(AddPair);
    std::uint32_t count = 0;
    m_testing = true;
    if (table.HasClasses())
        TestAll(table, haveMoved, count);
    m_testing = false;
    return count;
}

/// Callbacks may remove objects meanwhile, so members and pairs stay in their places.
void DT_Scene::TestAll(const DT_RespTable& table, bool haveMoved, std::uint32_t& count)
{
    for (const std::unique_ptr<Member>& first : m_members)
    {
        if (first->pairs.empty() || first->object == nullptr)
            continue;
        const std::optional<std::uint32_t> firstClass = first->FindClass(table);
        if (!firstClass)
            continue;
        const auto isOver = [&](const DT_OverlapPair& pair)
        { return pair.second->object == nullptr || !m_broadPhase.Overlapped(*first->proxy, *pair.second->proxy); };
        // If nothing has moved, no boxes have come apart, and TestPair itself passes over removed
        // objects.
        if (haveMoved)
            std::erase_if(first->pairs, isOver);
        for (DT_OverlapPair& pair : first->pairs)
        {
            const bool ended = TestPair(*first, pair, table, *firstClass, count) == SearchControl::Stop;
            // A stop ends only the search in its own pair unless early out is on. A condemned
            // scene or a destroyed table ends the whole test in any case.
            if ((ended && m_earlyOut) || m_condemned || !DT_RespTables::IsAlive(&table))
                return;
        }
    }
}

SearchControl DT_Scene::TestPair(Member& first, DT_OverlapPair& pair, const DT_RespTable& table,
                                 std::uint32_t firstClass, std::uint32_t& count) const
{
    const DT_Object* a = first.object;
    const DT_Object* b = pair.second->object;
    // A callback may have destroyed one of them.
    if (a == nullptr || b == nullptr)
        return SearchControl::Continue;
    const std::optional<std::uint32_t> secondClass = pair.second->FindClass(table);
    if (!secondClass)
        return SearchControl::Continue;

    Responder responder(table, *a, *b, firstClass, *secondClass, count);
    // One query serves all responses of the pair, so the most demanding type chooses it. With an
    // empty list the type is DT_RESPONSE_NONE, and nothing is searched.
    switch (table.GetResponses(firstClass, *secondClass).GetType())
    {
    case DT_RESPONSE_SIMPLE:
        // The whole distance goes to the first object here, not half to each. If it is even, as
        // with (1, 1, 1), and the object grows evenly, the single number 1 is enough; otherwise,
        // as with (1, 1, 2), the shape itself has to be grown.
        if (a->GrowsEvenly() && DT_Margin(m_safetyDistance).IsUniform())
            return FindContacts(a->GetPlaced(), b->GetPlaced(), ContactQuery::Intersection, m_safetyDistance.x,
                                pair.separation, responder);
        return FindContacts(a->GetGrown(DT_Margin(m_safetyDistance)), b->GetPlaced(), ContactQuery::Intersection, 0,
                            pair.separation, responder);
    // This query and the one for the depth leave the safety distance out: they are about objects
    // that really meet.
    case DT_RESPONSE_WITNESSED:
        return FindContacts(a->GetPlaced(), b->GetPlaced(), ContactQuery::CommonPoint, 0, pair.separation, responder);
    case DT_RESPONSE_DEPTH:
        return FindContacts(a->GetPlaced(), b->GetPlaced(), ContactQuery::PenetrationDepth, 0, pair.separation,
                            responder);
    default:
        return SearchControl::Continue;
    }
}

DT_Scene* DT_CreateScene(void)
{
    return Guarded<DT_Scene*>(nullptr, [] { return DT_Scenes::Create(); });
}

void DT_DestroyScene(DT_Scene* scene)
{
    if (!DT_Scenes::IsAlive(scene))
        return;
    // Test is still running on the scene, so DT_Test destroys it afterwards.
    if (scene->IsTesting())
        scene->Condemn();
    else
        DT_Scenes::Destroy(scene);
}

void DT_AddObject(DT_Scene* scene, DT_Object* object)
{
    if (DT_Scenes::IsAlive(scene) && DT_Objects::IsAlive(object))
        Guarded([&] { scene->Add(*object); });
}

void DT_RemoveObject(DT_Scene* scene, DT_Object* object)
{
    if (DT_Scenes::IsAlive(scene) && DT_Objects::IsAlive(object))
        scene->Remove(*object);
}

void DT_SetSafetyDistance(DT_Scene* scene, const double distance[3])
{
    Vector value;
    if (DT_Scenes::IsAlive(scene) && Read(distance, value))
        Guarded([&] { scene->SetSafetyDistance(value); });
}

void DT_EnableEarlyOut(DT_Scene* scene)
{
    // Called from a callback, this already counts for the pair being tested, as TestAll reads it
    // after each pair.
    if (DT_Scenes::IsAlive(scene))
        scene->SetEarlyOut(true);
}

void DT_DisableEarlyOut(DT_Scene* scene)
{
    if (DT_Scenes::IsAlive(scene))
        scene->SetEarlyOut(false);
}

uint32_t DT_Test(DT_Scene* scene, DT_RespTable* table)
{
    if (!DT_Scenes::IsAlive(scene) || !DT_RespTables::IsAlive(table))
        return 0;
    // Not to have looked must not pass for "no collision".
    const std::uint32_t count = Guarded(std::numeric_limits<std::uint32_t>::max(), [&] { return scene->Test(*table); });
    // A nested call from a callback gets here while the outer test still runs, and leaves the
    // scene to the outer call.
    if (scene->IsCondemned() && !scene->IsTesting())
        DT_Scenes::Destroy(scene);
    return count;
}
