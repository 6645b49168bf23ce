/*
 * Checks the window that draws what other processes send through shared memory. A forked sender
 * waits until the window listens, then sends points, series and commands; the receiver passes them
 * to the same viewer that Collected reads. Results are checked twice, as pixels grabbed while the
 * window is open and as curves and objects in the viewer. The sender must be started before the
 * window, because forking has to come before any threads.
 */
#include "Collected.h"
#include "Showing.h"

#include "cadcam/geometry/shapes/kxSphere.h"
#include "mmedia/debug/receiver/RecordReceiver.h"
#include "mmedia/scene/objects/kxMeshGraphic.h"
#include "platform/Messages.h"
#include "platform/SharedMemory.h"
#include "support/ChannelTurn.h"
#include "support/Exceptions.h"
#include "support/Processes.h"

using namespace debugTools;
using Record = kxDebugExtWindowRecord;

namespace
{

// Builds a record by hand, so that phase, kind and count can contradict each other. Only the first
// entry is filled, whatever the count says.
void SendHeader(std::uint32_t phase, std::uint32_t kind, std::uint32_t count, const Point3d& first = {})
{
    const auto record = std::make_unique<Record>();
    record->phase = phase;
    record->kind = kind;
    record->count = count;
    record->entries[0] = first;
    Send(*record);
}

class Listening : public Collected
{
public:
    /// Fits the view to a square of 100 about the origin.
    Listening()
    {
        // Cyan has no red, so these two corner points never count as lit in IsLitAt. They are the
        // first two curves in the checks below.
        view::SetColor(0, 1, 1);
        view::Add(Point3d(-50, -50, 0), 5);
        view::Add(Point3d(50, 50, 0), 5);
        platform::SetDebugOutput([this](const std::wstring&) { ++m_refusals; });
    }
    // The callback holds this fixture and must not outlive it.
    ~Listening() override { platform::SetDebugOutput({}); }

    /// In another process. It is forked before there are threads, and starts when the window listens.
    template <class Action>
    static pid_t StartSender(Action action)
    {
        return support::Fork(
            [&]
            {
                Eventually([] { return platform::SharedMemory::Open("kxDebugExtWindowFlag", 8).has_value(); });
                action();
                // The last record has to be taken before the process ends, or a wait for the
                // process would prove nothing about its arrival.
                Eventually([] { return kxDebugExtWindowChannel::ReadFlag() == kxDebugExtWindowChannel::free; });
            });
    }

    const ChannelTurn m_turn;
    std::atomic<int> m_refusals = 0;
};

/// Whether there is any red near the pixel of the view.
bool IsLitAt(int x, int y)
{
    const platform::Picture picture = Showing::Grab();
    // Goes over the 5 by 5 pixels from x - 2, y - 2 to x + 2, y + 2.
    for (int i = 0; i < 25; ++i)
        if (picture.GetPixel(x - 2 + i % 5, y - 2 + i / 5)[2] > 50)
            return true;
    return false;
}

} // namespace

TEST_F(Listening, ShowsWhatAnotherProcessSends)
{
    Points line;
    for (int i = 0; i < 20000; ++i)
        line.emplace_back(float(i) / 400, -40, 0);
    const pid_t sender = StartSender(
        [&]
        {
            Point3d().DebugDraw();
            SendSeries(line, 1);
            // Red is in the lowest byte of a colour.
            SendCommand(std::uint32_t(ExternalCommand::SetColor), 0x0000FF);
            // Seven points make two triangles; the last point is left over and dropped.
            SendSeries({{-40, 10, 0}, {-10, 10, 0}, {-40, 40, 0}, {-10, 10, 0}, {-10, 40, 0}, {-40, 40, 0}, {9, 9, 9}},
                       10);
        });
    {
        const Showing window(true);
        EXPECT_EQ(support::WaitFor(sender), 0);
        // At 3.5 pixels a unit around 300, 250, these are the point at the origin and a spot
        // inside the triangles, about -20, 23.
        EXPECT_TRUE(Eventually([] { return IsLitAt(300, 250) && IsLitAt(230, 170); }));
        EXPECT_FALSE(IsLitAt(350, 250));
    }
    EXPECT_THAT(GetCurves(), testing::ElementsAre(testing::_, testing::_, Points{{}}, line));
    auto& mesh = dynamic_cast<mmedia::kxMeshGraphic&>(*GetGroup().objects.at(0));
    EXPECT_EQ(mesh.GetMesh()->GetTriangleCount(), 2u);
    EXPECT_EQ(mesh.GetProperties().GetMaterial().DiffuseColor, (RgbColor{1, 0, 0}));
    // The window has closed at the end of the block, and the mapping went with it.
    EXPECT_MESSAGE(SendPoint({}), L"Could not open status mapping object");
}

