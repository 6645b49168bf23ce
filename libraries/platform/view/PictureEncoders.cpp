/*
 * Encodes a Picture in memory as BMP, PNG, JPEG or GIF, chosen by MIME type. Bitmaps are laid out
 * by hand, since their pixels are blue first just as in Picture. PNG and JPEG go to stb after red
 * and blue are swapped, and GIF goes to giflib after the colours are reduced to a palette. Both
 * libraries hand over their output in pieces, which Append collects in a byte vector.
 */
#include "platform/Import.h"
#include "platform/view/Picture.h"

#include <gif_lib.h>
#include <stb/stb_image_write.h>

#include <array>

namespace platform
{

namespace
{

KX_IMPORT("libstb.so.0", stbi_write_jpg_to_func)
KX_IMPORT("libstb.so.0", stbi_write_png_to_func)
// clang-format off
#define KX_GIF(name) KX_IMPORT("libgif.so.7", name)
KX_GIF(EGifCloseFile) KX_GIF(EGifOpen) KX_GIF(EGifPutImageDesc) KX_GIF(EGifPutLine) KX_GIF(EGifPutScreenDesc)
KX_GIF(GifQuantizeBuffer)
#undef KX_GIF
    // clang-format on

    void Append(void* file, void* data, int size)
{
    // `file` has to point to the vector itself and not to its data, which moves as the vector
    // grows.
    auto& bytes = *static_cast<Bytes*>(file);
    bytes.insert(bytes.end(), static_cast<std::uint8_t*>(data), static_cast<std::uint8_t*>(data) + size);
}

std::optional<Bytes> EncodeBitmap(const Picture& picture)
{
    // 14 bytes of file header and 40 of info header; the pixels follow at once, without a palette.
    constexpr std::size_t headersSize = 54;
    constexpr std::size_t infoHeaderSize = 40;
    // Rows are padded to a multiple of four bytes: 5 pixels of 3 channels are 15 bytes and take
    // 16.
    const std::size_t paddedRow = (picture.GetRowSize() + 3) / 4 * 4;
    const std::size_t fileSize = headersSize + paddedRow * picture.height;
    // The header stores the file size in 32 bits.
    if (fileSize > UINT32_MAX)
        return std::nullopt;

    Bytes file{'B', 'M'};
    file.reserve(fileSize);
    // Two 16-bit fields written as one of 32: the plane count 1 in the lower half and the bits per
    // pixel, 24 or 32, in the upper.
    const std::size_t planesAndDepth = 1 | std::size_t(8 * picture.channels) << 16;
    // Seven fields of four bytes, lowest byte first, after the two letters make 30 bytes. The
    // resize below fills the other 24 with zeros, which among other things means no compression.
    for (const std::size_t field : {fileSize, std::size_t(0), headersSize, infoHeaderSize, std::size_t(picture.width),
                                    std::size_t(picture.height), planesAndDepth})
        for (int shift = 0; shift < 32; shift += 8)
            file.push_back(static_cast<std::uint8_t>(field >> shift));
    file.resize(headersSize);
    // A positive height in the header means that the bottom row comes first.
    for (int y = picture.height - 1; y >= 0; --y)
    {
        file.insert(file.end(), picture.GetPixel(0, y), picture.GetPixel(0, y) + picture.GetRowSize());
        file.resize(file.size() + paddedRow - picture.GetRowSize());
    }
    return file;
}

/// A picture of at most 256 colours.
struct IndexedPicture
{
    // Entries are red, green, blue, the reverse of the order in Picture.
    std::array<GifColorType, 256> palette{};
    Bytes indices;
};

std::optional<IndexedPicture> Quantize(const Picture& picture)
{
    // Needs at least three channels, which EncodePicture ensures. A fourth, alpha, is not carried
    // over.
    const std::size_t count = picture.pixels.size() / picture.channels;
    std::array<Bytes, 3> planes;
    for (std::size_t channel = 0; channel < 3; ++channel)
        for (std::size_t i = 0; i < count; ++i)
            planes[channel].push_back(picture.pixels[i * picture.channels + channel]);
    IndexedPicture result{{}, Bytes(count)};
    // Goes in as the largest number of colours allowed. The palette keeps its 256 entries whatever
    // comes back.
    int colors = static_cast<int>(result.palette.size());
    // The quantizer wants red, green and blue in that order, while plane 0 is blue.
    if (GifQuantizeBuffer(picture.width, picture.height, &colors, planes[2].data(), planes[1].data(), planes[0].data(),
                          result.indices.data(), result.palette.data()) != GIF_OK)
        return std::nullopt;

    // The quantizer keeps five bits, which turns white grey. The mean of an entry's pixels doesn't.
    std::array<std::array<std::uint64_t, 4>, 256> sums{};
    for (std::size_t i = 0; i < count; ++i)
    {
        auto& sum = sums[result.indices[i]];
        sum = {sum[0] + planes[0][i], sum[1] + planes[1][i], sum[2] + planes[2][i], sum[3] + 1};
    }
    // Two pixels with red 250 and 255 in one entry give 505 / 2 = 252. Entries without pixels are
    // skipped, which also avoids dividing by zero.
    for (std::size_t entry = 0; entry < sums.size(); ++entry)
        if (const auto& [blue, green, red, pixels] = sums[entry]; pixels > 0)
            result.palette[entry] = {GifByteType(red / pixels), GifByteType(green / pixels),
                                     GifByteType(blue / pixels)};
    return result;
}

std::optional<Bytes> EncodeGif(const Picture& picture)
{
    std::optional<IndexedPicture> indexed = Quantize(picture);
    // GIF stores its dimensions in 16 bits.
    if (!indexed || picture.width > UINT16_MAX || picture.height > UINT16_MAX)
        return std::nullopt;
    Bytes file;
    // giflib compares the returned count with the size it passed, so returning all of it reports
    // success.
    const auto write = [](GifFileType* gif, const GifByteType* data, int size)
    {
        Append(gif->UserData, const_cast<GifByteType*>(data), size);
        return size;
    };
    int error = 0;
    GifFileType* gif = EGifOpen(&file, write, &error);
    if (!gif)
        return std::nullopt;
    constexpr int bitsPerIndex = 8;
    const ColorMapObject palette{static_cast<int>(indexed->palette.size()), bitsPerIndex, false,
                                 indexed->palette.data()};
    // No palette of its own for the image, so the one in the screen descriptor applies.
    bool isWritten = EGifPutScreenDesc(gif, picture.width, picture.height, bitsPerIndex, 0, &palette) == GIF_OK &&
                     EGifPutImageDesc(gif, 0, 0, picture.width, picture.height, false, nullptr) == GIF_OK;
    for (int y = 0; isWritten && y < picture.height; ++y)
        isWritten = EGifPutLine(gif, &indexed->indices[std::size_t(y) * picture.width], picture.width) == GIF_OK;
    // Closing comes first in the condition because it must happen even after a failed write: it
    // frees `gif` as well as finishing the file.
    if (EGifCloseFile(gif, &error) != GIF_OK || !isWritten)
        return std::nullopt;
    return file;
}

// The picture is taken by value because its channels are swapped for stb, which wants red first.
// `option` is the last argument of either writer: the bytes per row for PNG, the quality for JPEG.
template <class Write>
std::optional<Bytes> EncodeWithStb(Picture picture, Write& write, int option)
{
    picture.SwapRedAndBlue();
    Bytes file;
    if (!write(Append, &file, picture.width, picture.height, picture.channels, picture.pixels.data(), option))
        return std::nullopt;
    return file;
}

} // namespace

std::optional<Bytes> EncodePicture(const Picture& picture, std::wstring_view mimeType)
{
    constexpr int jpegQuality = 90;
    // Turns away grey pictures too, since the encoders below read three colour channels.
    if (picture.pixels.empty() || picture.channels < 3)
        return std::nullopt;
    if (mimeType == L"image/bmp")
        return EncodeBitmap(picture);
    if (mimeType == L"image/gif")
        return EncodeGif(picture);
    if (mimeType == L"image/png")
        return EncodeWithStb(picture, stbi_write_png_to_func, static_cast<int>(picture.GetRowSize()));
    if (mimeType == L"image/jpeg")
        return EncodeWithStb(picture, stbi_write_jpg_to_func, jpegQuality);
    return std::nullopt;
}

} // namespace platform
