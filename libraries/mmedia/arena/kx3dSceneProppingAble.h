#pragma once

#include "mmedia/arena/backdrop/kxSceneBackdrop.h"
#include "mmedia/scene/view/kxOpenGLLight.h"

#include <vector>

namespace mmedia
{

/// How a client dresses a scene: what lies behind the objects, the colours of the coordinate cross,
/// smoothing and lights. Nothing here draws, and a picture that can't be loaded just isn't shown.
class kx3dSceneProppingAble
{
public:
    virtual void SetBackgroundColor(const RgbColor& color) = 0;
    virtual const RgbColor& GetBackgroundColor() const = 0;
    /// Of x, y and z; misc::kxException for another number.
    virtual void SetCoordinateCrossColors(const std::vector<RgbColor>& colors) = 0;
    virtual const std::vector<RgbColor>& GetCoordinateCrossColors() const = 0;
    virtual void SetBackgroundGradient(const kxBackgroundGradient& gradient) = 0;
    virtual const kxBackgroundGradient& GetBackgroundGradient() const = 0;
    virtual void SetBackgroundMode(BackgroundMode mode) = 0;
    virtual BackgroundMode GetBackgroundMode() const = 0;

    /// Pictures need the rendering context to exist.
    virtual void SetBackgroundImage(const kxstring& fileName) = 0;
    /// Empty after a file that is there but is no picture.
    virtual const kxstring& GetBackgroundImage() const = 0;
    virtual void SetBackgroundImageLayout(ImageLayout layout) = 0;
    virtual ImageLayout GetBackgroundImageLayout() const = 0;
    /// A watermark from the "PNG" resource of that number.
    virtual void SetOverlayImageFromResource(platform::Module module, std::uint16_t id) = 0;
    virtual void SetOverlayImageLayout(ImageLayout layout) = 0;
    virtual ImageLayout GetOverlayImageLayout() const = 0;

    /// These count when the rendering context is made.
    virtual bool IsMultisamplingRequested() const = 0;
    virtual void SetMultisamplingRequested(bool isRequested) = 0;
    virtual void SetSampleCount(std::int32_t count) = 0;
    virtual std::int32_t GetSampleCount() const = 0;

    /// A light that is there already, and a ninth, are ignored.
    virtual void AddLight(const kxOpenGLLight& light) = 0;
    virtual void RemoveLight(const kxOpenGLLight& light) = 0;

protected:
    ~kx3dSceneProppingAble() = default;
};

} // namespace mmedia
