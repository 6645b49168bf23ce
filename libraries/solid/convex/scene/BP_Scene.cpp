/*
 * Keeps boxes in a tree, tells the client through callbacks when two of them begin or end to
 * overlap, and casts rays and boxes through the scene. Creating, moving and destroying a proxy
 * follow one pattern under the lock: gather the events, bring the tree up to date, and only then
 * call back, so that a callback finds the scene as it is after the change. In a scene without
 * callbacks, new and moved proxies are listed for FindNewOverlaps instead. The C functions at the
 * end check handles and coordinates before they reach the scene.
 */
#include "solid/convex/scene/BP_Scene.h"

#include "solid/convex/Arguments.h"

#include <algorithm>

using namespace convex;

using Scenes = HandleStore<BP_Scene>;

namespace
{

// Low lies above high on each axis, so this box overlaps nothing. As the settled box of a new
// proxy it makes whatever the proxy meets count as new in FindNewOverlaps.
FloatBox Nowhere()
{
    constexpr float infinity = std::numeric_limits<float>::infinity();
    FloatBox box;
    std::fill(box.low, box.low + 3, infinity);
    std::fill(box.high, box.high + 3, -infinity);
    return box;
}

} // namespace

BP_Scene::BP_Scene(void* client, BP_Callback beginOverlap, BP_Callback endOverlap)
    : m_client(client), m_beginOverlap(beginOverlap), m_endOverlap(endOverlap)
{
}

BP_Scene::~BP_Scene()
{
    // A condition that holds for every box leads to all leaves. The scene owns the proxies still
    // in the tree, and they go without end events.
    m_tree.SearchWhere([](const FloatBox&) { return true; },
                       [](const ProxyTree::Leaf& leaf) { BP_Proxies::Destroy(static_cast<BP_Proxy*>(leaf.owner)); });
}

BP_Proxy* BP_Scene::CreateProxy(void* client, const AxisBox& box)
{
    const std::lock_guard lock(m_lock);
    const FloatBox after(box);
    BP_Proxy* proxy = BP_Proxies::Create(this, client);
    try
    {
        const auto makeRoom = [](auto& list, std::size_t count)
        {
            if (list.capacity() < list.size() + count)
                list.reserve(2 * (list.size() + count));
        };
        // A change yields at most one event with each other box, hence the count without the new
        // proxy. The room is added to the present size because a callback may create a proxy while
        // earlier events still wait in the list.
        makeRoom(m_events, m_proxyCount);
        makeRoom(m_moved, m_proxyCount + 1);
        // Indexed by leaf. With four proxies and four entries, a fifth proxy makes it nine, so
        // that it seldom has to grow.
        m_settled.resize(m_proxyCount + 1 > m_settled.size() ? 2 * m_proxyCount + 1 : m_settled.size());
        proxy->leaf = m_tree.Insert(after, proxy);
    }
    catch (...)
    {
        // The count hasn't changed yet and spare room in the lists does no harm, so it is the
        // handle that has to go.
        BP_Proxies::Destroy(proxy);
        throw;
    }
    ++m_proxyCount;
    m_settled[proxy->leaf] = Nowhere();
    MarkMoved(*proxy);

    // Events before this index belong to an outer call whose callback led here. SendEvents sends
    // and removes those from here on and leaves the others to that call.
    const std::size_t firstEvent = m_events.size();
    FindEvents(*proxy, nullptr, &after);
    SendEvents(firstEvent);
    return proxy;
}

void BP_Scene::DestroyProxy(BP_Proxy& proxy)
{
    const std::lock_guard lock(m_lock);
    const FloatBox before = m_tree[proxy.leaf].box;
    const std::size_t firstEvent = m_events.size();
    // Events copy the client pointer, so they are gathered while the proxy exists and can still be
    // sent once it is gone.
    FindEvents(proxy, &before, nullptr);
    m_tree.Remove(proxy.leaf);
    --m_proxyCount;
    // FindNewOverlaps would otherwise follow a pointer to a destroyed proxy.
    if (proxy.moved)
        m_moved.erase(std::find(m_moved.begin(), m_moved.end(), &proxy));
    BP_Proxies::Destroy(&proxy);
    SendEvents(firstEvent);
}

