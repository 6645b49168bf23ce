/*
 * Tests which pairs a scene finds, in what order it reports them and which responses of a table
 * get called. The fixture owns one shape, a table, a scene and the objects; Add puts a sphere into
 * the scene and Named makes the client data of a response. When a pair meets, Protocol appends the
 * name of the response and both clients to one string, which TakeProtocol hands out and empties.
 * Tests compare that string, or the number that DT_Test returns, with what the positions and
 * classes call for.
 */
#include "Bodies.h"

#include <gtest/gtest.h>

namespace
{

/// Unit spheres in a scene, named by their clients, with every call of a response in a protocol.
class Spheres : public testing::Test
{
protected:
    // What a response gets as its client data. The callbacks are static, so the pointer to the
    // fixture is their only way to the protocol.
    struct Response
    {
        Spheres* test;
        char name;
        std::int32_t answer;
    };

    // The name itself serves as client pointer and isn't copied here, so it has to outlive the
    // object; string literals do. Objects stay in m_objects in the order of their creation.
    DT_Object* Add(const char* name, const Triple& position)
    {
        m_objects.emplace_back(DT_CreateObject(const_cast<char*>(name), m_sphere.get()));
        DT_SetPosition(m_objects.back().get(), position);
        DT_AddObject(m_scene.get(), m_objects.back().get());
        return m_objects.back().get();
    }
    // The class is given in m_table only; another table needs its own call.
    DT_Object* Add(const char* name, const Triple& position, std::uint32_t responseClass)
    {
        DT_Object* object = Add(name, position);
        DT_SetResponseClass(m_table.get(), object, responseClass);
        return object;
    }
    /// A response that enters its name and the two clients.
    void* Named(char name, std::int32_t answer = 0)
    {
        // Held by pointer, so that the address given to the table stays good when the vector
        // grows.
        m_responses.push_back(std::make_unique<Response>(Response{this, name, answer}));
        return m_responses.back().get();
    }
    // An entry such as "r:ba " means response r with b as the first client. Both clients must be
    // strings, while the record isn't read and may be null.
    static std::int32_t Protocol(void* response, void* client1, void* client2, const DT_CollisionRecord*)
    {
        const auto& called = *static_cast<Response*>(response);
        called.test->m_protocol +=
            std::string(1, called.name) + ":" + static_cast<char*>(client1) + static_cast<char*>(client2) + " ";
        return called.answer;
    }
    // Does the same under another address, so that removing a response by its function can tell
    // the two apart.
    static std::int32_t OtherProtocol(void* response, void* client1, void* client2, const DT_CollisionRecord* record)
    {
        return Protocol(response, client1, client2, record);
    }

    std::uint32_t Test() { return DT_Test(m_scene.get(), m_table.get()); }
    // Empties the string as well, so the next comparison sees only the calls made since.
    std::string TakeProtocol() { return std::exchange(m_protocol, {}); }

    // Members are destroyed from the last to the first, so the objects go before the scene, the
    // table and the shape they were used with.
    Handle<DT_Shape> m_sphere{DT_NewSphere(1)};
    Handle<DT_RespTable> m_table{DT_CreateRespTable()};
    Handle<DT_Scene> m_scene{DT_CreateScene()};
    std::vector<Handle<DT_Object>> m_objects;
    std::vector<std::unique_ptr<Response>> m_responses;
    std::string m_protocol;
};

} // namespace

TEST_F(Spheres, MeetWithinTheSafetyDistance)
{
    const std::uint32_t all = DT_GenResponseClass(m_table.get());
    DT_AddPairResponse(m_table.get(), all, all, Protocol, DT_RESPONSE_SIMPLE, Named('r'));
    Add("a", {0, 0, 0}, all);
    // The radii are 1, which leaves a gap of 0.5: inside a safety distance of 1, outside one of
    // 0.4.
    DT_Object* b = Add("b", {2.5, 0, 0}, all);
    EXPECT_EQ(Test(), 0u);
    DT_SetSafetyDistance(m_scene.get(), Triple(1, 1, 1));
    EXPECT_EQ(Test(), 1u);
    DT_SetSafetyDistance(m_scene.get(), Triple(0.4, 0.4, 0.4));
    EXPECT_EQ(Test(), 0u);
    // The gap lies along x, so the other axes needn't contribute.
    DT_SetSafetyDistance(m_scene.get(), Triple(1, 0, 0));
    EXPECT_EQ(Test(), 1u);
    DT_SetSafetyDistance(m_scene.get(), Triple(-1, 1, 1));
    EXPECT_EQ(Test(), 0u) << "a negative distance is none";

    // The distance counts in the frame of the first object, also when that is turned or scaled.
    DT_SetSafetyDistance(m_scene.get(), Triple(1, 0, 0));
    // Needs no unit length. It turns about z, so the x axis of the first sphere, the only one with
    // a distance, now points along the y axis of the world.
    const double quarterTurn[4] = {0, 0, 1, 1};
    DT_SetOrientation(m_objects[0].get(), quarterTurn);
    EXPECT_EQ(Test(), 0u);
    DT_SetPosition(b, Triple(0, 2.9, 0));
    EXPECT_EQ(Test(), 1u);
    DT_SetSafetyDistance(m_scene.get(), Triple(1, 1, 1));
    // The distance grows with the object: 3 * (1 + 1) + 1 = 7 is the limit, between the two
    // positions tried. Unscaled it would be 5.
    DT_SetScaling(m_objects[0].get(), Triple(3, 3, 3));
    DT_SetPosition(b, Triple(0, 6.9, 0));
    EXPECT_EQ(Test(), 1u);
    DT_SetPosition(b, Triple(0, 7.1, 0));
    EXPECT_EQ(Test(), 0u);
}

