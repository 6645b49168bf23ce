/*
 * Checks pictures and fonts without a display. A small flag goes through each file format and
 * back, whole or damaged, and must come out with its size and colours or be refused. Glyphs are
 * judged by where their ink lies and by whether there is any.
 */
#include "platform/view/Picture.h"
#include "platform/view/Font.h"

#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

namespace platform
{
namespace
{

/// Red above white. Its rows need padding in a bitmap file.
Picture MakeFlag()
{
    // A row takes 17 * 3 = 51 bytes, which a bitmap file fills up to 52.
    Picture picture(17, 32, 3);
    // Channels are stored blue first, so 255 in channel 2 alone makes the upper 16 rows red.
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x)
            for (int channel = 0; channel < 3; ++channel)
                picture.GetPixel(x, y)[channel] = y >= 16 || channel == 2 ? 255 : 0;
    return picture;
}

TEST(Picture, ComesBackFromEveryFormat)
{
    const TemporaryFolder folder;
    const Picture flag = MakeFlag();
    for (const auto& [type, tolerance] :
         {std::pair{L"image/bmp", 0}, {L"image/png", 0}, {L"image/gif", 0}, {L"image/jpeg", 4}})
    {
        ASSERT_TRUE(SavePicture(flag, folder.Native("flag").wstring(), type));
        // The file name has no extension, so the format must be recognised by the bytes.
        const Picture read = DecodePicture(ReadPictureFile(folder.Native("flag").wstring())).value();
        ASSERT_EQ(std::pair(read.width, read.height), std::pair(17, 32));
        // Both rows lie well away from the border at row 16, where JPEG would mix the colours.
        // Column 16 is the last one, next to the padding.
        for (const int y : {2, 29})
            for (int channel = 0; channel < 3; ++channel)
                EXPECT_NEAR(read.GetPixel(16, y)[channel], flag.GetPixel(16, y)[channel], tolerance) << type;
    }
    EXPECT_FALSE(SavePicture(flag, folder.Native("other").wstring(), L"image/unknown"));
    EXPECT_FALSE(std::filesystem::exists(folder.Native("other")));
    // This device refuses each write as a full disk does, and the caller must hear of it.
    EXPECT_FALSE(SavePicture(flag, L"/dev/full", L"image/bmp"));
    EXPECT_EQ(DecodeTexture(*EncodePicture(flag, L"image/png")).value().GetPixel(0, 0)[0], 255) << "red comes first";
}

TEST(Picture, DamagedFilesAreReadOrRefused)
{
    Bytes boastful = *EncodePicture(MakeFlag(), L"image/bmp");
    // The header now claims a width of 17 + 0x3000 = 12305 and a changed height, far more pixels
    // than the file holds.
    boastful[19] = boastful[23] = 0x30;
    EXPECT_FALSE(DecodePicture(boastful));

    // The fixed seed makes the same damage in each run.
    std::mt19937 random(1);
    for (const wchar_t* type : {L"image/bmp", L"image/png", L"image/gif", L"image/jpeg"})
        for (int i = 0; i < 150; ++i)
        {
            Bytes file = *EncodePicture(MakeFlag(), type);
            // The damage falls in the first 700 bytes, where the headers are. Every third file is
            // cut short as well, perhaps to nothing.
            file[random() % std::min<std::size_t>(file.size(), 700)] = std::uint8_t(random());
            if (i % 3 == 0)
                file.resize(random() % file.size());
            if (const auto picture = DecodeTexture(file))
            {
                // A damaged file may still be readable, but then its pixels must fill exactly the
                // size it reports.
                EXPECT_EQ(picture->pixels.size(), picture->GetRowSize() * picture->height);
            }
        }
}

TEST(Font, GlyphsStandUprightWithinTheirCell)
{
    const Font font(L"Fixedsys", 32, Font::normal);
    // Narrow and wide letters take the same room in a font of fixed pitch.
    EXPECT_EQ(font.Measure(L"iiii"), font.Measure(L"WWWW"));
    EXPECT_EQ(font.Measure(L"").y, 32);

    const GlyphImage& letter = font.GetImage(L'L', Font::Edges::Sharp);
    const auto getInk = [&](int row)
    {
        return std::accumulate(&letter.coverage[row * letter.size.x],
                               &letter.coverage[row * letter.size.x] + letter.size.x, 0);
    };
    // The foot of an L fills its last row, so an image that is upside down fails here.
    EXPECT_GT(getInk(letter.size.y - 1), 2 * getInk(0));
    EXPECT_LE(letter.corner.y, font.GetAscent());
    EXPECT_GT(letter.corner.y, font.GetAscent() / 2);

    const GlyphOutline ring = font.GetOutline(L'O');
    // An O has an outer and an inner contour.
    EXPECT_EQ(ring.contours.size(), 2u);
    EXPECT_NEAR(ring.metrics.boxY, 0.75, 0.1);
    // Half of a surrogate pair is no character and has no image.
    EXPECT_TRUE(font.GetImage(0xD800, Font::Edges::Sharp).coverage.empty());
}

TEST(Font, TakesFromOtherFontsWhatItsOwnLacks)
{
    // The fixed pitch of DejaVu has neither.
    const Font font(L"Fixedsys", 32, Font::normal);
    // The pair joins to 0x10000 + 0x35 * 0x400 + 0x138 = 0x1D538, while the half at the end stays
    // as it is.
    EXPECT_EQ(GetCharacters(L"A\u05D0\xD835\xDD38\xD800"), U"A\u05D0\U0001D538" + std::u32string(1, 0xD800));
    for (const char32_t character : {U'\u05D0', U'\U0001D538'})
    {
        EXPECT_FALSE(font.GetImage(character, Font::Edges::Sharp).coverage.empty());
        EXPECT_FALSE(font.GetOutline(character).contours.empty());
    }
}

} // namespace
} // namespace platform
