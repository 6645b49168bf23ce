#include "support/CheckerHost.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <algorithm>
#include <map>

using namespace host;

namespace
{

/// Balls and upright mills on the x axis, at the height of the mills' shafts, so that every gap is a difference.
class NaiveModel
{
public:
    enum class Kind
    {
        Nothing,
        Ball,
        Mill
    };
    struct Object
    {
        Kind kind = Kind::Nothing;
        bool enabled = true;
        double x = 0;
    };
    struct Pair
    {
        std::string first, second;
        double distance = 0;
        bool active = true;
        std::map<std::string, unsigned> ignored = {};
    };

    static constexpr double radius = 5;

    void Add(const std::string& id, Kind kind)
    {
        if (kind == Kind::Nothing)
        {
            objects[id];
            return Enable(id, true);
        }
        objects[id] = {kind};
        auto remade = RemovePairsOf(id);
        std::ranges::sort(remade);
        for (const auto& [first, second] : remade)
            AddPair(first, second, 0);
    }
    void Enable(const std::string& id, bool enable)
    {
        if (!objects.contains(id) || std::exchange(objects[id].enabled, enable) == enable)
            return;
        for (Pair& pair : pairs)
            if (pair.first == id || pair.second == id)
                pair.active = AreEnabled(pair);
    }
    void AddPair(const std::string& a, const std::string& b, double distance)
    {
        if (!Find(a, b) && objects[a].kind != Kind::Nothing && objects[b].kind != Kind::Nothing)
            pairs.push_back({a, b, distance});
        EnablePair(a, b, true);
    }
    void EnablePair(const std::string& a, const std::string& b, bool enable)
    {
        if (Pair* const pair = Find(a, b))
            pair->active = enable && AreEnabled(*pair);
    }
    std::vector<std::pair<std::string, std::string>> RemovePairsOf(const std::string& id)
    {
        std::vector<std::pair<std::string, std::string>> removed;
        std::erase_if(pairs,
                      [&](const Pair& pair) {
                          return (pair.first == id || pair.second == id) &&
                                 (removed.emplace_back(pair.first, pair.second), true);
                      });
        return removed;
    }
    Pair* Find(const std::string& a, const std::string& b)
    {
        const auto found = std::ranges::find_if(pairs, [&](const Pair& pair)
                                                { return std::minmax(pair.first, pair.second) == std::minmax(a, b); });
        return found == pairs.end() ? nullptr : &*found;
    }

    Events Check()
    {
        Events events;
        for (Pair& pair : pairs)
        {
            const auto isSilent = [&](const std::string& id)
            { return objects[id].kind == Kind::Mill && pair.ignored[id]; };
            if (!pair.active || isSilent(pair.first) || isSilent(pair.second))
                continue;
            const double gap = std::abs(objects[pair.first].x - objects[pair.second].x) - 2 * radius;
            if (gap < 0)
                events.push_back({pair.first, pair.second});
            else if (gap < pair.distance)
                events.push_back(Warning(pair.first, pair.second, pair.distance, 0));
        }
        return events;
    }

    std::map<std::string, Object> objects;
    std::vector<Pair> pairs;

private:
    bool AreEnabled(const Pair& pair) { return objects[pair.first].enabled && objects[pair.second].enabled; }
};

} // namespace

