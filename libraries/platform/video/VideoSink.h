#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace platform
{

class VideoError : public std::runtime_error
{
public:
    enum class Step
    {
        FindEncoder,
        SetFormat, ///< the encoder refuses size, rate or profile
        OpenFile,  ///< also: the extension names no known container
        Write
    };

    VideoError(Step step, int code, const char* text) : std::runtime_error(text), step(step), code(code) {}

    Step step;
    int code; ///< libav's, negative
};

/// The code that names a compressor in an AVI file.
constexpr std::uint32_t MakeFourCC(const char (&code)[5])
{
    const auto byte = [&](int index) { return std::uint32_t{static_cast<unsigned char>(code[index])} << 8 * index; };
    return byte(0) | byte(1) | byte(2) | byte(3);
}

struct VideoFormat
{
    enum class Profile
    {
        Baseline,
        HighLevel41
    };

    /// The frames that are handed in: blue, green, red and perhaps an unused byte, without padding.
    int inputWidth = 0;
    int inputHeight = 0;
    int bytesPerPixel = 0;
    bool isBottomRowFirst = true;

    /// In the file. Frames of another size are scaled.
    int width = 0;
    int height = 0;
    int frameRate = 0;

    /// With a compressor the file is an AVI file of key frames, whatever its name. 0 and "DIB " don't compress.
    std::optional<std::uint32_t> compressor;
    double quality = 1; ///< from 0 to 1

    /// Without one it holds H.264.
    int bitRate = 0;
    Profile profile = Profile::Baseline;
};

/// One channel, stored as AAC.
struct AudioFormat
{
    int sampleRate = 0;
    int bitRate = 0;
};

/// A video file that is being written, with libav. It serves one thread at a time, on which
/// floating-point exceptions are masked. Failures are VideoError; ServiceError without libav.
class VideoSink
{
public:
    static bool IsAvailable();
    /// Descriptions of the encoders that an AVI file can name.
    static std::vector<std::string> ListCompressors();

    /// The extension chooses the container: mp4, m4v, m4a, mov, 3gp, wmv, wma, asf or avi. The file
    /// isn't touched before the encoders have accepted their formats.
    VideoSink(std::wstring_view path, const std::optional<VideoFormat>& video, const std::optional<AudioFormat>& audio);
    ~VideoSink();

    bool HasVideo() const;
    bool HasAudio() const;

    /// Each needs its stream. Frames and samples follow those before them without a gap.
    void WriteFrame(const void* pixels);
    void WriteSamples(std::span<const std::int16_t> samples);
    /// Writes what the encoders hold back, and the index without which the file may not play. The last call.
    void Finish();

private:
    struct State;
    std::unique_ptr<State> m_state;
};

} // namespace platform
