/*
 * Exercises the AVI writer and the H.264 writer, mostly through their common kxVideoStream
 * interface. Most recording tests set a writer up while it is closed, open a file, write synthetic
 * frames or sound and close it, then decode the file and compare it with what went in. The other
 * tests provoke refusals: bad settings, calls in the wrong state, files that can't be made, a disk
 * that fills up and missing libraries. The fixture holds both writers, a temporary folder and the
 * debug output, which has to stay empty after a good recording.
 */
#include "kxVideo/kxMediaFoundationVideoStream.h"
#include "kxVideo/kxVFWVideoStream.h"
#include "misc/math/kxFloatExceptionGuard.h"
#include "platform/FloatingPoint.h"
#include "platform/Messages.h"
#include "support/Exceptions.h"
#include "support/HostState.h"
#include "support/TemporaryFolder.h"
#include "support/VideoFiles.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <numbers>
#include <random>

using namespace kxVideo;
using platform::MakeFourCC;
using support::DecodedVideo;
using support::ProbeStreams;
using testing::HasSubstr;

namespace
{

constexpr std::uint32_t video = kxVideoStream::videoStream;
constexpr std::uint32_t audio = kxVideoStream::audioStream;
// Both sizes are multiples of 4, as the setters demand, but not of 16, so the picture doesn't fill
// whole H.264 macroblocks.
constexpr int width = 100;
constexpr int height = 68;

/// The quarters of a frame in reading order. The last one tells which frame it is.
std::array<DecodedVideo::Rgb, 4> GetQuarters(int frame)
{
    // Runs through 0, 40, 80, 120, 160, 200 and starts again at the seventh frame. Neighbours
    // differ by at least 40, far more than any tolerance used here, so a lost or doubled frame is
    // noticed.
    const int grey = frame * 40 % 240;
    return {{{230, 20, 20}, {20, 200, 40}, {30, 40, 220}, {grey, grey, grey}}};
}

// The size comes from the writer, but bytesPerPixel must match the input format that was set when
// the writer was opened.
void WriteFrames(kxVideoStream& writer, int count, std::size_t bytesPerPixel, bool isTopRowFirst = false)
{
    const auto [columns, rows] = writer.GetInputSize();
    // Rows follow each other without padding. With four bytes per pixel, the fourth stays 0.
    std::vector<std::uint8_t> pixels(bytesPerPixel * columns * rows);
    for (int frame = 0; frame < count; ++frame)
    {
        const auto quarters = GetQuarters(frame);
        for (int pixel = 0; pixel < columns * rows; ++pixel)
        {
            // By default the first row in memory is the bottom row of the picture. Row 0 of 68
            // then gives true != false, the lower half, and with the top row first it gives true
            // != true, the upper half.
            const bool isLower = (pixel / columns < rows / 2) != isTopRowFirst;
            const auto& color = quarters[2 * isLower + (pixel % columns >= columns / 2)];
            // Copied backwards because the writers take blue, green, red.
            std::copy(color.rbegin(), color.rend(), &pixels[pixel * bytesPerPixel]);
        }
        writer.WriteVideoFrame(pixels.data());
    }
}

// Expects the output size of the fixture, whatever the input size was. A failed assertion leaves
// only this function, not the calling test.
void ExpectFrames(const std::filesystem::path& file, int count, int tolerance)
{
    const DecodedVideo decoded(file);
    ASSERT_EQ(decoded.width, width);
    ASSERT_EQ(decoded.height, height);
    ASSERT_EQ(decoded.frameCount, count);
    // Samples the centre of each quarter: for quarter 3 that is x = 25 + 50 = 75 and y = 17 + 34 =
    // 51, away from the edges where compression blurs the colours.
    for (int frame = 0; frame < count; ++frame)
        for (int quarter = 0; quarter < 4; ++quarter)
            ASSERT_TRUE(decoded.Shows(frame, width / 4 + quarter % 2 * width / 2, height / 4 + quarter / 2 * height / 2,
                                      GetQuarters(frame)[quarter], tolerance));
}

// Only kxVideoException is turned into text. Another exception escapes and fails the test, and the
// text for no failure matches none of the expected messages.
template <class Action>
std::string GetFailure(Action action)
{
    try
    {
        action();
    }
    catch (const kxVideoException& error)
    {
        return misc::ToStdString(error.GetFullMessage());
    }
    return "no failure";
}

class Writers : public testing::Test
{
protected:
    Writers()
    {
        for (kxVideoStream* writer : both)
        {
            writer->SetInputSize(width, height);
            writer->SetOutputSize(width, height);
        }
        // The writer keeps this pointer and reads the options on opening, so tests may change them
        // afterwards without setting them again.
        avi.SetCompressionOptions(&options);
        platform::SetDebugOutput([this](const std::wstring& line) { log += misc::ToStdString(line); });
    }
    // Also closes writers that a failed assertion left open, and ones that were never opened. The
    // debug output is taken back last, since its callback writes to a member of this object.
    ~Writers() override
    {
        for (kxVideoStream* writer : both)
            writer->Close();
        platform::SetDebugOutput({});
    }

