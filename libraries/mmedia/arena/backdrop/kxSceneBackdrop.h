#pragma once

#include "mmedia/arena/backdrop/kxBackgroundGradient.h"
#include "platform/Modules.h"
#include "platform/view/WindowMessages.h"

#include <span>
#include <vector>

namespace mmedia
{

class kxOpenGLScene;

enum class BackgroundMode : std::uint32_t
{
    Color = 0,
    Gradient = 1,
    Image = 2
};

enum class ImageLayout : std::uint32_t
{
    BottomLeft = 0,
    BottomRight = 1,
    BottomCenter = 2,
    TopLeft = 3,
    TopRight = 4,
    TopCenter = 5,
    Center = 6,
    Fit = 7,  ///< the whole picture, in its own shape
    Fill = 8, ///< the whole window, in the picture's shape
    Stretch = 9,
    Tile = 10
};

/// What a frame starts with: a colour, a gradient or a picture, and a watermark on that. Whatever
/// loads, draws or releases needs the owner's context current.
class kxSceneBackdrop
{
public:
    /// From the lower left corner of the window.
    struct ImageRect
    {
        int x0, y0, x1, y1;

        bool operator==(const ImageRect&) const = default;
    };

    explicit kxSceneBackdrop(const kxOpenGLScene* owner) : m_owner(owner) {}
    ~kxSceneBackdrop() { ReleaseGLObjects(); }
    kxSceneBackdrop(const kxSceneBackdrop&) = delete;
    kxSceneBackdrop& operator=(const kxSceneBackdrop&) = delete;

    /// Clears colours and depths first.
    void Draw() const;
    void ReleaseGLObjects();

    void SetBackgroundImage(const kxstring& fileName);
    const kxstring& GetBackgroundImage() const { return m_imageFile; }
    /// Where there is no such resource or file, the watermark is hidden.
    void SetOverlayImageFromResource(platform::Module module, std::uint16_t id);
    void SetOverlayImageFromFile(const kxstring& fileName);
    void SetOverlayImageShown(bool isShown) { m_isOverlayShown = isShown; }

    static std::vector<ImageRect> ComputeImageRects(ImageLayout layout, const platform::Point& image,
                                                    const platform::Point& window);

    BackgroundMode mode = BackgroundMode::Color;
    RgbColor color{};
    kxBackgroundGradient gradient;
    ImageLayout imageLayout = ImageLayout::Fit;
    ImageLayout overlayLayout = ImageLayout::Tile;

private:
    struct Image
    {
        std::uint32_t texture = noGLName;
        platform::Point size;

        /// What is no picture leaves no texture.
        void Load(std::span<const std::uint8_t> file);
        void Draw(ImageLayout layout, const platform::Point& window) const;
    };

    void DrawGradient(const platform::Point& window) const;

    const kxOpenGLScene* m_owner;
    Image m_image;
    Image m_overlay;
    bool m_isOverlayShown = false;
    kxstring m_imageFile;
};

} // namespace mmedia
