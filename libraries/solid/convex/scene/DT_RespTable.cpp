/*
 * Holds the callbacks for pairs of object classes and runs them. Each pair of classes has one
 * finished list, so a default or class response is written into all the lists it concerns when it
 * is added, and a test only has to index. Defaults and class responses are also kept by
 * themselves, because GenerateClass builds the lists of a new class from them. The C functions
 * check their handles before they hand over to the table, and CallResponses allows for callbacks
 * that change or destroy the table while it goes through a list.
 */
#include "solid/convex/scene/DT_RespTable.h"

#include <algorithm>
#include <atomic>

using namespace convex;

void DT_ResponseList::Add(const DT_Response& response)
{
    m_responses.push_back(response);
    m_type = std::max(m_type, response.type);
}

void DT_ResponseList::Add(const DT_ResponseList& list)
{
    m_responses.insert(m_responses.end(), list.m_responses.begin(), list.m_responses.end());
    m_type = std::max(m_type, list.m_type);
}

// Client data and type play no part: when one callback was added twice, a call removes the earlier
// response and leaves the later.
void DT_ResponseList::Remove(DT_ResponseCallback callback)
{
    const auto found = std::find_if(m_responses.begin(), m_responses.end(),
                                    [=](const DT_Response& response) { return response.callback == callback; });
    if (found == m_responses.end())
        return;
    m_responses.erase(found);
    // The removed response may have been the only one of the highest type, so the type is found
    // anew from the rest.
    m_type = DT_RESPONSE_NONE;
    for (const DT_Response& response : m_responses)
        m_type = std::max(m_type, response.type);
}

void DT_ResponseList::MakeRoom()
{
    // Doubling keeps repeated calls from copying the list each time, and the 1 serves the empty
    // list: full lists of 0, 1 and 3 responses ask for room for 1, 3 and 7.
    if (m_responses.size() == m_responses.capacity())
        m_responses.reserve(2 * m_responses.size() + 1);
}

std::uint64_t DT_RespTable::NextRevision()
{
    // Shared by all tables, whatever thread they are used in. The first number is 1, so the 0 with
    // which a scene's member starts matches no table.
    static std::atomic<std::uint64_t> last{0};
    return ++last;
}

// The new row has a list for each older class and one for the class with itself: the third class,
// number 2, gets the pairs 2-0, 2-1 and 2-2. The lists start with the defaults and the responses
// of the older class.
std::uint32_t DT_RespTable::GenerateClass()
{
    std::vector<DT_ResponseList> row(m_pairs.size() + 1);
    m_ofClass.resize(m_pairs.size() + 1);
    for (std::size_t i = 0; i < row.size(); ++i)
    {
        row[i].Add(m_default);
        row[i].Add(m_ofClass[i]);
    }
    // This comes last because Has goes by the number of rows: if memory runs out earlier, the
    // class doesn't exist yet.
    m_pairs.push_back(std::move(row));
    return static_cast<std::uint32_t>(m_pairs.size() - 1);
}

void DT_RespTable::SetClass(const DT_Object& object, std::uint32_t responseClass)
{
    if (!Has(responseClass))
        return;
    m_classes.insert_or_assign(object.GetId(), responseClass);
    m_revision = NextRevision();
}

void DT_RespTable::ClearClass(const DT_Object& object)
{
    m_classes.erase(object.GetId());
    m_revision = NextRevision();
}

std::optional<std::uint32_t> DT_RespTable::FindClass(const DT_Object& object) const
{
    const auto found = m_classes.find(object.GetId());
    return found == m_classes.end() ? std::nullopt : std::optional(found->second);
}

const DT_ResponseList& DT_RespTable::GetResponses(std::uint32_t class1, std::uint32_t class2) const
{
    // The larger class picks the row, since the smaller one's row has no entry for it: 1 and 3 in
    // either order give m_pairs[3][1].
    return m_pairs[std::max(class1, class2)][std::min(class1, class2)];
}

