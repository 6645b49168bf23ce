/*
 * Paints the bottom layer of a frame. Draw clears the buffers, lays a gradient or a picture over
 * the clear colour and puts the watermark on top. Both pictures go through Image, which turns file
 * bytes into a texture and draws one quad for each rectangle that ComputeImageRects returns. That
 * function is plain arithmetic on sizes and needs no context.
 */
#include "mmedia/arena/backdrop/kxSceneBackdrop.h"

#include "misc/files/kxFileSystem.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/appearance/kxGLReflectionTexture.h"
#include "mmedia/scene/kxOpenGLScene.h"
#include "platform/Resources.h"

namespace mmedia
{

void kxSceneBackdrop::Image::Load(std::span<const std::uint8_t> file)
{
    // Bytes that can't be decoded become an empty picture instead of an error, which also lets
    // Load({}) serve as the release.
    const platform::Picture picture = platform::DecodePicture(file).value_or(platform::Picture());
    size = {picture.width, picture.height};
    UploadBitmapTexture(picture, texture);
}

void kxSceneBackdrop::Image::Draw(ImageLayout layout, const platform::Point& window) const
{
    if (texture == noGLName)
        return;
    glEnable(GL_TEXTURE_2D);
    glBindTexture(GL_TEXTURE_2D, texture);
    // Without GL_REPLACE the current colour, such as the last one set by a gradient, would tint
    // the picture.
    glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_REPLACE);
    BlendBySourceAlpha();
    const Primitive quads(GL_QUADS);
    for (const ImageRect& rect : ComputeImageRects(layout, size, window))
        for (const auto& [s, t] : {std::pair{0, 1}, {1, 1}, {1, 0}, {0, 0}})
        {
            // t runs against y: it is 0 at the upper edge, so the texture's first row ends up on
            // top.
            glTexCoord2f(float(s), float(t));
            glVertex2i(s ? rect.x1 : rect.x0, t ? rect.y0 : rect.y1);
        }
}

void kxSceneBackdrop::Draw() const
{
    const kxOpenGLScene::Overlay2D overlay(*m_owner);
    // These groups hold what is changed below: enabled states, clear colour, blending and the
    // texture's binding and environment.
    const SavedAttributes attributes(GL_ENABLE_BIT | GL_COLOR_BUFFER_BIT | GL_TEXTURE_BIT);
    platform::Point window;
    m_owner->GetWindowSize(window.x, window.y);
    // In the other modes transparent black remains wherever the picture doesn't reach.
    if (mode == BackgroundMode::Color)
        glClearColor(color[0], color[1], color[2], 1);
    else
        glClearColor(0, 0, 0, 0);
    // Depth and stencil share their words, which the driver would have to read to clear only one.
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);

    if (mode == BackgroundMode::Gradient)
        DrawGradient(window);
    else if (mode == BackgroundMode::Image)
        m_image.Draw(imageLayout, window);
    if (m_isOverlayShown)
        m_overlay.Draw(overlayLayout, window);
}

void kxSceneBackdrop::DrawGradient(const platform::Point& window) const
{
    const auto addRow = [&](int y, const RgbColor& left, const RgbColor& right)
    {
        glColor3fv(left.data());
        glVertex2i(0, y);
        glColor3fv(right.data());
        glVertex2i(window.x, y);
    };
    const Primitive strip(GL_TRIANGLE_STRIP);
    addRow(window.y, gradient.GetTopLeft(), gradient.GetTopRight());
    using enum kxBackgroundGradient::Mode;
    // An extra row in the top colours keeps everything above it unblended. In a window 600 pixels
    // high it lies at 200 or at 300.
    if (gradient.GetMode() == InLowestThird || gradient.GetMode() == InLowerHalf)
        addRow(window.y / (gradient.GetMode() == InLowestThird ? 3 : 2), gradient.GetTopLeft(), gradient.GetTopRight());
    addRow(0, gradient.GetBottomLeft(), gradient.GetBottomRight());
}

void kxSceneBackdrop::ReleaseGLObjects()
{
    // The file name and the watermark's flag stay as they are, and nothing here loads the pictures
    // again.
    m_image.Load({});
    m_overlay.Load({});
}

