#pragma once

#include "solid/convex/scene/BP_Scene.h"
#include "solid/convex/scene/DT_RespTable.h"

#include <memory>
#include <vector>

/// Objects that are tested against each other. The broad phase keeps their boxes. Which of these overlap
/// is found out when a test begins, for the objects that have moved since the last one: so it costs nothing
/// to move an object often, or to put thousands in one place before they get their own.
struct DT_Scene
{
public:
    DT_Scene();
    DT_Scene(const DT_Scene&) = delete;
    DT_Scene& operator=(const DT_Scene&) = delete;
    ~DT_Scene();

    /// An object that is added again stays until it is removed as often.
    void Add(DT_Object& object);
    void Remove(DT_Object& object);
    static void RemoveFromAll(DT_Object& object);

    void SetSafetyDistance(const convex::Vector& distance);
    void SetEarlyOut(bool earlyOut) { m_earlyOut = earlyOut; }

    /// Callbacks that destroy the scene meanwhile have it destroyed when the test ends.
    std::uint32_t Test(const DT_RespTable& table);
    bool IsTesting() const { return m_testing; }
    void Condemn() { m_condemned = true; }
    bool IsCondemned() const { return m_condemned; }

    const BP_Scene& GetBroadPhase() const { return m_broadPhase; }
    /// The object of a client pointer of the broad phase; null when it is being removed.
    static DT_Object* ObjectOf(void* client) { return static_cast<const Member*>(client)->object; }

private:
    struct Member;

    /// Two objects whose boxes overlapped, kept by the first one: a mesh before a convex, otherwise the one
    /// created first.
    struct DT_OverlapPair
    {
        std::uint64_t id; ///< of the second object
        Member* second;
        convex::Vector separation; ///< what the last test found
    };
    struct Member
    {
        Member(DT_Scene& itsScene, DT_Object& itsObject);

        DT_Scene* scene;
        DT_Object* object; ///< null when it was removed
        std::uint64_t id;
        bool isComplex;
        BP_Proxy* proxy = nullptr;
        int count = 1;                     ///< how often it was added
        std::vector<DT_OverlapPair> pairs; ///< by their ids

        /// The object's class in the table that the scene was tested with last.
        std::optional<std::uint32_t> FindClass(const DT_RespTable& table);

    private:
        std::uint64_t m_tableRevision = 0;
        std::optional<std::uint32_t> m_class;
    };

    void Remove(Member& member);
    void DropRemovedMembers();

    static void AddPair(void* client1, void* client2);
    void TestAll(const DT_RespTable& table, bool haveMoved, std::uint32_t& count);
    convex::SearchControl TestPair(Member& first, DT_OverlapPair& pair, const DT_RespTable& table,
                                   std::uint32_t firstClass, std::uint32_t& count) const;

    BP_Scene m_broadPhase;
    std::vector<std::unique_ptr<Member>> m_members; ///< by their ids
    std::size_t m_removedCount = 0;                 ///< they stay until no pair refers to them
    convex::Vector m_safetyDistance;
    bool m_earlyOut = false;
    bool m_testing = false;
    bool m_condemned = false;
};

using DT_Scenes = convex::HandleStore<DT_Scene>;
