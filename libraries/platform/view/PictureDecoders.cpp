/*
 * Decodes picture files from memory with stb or SOIL and copies the result into a Picture. The
 * header is judged first, so that a false size is turned down before a decoder allocates for it.
 * DecodePicture then brings everything to three or four channels, blue first, while DecodeTexture
 * keeps the channels and their order as the library delivers them.
 */
#include "platform/Import.h"
#include "platform/view/Picture.h"

#include <SOIL/SOIL.h>
#include <stb/stb_image.h>

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <memory>

namespace platform
{

namespace
{

KX_IMPORT("libstb.so.0", stbi_image_free)
KX_IMPORT("libstb.so.0", stbi_info_from_memory)
KX_IMPORT("libstb.so.0", stbi_load_from_memory)
KX_IMPORT("libSOIL.so.1", SOIL_free_image_data)
KX_IMPORT("libSOIL.so.1", SOIL_load_image_from_memory)

using File = std::span<const std::uint8_t>;

// The file header takes 14 bytes and the depth lies 14 bytes into the next header. Its low byte is
// enough for depths up to 32.
constexpr std::size_t bitmapDepthOffset = 28;
// Signature 8 bytes, chunk length and type 8, width and height 8, bit depth 1.
constexpr std::size_t pngColorTypeOffset = 25;

// `leastSize` must cover the signature and also the byte that the caller reads afterwards, since
// this is the bounds check for both.
bool StartsWith(File file, std::string_view signature, std::size_t leastSize)
{
    return file.size() >= leastSize &&
           std::string_view(reinterpret_cast<const char*>(file.data()), signature.size()) == signature;
}

/// The channels that the header claims, 0 when its size can't be believed: the decoders allocate
/// whatever it says.
int GetCredibleChannels(File file)
{
    constexpr std::int64_t mostPixels = 16384 * 16384;
    int width = 0, height = 0, channels = 0;
    if (file.empty() || file.size() > INT_MAX ||
        !stbi_info_from_memory(file.data(), static_cast<int>(file.size()), &width, &height, &channels))
        return 0;
    // Multiplied in 64 bits, where two int factors can't overflow; the absolute value keeps a
    // negative dimension from passing the limit.
    const std::int64_t pixels = std::llabs(std::int64_t(width) * height);
    if (pixels == 0 || pixels > mostPixels)
        return 0;
    // A bitmap of 1000 by 1000 pixels at 24 bits needs 3,000,000 bytes, so a shorter file can't
    // hold what its header claims.
    if (StartsWith(file, "BM", bitmapDepthOffset + 1) && pixels * file[bitmapDepthOffset] / 8 > std::ssize(file))
        return 0;
    return channels;
}

// `pixels` must hold width * height * channels bytes, because the count comes from the new picture
// and not from the source.
Picture Copy(const unsigned char* pixels, int width, int height, int channels)
{
    Picture picture(width, height, channels);
    std::copy_n(pixels, picture.pixels.size(), picture.pixels.begin());
    return picture;
}

} // namespace

std::optional<Picture> DecodePicture(File file)
{
    const int stored = GetCredibleChannels(file);
    if (stored == 0)
        return std::nullopt;
    // An even number of stored channels includes alpha: grey with alpha becomes 4, plain grey
    // becomes 3.
    const int channels = stored % 2 == 0 ? 4 : 3;
    int width = 0, height = 0;
    // The library's own function frees the buffer, even if the copy below throws.
    const std::unique_ptr<stbi_uc, void (*)(void*)> pixels(
        stbi_load_from_memory(file.data(), static_cast<int>(file.size()), &width, &height, nullptr, channels),
        stbi_image_free);
    if (!pixels)
        return std::nullopt;
    Picture picture = Copy(pixels.get(), width, height, channels);
    picture.SwapRedAndBlue();
    return picture;
}

bool IsTrueColorPicture(File file)
{
    constexpr std::uint8_t pngPalette = 3;
    // Palette files have to be sorted out by their headers, because stb reports the channels of
    // their colours and not of their indices.
    if (StartsWith(file, "GIF", 3) || (StartsWith(file, "BM", bitmapDepthOffset + 1) && file[bitmapDepthOffset] < 24) ||
        (StartsWith(file, "\x89PNG", pngColorTypeOffset + 1) && file[pngColorTypeOffset] == pngPalette))
        return false;
    return GetCredibleChannels(file) >= 3;
}

std::optional<Picture> DecodeTexture(File file)
{
    // SOIL crashes on some damaged files, so it gets only those that a sturdier decoder has read.
    if (!DecodePicture(file))
        return std::nullopt;
    int width = 0, height = 0, channels = 0;
    const std::unique_ptr<unsigned char, void (*)(unsigned char*)> pixels(
        SOIL_load_image_from_memory(file.data(), static_cast<int>(file.size()), &width, &height, &channels,
                                    SOIL_LOAD_AUTO),
        SOIL_free_image_data);
    if (!pixels || width <= 0 || height <= 0)
        return std::nullopt;
    return Copy(pixels.get(), width, height, channels);
}

} // namespace platform
