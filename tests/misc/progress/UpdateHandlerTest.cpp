/*
 * Reports progress through nested operations and checks what reaches a recording handler. Each
 * executant maps its own progress from 0 to 1 into an interval of its parent, up to the root,
 * where it becomes a percentage. The fixture chains recorder, tree, manager and root executant,
 * and a child stays in the tree while its pointer is held. Tests therefore keep a child in a
 * variable when it must go on running, and drop it at once when it need not.
 */
#include "misc/progress/RareCallStatistics.h"
#include "misc/progress/kxUpdateHandlerExecutant.h"
#include "support/Exceptions.h"

#include <algorithm>
#include <cmath>
#include <thread>

using namespace interact;
using misc::kxAutoPointer;

namespace
{

// Keeps what it is told in order of arrival, without a lock of its own. Tests set the cancel flag
// to play a user who stops the operation.
struct Recorder : kxUpdateHandlerInterface
{
    void OnOperation(const OperationMessage& message, bool) override { messages.push_back(message); }
    void OnProgress(double percent) override { progress.push_back(percent); }
    bool IsCancel() override { return cancel; }
    void OnObjectType(int type) override { types.push_back(type); }

    std::vector<OperationMessage> messages;
    std::vector<double> progress;
    std::vector<int> types;
    bool cancel = false;
};

class UpdateHandler : public testing::Test
{
protected:
    /// The overall progress that reaches the handler, in hundredths of a percent.
    std::vector<int> TakeProgress()
    {
        std::vector<int> rounded;
        // Nested intervals give inexact products, so the value is rounded rather than cut off
        // before it is compared as an integer.
        for (const double percent : recorder->progress)
            rounded.push_back(static_cast<int>(std::lround(percent * 100)));
        // Emptying the list lets a later call return just what has arrived since this one.
        recorder->progress.clear();
        return rounded;
    }

    // The order of these four members matters: each initializer uses the one before it.
    kxAutoPointer<Recorder> recorder{new Recorder};
    kxAutoPointer<kxUpdateHandlerOperationTree> tree{new kxUpdateHandlerOperationTree(recorder)};
    kxUpdateHandlerManager manager{tree};
    kxUpdateHandlerExecutant& root = manager.GetRootExecutant();
};

using Progress = std::vector<int>;

} // namespace

TEST_F(UpdateHandler, MapsAStepIntoTheWhole)
{
    const auto a = root.CreateChild(L"A", 0, 0.5, 1);
    // B covers 0.3 to 0.6 of A, which itself covers 0.5 to 1, so B spans 0.65 to 0.8 of the whole.
    // Its middle is 0.725, or 72.5 percent.
    const auto b = a->CreateChild(L"B", 0, 0.3, 0.6);
    b->SetProgress(0.5);
    EXPECT_EQ(TakeProgress(), Progress{7250});
    // Neither name was registered, so no operation message goes out beside the progress.
    EXPECT_TRUE(recorder->messages.empty());
}

TEST_F(UpdateHandler, PassesHundredthsOn)
{
    const auto child = root.CreateChild(L"child", 0, 0, 1);
    // A child passes a value on when it is at least one percent beyond the last one passed. Of
    // these, 0.01, 0.5 and 1.0 get through; 0.005 and 0.015 are too close, 0.4 goes back and the
    // second 1.0 repeats.
    for (const double progress : {0.0, 0.005, 0.01, 0.015, 0.5, 0.4, 0.505, 1.0, 1.0})
        child->SetProgress(progress);
    EXPECT_EQ(TakeProgress(), (Progress{100, 5000, 10000}));

    // The root drops the small step to 0.005 and the negative value, but lets a repeated 0.3 and
    // the return to 0.2 through.
    for (const double progress : {0.0, 0.005, -1.0, 0.3, 0.3, 0.2})
        root.SetProgress(progress);
    EXPECT_EQ(TakeProgress(), (Progress{0, 3000, 3000, 2000})) << "the root repeats and goes back";
}

