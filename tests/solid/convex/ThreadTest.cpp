#include "Bodies.h"

#include <gtest/gtest.h>

#include <thread>

namespace
{

constexpr int threadCount = 8;

template <class Work>
void RunThreads(const Work& work)
{
    std::vector<std::thread> threads;
    for (int i = 0; i < threadCount; ++i)
        threads.emplace_back([&work, i] { work(i); });
    for (std::thread& thread : threads)
        thread.join();
}

/// What one thread finds out about objects that all threads share.
class Witness
{
public:
    /// Every second one gives the objects their classes in the opposite order.
    Witness(const std::vector<DT_Object*>& objects, bool reversed) : m_objects(objects), m_reversed(reversed)
    {
        for (std::size_t i = 0; i < objects.size(); ++i)
            DT_GenResponseClass(m_table.get());
        for (std::uint32_t i = 0; i < objects.size(); ++i)
        {
            const auto last = static_cast<std::uint32_t>(objects.size() - 1);
            DT_SetResponseClass(m_table.get(), objects[i], reversed ? last - i : i);
            DT_AddObject(m_scene.get(), objects[i]);
            for (std::uint32_t k = 0; k < i; ++k)
                DT_AddPairResponse(m_table.get(), i, k, Enter, 1 + (i + k) % 3, this);
        }
    }

    /// The clients and points of all collisions, then distances and casts.
    std::vector<double> Ask()
    {
        m_answers.clear();
        DT_Test(m_scene.get(), m_table.get());
        for (DT_Object* a : m_objects)
        {
            for (DT_Object* b : m_objects)
            {
                Triple points[2];
                m_answers.push_back(DT_GetClosestPair(a, b, farthest, points[0], points[1]));
                m_answers.insert(m_answers.end(), points[1].values, points[1].values + 3);
            }
        }
        double parameter = -1;
        Triple normal;
        DT_RayCast(m_scene.get(), nullptr, Triple(-9, 1, 1), Triple(9, 0, 0), 1, &parameter, normal);
        m_answers.push_back(parameter);
        return m_answers;
    }

private:
    static std::int32_t Enter(void* data, void* client1, void* client2, const DT_CollisionRecord* collision)
    {
        auto& witness = *static_cast<Witness*>(data);
        const auto numberOf = [](void* client) { return double(*static_cast<int*>(client)); };
        EXPECT_EQ(numberOf(client1) < numberOf(client2), !witness.m_reversed);
        witness.m_answers.insert(witness.m_answers.end(), {numberOf(client1), numberOf(client2)});
        witness.m_answers.insert(witness.m_answers.end(), collision->point1, collision->point1 + 3);
        return 0;
    }

    std::vector<DT_Object*> m_objects;
    bool m_reversed;
    Handle<DT_Scene> m_scene{DT_CreateScene()};
    Handle<DT_RespTable> m_table{DT_CreateRespTable()};
    std::vector<double> m_answers;
};

} // namespace

TEST(Threads, ShareObjectsAndGetTheAnswersOfOne)
{
    Random random(12);
    std::vector<Body> bodies;
    std::vector<Handle<DT_Object>> owners;
    std::vector<int> clients(BodyMaker::kindCount + 1);
    std::vector<DT_Object*> objects;
    const Handle<DT_Shape> mesh(DT_NewComplexShape(nullptr));
    for (int i = 0; i < 300; ++i)
    {
        for (int corner = 0; corner < 3; ++corner)
        {
            const auto vertex = random.Point3d<double>(1);
            DT_Vertex(Triple(vertex.x + i / 30.0 - 5, vertex.y, vertex.z));
        }
        DT_End();
    }
    DT_EndComplexShape();
    for (int i = 0; i <= BodyMaker::kindCount; ++i)
    {
        clients[i] = i;
        if (i > 0)
            bodies.push_back(BodyMaker::Make(random, i - 1, [&] { return random.Number(0.5, 3); }));
        owners.emplace_back(DT_CreateObject(&clients[i], i == 0 ? mesh.get() : bodies.back().shape.get()));
        objects.push_back(owners.back().get());
        const auto position = random.Point3d<double>(3);
        DT_SetPosition(objects.back(), Triple(position.x, position.y, position.z));
    }

    std::vector<std::unique_ptr<Witness>> witnesses;
    std::vector<std::vector<double>> expected;
    for (int i = 0; i < threadCount; ++i)
    {
        witnesses.push_back(std::make_unique<Witness>(objects, i % 2 == 1));
        expected.push_back(witnesses.back()->Ask());
    }
    EXPECT_GT(expected[0].size(), 1100u) << "there are collisions";
    RunThreads(
        [&](int i)
        {
            for (int round = 0; round < 5; ++round)
                EXPECT_TRUE(witnesses[i]->Ask() == expected[i]);
        });
}

TEST(Threads, MoveObjectsOfOneSceneAtTheSameTime)
{
    constexpr int perThread = 10;
    const Handle<DT_Shape> sphere(DT_NewSphere(1));
    const Handle<DT_Scene> scene(DT_CreateScene());
    const Handle<DT_RespTable> table(DT_CreateRespTable());
    DT_GenResponseClass(table.get());
    DT_AddDefaultResponse(table.get(), Ignore, DT_RESPONSE_SIMPLE, nullptr);
    std::vector<Handle<DT_Object>> objects;
    for (int i = 0; i < threadCount * perThread; ++i)
    {
        objects.emplace_back(DT_CreateObject(nullptr, sphere.get()));
        DT_SetResponseClass(table.get(), objects.back().get(), 0);
        DT_AddObject(scene.get(), objects.back().get());
    }
    RunThreads(
        [&](int thread)
        {
            Random random(thread);
            for (int i = 0; i < 3000; ++i)
            {
                DT_Object* object = objects[thread * perThread + i % perThread].get();
                DT_SetPosition(object, Triple(random.Number(-5, 5), random.Number(-5, 5), random.Number(-5, 5)));
            }
        });

    std::uint32_t expected = 0;
    for (std::size_t i = 0; i < objects.size(); ++i)
    {
        for (std::size_t k = 0; k < i; ++k)
        {
            Triple points[2];
            expected += DT_GetClosestPair(objects[i].get(), objects[k].get(), 0, points[0], points[1]) == 0;
        }
    }
    EXPECT_GT(expected, 0u);
    EXPECT_EQ(DT_Test(scene.get(), table.get()), expected);
}

TEST(Threads, BuildShapesIndependently)
{
    RunThreads(
        [](int thread)
        {
            for (int i = 0; i < 20; ++i)
            {
                const Handle<DT_Shape> hull(DT_NewPolytope(nullptr));
                for (int k = 0; k < 200; ++k)
                    DT_Vertex(Triple(std::sin(k), std::cos(k), std::sin(0.1 * k) * (thread + 1)));
                DT_EndPolytope();
                const Handle<DT_Object> object(DT_CreateObject(nullptr, hull.get()));
                Triple low;
                Triple high;
                DT_GetBBox(object.get(), low, high);
                EXPECT_NEAR(high[2], thread + 1, 0.01 * (thread + 1));
            }
        });
}
