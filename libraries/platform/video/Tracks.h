#pragma once

#include "platform/video/Libav.h"

/// The streams of a file that is being written, each with its encoder.
namespace platform::libav
{

class Track
{
public:
    /// Writes what the encoder holds back.
    void Drain() { Encode(nullptr); }

protected:
    Track(AVFormatContext& file, AVCodecID codec);

    /// Once the encoder has its settings: opens it and adds the stream to the file.
    void Open();
    void Encode(const AVFrame* frame);

    const Owned<AVCodecContext> m_encoder;
    const Owned<AVFrame> m_frame;

private:
    AVFormatContext& m_file;
    AVStream* m_stream = nullptr;
    const Owned<AVPacket> m_packet;
};

class VideoTrack : public Track
{
public:
    VideoTrack(AVFormatContext& file, const VideoFormat& format);

    void Write(const void* pixels);

private:
    void ConfigureCompressor();
    void ConfigureH264();
    void CreateScaler();

    const VideoFormat m_format;
    Owned<SwsContext> m_scaler;
    std::vector<std::uint8_t> m_input;
};

class AudioTrack : public Track
{
public:
    AudioTrack(AVFormatContext& file, const AudioFormat& format);

    /// The encoder takes blocks of its own size: what doesn't fill one waits for more.
    void Write(std::span<const std::int16_t> samples);
    void WriteWaitingSamples();

private:
    std::vector<float> m_waiting;
};

} // namespace platform::libav
