/*
 * Encodes frames and samples through a platform::VideoSink and turns the platform's failures into
 * kxVideoException. Open collects the formats of the selected streams and creates the sink, which
 * the write methods then require. Video and audio may be written from different threads:
 * m_writeLock lets one write at a time reach the sink.
 */
#include "kxVideo/kxMediaFoundationVideoStream.h"

#include "misc/math/kxFloatExceptionGuard.h"

#include <cstdio>
#include <source_location>

namespace kxVideo
{

namespace
{

/// Runs a call of the platform, whose failures become kxVideoException.
template <class Call>
void CallPlatform(Call call, std::source_location location = std::source_location::current())
{
    // The default argument for the location is evaluated where CallPlatform is called, so the
    // message below names the caller's line and not one in here.
    const misc::kxFloatExceptionGuard silence(false);
    try
    {
        call();
    }
    catch (const platform::VideoError& error)
    {
        char message[256];
        std::snprintf(message, sizeof message,
                      "unexpected failure at kxMediaFoundationVideoStream:%u : code 0x%08x (%s)",
                      static_cast<unsigned>(location.line()), static_cast<unsigned>(error.code), error.what());
        throw kxVideoException(0, message);
    }
    catch (const std::exception&)
    {
        throw DescribeCurrentException();
    }
}

std::unique_ptr<platform::VideoSink> OpenSink(const misc::kxstring& path,
                                              const std::optional<platform::VideoFormat>& video,
                                              const std::optional<platform::AudioFormat>& audio)
{
    try
    {
        return std::make_unique<platform::VideoSink>(path, video, audio);
    }
    catch (const platform::VideoError& error)
    {
        // Failures of other steps go on as VideoError to CallPlatform, which reports their code.
        // Only a file that can't be opened gets a message with its path.
        if (error.step != platform::VideoError::Step::OpenFile)
            throw;
        const misc::kxException cause(0, error.what());
        throw kxVideoException(0, L"File could not be opened: \"" + path + L"\"", &cause);
    }
}

} // namespace

void kxMediaFoundationVideoStream::Open(const misc::kxFileName& file, std::uint32_t streams)
{
    ThrowIfOpen();
    std::optional<platform::VideoFormat> video;
    std::optional<platform::AudioFormat> audio;
    // The streams are bits that may be combined. A format that stays empty tells the sink to leave
    // that stream out.
    if (streams & videoStream)
        video = GetH264Format();
    if (streams & audioStream)
        audio = platform::AudioFormat{GetAudioSampleRate(), GetAudioBitRate()};
    CallPlatform([&] { m_sink = OpenSink(file.GetFullPath(), video, audio); });
}

platform::VideoFormat kxMediaFoundationVideoStream::GetH264Format() const
{
    platform::VideoFormat format = GetVideoFormat();
    format.isBottomRowFirst = GetMemoryLayout() == bottomRowFirst;
    format.bitRate = GetVideoBitRate();
    if (m_profileMode == highProfile)
        format.profile = platform::VideoFormat::Profile::HighLevel41;
    return format;
}

void kxMediaFoundationVideoStream::WriteVideoFrame(const void* frame)
{
    ThrowIfNotOpen();
    if (!m_sink->HasVideo())
        throw kxVideoException(0, L"No video stream.");
    const std::lock_guard guard(m_writeLock);
    CallPlatform([&] { m_sink->WriteFrame(frame); });
}

void kxMediaFoundationVideoStream::WriteAudioSamples(const void* samples, std::int32_t sampleCount)
{
    ThrowIfNotOpen();
    if (!m_sink->HasAudio())
        throw kxVideoException(0, L"No audio stream.");
    // Converted to std::size_t, a negative count would become huge: -1 turns into the largest
    // value of the type.
    if (sampleCount < 0)
        throw kxVideoException(0, L"Invalid audio sample count");
    const std::lock_guard guard(m_writeLock);
    // The count is in 16-bit values and not in bytes, so 1024 samples cover 2048 bytes.
    CallPlatform([&] { m_sink->WriteSamples({static_cast<const std::int16_t*>(samples), std::size_t(sampleCount)}); });
}

void kxMediaFoundationVideoStream::SetAudioSampleFormat(std::uint32_t format)
{
    ThrowIfOpen();
    if (format != integerPcm)
        throw kxVideoException(0, L"Invalid audio sample format");
    kxVideoFileStream::SetAudioSampleFormat(format);
}

misc::kxAutoPointer<kxVideoStream> CreateMediaFoundationVideoStream()
{
    const misc::kxFloatExceptionGuard silence(false);
    // Callers have to test the result, since an unavailable platform gives an empty pointer and no
    // exception.
    if (!platform::VideoSink::IsAvailable())
        return {};
    return misc::kxAutoPointer<kxVideoStream>(new kxMediaFoundationVideoStream);
}

} // namespace kxVideo