TEST_F(UpdateHandler, RegisteredOperationsSendMessages)
{
    manager.GetRegistry().Register(L"mesh", 7, 9);
    // The name alone makes a duplicate, even if the two numbers differ.
    EXPECT_MESSAGE(manager.GetRegistry().Register(L"mesh", 1, 1), L"Found duplicated operation in update handler tree");

    const auto outer = root.CreateChild(L"outer", 0, 0.5, 1);
    const auto mesh = outer->CreateChild(L"mesh", 4, 0, 0.5);
    mesh->NextObject();
    // Half of part is a quarter of mesh, hence the 25 percent in the message. Mesh covers 0.5 to
    // 0.75 of the whole, so the overall progress is 0.5 + 0.25 * 0.25 = 0.5625.
    mesh->CreateChild(L"part", 0, 0, 0.5)->SetProgress(0.5);

    // Part is not registered itself; the message describes mesh, its nearest registered ancestor.
    ASSERT_EQ(recorder->messages.size(), 1u);
    const OperationMessage& message = recorder->messages.front();
    EXPECT_EQ(message.objectType, 7u);
    EXPECT_EQ(message.operation, 9u);
    EXPECT_EQ(message.objectCount, 4u);
    // Counting starts at 1, so one NextObject leads to the second object.
    EXPECT_EQ(message.currentObject, 2u);
    EXPECT_EQ(message.percent, 25);
    EXPECT_EQ(TakeProgress(), Progress{5625});
}

TEST_F(UpdateHandler, ACancelUnwindsTheOperation)
{
    const auto child = root.CreateChild(L"child", 0, 0, 1);
    EXPECT_FALSE(child->IsCancel());
    recorder->cancel = true;
    EXPECT_CODE(child->IsCancel(), 6000);
    // A step too small to be passed on still asks for a cancel and throws.
    EXPECT_CODE(child->SetProgress(0.001), 6000);
    recorder->cancel = false;
    // The executant holds no cancelled state: once the flag is withdrawn, the same child goes on
    // reporting.
    child->SetProgress(0.5);
    EXPECT_EQ(TakeProgress(), Progress{5000});
}

TEST_F(UpdateHandler, RefusesIntervalsOutsideTheWhole)
{
    // Rounding errors of about a millionth are tolerated at both borders and between start and
    // end, and an empty interval is allowed.
    const double good[][2] = {{-1e-6, 1.000001}, {0.6, 0.5999995}, {1, 1}};
    // Errors of 1e-5 are already too large. NaN needs care, since each ordering comparison with it
    // is false, and a test for values out of range would let it pass.
    const double bad[][2] = {{0.6, 0.59}, {-1e-5, 1}, {0, 1.00001}, {std::nan(""), 1}};
    for (const auto& [start, end] : good)
        EXPECT_NO_THROW(root.CreateChild(L"", 0, start, end)) << start;
    for (const auto& [start, end] : bad)
        EXPECT_MESSAGE(root.CreateChild(L"", 0, start, end), L"Invalid values for start and end of progress interval!");
    EXPECT_TRUE(tree->GetRoot()->IsLeaf()) << "refused and finished operations leave the tree";
}

TEST_F(UpdateHandler, CountsObjectsUpToTheLast)
{
    const auto child = root.CreateChild(L"child", 5, 0, 1);
    // Nine steps from object 1 would lead to 10, but the count stops at the fifth and last object.
    for (int i = 0; i < 9; ++i)
        child->NextObject();
    EXPECT_EQ(child->GetCurrentObject(), 5u);
    child->SetCurrentObject(2);
    // A number beyond the count is ignored, not cut down to 5, so the 2 set before remains.
    child->SetCurrentObject(9);
    EXPECT_EQ(child->GetCurrentObject(), 2u);

    child->AddObjectType(3);
    // A type already reported is not sent to the handler a second time.
    child->AddObjectType(3);
    child->AddObjectType(4);
    EXPECT_EQ(recorder->types, (std::vector<int>{3, 4}));
}

TEST_F(UpdateHandler, TheTreeHoldsRunningOperations)
{
    const auto first = root.CreateChild(L"first", 0, 0, 1);
    // The operation is added beside the running child, directly under the root, not below that
    // child.
    tree->BeginOperation(L"second");
    EXPECT_EQ(tree->GetRoot()->GetChildNames(), (std::vector<misc::kxstring>{L"first", L"second"}));
    tree->EndOperation();
    // This call has no BeginOperation left to match and must not remove the child, which still
    // belongs to its executant.
    tree->EndOperation();
    EXPECT_EQ(tree->GetRoot()->GetChildNames(), std::vector<misc::kxstring>{L"first"});
}

