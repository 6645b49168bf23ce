#include "cadcam/tools/revolved/DrillingTools.h"
#include "support/CheckerHost.h"
#include "support/Exceptions.h"
#include "support/Random.h"

#include <algorithm>
#include <map>
#include <optional>

using namespace host;

namespace
{

/// Balls, blocks, upright mills and counterbores on the x axis. All are equally wide, so every gap is a difference.
class NaiveModel
{
public:
    enum class Kind
    {
        Nothing,
        Ball,
        Block,
        Mill,
        Counterbore ///< which can't be swept
    };
    struct Object
    {
        Kind kind = Kind::Nothing;
        bool isSweepable = false;
        bool enabled = true;
        double x = 0;
        double from = 0; ///< where its last move began; a check ends it
        bool isFromGiven = false;
        bool isNew = true;    ///< until the next swept check
        bool isKnown = false; ///< where it stands: it was placed, or a swept check saw it
    };
    struct Pair
    {
        std::string first, second;
        double distance = 0;
        bool active = true;
        bool isSwept = false;
        bool isSweepExpected = false; ///< by the host, which is told when it can't be
        bool isNew = true;
        std::optional<bool> answer = {}; ///< of the last sweep, until something changes
        std::map<std::string, unsigned> ignored = {};
    };

    static constexpr double radius = 5;

    static bool IsTool(Kind kind) { return kind == Kind::Mill || kind == Kind::Counterbore; }

    /// Returns false and changes nothing when a pair that ought to be swept can't be.
    bool Add(const std::string& id, Kind kind)
    {
        const NaiveModel before = *this;
        const bool wasEmpty = objects[id].kind == Kind::Nothing;
        objects[id] = {kind, isDynamic && kind == Kind::Block};
        std::vector<Pair> remade;
        std::erase_if(pairs, [&](const Pair& pair) { return Joins(pair, id) && (remade.push_back(pair), true); });
        std::ranges::sort(remade, {}, [](const Pair& pair) { return std::pair(pair.first, pair.second); });
        for (const Pair& old : remade)
        {
            pairs.push_back(wasEmpty ? old : Pair{old.first, old.second});
            Pair& pair = pairs.back();
            pair.isNew = old.isNew;
            pair.answer.reset();
            pair.active = AreEnabled(pair);
            pair.isSweepExpected = old.isSweepExpected;
            if (!Sweep(pair, IsTool(kind)))
            {
                *this = before;
                return false;
            }
        }
        return true;
    }
    void Enable(const std::string& id, bool enable)
    {
        if (!objects.contains(id) || std::exchange(objects[id].enabled, enable) == enable)
            return;
        for (Pair& pair : pairs)
            if (Joins(pair, id))
                pair.active = AreEnabled(pair);
    }
    bool AddPair(const std::string& a, const std::string& b, double distance)
    {
        if (!Find(a, b))
        {
            pairs.push_back({a, b, distance});
            if (!Sweep(pairs.back(), true))
            {
                pairs.pop_back();
                return false;
            }
        }
        EnablePair(a, b, true);
        return true;
    }
    void EnablePair(const std::string& a, const std::string& b, bool enable)
    {
        if (Pair* const pair = Find(a, b))
            pair->active = enable && AreEnabled(*pair);
    }
    std::vector<std::pair<std::string, std::string>> RemovePairsOf(const std::string& id)
    {
        std::vector<std::pair<std::string, std::string>> removed;
        std::erase_if(pairs, [&](const Pair& pair)
                      { return Joins(pair, id) && (removed.emplace_back(pair.first, pair.second), true); });
        return removed;
    }
    Pair* Find(const std::string& a, const std::string& b)
    {
        const auto found = std::ranges::find_if(pairs, [&](const Pair& pair)
                                                { return std::minmax(pair.first, pair.second) == std::minmax(a, b); });
        return found == pairs.end() ? nullptr : &*found;
    }
    void Move(const std::string& id, std::optional<double> from, double to)
    {
        if (!objects.contains(id))
            return;
        Object& object = objects[id];
        object.from = from ? *from : object.isKnown && !object.isNew ? object.x : to;
        object.isKnown = true;
        object.isFromGiven = from.has_value();
        object.x = to;
        for (Pair& pair : pairs)
            if (Joins(pair, id))
                pair.answer.reset();
    }