    misc::kxFileName File(const std::string& name) const { return misc::kxFileName(folder(name)); }

    TemporaryFolder folder;
    std::string log;
    // Declared before the writer that points to it, so that it is destroyed after it.
    AVICOMPRESSOPTIONS options{.dwQuality = AVICOMPRESSOPTIONS::bestQuality};
    kxVFWVideoStream avi;
    kxMediaFoundationVideoStream h264;
    const std::array<kxVideoStream*, 2> both{&avi, &h264};
};

struct Compressor
{
    // Four characters and the terminator. A code of three letters needs a trailing space, as in
    // "DIB ".
    char code[5];
    // The codec name and tag as the probe reports them, separated by a comma.
    const char* stream;
    // The deviation from the written colour that is still accepted; 0 demands lossless storage.
    int tolerance;

    // Lets a failing test print the code instead of the raw bytes of the struct.
    friend std::ostream& operator<<(std::ostream& out, const Compressor& self) { return out << self.code; }
};

class Compressors : public Writers, public testing::WithParamInterface<Compressor>
{
};

class Containers : public Writers, public testing::WithParamInterface<std::string>
{
};

} // namespace

TEST_P(Compressors, KeepTheFramesUprightAndInTheirColours)
{
    options.fccHandler = MakeFourCC(GetParam().code);
    // The extension plays no part for this writer: the file is an AVI whatever its name.
    avi.Open(File("film.any"), video | audio);
    WriteFrames(avi, 60, 3);
    // Sound is accepted but not recorded: the probe below finds a single stream, and nothing is
    // logged.
    avi.WriteAudioSamples(nullptr, 441);
    avi.Close();
    ExpectFrames(folder.Native("film.any"), 60, GetParam().tolerance);
    // 60 frames lasting two seconds also confirm the default rate of 30 frames per second.
    EXPECT_EQ(ProbeStreams(folder.Native("film.any"), "codec_name,codec_tag_string,duration"),
              GetParam().stream + std::string(",2.000000\n"));
    EXPECT_EQ(log, "");
}

// Codes are given in mixed case on purpose: "iyuv" must be found and comes out with the tag IYUV,
// while "xvid" keeps its lower case.
INSTANTIATE_TEST_SUITE_P(Avi, Compressors,
                         testing::Values(Compressor{"DIB ", "rawvideo,[0][0][0][0]", 0},
                                         Compressor{"FFV1", "ffv1,FFV1", 0}, Compressor{"MJPG", "mjpeg,MJPG", 5},
                                         Compressor{"xvid", "mpeg4,xvid", 6}, Compressor{"H264", "h264,H264", 8},
                                         Compressor{"MSVC", "msvideo1,MSVC", 16},
                                         Compressor{"iyuv", "rawvideo,IYUV", 5},
                                         Compressor{"YUY2", "rawvideo,YUY2", 5}));

