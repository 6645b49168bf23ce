/*
 * Loads bitmaps into main memory and turns them into OpenGL textures. A kxGLReflectionTexture
 * reads its six faces when constructed; the first Enable makes the cube map from them, and after
 * DeleteTexture the next one makes it again from the same faces. Enable and Disable act on the
 * active texture unit, so the caller has to select it. UploadBitmapTexture stands apart and fills
 * an ordinary two-dimensional texture.
 */
#include "mmedia/scene/appearance/kxGLReflectionTexture.h"

#include "misc/files/kxFileName.h"
#include "misc/files/kxFileSystem.h"
#include "mmedia/scene/OpenGL.h"

#include <algorithm>

namespace mmedia
{

namespace
{

// In the order of OpenGL's face targets, which CreateTexture counts up from
// GL_TEXTURE_CUBE_MAP_POSITIVE_X.
constexpr std::array faceFiles{L"posx.bmp", L"negx.bmp", L"posy.bmp", L"negy.bmp", L"posz.bmp", L"negz.bmp"};

void SetEnvironment(std::initializer_list<std::pair<GLenum, GLint>> settings)
{
    for (const auto& [name, value] : settings)
        glTexEnvi(GL_TEXTURE_ENV, name, value);
}

} // namespace

kxGLReflectionTexture::kxGLReflectionTexture(const kxstring& path, bool isLinearlyFiltered)
    : m_isLinearlyFiltered(isLinearlyFiltered)
{
    LoadFaces(path);
}

kxGLReflectionTexture::~kxGLReflectionTexture()
{
    DeleteTexture();
}

// If the six files exist but one can't be used, its face stays empty and the path itself isn't
// tried. A texture already made keeps its old picture until DeleteTexture.
bool kxGLReflectionTexture::LoadFaces(const kxstring& path)
{
    if (path.empty())
        return false;
    const kxstring folder = misc::kxFileName(path).GetDirectory();
    if (std::ranges::all_of(faceFiles,
                            [&](const wchar_t* file) { return misc::kxFileSystem::FileExists(folder + file); }))
        std::ranges::transform(faceFiles, m_faces.begin(),
                               [&](const wchar_t* file) { return LoadBitmapFile(folder + file); });
    else
        m_faces.fill(LoadBitmapFileIfPresent(path));
    return true;
}

std::optional<kxGLReflectionTexture::FaceImage> kxGLReflectionTexture::LoadBitmapFile(const kxstring& path)
{
    constexpr std::size_t widthAt = 18, heightAt = 22, depthAt = 28, paletteCountAt = 46, headersSize = 54;
    constexpr std::uint64_t fullPalette = 256;
    const platform::Bytes file = platform::ReadPictureFile(path);
    if (file.size() < headersSize)
        return std::nullopt;
    const auto read16 = [&](std::size_t at) { return std::uint32_t(file[at] | file[at + 1] << 8); };
    const auto read32 = [&](std::size_t at) { return read16(at) | read16(at + 2) << 16; };

    FaceImage face{read32(widthAt), read32(heightAt), read16(depthAt), {}};
    std::uint64_t colors = read32(paletteCountAt);
    if (face.bitsPerPixel == 8 && colors == 0)
        colors = fullPalette;
    // The pixels are taken to follow headers and palette directly: for 8 bits with a full palette
    // at 54 + 4 * 256 = 1078.
    const std::uint64_t start = headersSize + 4 * colors;
    // Rows are padded to four bytes: 3 pixels of 24 bits are 72 bits, (72 + 31) / 32 = 3 words, so
    // 12 bytes.
    const std::uint64_t rowSize = (std::uint64_t(face.width) * face.bitsPerPixel + 31) / 32 * 4;
    // The order matters: a zero row size is caught before the division and a late start before the
    // unsigned subtraction. Dividing avoids an overflowing product, and a negative height, read as
    // a huge unsigned number, fails here too.
    if ((face.bitsPerPixel != 8 && face.bitsPerPixel != 24) || rowSize == 0 || start > file.size() ||
        face.height > (file.size() - start) / rowSize)
        return std::nullopt;
    face.pixels.assign(file.data() + start, file.data() + start + rowSize * face.height);
    return face;
}

std::optional<kxGLReflectionTexture::FaceImage> kxGLReflectionTexture::LoadBitmapFileIfPresent(const kxstring& path)
{
    return misc::kxFileSystem::FileExists(path) ? LoadBitmapFile(path) : std::nullopt;
}

void kxGLReflectionTexture::CreateTexture()
{
    // A cube map needs its six faces; with one missing, m_texture isn't created.
    if (!std::ranges::all_of(m_faces, [](const auto& face) { return face.has_value(); }))
        return;
    glGenTextures(1, &m_texture);
    glBindTexture(GL_TEXTURE_CUBE_MAP, m_texture);
    const TightRows rows;
    // Must follow TightRows: the face rows keep the file's padding to four bytes.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    const GLint stored = m_faces[0]->bitsPerPixel == 8 ? GL_LUMINANCE : GL_RGB;
    GLenum target = GL_TEXTURE_CUBE_MAP_POSITIVE_X;
    for (const auto& face : m_faces)
        glTexImage2D(target++, 0, stored, static_cast<GLsizei>(face->width), static_cast<GLsizei>(face->height), 0,
                     face->bitsPerPixel == 8 ? GL_LUMINANCE : GL_BGR, GL_UNSIGNED_BYTE, face->pixels.data());
    // Just level 0 is loaded, and OpenGL's default minifying filter would need mipmaps.
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_CUBE_MAP, filter, m_isLinearlyFiltered ? GL_LINEAR : GL_NEAREST);
}