    Events Check(bool atRest)
    {
        Events events;
        for (Pair& pair : pairs)
        {
            const auto isSilent = [&](const std::string& id)
            { return objects[id].kind == Kind::Nothing || (IsTool(objects[id].kind) && pair.ignored[id]); };
            if (!pair.active || isSilent(pair.first) || isSilent(pair.second))
                continue;
            if (!pair.isSwept || atRest)
            {
                const double gap = GetGap(pair, 1);
                if (gap < 0)
                    events.push_back({pair.first, pair.second});
                else if (gap < pair.distance)
                    events.push_back(Warning(pair.first, pair.second, pair.distance, 0));
            }
            else if (pair.answer)
            {
                if (*pair.answer)
                    events.push_back({pair.first, pair.second});
            }
            else
            {
                double gap = GetGap(pair, 1);
                for (double time = 0; time < 1; time += 0.01)
                    gap = std::min(gap, GetGap(pair, time));
                pair.answer = gap < 0;
                if (gap < 0)
                    events.push_back({pair.first, pair.second, true, tolerance, 0, 1});
                else if (gap < pair.distance)
                    events.push_back(Warning(pair.first, pair.second, pair.distance, -1));
            }
        }
        if (!atRest)
        {
            for (auto& [id, object] : objects)
            {
                object.from = object.x;
                object.isNew = false;
                object.isKnown = object.isKnown || object.enabled;
            }
            for (Pair& pair : pairs)
                pair.isNew = false;
        }
        return events;
    }

    static constexpr double tolerance = 0.01;
    bool isDynamic = false;
    std::map<std::string, Object> objects;
    std::vector<Pair> pairs;

private:
    static bool Joins(const Pair& pair, const std::string& id) { return pair.first == id || pair.second == id; }
    bool AreEnabled(const Pair& pair) { return objects[pair.first].enabled && objects[pair.second].enabled; }
    /// Decides how a pair that is made or remade will be checked. Returns false when the host has to be told.
    bool Sweep(Pair& pair, bool isPairOrToolNew)
    {
        const Object &a = objects[pair.first], &b = objects[pair.second];
        const bool isWanted = isDynamic && ((IsTool(a.kind) && b.isSweepable) || (IsTool(b.kind) && a.isSweepable));
        pair.isSwept = isWanted && a.kind != Kind::Counterbore && b.kind != Kind::Counterbore;
        if (isWanted && !pair.isSwept && (isPairOrToolNew || pair.isSweepExpected))
            return false;
        if (a.kind != Kind::Nothing && b.kind != Kind::Nothing)
            pair.isSweepExpected = pair.isSwept;
        else if (isPairOrToolNew)
            pair.isSweepExpected = isDynamic;
        return true;
    }
    /// At a time between 0 and 1. New pairs stand still, and those of a new tool unless the host says where from.
    double GetGap(const Pair& pair, double time)
    {
        const Object &a = objects[pair.first], &b = objects[pair.second];
        const bool isToolNew = (IsTool(a.kind) ? a : b).isNew;
        const auto getPlace = [&](const Object& object)
        {
            const bool stands = pair.isNew || (isToolNew && !object.isFromGiven);
            return stands ? object.x : object.from + (object.x - object.from) * time;
        };
        return std::abs(getPlace(a) - getPlace(b)) - 2 * radius;
    }
};

class Bookkeeping : public testing::TestWithParam<bool>
{
};

} // namespace

INSTANTIATE_TEST_SUITE_P(AtRestAndSwept, Bookkeeping, testing::Bool());