TEST_P(Containers, KeepTheFramesUprightAndInTheirColours)
{
    h264.Open(File(GetParam()), video);
    WriteFrames(h264, 60, 4);
    h264.Close();
    ExpectFrames(folder.Native(GetParam()), 60, 6);
    EXPECT_EQ(ProbeStreams(folder.Native(GetParam()), "codec_name,profile,r_frame_rate"),
              "h264,Constrained Baseline,30/1\n");
    EXPECT_EQ(log, "");
}

INSTANTIATE_TEST_SUITE_P(H264, Containers, testing::Values("film.mp4", "film.WMV", "film.avi", "film.mov"));

TEST_F(Writers, H264FollowsLayoutSizesAndProfileOfTheMomentOfOpening)
{
    h264.Open(File("film.mp4"), video);
    WriteFrames(h264, 2, 4);
    h264.Close();

    h264.SetMemoryLayout(kxVideoStream::topRowFirst);
    h264.SetInputFormat(kxVideoStream::pixels24);
    // The shape differs from the output of 100x68, so the frames must be scaled. The quarters stay
    // quarters, so the same sampling points hold.
    h264.SetInputSize(200, 40);
    h264.SetFrameRate(7);
    h264.SetProfileMode(kxMediaFoundationVideoStream::highProfile);
    // Opens the name used a moment ago. The 14 frames found later show that the first film was
    // replaced, not extended.
    h264.Open(File("film.mp4"), video);
    // These two setters are allowed on an open stream but must not touch the running film: it
    // still takes three bytes per pixel, and its 14 frames at 7 per second last two seconds.
    h264.SetInputFormat(kxVideoStream::pixels32);
    h264.SetFrameRate(0);
    WriteFrames(h264, 14, 3, true);
    h264.Close();
    ExpectFrames(folder.Native("film.mp4"), 14, 6);
    EXPECT_EQ(ProbeStreams(folder.Native("film.mp4"), "profile,level,duration"), "High,41,2.000000\n");
}

TEST_F(Writers, AviFollowsAnInputFormatThatIsSetAfterTheSizeAndNeedsNoOptions)
{
    avi.SetCompressionOptions(nullptr);
    // The constructor has already set the size, for three bytes per pixel. Everything derived from
    // it has to follow the new format.
    avi.SetInputFormat(kxVideoStream::pixels32);
    avi.SetMemoryLayout(kxVideoStream::topRowFirst);
    avi.Open(File("film.avi"), video);
    WriteFrames(avi, 3, 4);
    avi.Close();
    ExpectFrames(folder.Native("film.avi"), 3, 6);
}

TEST_F(Writers, SoundComesBackInStepWithThePicture)
{
    // One second of sound at the default sample rate, to go with 30 frames.
    std::vector<std::int16_t> tone(44100);
    for (std::size_t i = 0; i < tone.size(); ++i)
        tone[i] = static_cast<std::int16_t>(12000 * std::sin(2 * std::numbers::pi * 437 * i / 44100));
    h264.Open(File("film.mp4"), video | audio);
    WriteFrames(h264, 30, 4);
    // Blocks of 441 samples are 10 ms each, so the tone goes in as 100 calls.
    for (std::size_t first = 0; first < tone.size(); first += 441)
        h264.WriteAudioSamples(&tone[first], 441);
    h264.Close();

    EXPECT_EQ(ProbeStreams(folder.Native("film.mp4"), "codec_name,duration"), "h264,1.000000\naac,1.000000\n");
    const std::string bytes =
        support::ReadOutputOf("ffmpeg -v error -nostdin -i " + folder.Native("film.mp4").string() + " -f s16le -");
    // Has to be asserted, as the copy below would otherwise read past the end of a short answer.
    ASSERT_GE(bytes.size(), 2 * tone.size());
    std::vector<std::int16_t> heard(tone.size());
    std::memcpy(heard.data(), bytes.data(), 2 * heard.size());
    // The encoder smears the sudden beginning. A shift by one sample would give more than 500.
    constexpr std::size_t settled = 2205;
    double squares = 0;
    // Leaves out the first 2205 samples, which are 50 ms.
    for (std::size_t i = settled; i < tone.size(); ++i)
        squares += std::pow(heard[i] - tone[i], 2);
    // Root mean square of the error. One sample of shift at 437 Hz changes a tone of amplitude
    // 12000 by up to 12000 * 2 * pi * 437 / 44100 = 747, about 528 in this measure, so 200 tells
    // the two cases apart.
    EXPECT_LT(std::sqrt(squares / (tone.size() - settled)), 200);
}

