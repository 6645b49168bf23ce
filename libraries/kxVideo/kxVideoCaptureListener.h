#pragma once

#include "kxVideo/kxVideoException.h"

#include <cstdint>

namespace kxVideo
{

/// The source of what a kxVideoCapture records. It is called on the capture's threads, where it
/// may stop the capture, but neither start nor destroy it.
class kxVideoCaptureListener
{
public:
    virtual ~kxVideoCaptureListener() = default;

    /// Fills a frame of the writer's input size and format.
    virtual void OnVideoSample(void* /*frame*/) {}
    /// Writes at most `capacity` bytes, and tells how many samples they are.
    virtual void OnAudioSample(void* /*buffer*/, std::uint32_t /*capacity*/, std::int32_t* sampleCount)
    {
        *sampleCount = 0;
    }
    /// The error that has ended the capture.
    virtual void OnCaptureError(const kxVideoException& /*error*/) {}
};

} // namespace kxVideo
