#pragma once

#include "kxVideo/kxVideoFileStream.h"

#include <mutex>

namespace kxVideo
{

/// Writes H.264 video and AAC audio, either or both, into the container that the file's extension
/// names (see platform::VideoSink). Frames are scaled from the input size to the output size.
class kxMediaFoundationVideoStream : public kxVideoFileStream
{
public:
    /// The profile mode for the high profile at level 4.1. Any other gives the baseline profile.
    static constexpr std::uint32_t highProfile = 1;

    /// The writer stays closed after a failure.
    void Open(const misc::kxFileName& file, std::uint32_t streams) override;
    void WriteVideoFrame(const void* frame) override;
    void WriteAudioSamples(const void* samples, std::int32_t sampleCount) override;

    /// Only integerPcm.
    void SetAudioSampleFormat(std::uint32_t format) override;
    void SetProfileMode(std::uint32_t mode) { m_profileMode = mode; }

private:
    platform::VideoFormat GetH264Format() const;

    std::mutex m_writeLock;
    std::uint32_t m_profileMode = 0;
};

/// Empty on a system without the libraries that encode video.
misc::kxAutoPointer<kxVideoStream> CreateMediaFoundationVideoStream();

} // namespace kxVideo