TEST_F(Writers, RefuseSettingsAndKeepWhatTheyHad)
{
    for (kxVideoStream* writer : both)
    {
        // Zero passes the setter, as does the exact limit of 1920x1080. The input size isn't bound
        // by that limit.
        writer->SetOutputSize(0, 0);
        writer->SetOutputSize(1920, 1080);
        writer->SetInputSize(4000, 4000);
        EXPECT_MESSAGE(writer->SetOutputSize({1922, 1080}),
                       "Invalid video output size, width and height must be multiples of 4");
        // Both sizes are multiples of 4, so only the limit can refuse them.
        for (const kxVideoSize size : {kxVideoSize{1924, 1080}, kxVideoSize{1920, 1084}})
            EXPECT_MESSAGE(writer->SetOutputSize(size),
                           "Invalid video output size, must not exceed 1920x1080 (Full HD)");
        EXPECT_MESSAGE(writer->SetInputSize({4, 6}),
                       "Invalid video input size, width and height must be multiples of 4");
        EXPECT_MESSAGE(writer->SetInputFormat(2), "Invalid video input format");
        EXPECT_MESSAGE(writer->SetMemoryLayout(2), "Invalid memory layout");
        EXPECT_MESSAGE(writer->SetAudioBitRate(64000), "Invalid audio bit rate");
        EXPECT_MESSAGE(writer->SetAudioSampleRate(22050), "Invalid audio sample rate");
        EXPECT_MESSAGE(writer->SetAudioBitsPerSample(8), "Invalid value for audio bits per sample");
        // After all the refusals, the last accepted values are still in place.
        EXPECT_EQ(writer->GetOutputSize(), (kxVideoSize{1920, 1080}));
        EXPECT_EQ(writer->GetInputSize(), (kxVideoSize{4000, 4000}));
    }
    // The two writers differ here: this one takes the value without complaint.
    avi.SetAudioSampleFormat(1);
    EXPECT_MESSAGE(h264.SetAudioSampleFormat(1), "Invalid audio sample format");
}

TEST_F(Writers, TakeSettingsWhileClosedAndDataForTheStreamsThatAreOpen)
{
    for (kxVideoStream* writer : both)
    {
        EXPECT_MESSAGE(WriteFrames(*writer, 1, 4), "Can only call method on an open stream");
        // Both writers have the same file open at once, since the first isn't closed before the
        // second opens.
        writer->Open(File("film.avi"), video);
        EXPECT_MESSAGE(writer->Open(File("other.avi"), video), "Cannot call method on an open stream");
        EXPECT_MESSAGE(writer->SetMemoryLayout(0), "Cannot call method on an open stream");
        EXPECT_MESSAGE(writer->SetInputSize(8, 8), "Cannot call method on an open stream");
    }
    // The missing stream is reported even for a call without samples.
    EXPECT_MESSAGE(h264.WriteAudioSamples(nullptr, 0), "No audio stream.");
    for (kxVideoStream* writer : both)
    {
        writer->Close();
        writer->Open(File("sound.m4a"), audio);
    }
    // With sound alone the AVI writer opens nothing and doesn't throw, while the other one opens
    // and then refuses pictures.
    EXPECT_FALSE(avi.IsOpen());
    EXPECT_MESSAGE(WriteFrames(h264, 1, 4), "No video stream.");
}

