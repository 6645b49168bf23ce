/*
 * Records the arena to video files in real time, decodes them and compares frames with pictures
 * taken from the arena itself. Results that depend on timing travel back as assertion results, so
 * that a take can be repeated, while plain expectations end the attempts at once. Other tests
 * cover how a recording ends, by a second start, by the end of the arena or by a failed write, and
 * which starts are refused.
 */
#include "platform/Messages.h"
#include "platform/video/VideoSink.h"
#include "support/ArenaTest.h"
#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"
#include "support/VideoFiles.h"

#include <thread>

namespace mmedia
{

namespace
{

using namespace std::chrono_literals;
using platform::MakeFourCC;
using Clock = std::chrono::steady_clock;

// Passed where no FourCC is to choose a compressor.
constexpr std::uint32_t h264 = kxOpenGLInteractiveArena::noCompressor;

class RecordingTest : public ArenaTest
{
protected:
    /// A recording runs by the clock, so a machine that stalls at the wrong moment spoils a take. A
    /// fault spoils them all.
    void ExpectFilm(const std::string& name, std::uint32_t compressor)
    {
        constexpr int mostTakes = 6;
        // 399 by 297 pixels aren't multiples of four. The film is expected to be cut to 396 by
        // 296, which costs three columns and one row.
        arena->Resize(width - 1, height - 3);
        Add(NewShape(cadcam::kxBox<float>({-50, 40, 0}, 60, 40, 10), {1, 0, 0}));
        testing::AssertionResult take = testing::AssertionFailure();
        // The initial failure lets the loop begin. It ends with the first good take, or as soon as
        // an expectation inside Film has failed, since another take wouldn't mend that.
        for (int count = 0; count < mostTakes && !take && !HasFailure(); ++count)
            take = Film(name, compressor);
        EXPECT_TRUE(take);
    }

    /// Two seconds, the background changing after the first. The result is what depends on timing.
    testing::AssertionResult Film(const std::string& name, std::uint32_t compressor)
    {
        constexpr int rate = 30;
        arena->SetBackgroundColor({0, 0, 0.2f});
        const platform::Picture first = Shoot();
        // About the middle of the red box. This makes sure that the film is compared with a
        // picture that has something in it.
        EXPECT_GT(GetPixel(first, 100, 70)[0], 150);

        // Taken before the start and read after the stop, so the span is at least as long as the
        // recording and bounds the number of frames from above.
        const auto before = Clock::now();
        arena->StartVideoCapture(folder(name), rate, compressor);
        EXPECT_TRUE(arena->IsRecording());
        std::this_thread::sleep_for(1s);
        arena->SetBackgroundColor({0, 0.8f, 0});
        const platform::Picture marked = Shoot();
        std::this_thread::sleep_for(1s);
        arena->StopRecording();
        const std::chrono::duration<double> longest = Clock::now() - before;
        EXPECT_FALSE(arena->IsRecording());
        const platform::Picture last = Shoot();
        // The two differ by the dot shown while recording, so the last frame has to be compared
        // with the picture taken after the stop.
        EXPECT_NE(marked.pixels, last.pixels);

        const support::DecodedVideo film(folder.Native(name));
        EXPECT_LE(film.frameCount, rate * longest.count() + 1);
        // Two seconds at 30 frames make 60; fewer than 52 count as a spoiled take.
        if (film.frameCount < 2 * rate - 8)
            return testing::AssertionFailure() << "only " << film.frameCount << " frames";
        if (film.width != width - 4 || film.height != height - 4)
            return testing::AssertionFailure() << film.width << " x " << film.height << " pixels";
        testing::AssertionResult result = testing::AssertionSuccess();
        // Frame 20 falls at two thirds of a second, well before the background changes at about
        // frame 30.
        for (const auto& [frame, picture] : {std::pair{0, &first}, {20, &first}, {film.frameCount - 1, &last}})
            if (result)
                result = Shows(film, frame, *picture);
        return result;
    }

    /// The row that is cut off is the top one. The dot of the recording isn't in the film.
    static testing::AssertionResult Shows(const support::DecodedVideo& film, int frame,
                                          const platform::Picture& picture)
    {
        constexpr int tolerance = 10;
        for (int y = 10; y < film.height; y += 10)
            for (int x = 10; x < film.width; x += 10)
                if (const auto result = film.Shows(frame, x, y, GetPixel(picture, x, y + 1), tolerance);
                    !result && IsPlainAround(picture, x, y + 1))
                    return result;
        return testing::AssertionSuccess();
    }

