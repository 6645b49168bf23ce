#pragma once

#include "kxVideo/kxVideoCaptureListener.h"

namespace mmedia
{

/// Passes the picture and the errors of a capture on to a listener that it doesn't own. It has no sound.
class kxVideoCaptureListener : public kxVideo::kxVideoCaptureListener
{
public:
    explicit kxVideoCaptureListener(kxVideo::kxVideoCaptureListener* target) : m_target(target) {}

    void OnVideoSample(void* frame) override { m_target->OnVideoSample(frame); }
    void OnCaptureError(const kxVideo::kxVideoException& error) override { m_target->OnCaptureError(error); }

private:
    kxVideo::kxVideoCaptureListener* m_target;
};

} // namespace mmedia