TEST_F(Writers, WhatCannotBeRecordedLeavesAnOldFileAlone)
{
    folder.Write("film.avi", "old");
    const auto open = [&](kxVideoStream& writer) { return GetFailure([&] { writer.Open(File("film.avi"), video); }); };
    // Unknown, without an encoder, and raw pixels in an order that isn't written.
    for (const std::uint32_t code : {MakeFourCC("NONE"), MakeFourCC("IV50"), MakeFourCC("YV12")})
    {
        options.fccHandler = code;
        // Opened twice for each code, once for the error code and once for the message, so a
        // failed opening must leave the writer ready for another try.
        EXPECT_CODE(avi.Open(File("film.avi"), video), 0x80044071);
        EXPECT_THAT(open(avi),
                    HasSubstr("AVI Compressed Stream creation failed. A suitable compressor cannot be found."));
    }
    options.fccHandler = MakeFourCC("H261"); // knows two sizes only
    EXPECT_THAT(open(avi), HasSubstr("AVI Compressed Stream format setting failed."));
    options = {};
    // The setter takes this size. It is refused on opening, where it is compared with the output
    // of 100x68.
    avi.SetInputSize(8, 8);
    EXPECT_THAT(open(avi), HasSubstr("smaller than the video"));
    for (kxVideoStream* writer : both)
    {
        // -4 is a multiple of 4, so the setter lets it through and opening has to catch it.
        writer->SetInputSize(-4, -4);
        EXPECT_THAT(open(*writer), HasSubstr("must be at least 4"));
        // The size is still bad, yet the message now names the frame rate, so the rate is checked
        // before the size.
        writer->SetFrameRate(0);
        EXPECT_THAT(open(*writer), HasSubstr("frame rate"));
        EXPECT_FALSE(writer->IsOpen());
    }
    // The refusals must come before the file is touched, or the old content would be lost.
    EXPECT_EQ(folder.Read("film.avi"), "old");
}

TEST_F(Writers, ReportAFileThatCannotBeMade)
{
    EXPECT_MESSAGE(avi.Open(File("no/film.avi"), video), L"AVI Engine failed to initialize. Check filename " +
                                                             folder("no/film.avi") +
                                                             L". A disk error occurred while opening the file.");
    // A missing folder, an unknown extension, none at all, and two names that stand for a playlist
    // and a series of pictures instead of one film.
    for (const char* name : {"no/film.mp4", "film.txt", "film", "list.m3u8", "frame%d.png"})
        EXPECT_MESSAGE(h264.Open(File(name), video), L"File could not be opened: \"" + folder(name) + L"\"");
    EXPECT_TRUE(std::filesystem::is_empty(folder.Native()));

    // This device can be opened but fails each write for lack of space, so the error must already
    // surface within Open.
    std::filesystem::create_symlink("/dev/full", folder.Native("full.mp4"));
    for (kxVideoStream* writer : both)
        EXPECT_THAT(GetFailure([&] { writer->Open(File("full.mp4"), video); }), HasSubstr("No space left on device"));
}

TEST_F(Writers, ReportADiskThatFillsUp)
{
    std::mt19937 random;
    // One 32-bit number per pixel also gives enough bytes for the writer that takes three per
    // pixel.
    std::vector<std::uint32_t> noise(width * height);
    const auto fill = [&](kxVideoStream& writer, const char* name)
    {
        // Stays in force until the lambda returns, so Close runs into the limit as well.
        const support::SmallDisk disk(30000);
        writer.Open(File(name), video);
        const std::string failure = GetFailure(
            [&]
            {
                for (int frame = 0; frame < 100; ++frame)
                {
                    // Noise hardly compresses, so the limit is reached within the 100 frames.
                    // Without std::ref the generator would be copied and each frame would hold the
                    // same noise.
                    std::ranges::generate(noise, std::ref(random));
                    writer.WriteVideoFrame(noise.data());
                }
            });
        // Cleared so that the comparison below sees only what Close reports. Close logs the
        // failure instead of throwing, and still leaves the writer closed.
        log.clear();
        writer.Close();
        EXPECT_FALSE(writer.IsOpen());
        EXPECT_EQ(log, "The video file could not be completed: File too large\n");
        return failure;
    };
    EXPECT_THAT(fill(avi, "film.avi"),
                testing::MatchesRegex("Unknown exception writing video frame.*File too large.*"));
    // 0xffffffe5 is -27 as a signed number, the negated Linux error EFBIG.
    EXPECT_THAT(fill(h264, "film.mp4"),
                testing::MatchesRegex("unexpected failure at kxMediaFoundationVideoStream:[0-9]+ : "
                                      "code 0xffffffe5 \\(File too large\\)"));
}

