/*
 * Tests kxVideoCapture between a scripted source and a writer that only keeps count. After Start,
 * the capture asks the source for frames and sound on threads of its own and hands them to the
 * writer, until Stop or an error closes it. Hooks in the source and the writer run inside these
 * calls, so a test can stall, throw or stop at a chosen point. Counters polled by the test thread
 * are atomic, while plain members are read once the capture has ended or set before it starts.
 */
#include "kxVideo/kxVideoCapture.h"
#include "support/Exceptions.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <optional>

using namespace kxVideo;
using namespace std::chrono_literals;

namespace
{

using Clock = std::chrono::steady_clock;
constexpr std::uint32_t video = kxVideoStream::videoStream;
constexpr std::uint32_t audio = kxVideoStream::audioStream;
// Must agree with the 16x8 input size set in the fixture, as the source fills and the writer reads
// this many 4-byte pixels.
constexpr int pixelCount = 16 * 8;

/// Keeps the number that fills each frame.
struct Writer : kxVideoStream
{
    void Open(const misc::kxFileName&, std::uint32_t) override
    {
        // A second opening without a Close in between throws, which the tests use to notice a
        // double Start.
        if (isOpen.exchange(true))
            throw kxVideoException(0, L"open");
    }
    void WriteVideoFrame(const void* frame) override
    {
        const auto* pixels = static_cast<const int*>(frame);
        const int number = pixels[0];
        // Runs before the frame is counted, so within the hook frameCount is the index of the
        // current frame, 0 for the first. A hook that throws leaves the frame uncounted.
        onFrame();
        // Checked after the hook, which may have waited: the stream must not be closed during a
        // write.
        EXPECT_TRUE(isOpen);
        // Two numbers in one frame would mean that the source refilled the buffer while it was
        // being written.
        EXPECT_EQ(std::count(pixels, pixels + pixelCount, number), pixelCount);
        frames.push_back(number);
        ++frameCount;
    }
    void WriteAudioSamples(const void*, std::int32_t count) override
    {
        onSamples();
        EXPECT_TRUE(isOpen);
        sampleCount += count;
    }
    void Close() override { isOpen = false; }
    bool IsOpen() const override { return isOpen; }

    std::function<void()> onFrame = [] {}, onSamples = [] {};
    std::atomic<bool> isOpen = false;
    std::atomic<int> frameCount = 0, sampleCount = 0;
    // Not atomic, so the tests read it only after Stop.
    std::vector<int> frames;
};

struct Source : kxVideoCaptureListener
{
    void OnVideoSample(void* frame) override
    {
        onFrame();
        // The first frame is filled with 1, so a 0 at the writer would be a buffer that was never
        // filled.
        std::fill_n(static_cast<int*>(frame), pixelCount, ++frameCount);
    }
    void OnAudioSample(void* buffer, std::uint32_t capacity, std::int32_t* count) override
    {
        onSamples();
        // The capacity is in bytes, one second of 16-bit samples, while the count returned is in
        // samples. Filling it all shows that the whole buffer may be written.
        EXPECT_EQ(capacity, 2 * 44100u);
        std::memset(buffer, 1, capacity);
        *count = blockSize;
        ++blockCount;
    }
    void OnCaptureError(const kxVideoException& reported) override
    {
        // Stored before the count goes up, so whoever sees the count can read the error.
        error = reported;
        ++errorCount;
        onError();
    }

    std::function<void()> onFrame = [] {}, onSamples = [] {}, onError = [] {};
    int blockSize = 441;
    std::atomic<int> frameCount = 0, blockCount = 0, errorCount = 0;
    std::optional<kxVideoException> error;
};

// Gives up after 20 seconds with a failed assertion, so a deadlock in a condition shows as a
// failure. The assertion leaves only this function.
void WaitUntil(const std::function<bool()>& condition)
{
    for (const auto start = Clock::now(); !condition(); std::this_thread::sleep_for(1ms))
        ASSERT_LT(Clock::now() - start, 20s);
}

class Capture : public testing::Test
{
protected:
    Capture()
    {
        writer.SetInputSize(16, 8);
        writer.SetFrameRate(200);
    }

    void Start(std::uint32_t streams) { capture.Start({}, streams, &source); }

    // The capture is declared last and so destroyed first, while the source it calls still exists.
    // It takes over the writer, so nothing here deletes that.
    Source source;
    Writer& writer = *new Writer;
    kxVideoCapture capture{misc::kxAutoPointer<kxVideoStream>(&writer)};
};

} // namespace

TEST_F(Capture, TheNumberOfFramesFollowsTheClockThroughAStall)
{
    constexpr auto period = 20ms, stall = 600ms;
    writer.SetFrameRate(1s / period);
    Clock::time_point first;
    std::atomic<bool> hasCaughtUp = false;
    writer.onFrame = [&]
    {
        const int frame = writer.frameCount;
        if (frame == 0)
            first = Clock::now();
        // Lateness against the timetable that begins with the first frame. At 20 ms per frame,
        // frame 40 is due after 800 ms.
        const Clock::duration delay = Clock::now() - (first + frame * period);
        EXPECT_GE(delay, 0ms);
        if (frame == 1)
            std::this_thread::sleep_for(stall);
        // The stall costs 30 periods. A capture that simply went on at its normal pace would stay
        // about 600 ms late, so less than 300 ms shows that the missing frames were made up.
        if (frame > 40 && delay < stall / 2)
            hasCaughtUp = true;
    };
    Start(video);
    // The refused second Start must leave the running capture alone.
    EXPECT_MESSAGE(Start(video), "open");
    WaitUntil([&] { return hasCaughtUp.load(); });
    capture.Stop();
    // Equal neighbours are allowed, as a frame may be written again to fill a gap.
    EXPECT_TRUE(std::ranges::is_sorted(writer.frames));
    EXPECT_GE(writer.frames.front(), 1);
    EXPECT_EQ(source.blockCount, 0);
    EXPECT_FALSE(writer.isOpen);
}

