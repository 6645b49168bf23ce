/*
 * Writes AVI files through a platform::VideoSink, with the compressor and quality taken from an
 * AVICOMPRESSOPTIONS record. Open passes on to CreateAviFile, which checks the options and sizes
 * before it creates the sink that WriteVideoFrame needs. Failures of the sink's creation are
 * sorted by the step that failed, so that callers can tell them apart by code.
 */
#include "kxVideo/kxVFWVideoStream.h"

#include "misc/math/kxFloatExceptionGuard.h"

#include <algorithm>

namespace kxVideo
{

namespace
{

// Maps 0 to 10000 onto 0.0 to 1.0, so 5000 gives 0.5. Anything above, such as defaultQuality,
// gives 0.9.
double ToFraction(std::uint32_t quality)
{
    constexpr double usual = 0.9;
    constexpr std::uint32_t best = AVICOMPRESSOPTIONS::bestQuality;
    return quality > best ? usual : static_cast<double>(quality) / best;
}

kxVideoException DescribeOpenFailure(const platform::VideoError& error, const misc::kxstring& path)
{
    const misc::kxException cause(0, error.what());
    switch (error.step)
    {
    case platform::VideoError::Step::FindEncoder:
        return {kxVFWVideoStream::noCompressor,
                L"AVI Compressed Stream creation failed. A suitable compressor cannot be found.", &cause};
    case platform::VideoError::Step::SetFormat:
        return {kxVFWVideoStream::badFormat, L"AVI Compressed Stream format setting failed.", &cause};
    // Steps without a case of their own are also reported as a file that couldn't be opened.
    default:
        return {kxVFWVideoStream::fileOpen,
                L"AVI Engine failed to initialize. Check filename " + path +
                    L". A disk error occurred while opening the file.",
                &cause};
    }
}

} // namespace

kxVFWVideoStream::kxVFWVideoStream()
{
    SetInputFormat(pixels24);
}

void kxVFWVideoStream::ListVideoCompressors(std::vector<misc::kxstring>& descriptions)
{
    const misc::kxFloatExceptionGuard silence(false);
    if (!platform::VideoSink::IsAvailable())
        return;
    // The search covers what this loop has appended too, so a description that the platform lists
    // twice is added once.
    for (const misc::kxstring description : platform::VideoSink::ListCompressors())
        if (std::ranges::find(descriptions, description) == descriptions.end())
            descriptions.push_back(description);
}

void kxVFWVideoStream::Open(const misc::kxFileName& file, std::uint32_t streams)
{
    ThrowIfOpen();
    if (streams & videoStream)
        CreateAviFile(file.GetFullPath());
}

void kxVFWVideoStream::CreateAviFile(const misc::kxstring& path)
{
    const misc::kxFloatExceptionGuard silence(false);
    if (!platform::VideoSink::IsAvailable())
        throw kxVideoException(0, L"Version of Video for Windows too old.");
    const AVICOMPRESSOPTIONS options = m_options ? *m_options : AVICOMPRESSOPTIONS();
    // A type of 0 passes as video.
    if (options.fccType != 0 && options.fccType != AVICOMPRESSOPTIONS::videoType)
        throw kxVideoException(unsupported, L"AVI Compressed Stream creation failed.Compression is not supported for "
                                            L"this type of data. This error might be returned if you try to compress "
                                            L"data that is not audio or video.");
    platform::VideoFormat format = GetVideoFormat();
    // Pixel counts are compared in 64 bits, where large sizes don't overflow. Input of 640 x 480
    // has 307200 pixels and is refused for a video of 800 x 600, which needs 480000.
    if (std::int64_t{format.inputWidth} * format.inputHeight < std::int64_t{format.width} * format.height)
        throw kxVideoException(0, L"Invalid video input size, the frames are smaller than the video");
    format.compressor = options.fccHandler;
    format.quality = ToFraction(options.dwQuality);
    try
    {
        // The assignment happens only once the sink is complete, so a failed attempt leaves m_sink
        // as it was.
        m_sink = std::make_unique<platform::VideoSink>(path, format, std::nullopt);
    }
    catch (const platform::VideoError& error)
    {
        throw DescribeOpenFailure(error, path);
    }
    catch (const std::exception&)
    {
        throw DescribeCurrentException();
    }
}

void kxVFWVideoStream::WriteVideoFrame(const void* frame)
{
    ThrowIfNotOpen();
    const misc::kxFloatExceptionGuard silence(false);
    try
    {
        m_sink->WriteFrame(frame);
    }
    catch (...)
    {
        const kxVideoException cause = DescribeCurrentException();
        throw kxVideoException(0, L"Unknown exception writing video frame", &cause);
    }
}

misc::kxAutoPointer<kxVideoStream> CreateVFWVideoStream()
{
    return misc::kxAutoPointer<kxVideoStream>(new kxVFWVideoStream);
}

} // namespace kxVideo
