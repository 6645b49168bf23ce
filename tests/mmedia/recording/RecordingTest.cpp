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

constexpr std::uint32_t h264 = kxOpenGLInteractiveArena::noCompressor;

class RecordingTest : public ArenaTest
{
protected:
    /// Two seconds, the background changing after the first.
    void ExpectFilm(const std::string& name, std::uint32_t compressor)
    {
        constexpr int tolerance = 10;
        arena->Resize(width - 1, height - 3);
        Add(NewShape(cadcam::kxBox<float>({-50, 40, 0}, 60, 40, 10), {1, 0, 0}));
        const platform::Picture first = Shoot();
        ASSERT_GT(GetPixel(first, 100, 70)[0], 150);

        arena->StartVideoCapture(folder(name), 30, compressor);
        const auto start = Clock::now();
        EXPECT_TRUE(arena->IsRecording());
        std::this_thread::sleep_until(start + 1s);
        arena->SetBackgroundColor({0, 0.8f, 0});
        const platform::Picture marked = Shoot();
        std::this_thread::sleep_until(start + 2s);
        const std::chrono::duration<double> length = Clock::now() - start;
        arena->StopRecording();
        EXPECT_FALSE(arena->IsRecording());
        const platform::Picture last = Shoot();
        EXPECT_NE(marked.pixels, last.pixels);

        const support::DecodedVideo film(folder.Native(name));
        ASSERT_EQ(film.width, width - 4);
        ASSERT_EQ(film.height, height - 4);
        ASSERT_NEAR(film.frameCount, 30 * length.count(), 8);
        // The row that is cut off is the top one. The dot of the recording isn't in the film.
        for (const auto& [frame, picture] : {std::pair{0, &first}, {20, &first}, {film.frameCount - 1, &last}})
            for (int y = 10; y < film.height; y += 10)
                for (int x = 10; x < film.width; x += 10)
                    if (IsPlainAround(*picture, x, y + 1))
                    {
                        ASSERT_TRUE(film.Shows(frame, x, y, GetPixel(*picture, x, y + 1), tolerance));
                    }
    }

    /// Compression blurs the edges.
    static bool IsPlainAround(const platform::Picture& picture, int x, int y)
    {
        constexpr int reach = 5;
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
    for (const char* name : {"first.mp4", "second.mp4"})
    {
        arena->StartVideoCapture(folder(name), 30, h264);
        std::this_thread::sleep_for(300ms);
    }
    EXPECT_GT(support::DecodedVideo(folder.Native("first.mp4")).frameCount, 0);
    arena.reset();
    EXPECT_GT(support::DecodedVideo(folder.Native("second.mp4")).frameCount, 0);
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
        const support::MissingLibrary missing("libav");
        arena->StartVideoCapture(file, 30, h264);
        EXPECT_FALSE(arena->IsRecording());
    }
    arena->Resize(3, height);
    expectRefusal(30, h264, "Invalid video size, width and height must be at least 4");
    arena->Resize(1924, height);
    expectRefusal(30, h264, "Invalid video output size, must not exceed 1920x1080 (Full HD)");
    EXPECT_THROW(arena->StopRecording(), misc::kxException);
    EXPECT_TRUE(std::filesystem::is_empty(folder.Native()));
}

TEST_F(RecordingTest, AFullDiskIsReported)
{
    std::atomic<bool> isLogged = false;
    platform::SetDebugOutput([&](const std::wstring&) { isLogged = true; });
    Shoot();
    {
        const support::SmallDisk disk(1000000);
        arena->StartVideoCapture(folder("film.avi"), 30, MakeFourCC("DIB "));
        for (const auto start = Clock::now(); !isLogged && Clock::now() - start < 20s;)
            arena->Draw(true);
        EXPECT_THAT([&] { arena->StopRecording(); },
                    testing::Throws<misc::kxException>(testing::ResultOf(
                        [](const misc::kxException& error) { return misc::ToStdString(error.GetMessage()); },
                        testing::MatchesRegex("Unknown exception writing video frame.*File too large.*"))));
    }
    platform::SetDebugOutput({});
    EXPECT_FALSE(arena->IsRecording());
}

} // namespace mmedia
