/*
 * Gives the video sources access to libav without linking to it, along with the helpers that turn
 * its C conventions into C++ ones. Results pass through a check that throws, new objects through a
 * check for null, and owned objects live in smart pointers that know the matching release
 * function. The headers supply the types and constants, while the functions come from the imports
 * declared here.
 */
#pragma once

#include "platform/Import.h"
#include "platform/video/VideoSink.h"

// These headers don't declare C linkage for C++ themselves.
extern "C"
{
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include <memory>

/// libav, bound at first use. For the sources of this folder only.
namespace platform::libav
{

// Its structures change with the major version, so only that of the headers will do.
inline constexpr char codecLibrary[] = "libavcodec.so." AV_STRINGIFY(LIBAVCODEC_VERSION_MAJOR);
// The macro expands the version number before it makes a string of it, so the file name ends in
// the number and not in the name of the constant.
inline constexpr char formatLibrary[] = "libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR);
inline constexpr char utilLibrary[] = "libavutil.so." AV_STRINGIFY(LIBAVUTIL_VERSION_MAJOR);
inline constexpr char scaleLibrary[] = "libswscale.so." AV_STRINGIFY(LIBSWSCALE_VERSION_MAJOR);

// Each function stands with the library that exports it, which its prefix doesn't always tell:
// av_codec_get_id comes from libavformat, av_packet_alloc from libavcodec.
KX_IMPORT(codecLibrary, av_codec_is_encoder)
KX_IMPORT(codecLibrary, av_codec_iterate)
KX_IMPORT(codecLibrary, av_packet_alloc)
KX_IMPORT(codecLibrary, av_packet_free)
KX_IMPORT(codecLibrary, av_packet_rescale_ts)
KX_IMPORT(codecLibrary, avcodec_alloc_context3)
KX_IMPORT(codecLibrary, avcodec_descriptor_get)
KX_IMPORT(codecLibrary, avcodec_find_best_pix_fmt_of_list)
KX_IMPORT(codecLibrary, avcodec_find_encoder)
KX_IMPORT(codecLibrary, avcodec_free_context)
KX_IMPORT(codecLibrary, avcodec_open2)
KX_IMPORT(codecLibrary, avcodec_parameters_from_context)
KX_IMPORT(codecLibrary, avcodec_receive_packet)
KX_IMPORT(codecLibrary, avcodec_send_frame)
KX_IMPORT(formatLibrary, av_codec_get_id)
KX_IMPORT(formatLibrary, av_codec_get_tag)
KX_IMPORT(formatLibrary, av_interleaved_write_frame)
KX_IMPORT(formatLibrary, av_write_trailer)
KX_IMPORT(formatLibrary, avformat_alloc_output_context2)
KX_IMPORT(formatLibrary, avformat_free_context)
KX_IMPORT(formatLibrary, avformat_get_riff_video_tags)
KX_IMPORT(formatLibrary, avformat_new_stream)
// The type of an import has no room for warn_unused_result.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wignored-attributes"
KX_IMPORT(formatLibrary, avformat_write_header)
#pragma GCC diagnostic pop
KX_IMPORT(formatLibrary, avio_closep)
KX_IMPORT(formatLibrary, avio_open)
KX_IMPORT(utilLibrary, av_channel_layout_copy)
KX_IMPORT(utilLibrary, av_channel_layout_default)
KX_IMPORT(utilLibrary, av_frame_alloc)
KX_IMPORT(utilLibrary, av_frame_free)
KX_IMPORT(utilLibrary, av_frame_get_buffer)
KX_IMPORT(utilLibrary, av_frame_make_writable)
KX_IMPORT(utilLibrary, av_opt_set)
KX_IMPORT(utilLibrary, av_strerror)
KX_IMPORT(scaleLibrary, sws_freeContext)
KX_IMPORT(scaleLibrary, sws_getCoefficients)
KX_IMPORT(scaleLibrary, sws_getContext)
KX_IMPORT(scaleLibrary, sws_scale)
KX_IMPORT(scaleLibrary, sws_setColorspaceDetails)

struct Release
{
    // libav wants the address of the pointer and sets it to null. That only changes the parameter
    // here, as the smart pointer has already given up its own or is about to vanish.
    void operator()(AVCodecContext* context) const { avcodec_free_context(&context); }
    void operator()(AVFrame* frame) const { av_frame_free(&frame); }
    void operator()(AVPacket* packet) const { av_packet_free(&packet); }
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
    void operator()(AVFormatContext* file) const
    {
        // Must come first, since pb is a field of the context that the next line frees. When no
        // file was opened, or it is closed already, pb is null and this does nothing.
        avio_closep(&file->pb);
        avformat_free_context(file);
    }
};

template <class T>
using Owned = std::unique_ptr<T, Release>;

/// Throws VideoError for a negative result.
inline void Check(int result, VideoError::Step step)
{
    // Positive results are no errors: sws_scale, for example, returns a number of rows.
    if (result >= 0)
        return;
    char text[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(result, text, sizeof text);
    // The exception copies the text, so the local buffer may end here.
    throw VideoError(step, result, text);
}

/// Of something that was just allocated.
template <class T>
T* Allocated(T* object)
{
    // libav's allocating functions report a lack of memory with null.
    if (!object)
        throw std::bad_alloc();
    return object;
}

} // namespace platform::libav