TEST_P(Bookkeeping, AgreesWithANaiveModelAfterAnySequenceOfCalls)
{
    using Kind = NaiveModel::Kind;
    Random random(1);
    Machine machine(NaiveModel::tolerance, {}, GetParam(), GetParam(), 0, false);
    NaiveModel model;
    model.isDynamic = GetParam();
    const Tool mill = BareMill();
    const Tool counterbore(new cadcam::kxCntrBore(10, cadcam::kxHolderDefinition<double>(metric), 40, 20,
                                                  cadcam::kxArborDefinition<double>(metric), metric));
    const misc::kxAutoPointer ball(new cadcam::kxSphere<double>({0, 0, 30}, NaiveModel::radius));
    const Mesh block = Block({-5, -20, 10}, {5, 20, 30});
    std::size_t eventCount = 0;

    for (int call = 0; call < GetCaseCount(20000); ++call)
    {
        const std::string a(1, char('a' + random.Integer(0, 5))), b(1, char('a' + random.Integer(0, 5)));
        const bool flag = random.Integer(0, 2) != 0;
        const double distance = 3 * random.Integer(0, 3); // gaps are 2 more than a multiple of 3
        NaiveModel::Pair* const pair = model.Find(a, b);
        const int choice = random.Integer(0, 239);
        const auto enable = [&](bool isOn)
        {
            machine.EnableObject(a, isOn);
            model.Enable(a, isOn);
        };
        const auto place = [&]
        {
            const int to = 3 * random.Integer(0, 16);
            machine.ObjectChanged(a, At(float(to), 0, 0));
            model.Move(a, {}, to);
        };
        if (choice < 20)
        {
            constexpr std::array kinds{Kind::Nothing, Kind::Ball, Kind::Block, Kind::Mill, Kind::Counterbore};
            const Kind kind = kinds[choice / 4];
            const auto add = [&]
            {
                if (kind == Kind::Ball)
                    machine.AddObject(a, flag ? ball : nullptr);
                else if (kind == Kind::Block)
                    machine.AddObject(a, flag ? block : nullptr);
                else
                    machine.AddObject(a,
                                      kind == Kind::Nothing ? nullptr
                                      : kind == Kind::Mill  ? mill
                                                            : counterbore,
                                      0.01);
            };
            if (model.Add(a, flag || NaiveModel::IsTool(kind) ? kind : Kind::Nothing))
                add();
            else
                EXPECT_THROW(add(), misc::kxException);
            if (random.Flip())
                enable(false); // in the magazine
        }
        else if (choice < 22)
        {
            machine.RemoveObject(a);
            model.RemovePairsOf(a);
            model.objects.erase(a);
        }
        else if (choice < 30)
        {
            enable(flag);
        }
        else if (choice < 60 && (a == b || !model.objects.contains(a) || !model.objects.contains(b)))
        {
            EXPECT_CODE(machine.AddCollisionPair(a, b), 52);
        }
        else if (choice < 60)
        {
            if (model.AddPair(a, b, distance))
                machine.AddCollisionPair(a, b, distance);
            else
                EXPECT_THROW(machine.AddCollisionPair(a, b, distance), misc::kxException);
        }
        else if (choice < 75)
        {
            machine.EnableCollisionPair(a, b, flag);
            model.EnablePair(a, b, flag);
        }
        else if (choice < 80)
        {
            machine.RemoveCollisionPair(a, b);
            if (pair)
                model.pairs.erase(model.pairs.begin() + (pair - model.pairs.data()));
        }
        else if (choice < 82)
        {
            const auto expected = model.RemovePairsOf(a);
            EXPECT_EQ(machine.RemoveCollisionPairsInvolvingGivenObject(a),
                      (std::list<std::pair<misc::kxstring, misc::kxstring>>(expected.begin(), expected.end())));
        }
        else if (choice < 100 && pair)
        {
            machine.SetSafetyDistances(a, b, std::vector{distance});
            pair->distance = distance;
            pair->answer.reset();
        }
        else if (choice < 115 && pair)
        {
            pair->ignored = {{a, flag ? 0u : 15u}, {b, 0u}};
            pair->answer.reset();
            machine.SetIgnoreObjectParts(a, b, pair->ignored[a], 0);
        }
        else if (choice < 118 && GetParam())
        {
            machine.SetDynamicCollisionEnabled(flag);
            model.isDynamic = flag;
        }
        else if (choice == 199 && flag)
        {
            machine.Reset();
            model.objects.clear();
            model.pairs.clear();
        }
        else if (choice < 130)
        {
            const int from = 3 * random.Integer(0, 16), to = 3 * random.Integer(0, 16);
            machine.ObjectChanged(a, At(float(from), 0, 0), At(float(to), 0, 0));
            model.Move(a, from, to);
        }
        else
        {
            if (choice >= 200)
                enable(true);
            place();
        }

        if (const int check = random.Integer(0, 3); check != 0)
        {
            const Events expected = model.Check(check == 1);
            ASSERT_EQ(machine.Check(check == 1), expected) << "after call " << call << " of choice " << choice;
            eventCount += expected.size();
        }
        const bool isKnown = model.objects.contains(a);
        ASSERT_EQ(machine.IsObjectEnabled(a), isKnown && model.objects[a].enabled);
        ASSERT_EQ(machine.IsObjectAdded(a), isKnown && model.objects[a].kind != Kind::Nothing);
        if (isKnown)
        {
            ASSERT_EQ(machine.IsTool(a), NaiveModel::IsTool(model.objects[a].kind));
            ASSERT_EQ(machine.IsMesh(a), !NaiveModel::IsTool(model.objects[a].kind));
        }
    }
    EXPECT_GT(eventCount, 0u);
}

TEST(Reset, KeepsSettingsAndRemembersTools)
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