TEST_F(UpdateHandler, WorksWithoutAHandler)
{
    const auto none = CreateChildHandler(nullptr, L"child", 0, 0, 1);
    EXPECT_FALSE(none);
    // An empty handler is accepted and nothing is reported, so callers need no check of their own.
    SetHandlerProgress(none, 0.5);

    const kxAutoPointer<kxUpdateHandlerExecutant> some(new kxUpdateHandlerExecutant(root));
    SetHandlerProgress(CreateChildHandler(some, L"child", 0, 0.5, 1), 0.5);
    EXPECT_EQ(TakeProgress(), Progress{7500});
}

TEST_F(UpdateHandler, ThreadsShareAnExecutant)
{
    // Four threads make 400 steps from object 1, which ends at 401 and stays below the limit of
    // 1000.
    const auto child = root.CreateChild(L"child", 1000, 0, 1);
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back(
            [&]
            {
                for (int i = 1; i <= 100; ++i)
                {
                    // All steps cover the same whole, so a slower thread reports values that
                    // others have already passed. These must be dropped for the recorded progress
                    // to stay sorted.
                    const auto step = child->CreateChild(L"step", 0, 0, 1);
                    step->SetProgress(i / 100.0);
                    child->NextObject();
                }
            });
    // Destroying the threads joins them, so the recorder is read after the last call to it.
    threads.clear();
    EXPECT_EQ(child->GetCurrentObject(), 401u);
    EXPECT_TRUE(std::is_sorted(recorder->progress.begin(), recorder->progress.end()));
    EXPECT_EQ(TakeProgress().back(), 10000);
}

TEST(UpdateHandlerManager, EachThreadHasItsOwnData)
{
    auto& data = kxUpdateHandlerManager::GetStaticData();
    EXPECT_EQ(&data, &kxUpdateHandlerManager::GetStaticData());
    // The data of this thread is still alive, so the other thread can't be given the same address
    // by chance.
    std::jthread([&] { EXPECT_NE(&data, &kxUpdateHandlerManager::GetStaticData()); }).join();

    kxUpdateHandlerExecutant root(L"");
    EXPECT_EQ(root.GetName(), L"_ROOT_FAKE");
    const auto child = root.CreateChild(L"child", 0, 0, 1);
    EXPECT_NO_THROW(child->SetProgress(0.5));
    // An executant made from a name alone hangs its children into the tree of the current thread's
    // data.
    EXPECT_EQ(data.tree->GetRoot()->GetChildNames(), std::vector<misc::kxstring>{L"child"});
}

TEST_F(UpdateHandler, StatisticsRecordLongGaps)
{
    const auto first = root.CreateChild(L"first", 0, 0, 1);
    const auto second = root.CreateChild(L"second", 3, 0.25, 0.5);
    // The statistics are still off, so this call is missing from the count of three below.
    first->IsCancel();
    SetRareCallStatisticsEnabled(true);
    SetRareCallInterval(3);
    EXPECT_EQ(GetRareCallInterval(), 3u);
    first->IsCancel();
    second->IsCancel();
    EXPECT_TRUE(GetRareCallRecords().empty());

    // With an interval of 0 any gap is long enough, so the next call leaves a record. It is the
    // third since the statistics were enabled, and the one before it came from second as well.
    SetRareCallInterval(0);
    second->IsCancel();
    const auto records = GetRareCallRecords();
    ASSERT_EQ(records.size(), 1u);
    EXPECT_TRUE(records.begin()->first.starts_with(L"second_"));
    EXPECT_EQ(records.begin()->second.callCount, 3u);
    EXPECT_EQ(records.begin()->second.objectCount, 3u);
    EXPECT_EQ(records.begin()->second.previousCaller, L"second");
    ResetRareCallStatistics();
    EXPECT_TRUE(GetRareCallRecords().empty());
    // The reset has switched the recording off too, not just emptied it.
    EXPECT_FALSE(IsRareCallStatisticsEnabled());
}
