#pragma once

#include "kxVideo/kxVideoException.h"
#include "misc/files/kxFileName.h"

#include <cstdint>

namespace kxVideo
{

struct kxVideoSize
{
    std::int32_t width = 0;
    std::int32_t height = 0;

    bool operator==(const kxVideoSize&) const = default;
};

/// The writer of a video file: it is given uncompressed frames one at a time and, where it can
/// store them, blocks of samples of one audio channel.
///
/// Settings are made on one thread while the writer is closed, and Open fixes them for the file.
/// Frames and samples may come from two threads at once; Close comes after both. Errors are kxVideoException.
class kxVideoStream
{
public:
    /// The bits that select what a file holds.
    static constexpr std::uint32_t audioStream = 1;
    static constexpr std::uint32_t videoStream = 2;

    /// Input formats: blue, green and red, with or without an unused byte.
    static constexpr std::uint32_t pixels32 = 0;
    static constexpr std::uint32_t pixels24 = 1;

    /// Memory layouts.
    static constexpr std::uint32_t bottomRowFirst = 0;
    static constexpr std::uint32_t topRowFirst = 1;

    /// The audio sample format.
    static constexpr std::uint32_t integerPcm = 0;

    virtual ~kxVideoStream() = default;

    virtual void Open(const misc::kxFileName& file, std::uint32_t streams) = 0;
    /// Rows of the input size and format, without padding.
    virtual void WriteVideoFrame(const void* frame) = 0;
    virtual void WriteAudioSamples(const void* samples, std::int32_t sampleCount) = 0;
    /// Does nothing on a closed writer.
    virtual void Close() = 0;
    virtual bool IsOpen() const = 0;

    /// Of the video in the file.
    virtual void SetOutputSize(const kxVideoSize& size) { m_outputSize = size; }
    virtual void SetOutputSize(std::int32_t width, std::int32_t height) { m_outputSize = {width, height}; }
    virtual const kxVideoSize& GetOutputSize() const { return m_outputSize; }
    virtual void GetOutputSize(std::int32_t& width, std::int32_t& height) const
    {
        width = m_outputSize.width;
        height = m_outputSize.height;
    }

    /// Of the frames that are handed in.
    virtual void SetInputSize(const kxVideoSize& size) { m_inputSize = size; }
    virtual void SetInputSize(std::int32_t width, std::int32_t height) { m_inputSize = {width, height}; }
    virtual const kxVideoSize& GetInputSize() const { return m_inputSize; }
    virtual void GetInputSize(std::int32_t& width, std::int32_t& height) const
    {
        width = m_inputSize.width;
        height = m_inputSize.height;
    }

    /// Bits a second.
    virtual void SetVideoBitRate(std::int32_t bitRate) { m_videoBitRate = bitRate; }
    virtual std::int32_t GetVideoBitRate() const { return m_videoBitRate; }
    /// Frames a second. Open refuses less than 1.
    virtual void SetFrameRate(std::int32_t frameRate) { m_frameRate = frameRate; }
    virtual std::int32_t GetFrameRate() const { return m_frameRate; }
    virtual void SetInputFormat(std::uint32_t format) { m_inputFormat = format; }
    virtual std::uint32_t GetInputFormat() const { return m_inputFormat; }
    virtual void SetMemoryLayout(std::uint32_t layout) { m_memoryLayout = layout; }
    virtual std::uint32_t GetMemoryLayout() const { return m_memoryLayout; }
    virtual void SetAudioBitRate(std::int32_t bitRate) { m_audioBitRate = bitRate; }
    virtual std::int32_t GetAudioBitRate() const { return m_audioBitRate; }
    virtual void SetAudioSampleRate(std::int32_t sampleRate) { m_audioSampleRate = sampleRate; }
    virtual std::int32_t GetAudioSampleRate() const { return m_audioSampleRate; }
    virtual void SetAudioBitsPerSample(std::int32_t bits) { m_audioBitsPerSample = bits; }
    virtual std::int32_t GetAudioBitsPerSample() const { return m_audioBitsPerSample; }
    virtual void SetAudioSampleFormat(std::uint32_t format) { m_audioSampleFormat = format; }
    virtual std::uint32_t GetAudioSampleFormat() const { return m_audioSampleFormat; }

private:
    std::int32_t m_videoBitRate = 800000;
    std::int32_t m_frameRate = 30;
    kxVideoSize m_outputSize{640, 480};
    kxVideoSize m_inputSize{640, 480};
    std::uint32_t m_memoryLayout = bottomRowFirst;
    std::uint32_t m_inputFormat = pixels32;
    std::int32_t m_audioSampleRate = 44100;
    std::int32_t m_audioBitRate = 128000;
    std::int32_t m_audioBitsPerSample = 16;
    std::uint32_t m_audioSampleFormat = integerPcm;
};

} // namespace kxVideo
