/*
 * Holds the broad phase against plain counting over all boxes. Listener gathers the overlapping
 * pairs from the begin and end callbacks, and BoxesInScene keeps a copy of each box, from which it
 * works out the pairs that there should be. The cast test computes where a path enters each box
 * and expects the library to report the same boxes in that order. The client data is a pointer to
 * a box's index throughout these two tests, so the indices must stay in place while the scene
 * lives.
 */
#include "Bodies.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <optional>
#include <set>

namespace
{

/// A box with whole-number faces, so that many touch exactly.
struct Box
{
    int low[3];
    int high[3];

    // Boxes that only touch overlap too: 2 to 4 and 4 to 6 share the 4. One axis with a gap is
    // enough to part them.
    bool Overlaps(const Box& other) const
    {
        for (int i = 0; i < 3; ++i)
        {
            if (low[i] > other.high[i] || other.low[i] > high[i])
                return false;
        }
        return true;
    }
    Triple Low() const { return Triple(low[0], low[1], low[2]); }
    Triple High() const { return Triple(high[0], high[1], high[2]); }
};

Box RandomBox(Random& random, int space)
{
    Box box;
    for (int i = 0; i < 3; ++i)
    {
        box.low[i] = random.Integer(-space, space);
        // The extent may be 0, so some boxes are flat or single points.
        box.high[i] = box.low[i] + random.Integer(0, 4);
    }
    return box;
}

using Pairs = std::set<std::pair<int, int>>;

/// Keeps the pairs as the callbacks tell of them, and refuses what can't be.
class Listener
{
public:
    // The scene keeps this address for its callbacks, so a listener must not be moved.
    Listener() : m_scene(BP_CreateScene(this, OnBegin, OnEnd)) {}

    BP_Scene* GetScene() const { return m_scene.get(); }
    const Pairs& GetPairs() const { return m_pairs; }

private:
    static std::pair<int, int> PairOf(void* client1, void* client2)
    {
        const int a = *static_cast<int*>(client1);
        const int b = *static_cast<int*>(client2);
        // The order of the two clients doesn't matter: 7, 3 and 3, 7 both give 3, 7. minmax
        // returns references to the locals, and the return type copies the numbers before those
        // end.
        return std::minmax(a, b);
    }
    static void OnBegin(void* listener, void* client1, void* client2)
    {
        // The insertion fails if the pair has begun already and not ended.
        EXPECT_TRUE(static_cast<Listener*>(listener)->m_pairs.insert(PairOf(client1, client2)).second);
    }
    static void OnEnd(void* listener, void* client1, void* client2)
    {
        // Nothing is erased if the pair never began or has ended already.
        EXPECT_EQ(static_cast<Listener*>(listener)->m_pairs.erase(PairOf(client1, client2)), 1u);
    }

    // Stands before the scene and so outlives it: a callback during the scene's destruction would
    // still find the set.
    Pairs m_pairs;
    Handle<BP_Scene> m_scene;
};

/// Boxes in a scene beside what they should be.
class BoxesInScene
{
public:
    explicit BoxesInScene(int count) : m_ids(count), m_boxes(count), m_proxies(count)
    {
        // The vector never grows afterwards, so the addresses given to the proxies stay valid.
        for (int i = 0; i < count; ++i)
            m_ids[i] = i;
    }

    // An empty box means that there is no proxy yet or no longer, so the box decides between
    // moving and creating.
    void Set(int i, const Box& box)
    {
        if (m_boxes[i])
            BP_SetBBox(m_proxies[i], box.Low(), box.High());
        else
            m_proxies[i] = BP_CreateProxy(m_listener.GetScene(), &m_ids[i], box.Low(), box.High());
        m_boxes[i] = box;
    }
    void Remove(int i)
    {
        if (m_boxes[i])
            BP_DestroyProxy(m_listener.GetScene(), m_proxies[i]);
        // The old proxy pointer stays in its place; from now on the empty box keeps it from being
        // used.
        m_boxes[i].reset();
    }

    // Compares each pair once, with i < k, which matches the sorted pairs of the listener. A pair
    // that is missing or left over fails.
    void ExpectAllPairs() const
    {
        Pairs expected;
        for (std::size_t i = 0; i < m_boxes.size(); ++i)
        {
            for (std::size_t k = i + 1; k < m_boxes.size(); ++k)
            {
                if (m_boxes[i] && m_boxes[k] && m_boxes[i]->Overlaps(*m_boxes[k]))
                    expected.emplace(i, k);
            }
        }
        EXPECT_EQ(m_listener.GetPairs(), expected);
    }

    BP_Scene* GetScene() const { return m_listener.GetScene(); }
    const std::vector<std::optional<Box>>& GetBoxes() const { return m_boxes; }

private:
    std::vector<int> m_ids;
    // Has a value exactly while the proxy of the same index exists.
    std::vector<std::optional<Box>> m_boxes;
    std::vector<BP_Proxy*> m_proxies;
    // Comes last, so the scene is destroyed before the indices its proxies point to.
    Listener m_listener;
};

} // namespace

TEST(BroadPhase, KnowsAllPairsAfterEveryMove)
{
    Random random(7);
    BoxesInScene boxes(60);
    const int count = GetCaseCount(5000);
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i)
    {
        const int which = random.Integer(0, 59);
        // About one step in ten removes a box, or does nothing if it is gone already. The others
        // create a box or move it.
        if (random.Integer(0, 9) == 0)
            boxes.Remove(which);
        else
            boxes.Set(which, RandomBox(random, 8));
        boxes.ExpectAllPairs();
    }
}

