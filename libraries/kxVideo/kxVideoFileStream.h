#pragma once

#include "kxVideo/kxVideoStream.h"
#include "platform/video/VideoSink.h"

namespace kxVideo
{

/// What the writers have in common: the open file, and the checks of their settings. A setter
/// that refuses leaves the setting as it was; all but SetInputFormat need a closed writer.
class kxVideoFileStream : public kxVideoStream
{
public:
    ~kxVideoFileStream() override;

    /// A file that can't be completed is reported to the log.
    void Close() override;
    bool IsOpen() const override { return m_sink != nullptr; }

    /// Multiples of 4, up to 1920 x 1080.
    void SetOutputSize(std::int32_t width, std::int32_t height) override;
    void SetOutputSize(const kxVideoSize& size) override { SetOutputSize(size.width, size.height); }
    /// Multiples of 4.
    void SetInputSize(std::int32_t width, std::int32_t height) override;
    void SetInputSize(const kxVideoSize& size) override { SetInputSize(size.width, size.height); }
    /// An open file keeps the format that it was opened with.
    void SetInputFormat(std::uint32_t format) override;
    void SetMemoryLayout(std::uint32_t layout) override;
    /// 96000, 128000, 160000 or 192000.
    void SetAudioBitRate(std::int32_t bitRate) override;
    /// 44100 or 48000.
    void SetAudioSampleRate(std::int32_t sampleRate) override;
    /// 16.
    void SetAudioBitsPerSample(std::int32_t bits) override;
    void SetAudioSampleFormat(std::uint32_t format) override;

    void ThrowIfOpen() const;
    void ThrowIfNotOpen() const;

protected:
    /// Sizes, pixels and frame rate as they are set. Throws for those that no file can have.
    platform::VideoFormat GetVideoFormat() const;

    std::unique_ptr<platform::VideoSink> m_sink;
};

} // namespace kxVideo