DT_ResponseList& DT_RespTable::PairList(std::uint32_t class1, std::uint32_t class2)
{
    return m_pairs[std::max(class1, class2)][std::min(class1, class2)];
}

std::vector<DT_ResponseList*> DT_RespTable::AllPairLists()
{
    std::vector<DT_ResponseList*> lists;
    for (std::vector<DT_ResponseList>& row : m_pairs)
    {
        for (DT_ResponseList& list : row)
            lists.push_back(&list);
    }
    return lists;
}

std::vector<DT_ResponseList*> DT_RespTable::PairListsOf(std::uint32_t responseClass)
{
    std::vector<DT_ResponseList*> lists;
    // The lists lie partly in the class's own row and partly in later ones. For class 1 of 3 they
    // are [1][0], [1][1] and [2][1], each once, so the pair of the class with itself gets a
    // response only once.
    for (std::uint32_t other = 0; other < m_pairs.size(); ++other)
        lists.push_back(&PairList(responseClass, other));
    return lists;
}

/// To all or, without memory for it, to none.
void DT_RespTable::AddToAll(std::vector<DT_ResponseList*> lists, const DT_Response& response)
{
    // Only this pass can run out of memory, and it leaves the responses as they are. No list
    // occurs twice, so room for one more is enough for the second pass.
    for (DT_ResponseList* list : lists)
        list->MakeRoom();
    for (DT_ResponseList* list : lists)
        list->Add(response);
}

void DT_RespTable::AddDefault(const DT_Response& response)
{
    std::vector<DT_ResponseList*> lists = AllPairLists();
    lists.push_back(&m_default);
    AddToAll(std::move(lists), response);
}

void DT_RespTable::RemoveDefault(DT_ResponseCallback callback)
{
    for (DT_ResponseList* list : AllPairLists())
        list->Remove(callback);
    m_default.Remove(callback);
}

void DT_RespTable::AddForClass(std::uint32_t responseClass, const DT_Response& response)
{
    if (!Has(responseClass))
        return;
    std::vector<DT_ResponseList*> lists = PairListsOf(responseClass);
    lists.push_back(&m_ofClass[responseClass]);
    AddToAll(std::move(lists), response);
}

void DT_RespTable::RemoveForClass(std::uint32_t responseClass, DT_ResponseCallback callback)
{
    if (!Has(responseClass))
        return;
    for (DT_ResponseList* list : PairListsOf(responseClass))
        list->Remove(callback);
    m_ofClass[responseClass].Remove(callback);
}

void DT_RespTable::AddForPair(std::uint32_t class1, std::uint32_t class2, const DT_Response& response)
{
    if (Has(class1) && Has(class2))
        PairList(class1, class2).Add(response);
}

void DT_RespTable::RemoveForPair(std::uint32_t class1, std::uint32_t class2, DT_ResponseCallback callback)
{
    if (Has(class1) && Has(class2))
        PairList(class1, class2).Remove(callback);
}

std::int32_t CallResponses(const DT_RespTable& table, std::uint32_t class1, std::uint32_t class2, void* client1,
                           void* client2, const DT_CollisionRecord* collision)
{
    // The last callback may have destroyed the table, so that is asked before every step. It may
    // also have added or removed responses, so the list is fetched anew and read by index.
    for (std::size_t i = 0; DT_RespTables::IsAlive(&table); ++i)
    {
        const DT_ResponseList& responses = table.GetResponses(class1, class2);
        if (i >= responses.GetCount())
            return 0;
        const DT_Response response = responses[i];
        // The fallback isn't 0, so a callback that fails ends the calls like one that answers 1.
        const std::int32_t answer = Guarded<std::int32_t>(
            1, [&] { return response.callback(response.clientData, client1, client2, collision); });
        if (answer != 0)
            return answer;
    }
    return 1;
}

