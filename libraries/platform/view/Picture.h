#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

/// Pictures in memory, and their files. What needs a codec throws ServiceError when its library is
/// missing; a damaged file is no picture, and no error.
namespace platform
{

using Bytes = std::vector<std::uint8_t>;

/// Rows without padding, the top one first. A pixel is blue, green, red and, with four channels, alpha.
struct Picture
{
    int width = 0;
    int height = 0;
    int channels = 0;
    Bytes pixels;

    Picture() = default;
    /// Black.
    Picture(int width, int height, int channels)
        : width(width), height(height), channels(channels), pixels(GetRowSize() * static_cast<std::size_t>(height))
    {
    }

    std::size_t GetRowSize() const { return static_cast<std::size_t>(width) * static_cast<std::size_t>(channels); }
    std::uint8_t* GetPixel(int x, int y) { return &pixels[GetRowSize() * y + std::size_t(channels) * x]; }
    const std::uint8_t* GetPixel(int x, int y) const { return const_cast<Picture&>(*this).GetPixel(x, y); }

    /// OpenGL's rows run upwards.
    void FlipRows();
    void SwapRedAndBlue();
};

/// BMP, PNG, JPEG or GIF, with four channels where the file has alpha and else three.
std::optional<Picture> DecodePicture(std::span<const std::uint8_t> file);
/// Whether the file stores red, green and blue for each pixel, not grey levels or a palette.
bool IsTrueColorPicture(std::span<const std::uint8_t> file);
/// With SOIL, which leaves the channels as the file has them: grey, grey and alpha, RGB or RGBA.
std::optional<Picture> DecodeTexture(std::span<const std::uint8_t> file);

/// "image/bmp", "image/png", "image/jpeg" or "image/gif". Nothing for another type or an empty picture.
std::optional<Bytes> EncodePicture(const Picture& picture, std::wstring_view mimeType);

/// Empty when the file can't be read.
Bytes ReadPictureFile(std::wstring_view path);
/// False when it can't be encoded or written.
bool SavePicture(const Picture& picture, std::wstring_view path, std::wstring_view mimeType);

} // namespace platform
