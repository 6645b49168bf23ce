/*
 * Guards the settings of a video file writer and ends its file. Each setter here checks first and
 * only then hands the value to kxVideoStream, which stores it. Whether the writer is open depends
 * on m_sink alone: Close empties it, and ThrowIfOpen refuses while it is set. GetVideoFormat
 * gathers the stored settings into one description and makes the checks that the setters leave
 * out.
 */
#include "kxVideo/kxVideoFileStream.h"

#include "misc/math/kxFloatExceptionGuard.h"

#include <algorithm>

namespace kxVideo
{

namespace
{

constexpr std::int32_t sizeStep = 4;
constexpr kxVideoSize fullHd{1920, 1080};

void Require(bool condition, const wchar_t* message)
{
    if (!condition)
        throw kxVideoException(0, message);
}

} // namespace

kxVideoFileStream::~kxVideoFileStream()
{
    // The qualified name calls this class's Close without virtual dispatch, because the derived
    // part is already gone when this destructor runs.
    kxVideoFileStream::Close();
}

void kxVideoFileStream::Close()
{
    if (!m_sink)
        return;
    const misc::kxFloatExceptionGuard silence(false);
    // Moved out first, so the writer counts as closed even if Finish throws, and a second Close
    // returns at once. Locals go in reverse order, so the sink is destroyed while the guard above
    // is still in force.
    const auto sink = std::move(m_sink);
    try
    {
        sink->Finish();
    }
    catch (...)
    {
        LogFailure(L"The video file could not be completed", DescribeCurrentException());
    }
}

void kxVideoFileStream::SetOutputSize(std::int32_t width, std::int32_t height)
{
    ThrowIfOpen();
    // 0 passes this test, and so does -4, as -4 % 4 is 0. GetVideoFormat refuses both later.
    Require(width % sizeStep == 0 && height % sizeStep == 0,
            L"Invalid video output size, width and height must be multiples of 4");
    Require(width <= fullHd.width && height <= fullHd.height,
            L"Invalid video output size, must not exceed 1920x1080 (Full HD)");
    kxVideoStream::SetOutputSize(width, height);
}

void kxVideoFileStream::SetInputSize(std::int32_t width, std::int32_t height)
{
    ThrowIfOpen();
    Require(width % sizeStep == 0 && height % sizeStep == 0,
            L"Invalid video input size, width and height must be multiples of 4");
    kxVideoStream::SetInputSize(width, height);
}

void kxVideoFileStream::SetInputFormat(std::uint32_t format)
{
    Require(format == pixels32 || format == pixels24, L"Invalid video input format");
    kxVideoStream::SetInputFormat(format);
}

void kxVideoFileStream::SetMemoryLayout(std::uint32_t layout)
{
    ThrowIfOpen();
    Require(layout == bottomRowFirst || layout == topRowFirst, L"Invalid memory layout");
    kxVideoStream::SetMemoryLayout(layout);
}

void kxVideoFileStream::SetAudioBitRate(std::int32_t bitRate)
{
    ThrowIfOpen();
    Require(bitRate == 96000 || bitRate == 128000 || bitRate == 160000 || bitRate == 192000, L"Invalid audio bit rate");
    kxVideoStream::SetAudioBitRate(bitRate);
}

void kxVideoFileStream::SetAudioSampleRate(std::int32_t sampleRate)
{
    ThrowIfOpen();
    Require(sampleRate == 44100 || sampleRate == 48000, L"Invalid audio sample rate");
    kxVideoStream::SetAudioSampleRate(sampleRate);
}

void kxVideoFileStream::SetAudioBitsPerSample(std::int32_t bits)
{
    ThrowIfOpen();
    Require(bits == 16, L"Invalid value for audio bits per sample");
    kxVideoStream::SetAudioBitsPerSample(bits);
}

void kxVideoFileStream::SetAudioSampleFormat(std::uint32_t format)
{
    ThrowIfOpen();
    kxVideoStream::SetAudioSampleFormat(format);
}

void kxVideoFileStream::ThrowIfOpen() const
{
    Require(!IsOpen(), L"Cannot call method on an open stream");
}

void kxVideoFileStream::ThrowIfNotOpen() const
{
    Require(IsOpen(), L"Can only call method on an open stream");
}

platform::VideoFormat kxVideoFileStream::GetVideoFormat() const
{
    const kxVideoSize& input = GetInputSize();
    const kxVideoSize& output = GetOutputSize();
    Require(GetFrameRate() >= 1, L"Invalid video frame rate, must be at least 1");
    // The smallest number stands for all four: an input of 640 x 480 with an output of 640 x 0
    // gives 0 and throws. As the setters take only multiples of 4, more than 0 means at least 4.
    Require(std::min({input.width, input.height, output.width, output.height}) > 0,
            L"Invalid video size, width and height must be at least 4");
    platform::VideoFormat format;
    format.inputWidth = input.width;
    format.inputHeight = input.height;
    // SetInputFormat lets only two formats through, so whatever isn't pixels32 is pixels24, with 3
    // bytes.
    format.bytesPerPixel = GetInputFormat() == pixels32 ? 4 : 3;
    format.width = output.width;
    format.height = output.height;
    format.frameRate = GetFrameRate();
    return format;
}

} // namespace kxVideo