// Moves, adds, removes and replaces spheres at random and compares the number of meetings with a
// count over all pairs. What the scene remembers from earlier tests must never make it miss a pair
// or keep a stale one.
TEST_F(Spheres, AreAllFoundWhereverTheyMove)
{
    Random random(14);
    const std::uint32_t all = DT_GenResponseClass(m_table.get());
    DT_AddDefaultResponse(m_table.get(), Ignore, DT_RESPONSE_SIMPLE, nullptr);
    // Has no responses, so a test with it has no pair to look at.
    const Handle<DT_RespTable> otherTable(DT_CreateRespTable());
    std::vector<Triple> positions(30);
    std::vector<bool> inScene(30, true);
    double safetyDistance = 0;
    for (const Triple& position : positions)
        Add("", position, all);
    for (int i = 0; i < 2000 && !HasFailure(); ++i)
    {
        const int which = random.Integer(0, 29);
        // Small steps mostly keep neighbours together, large ones can cross much of the space at
        // once.
        const double range = random.Flip() ? 0.5 : 6;
        for (double& value : positions[which].values)
            value = std::clamp(value + random.Number(-range, range), -6.0, 6.0);
        // Also moves spheres that are out of the scene at the moment; they have to be found at the
        // new place once they return.
        DT_SetPosition(m_objects[which].get(), positions[which]);
        if (random.Integer(0, 9) == 0)
        {
            (inScene[which] ? DT_RemoveObject : DT_AddObject)(m_scene.get(), m_objects[which].get());
            inScene[which] = !inScene[which];
        }
        if (random.Integer(0, 9) == 0)
        {
            // A new object takes the place of one that is destroyed where it is.
            m_objects[which].reset(DT_CreateObject(nullptr, m_sphere.get()));
            DT_SetPosition(m_objects[which].get(), positions[which]);
            DT_SetResponseClass(m_table.get(), m_objects[which].get(), all);
            inScene[which] = false;
        }
        if (random.Integer(0, 9) == 0)
        {
            safetyDistance = random.Number(0, 1);
            DT_SetSafetyDistance(m_scene.get(), Triple(safetyDistance, safetyDistance, safetyDistance));
        }
        // Tests that look at no pair or not at all of them leave the rest for the next one.
        switch (random.Integer(0, 3))
        {
        // Skips the comparison, so several changes pile up before the next full test.
        case 0:
            continue;
        case 1:
            DT_Test(m_scene.get(), otherTable.get());
            continue;
        default:
            break;
        }
        std::uint32_t expected = 0;
        for (int a = 0; a < 30; ++a)
        {
            for (int b = 0; b < a; ++b)
            {
                const model::Vector between = model::Vector(positions[a]) - model::Vector(positions[b]);
                // Two radii of 1 plus the safety distance. It is equal on all three axes, so the
                // length between the centres decides.
                expected += inScene[a] && inScene[b] && Length(between) <= 2 + safetyDistance;
            }
        }
        EXPECT_EQ(Test(), expected);
    }
}

