/*
 * Encodes pictures and sound and hands the packets to the file that both streams share. A track is
 * built in a fixed order: create the encoder, fill in its settings, open it and add its stream,
 * then allocate the frame in the format the encoder settled on. After that each write fills the
 * one reusable frame, sends it and passes on the packets that are ready. The file's header has to
 * be written between construction and the first packet, and a drain ends the track.
 */
#include "platform/video/Tracks.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace platform::libav
{

namespace
{

using enum VideoError::Step;

/// The codes of uncompressed video, which say how the pixels lie.
struct RawFormat
{
    std::uint32_t code;
    AVPixelFormat pixels;
};

// Codes with letters stand here in capitals, because the search turns the code it is given into
// capitals first.
constexpr RawFormat rawFormats[] = {
    {0, AV_PIX_FMT_BGR24},
    {MakeFourCC("DIB "), AV_PIX_FMT_BGR24},
    {MakeFourCC("I420"), AV_PIX_FMT_YUV420P},
    {MakeFourCC("IYUV"), AV_PIX_FMT_YUV420P},
    {MakeFourCC("NV12"), AV_PIX_FMT_NV12},
    {MakeFourCC("UYVY"), AV_PIX_FMT_UYVY422},
    {MakeFourCC("YUY2"), AV_PIX_FMT_YUYV422},
};

/// In either case of its letters.
const RawFormat* FindRawFormat(std::uint32_t code)
{
    // A small letter is at least 0x61, so taking 0x20 from its byte never borrows from the next
    // one. "yuy2" becomes "YUY2"; digits, spaces and 0 stay.
    for (int shift = 0; shift < 32; shift += 8)
        if (const std::uint32_t letter = code >> shift & 0xFF; letter >= 'a' && letter <= 'z')
            code -= std::uint32_t{'a' - 'A'} << shift;
    const auto found = std::ranges::find(rawFormats, code, &RawFormat::code);
    return found == std::end(rawFormats) ? nullptr : found;
}

AVCodecID FindCodec(const VideoFormat& format)
{
    if (!format.compressor)
        return AV_CODEC_ID_H264;
    if (FindRawFormat(*format.compressor))
        return AV_CODEC_ID_RAWVIDEO;
    // An unknown code gives AV_CODEC_ID_NONE. CreateEncoder then finds no encoder and throws with
    // the step FindEncoder.
    const AVCodecTag* const tables[] = {avformat_get_riff_video_tags(), nullptr};
    const AVCodecID codec = av_codec_get_id(tables, *format.compressor);
    // The raw encoder would write any pixels under any code.
    return codec == AV_CODEC_ID_RAWVIDEO ? AV_CODEC_ID_NONE : codec;
}

/// What loses least for a lossless codec; for the others what every player knows, if they have it.
AVPixelFormat ChoosePixelFormat(const AVCodec& codec)
{
    // An encoder without a list doesn't say what it takes, so it gets the layout of the input.
    if (!codec.pix_fmts)
        return AV_PIX_FMT_BGR24;
    if (avcodec_descriptor_get(codec.id)->props & AV_CODEC_PROP_LOSSY)
        for (const AVPixelFormat* format = codec.pix_fmts; *format != AV_PIX_FMT_NONE; ++format)
            if (*format == AV_PIX_FMT_YUV420P)
                return *format;
    // Reached by lossless codecs and by lossy ones that lack YUV420P. Picks the listed format
    // closest to BGR24, not counting an alpha channel as a need.
    return avcodec_find_best_pix_fmt_of_list(codec.pix_fmts, AV_PIX_FMT_BGR24, false, nullptr);
}

AVCodecContext* CreateEncoder(AVCodecID id)
{
    const AVCodec* codec = avcodec_find_encoder(id);
    Check(codec ? 0 : AVERROR_ENCODER_NOT_FOUND, FindEncoder);
    return Allocated(avcodec_alloc_context3(codec));
}

} // namespace

// Leaves the encoder closed, since its settings count only until it is opened. The derived
// constructors fill them in and then call Open.
Track::Track(AVFormatContext& file, AVCodecID codec)
    : m_encoder(CreateEncoder(codec)), m_frame(Allocated(av_frame_alloc())), m_file(file),
      m_packet(Allocated(av_packet_alloc()))
{
}

void Track::Open()
{
    // Keeps the encoder's statistics off standard error. The log level itself is the host's.
    m_encoder->log_level_offset = AV_LOG_TRACE;
    m_encoder->thread_count = 1;
    // Such containers keep the encoder's parameter sets in their own header instead of in the
    // packets. The encoder has to know before it is opened.
    if (m_file.oformat->flags & AVFMT_GLOBALHEADER)
        m_encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    Check(avcodec_open2(m_encoder.get(), m_encoder->codec, nullptr), SetFormat);

    m_stream = Allocated(avformat_new_stream(&m_file, nullptr));
    m_stream->time_base = m_encoder->time_base;
    m_stream->avg_frame_rate = m_encoder->framerate;
    // Has to follow the opening, which produces data that the container stores, such as the
    // extradata.
    Check(avcodec_parameters_from_context(m_stream->codecpar, m_encoder.get()), SetFormat);
    m_frame->pts = 0;
}

// A null frame tells the encoder that no more will come, and the loop then fetches everything it
// still holds. After that it accepts no further frames.
void Track::Encode(const AVFrame* frame)
{
    Check(avcodec_send_frame(m_encoder.get(), frame), Write);
    for (;;)
    {
        const int result = avcodec_receive_packet(m_encoder.get(), m_packet.get());
        // One frame may yield no packet or several. EAGAIN means that the encoder wants more
        // input, AVERROR_EOF that it has been drained.
        if (result == AVERROR(EAGAIN) || result == AVERROR_EOF)
            return;
        Check(result, Write);
        // One tick of the encoder's time base, thus one frame. It has to be set before the
        // rescaling, which converts the duration too.
        if (m_encoder->codec_type == AVMEDIA_TYPE_VIDEO)
            m_packet->duration = 1;
        // Writing the header may have changed the time base of the stream. At 25 frames per second
        // and a stream base of 1/12800, frame 3 gets the time 3 * 512 = 1536.
        av_packet_rescale_ts(m_packet.get(), m_encoder->time_base, m_stream->time_base);
        m_packet->stream_index = m_stream->index;
        Check(av_interleaved_write_frame(&m_file, m_packet.get()), Write);
    }
}

VideoTrack::VideoTrack(AVFormatContext& file, const VideoFormat& format)
    : Track(file, FindCodec(format)), m_format(format)
{
    // One value of 0 or less is enough to refuse the format, before it reaches a time base or a
    // buffer size.
    const int least = std::min({format.inputWidth, format.inputHeight, format.width, format.height, format.frameRate});
    Check(least > 0 ? 0 : AVERROR(EINVAL), SetFormat);
    m_encoder->width = m_frame->width = format.width;
    m_encoder->height = m_frame->height = format.height;
    // A tick lasts one frame, so the time stamp of a frame is simply its number.
    m_encoder->time_base = {1, format.frameRate};
    m_encoder->framerate = {format.frameRate, 1};
    // Without B-frames the packets leave the encoder in the order in which the pictures are shown.
    m_encoder->max_b_frames = 0;
    // The scaler's matrix. Players guess another one for large pictures.
    m_encoder->colorspace = AVCOL_SPC_SMPTE170M;
    // Motion JPEG uses the full range of values, the others the narrower one of video.
    // CreateScaler goes by this setting, so it has to be made before.
    m_encoder->color_range = m_encoder->codec_id == AV_CODEC_ID_MJPEG ? AVCOL_RANGE_JPEG : AVCOL_RANGE_MPEG;
    // A recording has to keep up with the clock. An encoder without presets is taken as it is.
    if (m_encoder->codec_id == AV_CODEC_ID_H264)
        av_opt_set(m_encoder.get(), "preset", "veryfast", AV_OPT_SEARCH_CHILDREN);
    if (format.compressor)
        ConfigureCompressor();
    else
        ConfigureH264();
    Open();

    m_frame->format = m_encoder->pix_fmt;
    // An encoder with a fixed quantizer may read it from the frame rather than from its own
    // settings.
    m_frame->quality = m_encoder->global_quality;
    Check(av_frame_get_buffer(m_frame.get(), 0), SetFormat);
    CreateScaler();
}

void VideoTrack::ConfigureCompressor()
{
    constexpr double finestQuantizer = 2;
    constexpr double coarsestQuantizer = 31;
    const RawFormat* raw = FindRawFormat(*m_format.compressor);
    m_encoder->pix_fmt = raw ? raw->pixels : ChoosePixelFormat(*m_encoder->codec);
    // A real compressor keeps the code exactly as requested. A raw layout gets the spelling of the
    // table, and BGR24 is left without a code of its own.
    if (!raw)
        m_encoder->codec_tag = *m_format.compressor;
    else if (raw->pixels != AV_PIX_FMT_BGR24)
        m_encoder->codec_tag = raw->code;
    // Makes every frame a key frame.
    m_encoder->gop_size = 1;
    m_encoder->bit_rate = 0;
    m_encoder->flags |= AV_CODEC_FLAG_QSCALE;
    // Quality 1 gives quantizer 2, quality 0 gives 31. For 0.5 it is 16.5, and with 118 lambda
    // units to a step the value is 1947.
    m_encoder->global_quality =
        static_cast<int>(FF_QP2LAMBDA * std::lerp(coarsestQuantizer, finestQuantizer, m_format.quality));
}

void VideoTrack::ConfigureH264()
{
    constexpr int level41 = 41;
    const bool isHigh = m_format.profile == VideoFormat::Profile::HighLevel41;
    m_encoder->pix_fmt = AV_PIX_FMT_YUV420P;
    m_encoder->bit_rate = m_format.bitRate;
    m_encoder->profile = isHigh ? FF_PROFILE_H264_HIGH : FF_PROFILE_H264_BASELINE;
    // For the baseline profile the level is left to the encoder.
    if (isHigh)
        m_encoder->level = level41;
}

void VideoTrack::CreateScaler()
{
    // The scaler takes contrast and saturation as fixed-point numbers with 16 fractional bits, so
    // this is 1.0. For brightness, unchanged is 0.
    constexpr int unchanged = 1 << 16;
    // Any size but 3 is taken as four bytes, the last of them ignored.
    const AVPixelFormat input = m_format.bytesPerPixel == 3 ? AV_PIX_FMT_BGR24 : AV_PIX_FMT_BGR0;
    m_scaler.reset(sws_getContext(m_format.inputWidth, m_format.inputHeight, input, m_format.width, m_format.height,
                                  m_encoder->pix_fmt, SWS_BILINEAR | SWS_ACCURATE_RND, nullptr, nullptr, nullptr));
    Check(m_scaler ? 0 : AVERROR(EINVAL), SetFormat);
    // Unless told otherwise the scaler produces the narrow range, which wouldn't match what the
    // encoder announces.
    if (m_encoder->color_range == AVCOL_RANGE_JPEG)
    {
        const int* matrix = sws_getCoefficients(SWS_CS_SMPTE170M);
        Check(sws_setColorspaceDetails(m_scaler.get(), matrix, true, matrix, true, 0, unchanged, unchanged), SetFormat);
    }
    m_input.resize(std::size_t(m_format.inputWidth) * m_format.bytesPerPixel * m_format.inputHeight +
                   AV_INPUT_BUFFER_PADDING_SIZE);
}

void VideoTrack::Write(const void* pixels)
{
    // The scaler reads beyond the end of a picture, so it gets a copy with room behind it.
    const std::size_t rowSize = std::size_t(m_format.inputWidth) * m_format.bytesPerPixel;
    for (int row = 0; row < m_format.inputHeight; ++row)
    {
        // The copy always starts with the top row. Of 480 rows stored bottom first, row 0 is taken
        // from 479.
        const int from = m_format.isBottomRowFirst ? m_format.inputHeight - 1 - row : row;
        std::memcpy(&m_input[row * rowSize], static_cast<const std::uint8_t*>(pixels) + from * rowSize, rowSize);
    }
    const std::uint8_t* const planes[4] = {m_input.data()};
    const int strides[4] = {static_cast<int>(rowSize)};
    // The encoder may still hold a reference to the previous picture. In that case the frame gets
    // a new buffer, and the old picture stays intact.
    Check(av_frame_make_writable(m_frame.get()), VideoError::Step::Write);
    Check(sws_scale(m_scaler.get(), planes, strides, 0, m_format.inputHeight, m_frame->data, m_frame->linesize),
          VideoError::Step::Write);
    Encode(m_frame.get());
    ++m_frame->pts;
}

AudioTrack::AudioTrack(AVFormatContext& file, const AudioFormat& format) : Track(file, AV_CODEC_ID_AAC)
{
    // Planar floats, so the single channel lies entirely in data[0].
    m_encoder->sample_fmt = AV_SAMPLE_FMT_FLTP;
    m_encoder->sample_rate = format.sampleRate;
    m_encoder->time_base = {1, format.sampleRate};
    m_encoder->bit_rate = format.bitRate;
    av_channel_layout_default(&m_encoder->ch_layout, 1);
    Open();

    m_frame->format = m_encoder->sample_fmt;
    // Known only once the encoder is open, hence after Open. It also sets how many samples the
    // buffer below can hold.
    m_frame->nb_samples = m_encoder->frame_size;
    Check(av_channel_layout_copy(&m_frame->ch_layout, &m_encoder->ch_layout), SetFormat);
    Check(av_frame_get_buffer(m_frame.get(), 0), SetFormat);
}

void AudioTrack::Write(std::span<const std::int16_t> samples)
{
    constexpr float fullScale = 32768;
    for (const std::int16_t sample : samples)
    {
        // Maps -32768 to -1 and 32767 to just below 1.
        m_waiting.push_back(sample / fullScale);
        if (std::ssize(m_waiting) >= m_encoder->frame_size)
            WriteWaitingSamples();
    }
}

void AudioTrack::WriteWaitingSamples()
{
    // Empties the list before anything can throw, so a failed block isn't sent a second time.
    const std::vector<float> block = std::exchange(m_waiting, {});
    if (block.empty())
        return;
    Check(av_frame_make_writable(m_frame.get()), VideoError::Step::Write);
    // Write never lets a block grow beyond frame_size, so it fits the buffer. A shorter one may
    // only be the last, which is why VideoSink::Finish drains right after it.
    m_frame->nb_samples = static_cast<int>(block.size());
    std::memcpy(m_frame->data[0], block.data(), block.size() * sizeof(float));
    Encode(m_frame.get());
    // The time base is one sample, so the next block starts where this one ended.
    m_frame->pts += m_frame->nb_samples;
}

} // namespace platform::libav