TEST(Bookkeeping, AgreesWithANaiveModelAfterAnySequenceOfCalls)
{
    using Kind = NaiveModel::Kind;
    Random random(1);
    Machine machine(0.01, {}, 0, false);
    NaiveModel model;
    const Tool mill = BareMill();
    const misc::kxAutoPointer ball(new cadcam::kxSphere<double>({0, 0, 30}, NaiveModel::radius));
    std::size_t eventCount = 0;

    for (int call = 0; call < GetCaseCount(20000); ++call)
    {
        const std::string a(1, char('a' + random.Integer(0, 5))), b(1, char('a' + random.Integer(0, 5)));
        const bool flag = random.Integer(0, 2) != 0;
        const double distance = 3 * random.Integer(0, 3); // gaps are 2 more than a multiple of 3
        NaiveModel::Pair* const pair = model.Find(a, b);
        const int choice = random.Integer(0, 199);
        if (choice < 20)
        {
            const Kind kind = choice < 2 ? Kind::Nothing : choice < 14 ? Kind::Ball : Kind::Mill;
            if (kind == Kind::Ball)
                machine.AddObject(a, ball);
            else
                machine.AddObject(a, kind == Kind::Mill ? mill : nullptr, 0.01);
            model.Add(a, kind);
        }
        else if (choice < 24)
        {
            machine.RemoveObject(a);
            model.RemovePairsOf(a);
            model.objects.erase(a);
        }
        else if (choice < 40)
        {
            machine.EnableObject(a, flag);
            model.Enable(a, flag);
        }
        else if (choice < 80 && (a == b || !model.objects.contains(a) || !model.objects.contains(b)))
        {
            EXPECT_CODE(machine.AddCollisionPair(a, b), 52);
        }
        else if (choice < 80)
        {
            machine.AddCollisionPair(a, b, distance);
            model.AddPair(a, b, distance);
        }
        else if (choice < 95)
        {
            machine.EnableCollisionPair(a, b, flag);
            model.EnablePair(a, b, flag);
        }
        else if (choice < 100)
        {
            machine.RemoveCollisionPair(a, b);
            if (pair)
                model.pairs.erase(model.pairs.begin() + (pair - model.pairs.data()));
        }
        else if (choice < 103)
        {
            const auto expected = model.RemovePairsOf(a);
            EXPECT_EQ(machine.RemoveCollisionPairsInvolvingGivenObject(a),
                      (std::list<std::pair<misc::kxstring, misc::kxstring>>(expected.begin(), expected.end())));
        }
        else if (choice < 120 && pair)
        {
            machine.SetSafetyDistances(a, b, std::vector{distance});
            pair->distance = distance;
        }
        else if (choice < 135 && pair)
        {
            pair->ignored = {{a, flag ? 0u : 15u}, {b, 0u}};
            machine.SetIgnoreObjectParts(a, b, pair->ignored[a], 0);
        }
        else if (choice == 199 && flag)
        {
            machine.Reset();
            model = {};
        }
        else
        {
            const int x = 3 * random.Integer(0, 8);
            machine.ObjectChanged(a, At(float(x), 0, 0));
            if (model.objects.contains(a))
                model.objects[a].x = x;
        }

        const Events expected = model.Check();
        ASSERT_EQ(machine.Check(), expected) << "after call " << call << " of choice " << choice;
        eventCount += expected.size();
        const bool isKnown = model.objects.contains(a);
        ASSERT_EQ(machine.IsObjectEnabled(a), isKnown && model.objects[a].enabled);
        ASSERT_EQ(machine.IsObjectAdded(a), isKnown && model.objects[a].kind != Kind::Nothing);
        if (machine.IsObjectAdded(a))
        {
            ASSERT_EQ(machine.IsTool(a), model.objects[a].kind == Kind::Mill);
            ASSERT_EQ(machine.IsMesh(a), model.objects[a].kind == Kind::Ball);
        }
    }
    EXPECT_GT(eventCount, 0u);
}

TEST(Bookkeeping, ResetKeepsSettingsAndRemembersTools)
{
    Machine machine(0.01, 2, false);
    machine.AddObject(L"T", Mill(), 0.01);
    machine.ObjectChanged(L"T", Matrix(decltype(Matrix::values){}));
    machine.Reset();
    EXPECT_TRUE(machine.IsTool(L"T"));
    EXPECT_FALSE(machine.IsObjectAdded(L"T"));

    machine.AddObject(L"T", Ball(1));
    machine.AddObject(L"b", Ball(1));
    machine.AddCollisionPair(L"T", L"b");
    EXPECT_TRUE(machine.IsMesh(L"T"));
    EXPECT_EQ(machine.CheckWith(L"b", At(3, 0, 0)), Events{Warning("T", "b", 2, -1)});
}