TEST_F(Listening, OutlivesSendersThatLieOrDie)
{
    const pid_t sender = StartSender(
        []
        {
            // The count is cut to what a record holds. The unfilled entries are zeros and collapse
            // as repeated points, which leaves 1, 1, 1 and the origin.
            SendHeader(Record::FirstChunk, 1, 0xFFFFFFFF, {1, 1, 1});
            SendHeader(Record::EndOfSeries, 1, 0);
            SendHeader(Record::FurtherChunk, 1, 5);
            SendHeader(77, 0, 0);
            SendPoint({INFINITY, 0, 0});
            SendSeries({{0, 0, 0}, {NAN, 0, 0}, {1, 1, 0}}, 10);
            SendCommand(std::uint32_t(ExternalCommand::SetTransparency), 256);
            // This series never ends. The point sent next by the test itself must still be drawn,
            // and the unfinished series must not show up.
            SendHeader(Record::FirstChunk, 1, 2, {2, 2, 2});
        });
    {
        const Showing window(true);
        EXPECT_EQ(support::WaitFor(sender), 0);
        SendPoint({});
        EXPECT_TRUE(Eventually([] { return IsLitAt(300, 250); }));
        window.Press("Hide all");
        EXPECT_TRUE(Eventually([] { return !Showing::Find(0x00FFFF); }));
    }
    EXPECT_EQ(m_refusals, 3);
    EXPECT_THAT(GetCurves(), testing::ElementsAre(testing::_, testing::_, Points{{1, 1, 1}, {}}, Points{{}}));
    EXPECT_TRUE(GetGroup().objects.empty());
}

TEST_F(Listening, CommandsChangeTheSurfacesOfTheCurrentGroup)
{
    using enum ExternalCommand;
    const auto send = [](ExternalCommand command, std::uint32_t value = 0)
    { SendCommand(std::uint32_t(command), value); };
    // Beside the white highlights in their middles.
    const auto sees = [](bool left, bool middle, bool right)
    {
        return Eventually(
            [=] { return IsLitAt(195, 280) == left && IsLitAt(300, 280) == middle && IsLitAt(405, 280) == right; });
    };
    view::SetColor(1, 0, 0);
    for (const float x : {-30.f, 0.f, 30.f})
        view::Add(cadcam::kxSphere<float>({x, 0, 0}, 12));

    const Showing window(true);
    send(HideAll);
    ASSERT_TRUE(sees(false, false, false));
    send(ShowLast);
    send(SetTransparencyOfLast, 1000);
    ASSERT_TRUE(sees(false, false, true));
    send(ShowAll);
    // This is blue, so the right sphere no longer counts as lit although it is still shown.
    send(SetColorOfLast, 0xFF0000);
    ASSERT_TRUE(sees(true, true, false));
    send(RemoveFirst);
    send(RemoveLast);
    ASSERT_TRUE(sees(false, true, false));
    send(RemoveAll);
    send(RemoveLast);
    ASSERT_TRUE(sees(false, false, false));
    EXPECT_EQ(m_refusals, 1);
}
