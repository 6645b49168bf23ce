#pragma once

#include "kxVideo/kxVideoCaptureListener.h"
#include "kxVideo/kxVideoStream.h"

#include <array>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

namespace kxVideo
{

/// Records a live picture into a video file. One thread asks the listener for a frame at the
/// writer's frame rate; another hands the newest one to the writer on a clock of its own, so the
/// length of the file follows the time that has passed. A third asks for sound every 10 ms.
///
/// An error on one of them ends the capture: the listener is told, and the writer is closed.
class kxVideoCapture
{
public:
    explicit kxVideoCapture(misc::kxAutoPointer<kxVideoStream> stream);
    virtual ~kxVideoCapture();

    /// Opens the writer for the selected streams. The listener may be null, and otherwise lives until
    /// Stop. After a failure Stop closes the writer.
    virtual void Start(const misc::kxFileName& file, std::uint32_t streams, kxVideoCaptureListener* listener);
    /// Closes the writer. Once it returns, no other thread touches the listener or the writer.
    virtual void Stop();

    static std::int32_t GetBytesPerPixel(std::uint32_t inputFormat);

private:
    using Clock = std::chrono::steady_clock;
    using Buffer = std::vector<std::uint8_t>;

    void Prepare();
    std::thread StartWorker(void (kxVideoCapture::*loop)());
    void VideoSampleLoop();
    void VideoWriteLoop();
    void AudioSampleLoop();
    /// False when the capture is interrupted.
    bool SleepUntil(Clock::time_point deadline);

    /// Makes the calling thread the one that stops the capture, and interrupts the workers. A worker
    /// can't wait for a stop that waits for it: it gets false when another thread has come first.
    bool BeginStop();
    void EndStop();
    void StopThreads();
    void CloseStream();
    void FreeBuffers();
    void AbortOnError(const kxVideoException& error);

    const misc::kxAutoPointer<kxVideoStream> m_stream;
    std::uint32_t m_streams = 0;
    kxVideoCaptureListener* m_listener = nullptr;
    std::chrono::microseconds m_period{};

    std::mutex m_stateLock;
    std::condition_variable m_stateChanged;
    bool m_isInterrupted = false;
    bool m_isStopping = false;
    /// Writing, video sampling and audio.
    std::array<std::thread, 3> m_threads;

    /// Triple buffering: each video thread has a frame to itself and exchanges it for the front
    /// frame under the lock, so an encoder that is never idle can't keep the sampling out.
    Buffer m_backFrame;
    Buffer m_frontFrame;
    Buffer m_writtenFrame;
    bool m_isFrontFrameNew = false;
    std::mutex m_frameLock;
    std::atomic<bool> m_hasFirstFrame = false;

    /// For one second.
    Buffer m_audioBuffer;
};

} // namespace kxVideo