TEST_F(Spheres, AreTestedInTheOrderOfTheirCreation)
{
    const std::uint32_t low = DT_GenResponseClass(m_table.get());
    const std::uint32_t high = DT_GenResponseClass(m_table.get());
    // Answers 1 rather than 0, which is what lets early out stop at the first pair below.
    DT_AddDefaultResponse(m_table.get(), Protocol, DT_RESPONSE_SIMPLE, Named('r', 1));
    DT_Object* a = Add("a", {0, 0, 0}, high);
    Add("b", {1, 0, 0}, low);
    Add("c", {1, 1, 0}, high);
    // Goes out and in again, so the order of adding is now b, c, a while that of creation is still
    // a, b, c.
    DT_RemoveObject(m_scene.get(), a);
    DT_AddObject(m_scene.get(), a);
    EXPECT_EQ(Test(), 3u);
    // The smaller class first; of equal classes the object created later.
    EXPECT_EQ(TakeProtocol(), "r:ba r:ca r:bc ");

    DT_EnableEarlyOut(m_scene.get());
    EXPECT_EQ(Test(), 1u);
    DT_DisableEarlyOut(m_scene.get());
    EXPECT_EQ(Test(), 3u);

    // Adding it a second time makes no second entry to be removed: one removal would be too few
    // only if adds were counted.
    DT_AddObject(m_scene.get(), a);
    DT_RemoveObject(m_scene.get(), a);
    EXPECT_EQ(Test(), 3u) << "added twice, removed once";
    DT_RemoveObject(m_scene.get(), a);
    EXPECT_EQ(Test(), 1u);
    DT_RemoveObject(m_scene.get(), a);
    EXPECT_EQ(Test(), 1u);
}

TEST_F(Spheres, CallTheResponsesOfTheirClasses)
{
    DT_AddDefaultResponse(m_table.get(), Protocol, DT_RESPONSE_SIMPLE, Named('d'));
    std::uint32_t classes[4];
    for (std::uint32_t& responseClass : classes)
        responseClass = DT_GenResponseClass(m_table.get());
    DT_AddClassResponse(m_table.get(), classes[2], OtherProtocol, DT_RESPONSE_SIMPLE, Named('c'));
    DT_AddPairResponse(m_table.get(), classes[3], classes[1], Protocol, DT_RESPONSE_SIMPLE, Named('p'));
    // A response of this kind is never called, so no n may turn up for the pair of 1 and 0.
    DT_AddPairResponse(m_table.get(), classes[0], classes[1], Protocol, DT_RESPONSE_NONE, Named('n'));

    // Far from each other: each pair is called by hand.
    DT_Object* objects[4];
    const char* names[] = {"0", "1", "2", "3"};
    for (int i = 0; i < 4; ++i)
        objects[i] = Add(names[i], {10.0 * i, 0, 0}, classes[i]);
    // Calls each pair once, the later object first. The clients appear in the order passed here,
    // not sorted by class.
    const auto callAll = [&]
    {
        for (int i = 0; i < 4; ++i)
        {
            for (int k = 0; k < i; ++k)
                DT_CallResponse(m_table.get(), objects[i], objects[k], nullptr);
        }
        return TakeProtocol();
    };
    // For one pair the default response comes first, then that of the class, then that of the
    // pair, as in "d:31 p:31".
    EXPECT_EQ(callAll(), "d:10 d:20 c:20 d:21 c:21 d:30 d:31 p:31 d:32 c:32 ");
    DT_RemoveClassResponse(m_table.get(), classes[2], OtherProtocol);
    DT_RemoveDefaultResponse(m_table.get(), Protocol);
    EXPECT_EQ(callAll(), "p:31 ");
    // Names the classes the other way round than when the response was added; the pair has no
    // order.
    DT_RemovePairResponse(m_table.get(), classes[1], classes[3], Protocol);
    EXPECT_EQ(callAll(), "");

    // The first one that doesn't answer 0 ends the list.
    DT_AddDefaultResponse(m_table.get(), Protocol, DT_RESPONSE_SIMPLE, Named('x', 5));
    DT_AddDefaultResponse(m_table.get(), Protocol, DT_RESPONSE_SIMPLE, Named('y'));
    // Without a class an object gets no response, not even the default one, so the pairs with 3
    // vanish.
    DT_ClearResponseClass(m_table.get(), objects[3]);
    EXPECT_EQ(callAll(), "x:10 x:20 x:21 ");
}

TEST_F(Spheres, MeetInEveryTableByItsOwnClasses)
{
    // The same pair in two tables that order it the other way round.
    const Handle<DT_RespTable> other(DT_CreateRespTable());
    for (DT_RespTable* table : {m_table.get(), other.get()})
    {
        // Makes classes 0 and 1 in each table; the numbers are used directly below.
        DT_GenResponseClass(table);
        DT_GenResponseClass(table);
        DT_AddDefaultResponse(table, Protocol, DT_RESPONSE_WITNESSED, Named('r'));
    }
    DT_Object* a = Add("a", {0, 0, 0}, 0);
    DT_Object* b = Add("b", {1, 0, 0}, 1);
    DT_SetResponseClass(other.get(), a, 1);
    DT_SetResponseClass(other.get(), b, 0);
    EXPECT_EQ(Test(), 1u);
    // Nothing has moved since the last test, yet the pair must now come with b first, because b
    // has the smaller class in this table.
    EXPECT_EQ(DT_Test(m_scene.get(), other.get()), 1u);
    EXPECT_EQ(TakeProtocol(), "r:ab r:ba ");
}
