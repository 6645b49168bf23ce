#pragma once

#include "misc/memory/ThreadData.h"
#include "solid/convex/ConvexCollision.h"
#include "solid/convex/HandleStore.h"
#include "solid/convex/SearchControl.h"
#include "solid/convex/scene/ProxyTree.h"

#include <mutex>
#include <vector>

struct BP_Proxy
{
    BP_Scene* scene;
    void* client;
    std::uint32_t leaf = 0;
    bool moved = false; ///< since FindNewOverlaps
};

using BP_Proxies = convex::HandleStore<BP_Proxy>;

/// Boxes along the axes, and callbacks when two of them begin or end to overlap.
///
/// When a box moves, the others that overlap it before or after are found in a tree; those that do only
/// one of the two are the events. So no pair is stored, and the cost doesn't depend on how far a box moves.
/// Without callbacks nothing is searched until somebody asks.
struct BP_Scene
{
public:
    BP_Scene(void* client, BP_Callback beginOverlap, BP_Callback endOverlap);
    BP_Scene(const BP_Scene&) = delete;
    BP_Scene& operator=(const BP_Scene&) = delete;
    ~BP_Scene();

    BP_Proxy* CreateProxy(void* client, const convex::AxisBox& box);
    void DestroyProxy(BP_Proxy& proxy);
    void Move(BP_Proxy& proxy, const convex::AxisBox& box);

    /// For who keeps pairs without being called back. Calls visit(client1, client2) for the boxes that overlap
    /// and didn't when this was called last. When the visitor throws, it gets the rest the next time.
    /// Returns whether any box is new or has moved.
    template <class Visit>
    bool FindNewOverlaps(const Visit& visit)
    {
        struct Progress
        {
            std::vector<BP_Proxy*>& moved;
            std::ptrdiff_t done = 0;
            ~Progress() { moved.erase(moved.begin(), moved.begin() + done); }
        } progress{m_moved};
        for (BP_Proxy* proxy : m_moved)
        {
            const convex::FloatBox box = m_tree[proxy->leaf].box;
            const convex::FloatBox settled = m_settled[proxy->leaf];
            m_tree.Search(box,
                          [&](const convex::ProxyTree::Leaf& other)
                          {
                              if (box.Overlaps(other.box) && other.owner != proxy &&
                                  !settled.Overlaps(m_settled[m_tree.NumberOf(other)]))
                                  visit(proxy->client, static_cast<BP_Proxy*>(other.owner)->client);
                          });
            m_settled[proxy->leaf] = box;
            proxy->moved = false;
            ++progress.done;
        }
        return progress.done > 0;
    }
    /// As FindNewOverlaps found them.
    bool Overlapped(const BP_Proxy& a, const BP_Proxy& b) const
    {
        return m_settled[a.leaf].Overlaps(m_settled[b.leaf]);
    }

    /// Calls visit(client, parameter) for the boxes that a moving box meets on its way, in their order,
    /// until it says stop. The parameter is where it begins to meet them, 0 at the source. Without memory
    /// to put them in order all of them are visited.
    template <class Visit>
    void Cast(const convex::AxisBox& moving, const convex::Vector& way, double maximum, const Visit& visit) const
    {
        // A thread keeps the list for its next cast; one within a callback makes its own.
        std::vector<Encounter>& kept = misc::GetThreadData<std::vector<Encounter>>();
        std::vector<Encounter> encounters;
        encounters.swap(kept);
        if (!FindEncounters(moving, way, maximum, encounters))
        {
            SearchPath(moving, way, maximum,
                       [&](const BP_Proxy& proxy, double parameter) { visit(proxy.client, parameter); });
            return;
        }
        for (const Encounter& encounter : encounters)
        {
            // A callback may have destroyed it.
            if (BP_Proxies::IsAlive(encounter.proxy) &&
                visit(encounter.proxy->client, encounter.parameter) == convex::SearchControl::Stop)
                break;
        }
        encounters.clear();
        kept.swap(encounters);
    }

    const convex::Vector& GetSafetyMargin() const { return m_safetyMargin; }
    void SetSafetyMargin(const convex::Vector& margin) { m_safetyMargin = margin; }

private:
    struct Event
    {
        BP_Callback callback;
        void* client1;
        void* client2;
    };
    struct Encounter
    {
        double parameter;
        const BP_Proxy* proxy;
    };

    bool CallsBack() const { return m_beginOverlap != nullptr || m_endOverlap != nullptr; }
    void MarkMoved(BP_Proxy& proxy);
    void FindEvents(const BP_Proxy& proxy, const convex::FloatBox* before, const convex::FloatBox* after);
    void SendEvents(std::size_t first);
    /// Where a moving box begins to meet one that stands, or infinity.
    static double EntryOf(const convex::FloatBox& box, const convex::AxisBox& moving, const convex::Vector& way,
                          double maximum);
    template <class Visit>
    void SearchPath(const convex::AxisBox& moving, const convex::Vector& way, double maximum, const Visit& visit) const
    {
        const auto entryOf = [&](const convex::FloatBox& box) { return EntryOf(box, moving, way, maximum); };
        m_tree.SearchWhere([&](const convex::FloatBox& box) { return std::isfinite(entryOf(box)); },
                           [&](const convex::ProxyTree::Leaf& leaf)
                           {
                               const double parameter = entryOf(leaf.box);
                               if (std::isfinite(parameter))
                                   visit(*static_cast<const BP_Proxy*>(leaf.owner), parameter);
                           });
    }
    bool FindEncounters(const convex::AxisBox& moving, const convex::Vector& way, double maximum,
                        std::vector<Encounter>& encounters) const;

    void* m_client;
    BP_Callback m_beginOverlap;
    BP_Callback m_endOverlap;
    convex::Vector m_safetyMargin;

    convex::ProxyTree m_tree;
    std::size_t m_proxyCount = 0;

    /// Recursive, so that a callback that uses the scene against the rules doesn't wait for itself.
    std::recursive_mutex m_lock;
    /// There is always room for an event with every other box, and for all boxes: moving never needs memory.
    std::vector<Event> m_events;
    std::vector<BP_Proxy*> m_moved;
    std::vector<convex::FloatBox> m_settled; ///< by the leaves; of a new box one that overlaps nothing
};