void kxGLReflectionTexture::DeleteTexture()
{
    // Without a current context the name is simply forgotten, as there is nothing to delete it in.
    if (m_texture != 0 && platform::GetCurrentGLContext())
        glDeleteTextures(1, &m_texture);
    m_texture = 0;
}

void kxGLReflectionTexture::Enable(float intensity, bool isReflection)
{
    if (intensity == 0)
        return;
    // Holds for 0 as well as for a name that the current context doesn't know.
    if (!glIsTexture(m_texture))
        CreateTexture();
    glBindTexture(GL_TEXTURE_CUBE_MAP, m_texture);
    glEnable(GL_TEXTURE_CUBE_MAP);
    SetEnvironment(
        {{GL_TEXTURE_ENV_MODE, GL_COMBINE}, {GL_OPERAND0_RGB, GL_SRC_COLOR}, {GL_OPERAND1_RGB, GL_SRC_COLOR}});
    if (!isReflection)
        return SetEnvironment(
            {{GL_COMBINE_RGB, GL_MODULATE}, {GL_SOURCE0_RGB, GL_PREVIOUS}, {GL_SOURCE1_RGB, GL_TEXTURE}});

    const RgbaColor weight{0, 0, 0, intensity};
    glTexEnvfv(GL_TEXTURE_ENV, GL_TEXTURE_ENV_COLOR, weight.data());
    // The result is texture * intensity + previous * (1 - intensity): at intensity 0.3 a texture
    // value of 1 over a lit 0.5 gives 0.65. The weight is read from the constant's alpha.
    SetEnvironment({{GL_COMBINE_RGB, GL_INTERPOLATE},
                    {GL_SOURCE0_RGB, GL_TEXTURE},
                    {GL_SOURCE1_RGB, GL_PREVIOUS},
                    {GL_SOURCE2_RGB, GL_CONSTANT},
                    {GL_OPERAND2_RGB, GL_SRC_ALPHA}});
    for (const GLenum coordinate : {GL_S, GL_T, GL_R})
        glTexGeni(coordinate, GL_TEXTURE_GEN_MODE, GL_REFLECTION_MAP);
    SetEnabled({GL_TEXTURE_GEN_S, GL_TEXTURE_GEN_T, GL_TEXTURE_GEN_R}, true);
}

// Ignores its argument and switches off what either use in Enable may have left on, together with
// two-dimensional texturing.
void kxGLReflectionTexture::Disable(bool)
{
    SetEnabled({GL_TEXTURE_GEN_S, GL_TEXTURE_GEN_T, GL_TEXTURE_GEN_R, GL_TEXTURE_2D, GL_TEXTURE_CUBE_MAP}, false);
}

void UploadBitmapTexture(const platform::Picture& picture, std::uint32_t& texture)
{
    if (picture.pixels.empty())
    {
        if (texture != noGLName)
            glDeleteTextures(1, &texture);
        texture = noGLName;
        return;
    }
    if (texture == noGLName)
        glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    for (const GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, filter, GL_LINEAR);
    // Otherwise the filter lets each edge bleed into the opposite one.
    for (const GLenum wrap : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, wrap, GL_CLAMP_TO_EDGE);
    // Indexed by channels - 1, so a picture must have 1 to 4 channels; 3 gives GL_BGR.
    constexpr GLenum formats[] = {GL_LUMINANCE, GL_LUMINANCE_ALPHA, GL_BGR, GL_BGRA};
    const TightRows rows;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, picture.width, picture.height, 0, formats[picture.channels - 1],
                 GL_UNSIGNED_BYTE, picture.pixels.data());
}

} // namespace mmedia
