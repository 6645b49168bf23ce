/*
 * Rearranges a picture's pixels in place and moves whole picture files between disk and memory.
 * Saving encodes before it opens the file, so a picture that can't be encoded leaves an existing
 * file as it was.
 */
#include "platform/view/Picture.h"

#include "platform/Files.h"

#include <algorithm>

namespace platform
{

void Picture::FlipRows()
{
    // Of 5 rows, 0 and 4 then 1 and 3 change places, and row 2 stays. The width test keeps
    // GetPixel from indexing an empty vector.
    for (int y = 0; y < height / 2 && width > 0; ++y)
        std::swap_ranges(GetPixel(0, y), GetPixel(0, y) + GetRowSize(), GetPixel(0, height - 1 - y));
}

void Picture::SwapRedAndBlue()
{
    // Grey pictures, with one or two channels, are left alone; alpha keeps its place.
    for (std::size_t i = 0; channels >= 3 && i < pixels.size(); i += static_cast<std::size_t>(channels))
        std::swap(pixels[i], pixels[i + 2]);
}

Bytes ReadPictureFile(std::wstring_view path)
{
    constexpr std::int64_t largestFile = std::int64_t(1) << 30;
    File file;
    if (!file.Open(path, {.read = true}, File::Others::MayRead))
        return {};
    const std::int64_t size = file.Seek(0, File::Origin::End);
    if (size <= 0 || size > largestFile || file.Seek(0, File::Origin::Start) != 0)
        return {};
    Bytes bytes(static_cast<std::size_t>(size));
    // A read may bring less than was asked for. If the file ends or fails before `size` bytes, the
    // part already read is discarded.
    for (std::size_t done = 0; done < bytes.size();)
    {
        const std::size_t count = file.Read(bytes.data() + done, bytes.size() - done).value_or(0);
        if (count == 0)
            return {};
        done += count;
    }
    return bytes;
}

bool SavePicture(const Picture& picture, std::wstring_view path, std::wstring_view mimeType)
{
    const std::optional<Bytes> bytes = EncodePicture(picture, mimeType);
    File file;
    return bytes && file.Open(path, {.write = true, .create = true, .truncate = true}, File::Others::StayOut) &&
           file.Write(bytes->data(), bytes->size()) && file.Close();
}

} // namespace platform