void kxSceneBackdrop::SetBackgroundImage(const kxstring& fileName)
{
    m_image.Load(platform::ReadPictureFile(fileName));
    // A file that exists but gives no texture loses its name; a missing file keeps it.
    const bool isNoPicture = m_image.texture == noGLName && misc::kxFileSystem::FileExists(fileName);
    m_imageFile = isNoPicture ? kxstring() : fileName;
}

void kxSceneBackdrop::SetOverlayImageFromResource(platform::Module module, std::uint16_t id)
{
    const auto resource = platform::FindResource(module, L"PNG", std::to_wstring(id));
    m_overlay.Load(resource);
    // This can only hide: a watermark that was already hidden stays so even when the resource is
    // found.
    m_isOverlayShown = m_isOverlayShown && !resource.empty();
}

void kxSceneBackdrop::SetOverlayImageFromFile(const kxstring& fileName)
{
    m_overlay.Load(platform::ReadPictureFile(fileName));
    // Only the file's existence counts for the flag. One that is no picture draws nothing, because
    // it has no texture.
    m_isOverlayShown = m_isOverlayShown && misc::kxFileSystem::FileExists(fileName);
}

std::vector<kxSceneBackdrop::ImageRect>
kxSceneBackdrop::ComputeImageRects(ImageLayout layout, const platform::Point& image, const platform::Point& window)
{
    // Keeps the divisions below from a zero size, and the tile loops from a step of zero, which
    // would never end.
    if (image.x <= 0 || image.y <= 0 || window.x <= 0 || window.y <= 0)
        return {};
    const auto at = [&](int x, int y) { return std::vector<ImageRect>{{x, y, x + image.x, y + image.y}}; };
    // Negative where the picture is larger than the window, which then cuts it off on the side
    // opposite the aligned edge.
    const int right = window.x - image.x, top = window.y - image.y;
    // Of the picture, when it has the window's height or width.
    const float width = float(window.y) / float(image.y) * float(image.x);
    const float height = float(window.x) / float(image.x) * float(image.y);
    const bool isNarrower = width < float(window.x);

    switch (layout)
    {
    case ImageLayout::BottomLeft:
        return at(0, 0);
    case ImageLayout::BottomRight:
        return at(right, 0);
    case ImageLayout::BottomCenter:
        return at(right / 2, 0);
    case ImageLayout::TopLeft:
        return at(0, top);
    case ImageLayout::TopRight:
        return at(right, top);
    case ImageLayout::TopCenter:
        return at(right / 2, top);
    case ImageLayout::Center:
        return at(right / 2, top / 2);
    case ImageLayout::Fit:
    {
        // A 400 x 200 picture in an 800 x 600 window would be 1200 wide at full height, so it
        // takes the full width, is 400 high and spans y from 100 to 500.
        const int x = int(float(window.x / 2) - width / 2), y = int(float(window.y / 2) - height / 2);
        return {isNarrower ? ImageRect{x, 0, x + int(width), window.y} : ImageRect{0, y, window.x, y + int(height)}};
    }
    case ImageLayout::Fill:
    {
        // The same picture takes the full height here and overhangs by 200 on either side, so x
        // runs from -200 to 1000.
        const float x = (width - float(window.x)) / 2, y = (height - float(window.y)) / 2;
        return {isNarrower ? ImageRect{0, int(-y), window.x, int(y + float(window.y))}
                           : ImageRect{int(-x), 0, int(x + float(window.x)), window.y}};
    }
    case ImageLayout::Stretch:
        return {{0, 0, window.x, window.y}};
    case ImageLayout::Tile:
    {
        std::vector<ImageRect> tiles;
        // Tiles start at the upper left corner, so any cut ones lie at the right and the bottom.
        // With a window 100 high and a picture 40 high, the rows begin at 60, 20 and -20.
        for (int x = 0; x < window.x; x += image.x)
            for (int y = window.y; y > 0; y -= image.y)
                tiles.push_back({x, y - image.y, x + image.x, y});
        return tiles;
    }
    }
    // Reached only by a value outside the enumeration, for which nothing is drawn.
    return {};
}

} // namespace mmedia