TEST_F(Writers, TakeANameForAFileAndNeverForAProtocol)
{
    const auto before = std::filesystem::current_path();
    // The names must be relative: behind a folder's path, a prefix such as "pipe:" would no longer
    // stand at the beginning.
    std::filesystem::current_path(folder.Native());
    for (kxVideoStream* writer : both)
        for (const std::string name : {"run:1.mp4", "pipe:1.mp4", "tcp:127.0.0.1:9.mp4", "file:a.mp4", "md5:b.mp4",
                                       "tee:c.mp4|d.mp4", "Fräse 100%d.mp4"})
        {
            EXPECT_NO_THROW(writer->Open(misc::kxFileName(name), video)) << name;
            writer->Close();
            // True only if a file of exactly this name was there, with colons, bars and percent
            // signs taken literally.
            EXPECT_TRUE(std::filesystem::remove(name)) << name;
        }
    std::filesystem::current_path(before);
    EXPECT_TRUE(std::filesystem::is_empty(folder.Native()));
}

TEST_F(Writers, DoWithoutTheirLibraries)
{
    std::vector<misc::kxstring> compressors;
    for (const char* library : {"libavutil", "libavcodec", "libavformat", "libswscale"})
    {
        // Hides one library per round and brings it back at the end of the round.
        const support::MissingLibrary missing(library);
        EXPECT_FALSE(CreateMediaFoundationVideoStream());
        // Creating this writer succeeds without the library; only opening fails. The other one
        // can't even be created.
        EXPECT_MESSAGE(CreateVFWVideoStream()->Open(File("film.avi"), video), "Version of Video for Windows too old.");
        kxVFWVideoStream::ListVideoCompressors(compressors);
        EXPECT_TRUE(compressors.empty());
    }
    // A failed attempt must not be remembered once the libraries are back.
    EXPECT_TRUE(CreateMediaFoundationVideoStream());
    kxVFWVideoStream::ListVideoCompressors(compressors);
    // The second call on the same vector must not add the entries again.
    kxVFWVideoStream::ListVideoCompressors(compressors);
    EXPECT_EQ(std::ranges::count(compressors, misc::kxstring("MJPEG (Motion JPEG)")), 1);
}

TEST_F(Writers, LeaveTheHostAsItIs)
{
    // Puts the floating point state back at the end of the test, since the next line changes it
    // for the thread.
    const misc::kxFloatingPointStateGuard restore;
    misc::MaskFloatExceptions(platform::floatingPoint::inexact);
    const std::uint32_t control = platform::GetFloatingPointControl();
    const HostState before;

    testing::internal::CaptureStderr();
    for (kxVideoStream* writer : both)
    {
        writer->Open(File("film.mp4"), video | audio);
        // The default input formats differ: three bytes per pixel for the AVI writer, four for the
        // other.
        WriteFrames(*writer, 20, writer == &avi ? 3 : 4);
        // The temporary vector lives until the end of the statement, so the pointer is valid for
        // the whole call.
        writer->WriteAudioSamples(std::vector<std::int16_t>(5000).data(), 5000);
        writer->Close();
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
    EXPECT_EQ(platform::GetFloatingPointControl(), control);
    // Takes a second snapshot and compares it with the one from before the recordings.
    EXPECT_EQ(HostState(), before);
}
