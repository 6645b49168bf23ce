/*
 * Decodes a small picture, keeps its pixels and turns them into a texture at the first Bind, while
 * a cache keyed by image name owns the objects. The constructor tries the module's resource first
 * and the file second. Users count themselves in and out with AddReference and Release, and the
 * last Release destroys the object.
 */
#include "mmedia/scene/appearance/kxTextureImage.h"

#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/appearance/kxGLReflectionTexture.h"
#include "platform/Resources.h"

namespace mmedia
{

kxTextureImage::kxTextureImage(const kxstring& moduleName, const kxstring& imageName)
    : m_moduleName(moduleName), m_imageName(imageName)
{
    if (!LoadFromResource())
        LoadFromFile();
}

bool kxTextureImage::LoadFromResource()
{
    const std::unique_ptr<void, decltype(&platform::FreeModule)> module(platform::LoadModule(m_moduleName),
                                                                        platform::FreeModule);
    if (!module)
        return false;
    const auto resource = platform::FindResource(module.get(), L"RCDATA", m_imageName);
    if (!platform::IsTrueColorPicture(resource))
        return false;
    // A true colour resource that can't be decoded still counts as found: the picture stays empty
    // and the file isn't tried.
    m_picture = platform::DecodePicture(resource).value_or(platform::Picture());
    m_isBgrOrder = true;
    return true;
}

bool kxTextureImage::LoadFromFile()
{
    m_picture = platform::DecodeTexture(platform::ReadPictureFile(m_imageName)).value_or(platform::Picture());
    m_isBgrOrder = false;
    return true;
}

void kxTextureImage::Bind()
{
    if (m_texture == noGLName)
    {
        // Swapping a copy keeps m_picture in its stored order, on which m_isBgrOrder and
        // MakeColorTransparent rely.
        platform::Picture picture = m_picture;
        if (!m_isBgrOrder)
            picture.SwapRedAndBlue();
        UploadBitmapTexture(picture, m_texture);
        glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_MODULATE);
    }
    glBindTexture(GL_TEXTURE_2D, m_texture == noGLName ? 0 : m_texture);
}

void kxTextureImage::SetClampToEdge()
{
    SetWrap(GL_CLAMP_TO_EDGE);
}

void kxTextureImage::SetRepeat()
{
    SetWrap(GL_REPEAT);
}

void kxTextureImage::SetWrap(int mode)
{
    if (m_texture == noGLName)
        return;
    glBindTexture(GL_TEXTURE_2D, m_texture);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, mode);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, mode);
    glBindTexture(GL_TEXTURE_2D, 0);
}

void kxTextureImage::MakeColorTransparent(std::uint8_t c0, std::uint8_t c1, std::uint8_t c2)
{
    if (m_picture.channels != 4)
        ThrowViewError(L"Only an image with four channels can have a transparent color");
    // Bind uploads only while m_texture is noGLName, so the texture with the old alpha values has
    // to go before new ones can be seen.
    UploadBitmapTexture({}, m_texture);
    platform::Bytes& bytes = m_picture.pixels;
    for (std::size_t i = 0; i < bytes.size(); i += 4)
        bytes[i + 3] = bytes[i] == c0 && bytes[i + 1] == c1 && bytes[i + 2] == c2 ? 0 : 255;
}

void kxTextureImage::Release()
{
    // The name is copied because erasing destroys this object together with m_imageName; no member
    // may be touched afterwards. The count starts at 0, so an AddReference must have come before.
    if (--m_referenceCount == 0)
        EraseTextureImage(GetTextureImageCache(), kxstring(m_imageName));
}

TextureImageCache& GetTextureImageCache()
{
    static TextureImageCache cache;
    return cache;
}

kxTextureImage* GetTextureImage(TextureImageCache& cache, const kxstring& moduleName, const kxstring& imageName)
{
    auto found = cache.find(imageName);
    if (found == cache.end())
        found = cache.emplace(imageName, std::make_unique<kxTextureImage>(moduleName, imageName)).first;
    return found->second.get();
}

bool EraseTextureImage(TextureImageCache& cache, const kxstring& imageName)
{
    return cache.erase(imageName) != 0;
}

void ClearTextureImages(TextureImageCache& cache)
{
    // Reference counts aren't asked here: pointers obtained from GetTextureImage for this cache
    // dangle afterwards.
    cache.clear();
}

} // namespace mmedia