void BP_Scene::Move(BP_Proxy& proxy, const AxisBox& box)
{
    const std::lock_guard lock(m_lock);
    const FloatBox before = m_tree[proxy.leaf].box;
    const FloatBox after(box);
    const std::size_t firstEvent = m_events.size();
    FindEvents(proxy, &before, &after);
    m_tree.Move(proxy.leaf, after);
    MarkMoved(proxy);
    SendEvents(firstEvent);
}

void BP_Scene::MarkMoved(BP_Proxy& proxy)
{
    // A scene that calls back reports changes at once and needs no list. The flag keeps a proxy
    // from being listed twice, on which the room reserved in CreateProxy and the single erase in
    // DestroyProxy depend.
    if (proxy.moved || CallsBack())
        return;
    proxy.moved = true;
    m_moved.push_back(&proxy);
}

/// Without a box before, the proxy is new; without one after, it goes.
void BP_Scene::FindEvents(const BP_Proxy& proxy, const FloatBox* before, const FloatBox* after)
{
    if (!CallsBack())
        return;
    const auto find = [&](const FloatBox& where, bool ends, bool begins)
    {
        m_tree.Search(where,
                      [&](const ProxyTree::Leaf& other)
                      {
                          const bool overlapped = before != nullptr && before->Overlaps(other.box);
                          const bool overlaps = after != nullptr && after->Overlaps(other.box);
                          // Skips a pair that stays as it was, a change that this search isn't
                          // there to report, and the proxy itself, which is in the tree too. With
                          // two searches, the one around the old box reports ends and the one
                          // around the new box beginnings, so no change is reported twice.
                          if (overlapped == overlaps || !(overlaps ? begins : ends) || other.owner == &proxy)
                              return;
                          m_events.push_back({overlaps ? m_beginOverlap : m_endOverlap, proxy.client,
                                              static_cast<BP_Proxy*>(other.owner)->client});
                      });
    };
    // One search for both after a small move, and none of the way between after a long one.
    if (before != nullptr && after != nullptr && before->Overlaps(*after))
        return find(before->With(*after), true, true);
    if (before != nullptr)
        find(*before, true, false);
    if (after != nullptr)
        find(*after, false, true);
}

void BP_Scene::SendEvents(std::size_t first)
{
    for (std::size_t i = first; i < m_events.size(); ++i)
    {
        // A copy, because a callback that creates a proxy may make the list reallocate.
        const Event event = m_events[i];
        // A scene may have been given just one of the two callbacks.
        if (event.callback != nullptr)
            Guarded([&] { event.callback(m_client, event.client1, event.client2); });
    }
    m_events.resize(first);
}

double BP_Scene::EntryOf(const FloatBox& box, const AxisBox& moving, const Vector& way, double maximum)
{
    double first = 0;
    double last = maximum;
    for (int i = 0; i < 3; ++i)
    {
        const double low = box.low[i] - moving.high[i];
        const double high = box.high[i] - moving.low[i];
        if (way[i] == 0)
        {
            // Without motion along this axis the boxes overlap on it for the whole way or not at
            // all, and a division by zero would tell nothing.
            if (low > 0 || high < 0)
                return AxisBox::infinity;
            continue;
        }
        // Against a negative way the high side is met first, so the smaller quotient is the entry
        // and the larger one the exit.
        first = std::max(first, std::min(low / way[i], high / way[i]));
        last = std::min(last, std::max(low / way[i], high / way[i]));
    }
    return first <= last ? first : AxisBox::infinity;
}

/// False without memory for them.
bool BP_Scene::FindEncounters(const AxisBox& moving, const Vector& way, double maximum,
                              std::vector<Encounter>& encounters) const
{
    try
    {
        SearchPath(moving, way, maximum,
                   [&](const BP_Proxy& proxy, double parameter) {
                       encounters.push_back({parameter, &proxy});
                   });
    }
    catch (const std::bad_alloc&)
    {
        // Cast then searches again and visits straight from the tree, which needs no list but has
        // no order.
        return false;
    }
    std::sort(encounters.begin(), encounters.end(),
              [](const Encounter& a, const Encounter& b) { return a.parameter < b.parameter; });
    return true;
}