    /// Compression blurs the edges.
    static bool IsPlainAround(const platform::Picture& picture, int x, int y)
    {
        // The lowest sample is at film row 290, which is picture row 291, and 5 more is 296, the
        // last row of the picture. A longer reach would leave it.
        constexpr int reach = 5;
        // An edge running between the corners makes at least one of the two diagonal pairs differ.
        return GetPixel(picture, x - reach, y - reach) == GetPixel(picture, x + reach, y + reach) &&
               GetPixel(picture, x - reach, y + reach) == GetPixel(picture, x + reach, y - reach);
    }

    TemporaryFolder folder;
};

} // namespace

TEST_F(RecordingTest, AnMp4FileShowsWhatWasDrawn)
{
    ExpectFilm("film.mp4", h264);
}

TEST_F(RecordingTest, AnAviFileShowsWhatWasDrawn)
{
    ExpectFilm("film.avi", MakeFourCC("MJPG"));
}

TEST_F(RecordingTest, ASecondStartAndTheEndOfTheArenaCompleteTheFile)
{
    // Uncompressed frames reach the disk at once, the index only at the end.
    for (const char* name : {"first.avi", "second.avi"})
    {
        arena->StartVideoCapture(folder(name), 30, MakeFourCC("DIB "));
        // Waits for as many bytes as one frame has at three per pixel, so each file holds picture
        // data before the next step. The first recording isn't stopped here; starting the second
        // must complete it.
        for (const auto start = Clock::now(); file_size(folder.Native(name)) < 3 * width * height;)
        {
            ASSERT_LT(Clock::now() - start, 20s);
            std::this_thread::sleep_for(1ms);
        }
    }
    const auto isComplete = [&](const char* name)
    {
        // The decoder is only tried on a file that has its index, so the unfinished one is never
        // opened by it.
        return folder.Read(name).find("idx1") != std::string::npos &&
               support::DecodedVideo(folder.Native(name)).frameCount > 0;
    };
    EXPECT_TRUE(isComplete("first.avi"));
    EXPECT_FALSE(isComplete("second.avi"));
    arena.reset();
    EXPECT_TRUE(isComplete("second.avi"));
}

TEST_F(RecordingTest, AStartThatFailsLeavesTheArenaIdle)
{
    const kxstring file = folder("film.avi");
    const auto expectRefusal = [&](std::uint32_t rate, std::uint32_t compressor, const char* message)
    {
        EXPECT_MESSAGE(arena->StartVideoCapture(file, rate, compressor), message);
        EXPECT_FALSE(arena->IsRecording());
    };
    expectRefusal(30, MakeFourCC("NONE"),
                  "AVI Compressed Stream creation failed. A suitable compressor cannot be found.");
    expectRefusal(0, h264, "Invalid video frame rate, must be at least 1");
    {
        // Unlike the refusals around it, this start throws nothing, yet no recording runs
        // afterwards.
        const support::MissingLibrary missing("libav");
        arena->StartVideoCapture(file, 30, h264);
        EXPECT_FALSE(arena->IsRecording());
    }
    arena->Resize(3, height);
    expectRefusal(30, h264, "Invalid video size, width and height must be at least 4");
    // 1924 is the first multiple of four above 1920, so the width is still too large after a cut
    // like the one in ExpectFilm.
    arena->Resize(1924, height);
    expectRefusal(30, h264, "Invalid video output size, must not exceed 1920x1080 (Full HD)");
    EXPECT_THROW(arena->StopRecording(), misc::kxException);
    // None of the failed starts may leave a file behind.
    EXPECT_TRUE(std::filesystem::is_empty(folder.Native()));
}

TEST_F(RecordingTest, AFullDiskIsReported)
{
    std::atomic<bool> isLogged = false;
    platform::SetDebugOutput([&](const std::wstring&) { isLogged = true; });
    Shoot();
    {
        // Room for two frames of 360000 bytes, but not for a third.
        const support::SmallDisk disk(1000000);
        arena->StartVideoCapture(folder("film.avi"), 30, MakeFourCC("DIB "));
        // The failed write only shows in the debug output at first. The exception comes when the
        // recording is stopped.
        for (const auto start = Clock::now(); !isLogged && Clock::now() - start < 20s;)
            arena->Draw(true);
        EXPECT_THAT([&] { arena->StopRecording(); },
                    testing::Throws<misc::kxException>(testing::ResultOf(
                        [](const misc::kxException& error) { return misc::ToStdString(error.GetMessage()); },
                        testing::MatchesRegex("Unknown exception writing video frame.*File too large.*"))));
    }
    // The handler refers to the local flag, so it must be removed before the test returns.
    platform::SetDebugOutput({});
    EXPECT_FALSE(arena->IsRecording());
}

} // namespace mmedia