namespace
{

/// Adding a response that is never called does nothing.
template <class Add>
void AddResponse(DT_RespTable* table, DT_ResponseCallback callback, std::int32_t type, void* clientData, const Add& add)
{
    // A type above DT_RESPONSE_DEPTH would become the type of its lists, and the scene's test,
    // which has no query for it, would skip those pairs.
    if (!DT_RespTables::IsAlive(table) || callback == nullptr || type <= DT_RESPONSE_NONE || type > DT_RESPONSE_DEPTH)
        return;
    Guarded([&] { add(DT_Response{callback, type, clientData}); });
}

} // namespace

DT_RespTable* DT_CreateRespTable(void)
{
    return Guarded<DT_RespTable*>(nullptr, [] { return DT_RespTables::Create(); });
}

void DT_DestroyRespTable(DT_RespTable* table)
{
    DT_RespTables::Destroy(table);
}

uint32_t DT_GenResponseClass(DT_RespTable* table)
{
    // No table has this many classes.
    constexpr std::uint32_t noClass = 0xffff'ffff;
    if (!DT_RespTables::IsAlive(table))
        return noClass;
    return Guarded(noClass, [&] { return table->GenerateClass(); });
}

void DT_SetResponseClass(DT_RespTable* table, DT_Object* object, uint32_t response_class)
{
    if (DT_RespTables::IsAlive(table) && DT_Objects::IsAlive(object))
        Guarded([&] { table->SetClass(*object, response_class); });
}

void DT_ClearResponseClass(DT_RespTable* table, DT_Object* object)
{
    if (DT_RespTables::IsAlive(table) && DT_Objects::IsAlive(object))
        table->ClearClass(*object);
}

void DT_AddDefaultResponse(DT_RespTable* table, DT_ResponseCallback callback, std::int32_t type, void* client_data)
{
    AddResponse(table, callback, type, client_data, [&](const DT_Response& response) { table->AddDefault(response); });
}

void DT_RemoveDefaultResponse(DT_RespTable* table, DT_ResponseCallback callback)
{
    // Removing needs memory too, for the vector of lists, which is complete before the first list
    // changes.
    if (DT_RespTables::IsAlive(table))
        Guarded([&] { table->RemoveDefault(callback); });
}

void DT_AddClassResponse(DT_RespTable* table, uint32_t response_class, DT_ResponseCallback callback, std::int32_t type,
                         void* client_data)
{
    AddResponse(table, callback, type, client_data,
                [&](const DT_Response& response) { table->AddForClass(response_class, response); });
}

void DT_RemoveClassResponse(DT_RespTable* table, uint32_t response_class, DT_ResponseCallback callback)
{
    if (DT_RespTables::IsAlive(table))
        Guarded([&] { table->RemoveForClass(response_class, callback); });
}

void DT_AddPairResponse(DT_RespTable* table, uint32_t class1, uint32_t class2, DT_ResponseCallback callback,
                        std::int32_t type, void* client_data)
{
    AddResponse(table, callback, type, client_data,
                [&](const DT_Response& response) { table->AddForPair(class1, class2, response); });
}

void DT_RemovePairResponse(DT_RespTable* table, uint32_t class1, uint32_t class2, DT_ResponseCallback callback)
{
    if (DT_RespTables::IsAlive(table))
        Guarded([&] { table->RemoveForPair(class1, class2, callback); });
}

void DT_CallResponse(DT_RespTable* table, DT_Object* object1, DT_Object* object2, const DT_CollisionRecord* collision)
{
    if (!DT_RespTables::IsAlive(table) || !DT_Objects::IsAlive(object1) || !DT_Objects::IsAlive(object2))
        return;
    // An object without a class in this table gets no calls. The clients keep the order of the
    // arguments, unlike in a scene's test, which sorts them by class.
    const std::optional<std::uint32_t> class1 = table->FindClass(*object1);
    const std::optional<std::uint32_t> class2 = table->FindClass(*object2);
    if (class1 && class2)
        CallResponses(*table, *class1, *class2, object1->GetClient(), object2->GetClient(), collision);
}
