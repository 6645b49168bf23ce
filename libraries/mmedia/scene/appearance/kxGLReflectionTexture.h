#pragma once

#include "mmedia/scene/SceneTypes.h"
#include "platform/view/Picture.h"

#include <optional>

namespace mmedia
{

/// A cube map from uncompressed bitmap files: from posx.bmp to negz.bmp where the folder of the
/// path has all six, else from the file itself for every face. The files are read at once, the
/// texture is made at its first use. Without its files it has no effect.
class kxGLReflectionTexture
{
public:
    /// The rows as the file has them, each padded to four bytes.
    struct FaceImage
    {
        std::uint32_t width = 0;
        std::uint32_t height = 0;
        std::uint32_t bitsPerPixel = 0;
        platform::Bytes pixels;
    };

    kxGLReflectionTexture(const kxstring& path, bool isLinearlyFiltered);
    virtual ~kxGLReflectionTexture();
    kxGLReflectionTexture(const kxGLReflectionTexture&) = delete;
    kxGLReflectionTexture& operator=(const kxGLReflectionTexture&) = delete;

    /// False only for an empty path.
    bool LoadFaces(const kxstring& path);
    /// Of 24 bits a pixel, or of 8, which are taken for grey levels. Nothing for any other file, and
    /// for one that is shorter than it claims.
    static std::optional<FaceImage> LoadBitmapFile(const kxstring& path);
    static std::optional<FaceImage> LoadBitmapFileIfPresent(const kxstring& path);

    void CreateTexture();
    /// Before its context ends. The next use makes the texture anew.
    void DeleteTexture();

    /// On the active texture unit: as a reflection blended in by the intensity, or multiplied with
    /// the lit colour.
    void Enable(float intensity, bool isReflection);
    static void Disable(bool isReflection);

private:
    /// +x, -x, +y, -y, +z, -z.
    std::array<std::optional<FaceImage>, 6> m_faces;
    bool m_isLinearlyFiltered;
    std::uint32_t m_texture = 0;
};

/// Makes the picture that of a two-dimensional texture, its top row at t = 0, and leaves that
/// bound. A texture noGLName is created; for an empty picture the texture is deleted and becomes noGLName.
void UploadBitmapTexture(const platform::Picture& picture, std::uint32_t& texture);

} // namespace mmedia
