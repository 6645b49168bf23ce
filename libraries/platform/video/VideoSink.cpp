/*
 * Writes a video file with an optional picture and an optional sound stream. The constructor does
 * everything up to the header: it picks the container, lets each track open its encoder and add
 * its stream, and only then opens the file. Frames and samples go straight to their tracks.
 * Finishing drains both tracks, writes the trailer and closes the file; destruction alone just
 * releases everything.
 */
#include "platform/video/VideoSink.h"

#include "platform/Paths.h"
#include "platform/video/Tracks.h"

#include <algorithm>

namespace platform
{

using libav::Check;
using enum VideoError::Step;

namespace
{

/// Not libav's own guess, which also knows playlists and patterns that write other files than the one named.
const char* FindContainer(const std::string& path)
{
    constexpr std::pair<std::string_view, const char*> containers[] = {
        {".mp4", "mp4"}, {".m4v", "mp4"}, {".m4a", "mp4"}, {".mov", "mov"}, {".3gp", "3gp"},
        {".wmv", "asf"}, {".wma", "asf"}, {".asf", "asf"}, {".avi", "avi"}};
    std::string name = path;
    for (char& letter : name)
        if (letter >= 'A' && letter <= 'Z')
            letter += 'a' - 'A';
    for (const auto& [extension, container] : containers)
        if (name.ends_with(extension))
            return container;
    return nullptr;
}

} // namespace

struct VideoSink::State
{
    // Declared first and so destroyed last, because both tracks refer to it.
    libav::Owned<AVFormatContext> file;
    std::optional<libav::VideoTrack> video;
    std::optional<libav::AudioTrack> audio;
};

bool VideoSink::IsAvailable()
{
    return std::ranges::all_of(std::initializer_list<const char*>{libav::utilLibrary, libav::scaleLibrary,
                                                                  libav::codecLibrary, libav::formatLibrary},
                               IsLibraryAvailable);
}

std::vector<std::string> VideoSink::ListCompressors()
{
    const AVCodecTag* const tables[] = {libav::avformat_get_riff_video_tags(), nullptr};
    std::vector<std::string> descriptions;
    void* position = nullptr;
    // Keeps only the encoder that libav picks for a codec, since the tracks look theirs up by
    // codec and would never get another. Raw video is let in without asking the table for a code.
    while (const AVCodec* codec = libav::av_codec_iterate(&position))
        if (libav::av_codec_is_encoder(codec) && libav::avcodec_find_encoder(codec->id) == codec &&
            (codec->id == AV_CODEC_ID_RAWVIDEO || libav::av_codec_get_tag(tables, codec->id) != 0))
            descriptions.emplace_back(codec->long_name ? codec->long_name : codec->name);
    return descriptions;
}

VideoSink::VideoSink(std::wstring_view path, const std::optional<VideoFormat>& video,
                     const std::optional<AudioFormat>& audio)
    : m_state(std::make_unique<State>())
{
    const std::string nativePath = ToNativePath(path);
    // A compressor overrules the extension. Otherwise an unknown extension gives null, which the
    // next line reports as a failure to open the file.
    const char* container = video && video->compressor ? "avi" : FindContainer(nativePath);
    Check(container ? 0 : AVERROR_MUXER_NOT_FOUND, OpenFile);
    AVFormatContext* file = nullptr;
    Check(libav::avformat_alloc_output_context2(&file, nullptr, container, nullptr), OpenFile);
    // Takes ownership at once, so that whatever throws below still frees the context.
    m_state->file.reset(file);
    // A full disk shows at the frame that meets it.
    file->flush_packets = 1;

    Check(video || audio ? 0 : AVERROR_STREAM_NOT_FOUND, SetFormat);
    // The tracks add their streams here, because the header written below has to list them.
    if (video)
        m_state->video.emplace(*file, *video);
    if (audio)
        m_state->audio.emplace(*file, *audio);

    // Without the prefix, whatever stands before a colon would be taken for a protocol.
    Check(libav::avio_open(&file->pb, ("file:" + nativePath).c_str(), AVIO_FLAG_WRITE), OpenFile);
    const int result = libav::avformat_write_header(file, nullptr);
    // Looked at before the result of the header, so that a failing disk counts as a write error
    // and not as a refused format.
    Check(file->pb->error, Write);
    Check(result, SetFormat);
}

VideoSink::~VideoSink() = default;

bool VideoSink::HasVideo() const
{
    return m_state->video.has_value();
}

bool VideoSink::HasAudio() const
{
    return m_state->audio.has_value();
}

void VideoSink::WriteFrame(const void* pixels)
{
    // Without this stream, value() throws std::bad_optional_access.
    m_state->video.value().Write(pixels);
}

void VideoSink::WriteSamples(std::span<const std::int16_t> samples)
{
    m_state->audio.value().Write(samples);
}

void VideoSink::Finish()
{
    if (m_state->video)
        m_state->video->Drain();
    if (m_state->audio)
    {
        // The remaining samples have to go in before the drain, after which the encoder accepts
        // nothing.
        m_state->audio->WriteWaitingSamples();
        m_state->audio->Drain();
    }
    Check(libav::av_write_trailer(m_state->file.get()), Write);
    // Closing writes out what is still buffered, so a late disk error shows here. It also sets pb
    // to null, and the release of the context finds nothing left to close.
    Check(libav::avio_closep(&m_state->file->pb), Write);
}

} // namespace platform
