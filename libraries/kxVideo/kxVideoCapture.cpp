/*
 * Captures video and audio from a listener into a kxVideoStream with up to three worker threads.
 * One worker has the listener fill the back frame and swaps it to the front, a second swaps the
 * front frame out and writes it at the frame rate, and a third fetches and writes sound.
 * m_frameLock guards the swaps; m_stateLock guards the stop flags, through which SleepUntil tells
 * the loops to end. Stopping has a fixed order: interrupt, join the workers, close the stream,
 * free the buffers. A failing worker goes through the same steps itself in AbortOnError.
 */
#include "kxVideo/kxVideoCapture.h"

#include <algorithm>
#include <optional>

namespace kxVideo
{

namespace
{

constexpr std::chrono::milliseconds pollInterval{10};

/// The capture whose worker the calling thread is.
thread_local const kxVideoCapture* employer = nullptr;

template <class Callback>
void AskListener(const misc::kxstring& kind, Callback callback)
{
    try
    {
        callback();
    }
    catch (const misc::kxException& error)
    {
        throw kxVideoException(0, L"Exception occurred in " + kind + L" sample callback, see stack trace for details.",
                               &error);
    }
    catch (...)
    {
        throw kxVideoException(0, L"Unknown exception occurred in " + kind + L" sample callback");
    }
}

/// Where no exception may leave.
template <class Action>
void RunOrLog(const wchar_t* failure, Action action)
{
    try
    {
        action();
    }
    catch (...)
    {
        LogFailure(failure, DescribeCurrentException());
    }
}

} // namespace

kxVideoCapture::kxVideoCapture(misc::kxAutoPointer<kxVideoStream> stream) : m_stream(std::move(stream)) {}

kxVideoCapture::~kxVideoCapture()
{
    // Joins the workers before the members go: destroying a std::thread that is still joinable
    // ends the program.
    kxVideoCapture::Stop();
}

std::int32_t kxVideoCapture::GetBytesPerPixel(std::uint32_t inputFormat)
{
    if (inputFormat != kxVideoStream::pixels32 && inputFormat != kxVideoStream::pixels24)
        throw kxVideoException(0, L"Unknown pixel format");
    return inputFormat == kxVideoStream::pixels32 ? 4 : 3;
}

void kxVideoCapture::Start(const misc::kxFileName& file, std::uint32_t streams, kxVideoCaptureListener* listener)
{
    std::unique_lock state(m_stateLock);
    m_stateChanged.wait(state, [&] { return !m_isStopping; });
    // Comes before anything is interrupted, so that a stream that refuses to open leaves the
    // workers alone.
    m_stream->Open(file, streams);

    // A worker that has ended the capture before is still to be joined.
    m_isInterrupted = true;
    m_stateChanged.notify_all();
    // Workers take this lock in SleepUntil and when they stop, so joining them while holding it
    // would deadlock.
    state.unlock();
    StopThreads();

    // A worker that fails at once waits for this lock until the others exist.
    state.lock();
    m_isInterrupted = false;
    m_listener = listener;
    m_streams = streams;
    Prepare();
    if (streams & kxVideoStream::videoStream)
    {
        m_threads[0] = StartWorker(&kxVideoCapture::VideoWriteLoop);
        m_threads[1] = StartWorker(&kxVideoCapture::VideoSampleLoop);
    }
    if (streams & kxVideoStream::audioStream)
        m_threads[2] = StartWorker(&kxVideoCapture::AudioSampleLoop);
}

void kxVideoCapture::Prepare()
{
    m_hasFirstFrame = false;
    if (m_streams & kxVideoStream::videoStream)
    {
        const std::size_t bytesPerPixel = GetBytesPerPixel(m_stream->GetInputFormat());
        const auto [width, height] = m_stream->GetInputSize();
        if (std::min({width, height, m_stream->GetFrameRate()}) < 1)
            throw kxVideoException(0, L"Invalid video input size or frame rate");
        // Whole microseconds, rounded down: 30 frames per second give 33333. The check above keeps
        // the divisor from being 0.
        m_period = std::chrono::microseconds(std::micro::den / m_stream->GetFrameRate());
        m_backFrame = m_frontFrame = m_writtenFrame = Buffer(bytesPerPixel * width * height);
    }
    if (m_streams & kxVideoStream::audioStream)
        m_audioBuffer = Buffer(std::size_t(m_stream->GetAudioSampleRate()) * (m_stream->GetAudioBitsPerSample() / 8));
}

std::thread kxVideoCapture::StartWorker(void (kxVideoCapture::*loop)())
{
    return std::thread(
        [this, loop]
        {
            // Lets Stop and BeginStop recognize a call that a listener makes from inside a worker.
            employer = this;
            try
            {
                (this->*loop)();
            }
            catch (...)
            {
                AbortOnError(DescribeCurrentException());
            }
        });
}

bool kxVideoCapture::SleepUntil(Clock::time_point deadline)
{
    // True when the deadline passes, false as soon as the capture is interrupted. With a deadline
    // of now it only asks for the flag.
    std::unique_lock state(m_stateLock);
    return !m_stateChanged.wait_until(state, deadline, [&] { return m_isInterrupted; });
}

void kxVideoCapture::VideoSampleLoop()
{
    // Deadlines are counted from the first frame, so that delays don't add up.
    std::optional<Clock::time_point> deadline;
    do
    {
        if (m_listener)
            AskListener(L"video", [&] { m_listener->OnVideoSample(m_backFrame.data()); });
        deadline = deadline.value_or(Clock::now()) + m_period;
        // Released at the end of the loop body, before the sleep, so the writer can get at the
        // front frame meanwhile.
        const std::lock_guard guard(m_frameLock);
        m_backFrame.swap(m_frontFrame);
        m_isFrontFrameNew = true;
        m_hasFirstFrame = true;
    } while (SleepUntil(*deadline));
}

void kxVideoCapture::VideoWriteLoop()
{
    while (!m_hasFirstFrame)
        if (!SleepUntil(Clock::now() + pollInterval))
            return;
    std::optional<Clock::time_point> deadline;
    do
    {
        {
            const std::lock_guard guard(m_frameLock);
            // Without a new frame the last one is written again, which keeps the frame rate.
            // Swapping regardless would bring back an older frame.
            if (std::exchange(m_isFrontFrameNew, false))
                m_frontFrame.swap(m_writtenFrame);
        }
        m_stream->WriteVideoFrame(m_writtenFrame.data());
        deadline = deadline.value_or(Clock::now()) + m_period;
    } while (SleepUntil(*deadline));
}

void kxVideoCapture::AudioSampleLoop()
{
    const auto capacity = static_cast<std::uint32_t>(m_audioBuffer.size());
    while (m_listener && SleepUntil(Clock::now() + pollInterval))
    {
        std::int32_t count = 0;
        AskListener(L"audio", [&] { m_listener->OnAudioSample(m_audioBuffer.data(), capacity, &count); });
        // The buffer holds as many samples as the sample rate, so a larger count can't be true: at
        // 44100 samples of 16 bits it has 88200 bytes.
        if (count > m_stream->GetAudioSampleRate())
            throw kxVideoException(0, L"Invalid audio sample count");
        // Sound begins with the picture. The listener may have stopped the capture.
        if (count >= 1 && m_hasFirstFrame && SleepUntil(Clock::now()))
            m_stream->WriteAudioSamples(m_audioBuffer.data(), count);
    }
}

void kxVideoCapture::Stop()
{
    if (!BeginStop())
        return;
    StopThreads();
    CloseStream();
    // A listener that stops the capture still holds a buffer.
    if (employer != this)
        FreeBuffers();
    EndStop();
}

void kxVideoCapture::AbortOnError(const kxVideoException& error)
{
    if (!BeginStop())
        return LogFailure(L"The video capture failed while it was stopped", error);
    StopThreads();
    // The other workers have ended by now. If the listener calls Stop from here, BeginStop returns
    // false and nothing is done twice.
    if (m_listener)
        RunOrLog(L"Exception occurred in capture error callback", [&] { m_listener->OnCaptureError(error); });
    else
        LogFailure(L"The video capture failed", error);
    CloseStream();
    FreeBuffers();
    EndStop();
}

bool kxVideoCapture::BeginStop()
{
    std::unique_lock state(m_stateLock);
    // Another stop may already be joining this worker, and waiting for that stop to finish would
    // deadlock.
    if (employer == this && m_isInterrupted)
        return false;
    m_stateChanged.wait(state, [&] { return !m_isStopping; });
    m_isStopping = m_isInterrupted = true;
    m_stateChanged.notify_all();
    return true;
}

void kxVideoCapture::EndStop()
{
    const std::lock_guard state(m_stateLock);
    // m_isInterrupted stays set until the next Start, so a worker whose listener called Stop
    // leaves its loop at its next SleepUntil.
    m_isStopping = false;
    m_stateChanged.notify_all();
}

void kxVideoCapture::StopThreads()
{
    // A thread can't join itself. A worker that stops the capture stays joinable until a later
    // Start or Stop from another thread.
    for (std::thread& thread : m_threads)
        if (thread.joinable() && thread.get_id() != std::this_thread::get_id())
            thread.join();
}

void kxVideoCapture::CloseStream()
{
    if (m_stream)
        RunOrLog(L"The video file could not be closed", [&] { m_stream->Close(); });
}

void kxVideoCapture::FreeBuffers()
{
    for (Buffer* buffer : {&m_backFrame, &m_frontFrame, &m_writtenFrame, &m_audioBuffer})
        *buffer = Buffer();
}

} // namespace kxVideo