TEST_F(Capture, ABusyWriterDoesNotHoldUpTheSampling)
{
    writer.onFrame = [&]
    {
        // Holds the first write until the source has delivered more than 10 further frames. If
        // sampling waited for the writer, this would run into the time limit.
        if (writer.frameCount == 0)
            WaitUntil([&, before = source.frameCount.load()] { return source.frameCount > before + 10; });
    };
    Start(video);
    WaitUntil([&] { return writer.frameCount >= 2; });
    capture.Stop();
    EXPECT_GE(writer.frames[1], writer.frames[0] + 10);
}

TEST_F(Capture, SoundBeginsWithThePicture)
{
    Start(audio);
    WaitUntil([&] { return source.blockCount >= 3; });
    capture.Stop();
    EXPECT_EQ(source.frameCount, 0);

    source.blockCount = 0;
    // Holds back the first picture until three blocks of sound have come. None of them may reach
    // the writer before a picture exists.
    source.onFrame = [&]
    {
        WaitUntil([&] { return source.blockCount >= 3; });
        EXPECT_TRUE(source.frameCount > 0 || writer.sampleCount == 0);
    };
    Start(video | audio);
    WaitUntil([&] { return writer.sampleCount >= 2 * 441; });
    capture.Stop();
}

TEST_F(Capture, AnErrorOnAnyThreadEndsItAndItCanStartAgain)
{
    const auto known = [] { throw misc::kxException(7, L"cause"); };
    const auto unknown = [] { throw 1; };
    const auto diskFull = [] { throw kxVideoException(7, L"disk full"); };
    // Each case puts a failure into one hook. The flag tells whether error code 7 of the thrown
    // exception must still be found in the reported one.
    const struct
    {
        std::function<void()>& place;
        std::function<void()> failure;
        const char* message;
        bool hasCause;
    } cases[] = {
        {source.onFrame, known, "Exception occurred in video sample callback, see stack trace for details.", true},
        {source.onFrame, unknown, "Unknown exception occurred in video sample callback", false},
        {source.onSamples, known, "Exception occurred in audio sample callback, see stack trace for details.", true},
        {source.onSamples, unknown, "Unknown exception occurred in audio sample callback", false},
        {writer.onFrame, diskFull, "disk full", true},
        {writer.onSamples, diskFull, "disk full", true},
        {writer.onFrame, [] { throw std::bad_alloc(); }, "std::bad_alloc", false},
        {source.onSamples, [&] { source.blockSize = 44101; }, "Invalid audio sample count", false}};
    // The last case leaves the block size at 44101, one sample more than the buffer holds, so it
    // has to stay last.
    for (const auto& [place, failure, message, hasCause] : cases)
    {
        place = failure;
        // There is no Stop between the rounds: after an error, Start alone must be enough.
        Start(video | audio);
        WaitUntil([&] { return !writer.isOpen; });
        // One report although two streams were running, and it must have arrived before the writer
        // was closed.
        EXPECT_EQ(source.errorCount.exchange(0), 1);
        EXPECT_EQ(misc::ToStdString(source.error.value().GetMessage()), message);
        EXPECT_EQ(source.error->HasErrorCode(7), hasCause) << message;
        place = [] {};
    }
}

TEST_F(Capture, StopWaitsForAnErrorThatIsBeingReported)
{
    bool isReported = false;
    writer.onFrame = [] { throw kxVideoException(0, L"disk full"); };
    // Calls Stop from within the report, which must not wait for itself. The pause then gives the
    // test's own Stop time to arrive while the report is still under way.
    source.onError = [&]
    {
        capture.Stop();
        std::this_thread::sleep_for(50ms);
        isReported = true;
    };
    Start(video);
    // The count goes up before the hook runs, so this ends while the report is still busy.
    WaitUntil([&] { return source.errorCount == 1; });
    capture.Stop();
    EXPECT_TRUE(isReported);
    EXPECT_FALSE(writer.isOpen);
}

TEST_F(Capture, StopsAndErrorsMayMeetAtAnyMoment)
{
    source.onFrame = [] { throw 1; };
    testing::internal::CaptureStderr();
    for (int round = 0; round < 100; ++round)
    {
        Start(video | audio);
        // Waits from 0 to 198 microseconds, moving Stop step by step across the moment at which
        // the first frame fails.
        std::this_thread::sleep_for(round * 2us);
        capture.Stop();
        EXPECT_FALSE(writer.isOpen);
        EXPECT_LE(source.errorCount.exchange(0), 1);
    }
    testing::internal::GetCapturedStderr();
}

TEST_F(Capture, AListenerMayStopIt)
{
    // Stop comes from the capture's own thread here and must not wait for that thread to end. The
    // later Stop from the test thread has to cope with a capture that is already stopped.
    for (std::function<void()>* place : {&source.onFrame, &source.onSamples})
    {
        *place = [&] { capture.Stop(); };
        Start(video | audio);
        WaitUntil([&] { return !writer.isOpen; });
        capture.Stop();
        *place = [] {};
    }
    EXPECT_EQ(source.errorCount, 0);
}

TEST_F(Capture, RefusesFramesThatItCannotTake)
{
    writer.SetInputFormat(2);
    EXPECT_MESSAGE(Start(video), "Unknown pixel format");
    // Stop must also be harmless after a Start that was refused.
    capture.Stop();
    writer.SetInputFormat(kxVideoStream::pixels32);
    writer.SetFrameRate(0);
    EXPECT_MESSAGE(Start(video), "Invalid video input size or frame rate");
}
