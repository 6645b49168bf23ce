/*
 * Plays the part of the window that receives debug geometry, and checks what the senders put into
 * the channel. A sender leaves a record and the flag says waiting; the reader takes the record and
 * sets the flag to free for the next one. Other checks cover a window that was closed or whose
 * process was killed.
 */
#include "cadcam/debug/kxDebugExtWindowChannel.h"
#include "support/ChannelTurn.h"
#include "support/Exceptions.h"
#include "support/Processes.h"

#include <csignal>
#include <thread>

using namespace debugTools;
using Record = kxDebugExtWindowRecord;

namespace
{

/// Takes records like a window until a series ends.
std::vector<std::array<std::uint32_t, 3>> TakeSeries(std::vector<cadcam::kxTPoint3d<float>>& points)
{
    std::vector<std::array<std::uint32_t, 3>> headers;
    const auto record = std::make_unique<Record>();
    // The phase of the last header ends the loop, so a series that is never finished would keep it
    // polling.
    while (headers.empty() || headers.back()[1] != Record::EndOfSeries)
    {
        if (kxDebugExtWindowChannel::ReadFlag() != kxDebugExtWindowChannel::waiting)
            continue;
        Receive(*record);
        // Only after the record has been copied out, since a free flag lets the sender overwrite
        // it.
        kxDebugExtWindowChannel::WriteFlag(kxDebugExtWindowChannel::free);
        headers.push_back({record->kind, record->phase, record->count});
        points.insert(points.end(), record->entries.begin(), record->entries.begin() + record->count);
    }
    return headers;
}

} // namespace

TEST(ExternalWindow, TakesPointsCommandsAndLongSeries)
{
    const ChannelTurn turn;
    kxDebugExtWindowChannel window;
    window.Create();

    cadcam::kxTPoint3d<double>(1, 2, 3).DebugDraw();
    const auto record = std::make_unique<Record>();
    Receive(*record);
    EXPECT_EQ(record->entries[0], cadcam::kxTPoint3d<float>(1, 2, 3));
    EXPECT_EQ(record->count, 1u);
    kxDebugExtWindowChannel::WriteFlag(kxDebugExtWindowChannel::free);

    SendCommand(7, 42);
    // A command uses the same header, but its count carries the value 42 and not a number of
    // entries.
    Receive(*record);
    EXPECT_EQ(record->kind, 7u);
    EXPECT_EQ(record->count, 42u);
    kxDebugExtWindowChannel::WriteFlag(kxDebugExtWindowChannel::free);

    std::vector<cadcam::kxTPoint3d<float>> sent, taken;
    for (int i = 0; i < 20000; ++i)
        sent.push_back({float(i), 0, 0});
    // With 3 nothing is sent: the headers below hold only the series sent with 1.
    SendSeries(sent, 3);
    // Needs its own thread, as a series of several records can go on only while this one takes
    // them.
    std::thread sender([&] { SendSeries(sent, 1); });
    const auto headers = TakeSeries(taken);
    sender.join();
    // 20000 points are split into 9999 + 9999 + 2, followed by an empty record that marks the end.
    const std::vector<std::array<std::uint32_t, 3>> expected = {{1, 1, 9999}, {1, 2, 9999}, {1, 2, 2}, {1, 3, 0}};
    EXPECT_EQ(headers, expected);
    EXPECT_EQ(taken, sent);

    record->phase = Record::FirstChunk;
    record->count = 1000000;
    kxDebugExtWindowChannel::Write(*record);
    Receive(*record);
    EXPECT_EQ(record->count, Record::maximumCount) << "a foreign count doesn't lead beyond the entries";

    window.Close();
    EXPECT_MESSAGE(SendPoint({}), L"Could not open status mapping object");
}

TEST(ExternalWindow, LeavesNoSenderWaitingWhenItIsKilled)
{
    const ChannelTurn turn;
    kxDebugExtWindowChannel window;
    support::WaitFor(support::Fork(
        [&]
        {
            window.Create();
            // SIGKILL can't be caught, so neither Close nor a destructor runs in the child.
            std::raise(SIGKILL);
        }));
    EXPECT_MESSAGE(SendPoint({}), L"Could not open status mapping object");

    window.Create();
    SendPoint({});
    // The send came back although nobody has read the point.
    EXPECT_EQ(kxDebugExtWindowChannel::ReadFlag(), kxDebugExtWindowChannel::waiting);
    window.Close();
}
