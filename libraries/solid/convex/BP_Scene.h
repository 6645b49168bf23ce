#pragma once

#include "solid/convex/ConvexCollision.h"
#include "solid/convex/HandleStore.h"
#include "solid/convex/ProxyTree.h"

#include <mutex>
#include <vector>

struct BP_Proxy
{
    BP_Scene* scene;
    void* client;
    std::uint32_t leaf = 0;
};

using BP_Proxies = convex::HandleStore<BP_Proxy>;

/// Boxes along the axes, and callbacks when two of them begin or end to overlap.
///
/// When a box moves, the others that overlap it before or after are found in a tree; those that do only
/// one of the two are the events. So no pair is stored, and the cost doesn't depend on how far a box moves.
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

    /// Calls visit(client) for every other box that overlaps.
    template <class Visit>
    void ForEachOverlap(const BP_Proxy& proxy, const Visit& visit) const
    {
        const convex::FloatBox box = m_tree[proxy.leaf].box;
        m_tree.Search(box,
                      [&](const convex::ProxyTree::Leaf& other)
                      {
                          if (other.owner != &proxy && box.Overlaps(other.box))
                              visit(static_cast<BP_Proxy*>(other.owner)->client);
                      });
    }

    /// Calls visit(client, parameter) for the boxes that a moving box meets on its way, in their order,
    /// until it returns false. The parameter is where it begins to meet them, 0 at the source.
    template <class Visit>
    void Cast(const convex::AxisBox& moving, const convex::Vector& way, double maximum, const Visit& visit) const
    {
        // A thread keeps the list for its next cast; one within a callback makes its own.
        thread_local std::vector<Encounter> kept;
        std::vector<Encounter> encounters;
        encounters.swap(kept);
        FindEncounters(moving, way, maximum, encounters);
        for (const Encounter& encounter : encounters)
        {
            // A callback may have destroyed it.
            if (BP_Proxies::IsAlive(encounter.proxy) && !visit(encounter.proxy->client, encounter.parameter))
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

    void FindEvents(const BP_Proxy& proxy, const convex::FloatBox* before, const convex::FloatBox* after);
    void SendEvents(std::size_t first);
    void FindEncounters(const convex::AxisBox& moving, const convex::Vector& way, double maximum,
                        std::vector<Encounter>& encounters) const;

    void* m_client;
    BP_Callback m_beginOverlap;
    BP_Callback m_endOverlap;
    convex::Vector m_safetyMargin;

    convex::ProxyTree m_tree;
    std::size_t m_proxyCount = 0;

    /// Recursive, so that a callback that uses the scene against the rules doesn't wait for itself.
    std::recursive_mutex m_lock;
    /// There is always room for an event with every other box: moving never needs memory.
    std::vector<Event> m_events;
};