BP_Scene* BP_CreateScene(void* client, BP_Callback begin_overlap, BP_Callback end_overlap)
{
    return Guarded<BP_Scene*>(nullptr, [&] { return Scenes::Create(client, begin_overlap, end_overlap); });
}

void BP_DestroyScene(BP_Scene* scene)
{
    Scenes::Destroy(scene);
}

BP_Proxy* BP_CreateProxy(BP_Scene* scene, void* client, const double minimum[3], const double maximum[3])
{
    AxisBox box;
    if (!Scenes::IsAlive(scene) || !Read(minimum, maximum, box))
        return nullptr;
    return Guarded<BP_Proxy*>(nullptr, [&] { return scene->CreateProxy(client, box); });
}

void BP_DestroyProxy(BP_Scene* scene, BP_Proxy* proxy)
{
    // A leaf number means something only in the tree of its own scene, so a proxy of another one
    // is left alone.
    if (BP_Proxies::IsAlive(proxy) && proxy->scene == scene)
        scene->DestroyProxy(*proxy);
}

void BP_SetBBox(BP_Proxy* proxy, const double minimum[3], const double maximum[3])
{
    AxisBox box;
    if (BP_Proxies::IsAlive(proxy) && Read(minimum, maximum, box))
        Guarded([&] { proxy->scene->Move(*proxy, box); });
}

void* BP_RayCast(BP_Scene* scene, BP_RayCastCallback callback, void* context, const double source[3],
                 const double target[3], double* parameter)
{
    Vector from;
    Vector to;
    if (!Scenes::IsAlive(scene) || callback == nullptr || parameter == nullptr || !Read(source, from) ||
        !Read(target, to))
        return nullptr;
    void* hit = nullptr;
    Guarded(
        [&]
        {
            // A ray is a moving box without extent.
            scene->Cast({from, from}, to - from, *parameter,
                        [&](void* client, double entry)
                        {
                            // The callback may shorten the parameter through the pointer. Entries
                            // come in ascending order, so after the first one beyond it no later
                            // one can count. When memory is short they come unordered and the stop
                            // is ignored, but this test still passes over those beyond. The
                            // negation also catches a parameter that isn't a number.
                            if (!(entry <= *parameter))
                                return SearchControl::Stop;
                            if (callback(context, client, source, target, parameter))
                                hit = client;
                            return SearchControl::Continue;
                        });
        });
    return hit;
}

void* BP_BoxCast(BP_Scene* scene, BP_BoxCastCallback callback, void* context, const double minimum[3],
                 const double maximum[3], const double source[3], const double target[3])
{
    AxisBox box;
    Vector from;
    Vector to;
    if (!Scenes::IsAlive(scene) || callback == nullptr || !Read(minimum, maximum, box) || !Read(source, from) ||
        !Read(target, to))
        return nullptr;
    void* hit = nullptr;
    Guarded(
        [&]
        {
            // The box is given relative to the source, and the parameter runs from 0 there to 1 at
            // the target.
            scene->Cast({box.low + from, box.high + from}, to - from, 1,
                        [&](void* client, double)
                        {
                            // Nothing shortens the way here, so the cast goes on after a hit, and
                            // the last client that the callback accepts is returned.
                            if (callback(context, client, source, target) != 0)
                                hit = client;
                            return SearchControl::Continue;
                        });
        });
    return hit;
}

void BP_SetSceneSafetyMargin(BP_Scene* scene, const double margin[3])
{
    Vector value;
    // Boxes already in the scene stay as they are. An object reads the new margin when it next
    // refreshes its proxies.
    if (Scenes::IsAlive(scene) && Read(margin, value))
        scene->SetSafetyMargin(value);
}

// Takes a proxy and answers for the scene that it belongs to.
void BP_GetSceneSafetyMargin(BP_Proxy* proxy, double margin[3])
{
    if (BP_Proxies::IsAlive(proxy) && margin != nullptr)
        Write(proxy->scene->GetSafetyMargin(), margin);
}

bool BP_SceneHasSafetyMargin(BP_Proxy* proxy)
{
    if (!BP_Proxies::IsAlive(proxy))
        return false;
    const Vector& margin = proxy->scene->GetSafetyMargin();
    return margin.x > 0 || margin.y > 0 || margin.z > 0;
}
