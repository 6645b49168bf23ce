#pragma once

#include "mmedia/scene/SceneTypes.h"
#include "platform/view/Picture.h"

#include <map>
#include <memory>

namespace mmedia
{

/// A small picture such as an icon, decoded once and uploaded when it is first bound. Its name is
/// that of an "RCDATA" resource of a module, or else the path of a file; what is neither gives an
/// empty picture. The texture is left to its context.
class kxTextureImage
{
public:
    kxTextureImage(const kxstring& moduleName, const kxstring& imageName);

    /// False when there is no such resource, or one of grey levels or a palette.
    bool LoadFromResource();
    bool LoadFromFile();

    std::uint32_t GetPixelWidth() const { return static_cast<std::uint32_t>(m_picture.width); }
    std::uint32_t GetPixelHeight() const { return static_cast<std::uint32_t>(m_picture.height); }
    std::uint32_t GetChannels() const { return static_cast<std::uint32_t>(m_picture.channels); }
    /// Blue comes first in a resource, red in a file.
    bool IsBgrOrder() const { return m_isBgrOrder; }

    /// The top row lies at t = 0.
    void Bind();
    /// Both do nothing before the first Bind, and leave no texture bound.
    void SetClampToEdge();
    void SetRepeat();
    /// The bytes are in the stored order. All other pixels become opaque. misc::kxException for a
    /// picture without four channels.
    void MakeColorTransparent(std::uint8_t c0, std::uint8_t c1, std::uint8_t c2);

    void AddReference() { ++m_referenceCount; }
    /// The last one erases the image from the cache, which deletes it.
    void Release();

private:
    void SetWrap(int mode);

    platform::Picture m_picture;
    bool m_isBgrOrder = false;
    std::uint32_t m_texture = noGLName;
    std::uint32_t m_referenceCount = 0;
    kxstring m_moduleName;
    kxstring m_imageName;
};

/// By image name.
using TextureImageCache = std::map<kxstring, std::unique_ptr<kxTextureImage>>;

/// That of the process, for the thread that draws.
TextureImageCache& GetTextureImageCache();
/// Loads what isn't there yet.
kxTextureImage* GetTextureImage(TextureImageCache& cache, const kxstring& moduleName, const kxstring& imageName);
bool EraseTextureImage(TextureImageCache& cache, const kxstring& imageName);
void ClearTextureImages(TextureImageCache& cache);

} // namespace mmedia
