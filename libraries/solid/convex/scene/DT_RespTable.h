#pragma once

#include "solid/convex/ConvexCollision.h"
#include "solid/convex/scene/DT_Object.h"

#include <optional>
#include <unordered_map>
#include <vector>

/// One registration. Two are the same when they call the same function.
struct DT_Response
{
    DT_ResponseCallback callback;
    std::int32_t type;
    void* clientData;
};

/// In the order in which they were added.
class DT_ResponseList
{
public:
    void Add(const DT_Response& response);
    void Add(const DT_ResponseList& list);
    /// Takes the first response with this callback away.
    void Remove(DT_ResponseCallback callback);
    /// The next Add needs no memory.
    void MakeRoom();

    /// What the most demanding response needs to know.
    std::int32_t GetType() const { return m_type; }
    std::size_t GetCount() const { return m_responses.size(); }
    const DT_Response& operator[](std::size_t i) const { return m_responses[i]; }

private:
    std::vector<DT_Response> m_responses;
    std::int32_t m_type = DT_RESPONSE_NONE;
};

/// Whom to call for two objects, by the classes that they have in this table. The classes are looked up
/// for every pair and never stored in the objects: these may be tested with other tables at the same time.
struct DT_RespTable
{
public:
    std::uint32_t GenerateClass();
    void SetClass(const DT_Object& object, std::uint32_t responseClass);
    void ClearClass(const DT_Object& object);
    /// Whether any object has one.
    bool HasClasses() const { return !m_classes.empty(); }
    std::optional<std::uint32_t> FindClass(const DT_Object& object) const;
    /// No two tables ever have the same one, and a table gets a new one with every change of a class: who has
    /// looked a class up needn't do so again until then.
    std::uint64_t GetRevision() const { return m_revision; }

    /// Both classes exist; their order doesn't matter.
    const DT_ResponseList& GetResponses(std::uint32_t class1, std::uint32_t class2) const;

    void AddDefault(const DT_Response& response);
    void RemoveDefault(DT_ResponseCallback callback);
    void AddForClass(std::uint32_t responseClass, const DT_Response& response);
    void RemoveForClass(std::uint32_t responseClass, DT_ResponseCallback callback);
    void AddForPair(std::uint32_t class1, std::uint32_t class2, const DT_Response& response);
    void RemoveForPair(std::uint32_t class1, std::uint32_t class2, DT_ResponseCallback callback);

private:
    bool Has(std::uint32_t responseClass) const { return responseClass < m_pairs.size(); }
    DT_ResponseList& PairList(std::uint32_t class1, std::uint32_t class2);
    std::vector<DT_ResponseList*> AllPairLists();
    std::vector<DT_ResponseList*> PairListsOf(std::uint32_t responseClass);
    static void AddToAll(std::vector<DT_ResponseList*> lists, const DT_Response& response);

    static std::uint64_t NextRevision();

    std::uint64_t m_revision = NextRevision();
    std::unordered_map<std::uint64_t, std::uint32_t> m_classes; ///< by the objects' ids
    /// Row i holds the pairs of class i with the classes 0 to i: all responses that concern them.
    std::vector<std::vector<DT_ResponseList>> m_pairs;
    std::vector<DT_ResponseList> m_ofClass;
    DT_ResponseList m_default;
};

using DT_RespTables = convex::HandleStore<DT_RespTable>;

/// Calls the responses of two objects of these classes until one doesn't answer 0, and returns its
/// answer. A table that a callback destroys against the rules ends it, too.
std::int32_t CallResponses(const DT_RespTable& table, std::uint32_t class1, std::uint32_t class2, void* client1,
                           void* client2, const DT_CollisionRecord* collision);