TEST(BroadPhase, CastsMeetBoxesInTheirOrder)
{
    struct Visits
    {
        std::vector<int> clients;
        // Beyond all parameters at first, so the ray isn't shortened and meets everything on its
        // way.
        double stopAt = 1e300;
    };
    const auto onRay = [](void* context, void* client, const double*, const double*, double* parameter)
    {
        auto& visits = *static_cast<Visits*>(context);
        visits.clients.push_back(*static_cast<int*>(client));
        *parameter = std::min(*parameter, visits.stopAt);
        return true;
    };
    const auto onBox = [](void* context, void* client, const double*, const double*) -> std::int32_t
    {
        static_cast<Visits*>(context)->clients.push_back(*static_cast<int*>(client));
        return 1;
    };

    Random random(8);
    BoxesInScene boxes(40);
    // All 40 boxes are set and none is removed, so each of them has a value below.
    for (int i = 0; i < 40; ++i)
        boxes.Set(i, RandomBox(random, 8));
    for (int i = 0; i < 500 && !testing::Test::HasFailure(); ++i)
    {
        // The moving box lies around its path; along some axes it may stand still.
        const Box size = i % 2 == 0 ? Box{{0, 0, 0}, {0, 0, 0}} : RandomBox(random, 1);
        Triple source;
        Triple target;
        for (int axis = 0; axis < 3; ++axis)
        {
            source[axis] = random.Number(-12, 12);
            // An axis that stands still gets exactly the source's number, so the comparison of way
            // with 0 below is exact.
            target[axis] = random.Flip() ? source[axis] : random.Number(-12, 12);
        }

        // Where the path enters each box that is grown by the moving one.
        std::vector<std::pair<double, int>> expected;
        for (int k = 0; k < 40; ++k)
        {
            const Box& box = *boxes.GetBoxes()[k];
            double first = 0;
            double last = 1;
            for (int axis = 0; axis < 3; ++axis)
            {
                const double way = target[axis] - source[axis];
                // The moving box touches this one while its offset lies between low - size.high
                // and high - size.low. For a way from 0 to 10, a box from 4 to 6 and a moving one
                // from -1 to 1, that is 3 to 7, so the parameters are 0.3 to 0.7.
                const double toLow = box.low[axis] - size.high[axis] - source[axis];
                const double toHigh = box.high[axis] - size.low[axis] - source[axis];
                // Without movement along this axis a gap never closes. As last can only fall and
                // first only rise, -1 refuses the box for good.
                if (way == 0 && (toLow > 0 || toHigh < 0))
                    last = -1;
                if (way != 0)
                {
                    // On a way backwards the high side comes first; min and max put the two in
                    // order.
                    first = std::max(first, std::min(toLow / way, toHigh / way));
                    last = std::min(last, std::max(toLow / way, toHigh / way));
                }
            }
            if (first <= last)
                expected.emplace_back(first, k);
        }
        std::sort(expected.begin(), expected.end());

        Visits visits;
        double parameter = 1;
        void* last = i % 2 == 0 ? BP_RayCast(boxes.GetScene(), onRay, &visits, source, target, &parameter)
                                : BP_BoxCast(boxes.GetScene(), onBox, &visits, size.Low(), size.High(), source, target);
        EXPECT_EQ(last == nullptr, visits.clients.empty());
        EXPECT_TRUE(last == nullptr || *static_cast<int*>(last) == visits.clients.back());
        // The sizes must agree before the loop below uses one list's indices on the other.
        ASSERT_EQ(visits.clients.size(), expected.size());
        for (std::size_t k = 1; k < expected.size(); ++k)
        {
            const auto parameterOf = [&](int client) {
                return std::find_if(expected.begin(), expected.end(),
                                    [&](const auto& e) { return e.second == client; });
            };
            ASSERT_NE(parameterOf(visits.clients[k]), expected.end());
            // Boxes entered at the same parameter, such as several around the source, may come in
            // any order. The tolerance allows the same for near ties.
            EXPECT_LE(parameterOf(visits.clients[k - 1])->first, parameterOf(visits.clients[k])->first + 1e-5);
        }

        // A hit hides what lies behind it.
        if (i % 2 == 0 && expected.size() > 1)
        {
            // Now the callback cuts the ray at the first entry. Boxes entered at about the same
            // parameter may still be visited, but none that is entered later.
            visits = {{}, expected[0].first};
            parameter = 1;
            BP_RayCast(boxes.GetScene(), onRay, &visits, source, target, &parameter);
            for (const int client : visits.clients)
                EXPECT_LE(
                    std::find_if(expected.begin(), expected.end(), [&](const auto& e) { return e.second == client; })
                        ->first,
                    expected[0].first + 1e-5);
        }
    }
}

TEST(BroadPhase, KeepsASafetyMarginForWhoSetsTheBoxes)
{
    const Handle<BP_Scene> scene(BP_CreateScene(nullptr, nullptr, nullptr));
    BP_Proxy* proxy = BP_CreateProxy(scene.get(), nullptr, Triple(0, 0, 0), Triple(1, 1, 1));
    EXPECT_FALSE(BP_SceneHasSafetyMargin(proxy));
    // A margin on one axis is enough for the scene to have one.
    BP_SetSceneSafetyMargin(scene.get(), Triple(0, 0, 0.5));
    EXPECT_TRUE(BP_SceneHasSafetyMargin(proxy));
    Triple margin;
    BP_GetSceneSafetyMargin(proxy, margin);
    EXPECT_EQ(margin[2], 0.5);
    // A negative margin counts as none.
    BP_SetSceneSafetyMargin(scene.get(), Triple(-1, 0, 0));
    EXPECT_FALSE(BP_SceneHasSafetyMargin(proxy));
}
