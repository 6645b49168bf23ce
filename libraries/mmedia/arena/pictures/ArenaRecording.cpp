/*
 * Records the arena's drawing as a video. StartVideoCapture sets up a writer, keeps it with its
 * listener in m_recording and starts the capture, which then fetches pictures through
 * OnVideoSample and reports trouble through OnCaptureError. Both callbacks take m_captureLock. An
 * error is only stored when it occurs, and StopRecording throws it once the recording has been
 * taken down.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "kxVideo/kxMediaFoundationVideoStream.h"
#include "kxVideo/kxVFWVideoStream.h"
#include "kxVideo/kxVideoCapture.h"
#include "mmedia/arena/pictures/kxVideoCaptureListener.h"

#include <algorithm>

namespace mmedia
{

using kxVideo::kxVideoStream;

/// The capture stops when it is destroyed, which is before its listener.
struct kxOpenGLInteractiveArena::Recording
{
    Recording(const kxAutoPointer<kxVideoStream>& stream, kxOpenGLInteractiveArena* arena)
        : listener(arena), capture(stream)
    {
    }

    mmedia::kxVideoCaptureListener listener;
    kxVideo::kxVideoCapture capture;
};

namespace
{

kxAutoPointer<kxVideoStream> CreateWriter(const kxVideo::AVICOMPRESSOPTIONS& options)
{
    if (options.fccHandler == kxOpenGLInteractiveArena::noCompressor)
        return kxVideo::CreateMediaFoundationVideoStream();
    const kxAutoPointer writer(new kxVideo::kxVFWVideoStream);
    writer->SetCompressionOptions(&options);
    return writer;
}

} // namespace

void kxOpenGLInteractiveArena::StartVideoCapture(const kxstring& fileName, std::uint32_t framesPerSecond,
                                                 std::uint32_t compressor)
{
    // This throws when the former recording had failed, and then no new one begins.
    if (m_recording)
        StopRecording();
    const kxVideo::AVICOMPRESSOPTIONS options{.fccHandler = compressor,
                                              .dwQuality = kxVideo::AVICOMPRESSOPTIONS::bestQuality};
    const kxAutoPointer<kxVideoStream> writer = CreateWriter(options);
    if (!writer)
        return;

    // Rounds down, so 1023 becomes 1020, and a negative size becomes 0. With 4 pixels of 3 bytes
    // making 12, a row of 24-bit pixels then fills whole groups of 4 bytes without padding.
    const auto toMultipleOf4 = [](int size) { return std::max(0, size - size % 4); };
    const kxVideo::kxVideoSize size{toMultipleOf4(m_viewport.width), toMultipleOf4(m_viewport.height)};
    writer->SetInputFormat(compressor == noCompressor ? kxVideoStream::pixels32 : kxVideoStream::pixels24);
    writer->SetMemoryLayout(kxVideoStream::bottomRowFirst);
    writer->SetFrameRate(static_cast<std::int32_t>(framesPerSecond));
    writer->SetInputSize(size);
    writer->SetOutputSize(size);

    // Drops an error that the capture may have stored, since the handlers below throw one of their
    // own.
    const auto abandon = [this]
    {
        EndRecording();
        Draw(true);
    };
    try
    {
        m_recording = std::make_shared<Recording>(writer, this);
        // The frame has its size before the capture starts, as OnVideoSample copies from it.
        m_videoFrame = {size.width, size.height, kxVideo::kxVideoCapture::GetBytesPerPixel(writer->GetInputFormat())};
        m_isRecording = true;
        Draw(true);
        m_recording->capture.Start(misc::kxFileName(fileName), kxVideoStream::videoStream, &m_recording->listener);
    }
    catch (const misc::kxException& error)
    {
        abandon();
        throw misc::kxException(error);
    }
    catch (...)
    {
        abandon();
        throw misc::kxException(0, L"Unknown exception on StartCapture");
    }
}

void kxOpenGLInteractiveArena::StopRecording()
{
    if (!m_recording)
        misc::ThrowNullPointerAccess();
    const std::optional<misc::kxException> error = EndRecording();
    // Redraws before throwing, so that the window no longer shows a recording even when it failed.
    Draw(true);
    if (error)
        throw *error;
}

std::optional<misc::kxException> kxOpenGLInteractiveArena::EndRecording()
{
    // Goes first, because the capture stops with it: the frame and the error are then taken
    // without the lock.
    m_recording.reset();
    m_videoFrame = {};
    m_isRecording = false;
    // Leaves the member empty, so that the next recording doesn't inherit this error.
    return std::exchange(m_captureError, std::nullopt);
}

void kxOpenGLInteractiveArena::OnVideoSample(void* frame)
{
    // The capture's buffer needs room for all of the frame's bytes.
    const std::lock_guard guard(m_captureLock);
    std::ranges::copy(m_videoFrame.pixels, static_cast<std::uint8_t*>(frame));
}

void kxOpenGLInteractiveArena::OnCaptureError(const kxVideo::kxVideoException& error)
{
    {
        const std::lock_guard guard(m_captureLock);
        // A later error replaces an earlier one.
        m_captureError.emplace(error.GetErrorCode(), error.GetFullMessage());
    }
    // It may be long until somebody stops the recording.
    kxVideo::LogFailure(L"The recording has ended", error);
}

} // namespace mmedia
