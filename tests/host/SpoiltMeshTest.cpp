/*
 * Checks that a vertex out of all bounds doesn't change the checker's answers: two machines with
 * the same hills, but needles of different height, must agree on the same random tool positions,
 * both with and without sweeping.
 */
#include "support/CheckerHost.h"
#include "support/Random.h"

#include <gtest/gtest.h>

using namespace host;

TEST(SpoiltMesh, AnswersAsIfItsFarVertexWereNear)
{
    // A needle that rises from the hills, to a height of 50 m or out of all bounds.
    const auto makeHills = [](float height)
    {
        const Mesh hills = Waves(60, 2000);
        // Taken before the corners are added, so the needle's triangle refers to first, first + 1
        // and first + 2.
        const auto first = std::uint32_t(hills->GetPoints().size());
        for (const Checker::Point& corner : {Checker::Point(0, 0, 0), Checker::Point(0, 1, 0)})
            hills->ChangePoints().emplace_back(corner);
        hills->ChangePoints().emplace_back(0, 0, height);
        hills->ChangeTriangles().push_back({{first, first + 1, first + 2}});
        return hills;
    };
    for (const bool isSwept : {false, true})
    {
        Machine usual(0.01, {}, isSwept, isSwept, 0, false), spoilt(0.01, {}, isSwept, isSwept, 0, false);
        for (Machine* machine : {&usual, &spoilt})
        {
            machine->AddObject(L"T", BareMill(), 0.01);
            machine->AddObject(L"hills", makeHills(machine == &usual ? 5e4f : 1e11f));
            machine->AddCollisionPair(L"T", L"hills");
        }
        Random random(1);
        std::size_t hits = 0;
        for (int i = 0; i < 200; ++i)
        {
            const Matrix place = At(float(random.Number(-20, 20)), float(random.Number(-20, 20)), 30);
            const bool isHit = !usual.CheckWith(L"T", place).empty();
            hits += isHit;
            ASSERT_EQ(!spoilt.CheckWith(L"T", place).empty(), isHit) << i;
        }
        // Both bounds keep the comparison meaningful: some of the 200 places must hit, and more
        // than half must miss.
        EXPECT_GT(hits, 5u);
        EXPECT_LT(hits, 100u);
    }
}
