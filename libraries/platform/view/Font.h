#pragma once

#include "platform/view/WindowMessages.h"

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace platform
{

/// In units of the font's em square. The origin is the upper left corner of the box around the ink.
struct GlyphMetrics
{
    float boxX = 0;
    float boxY = 0;
    float originX = 0;
    float originY = 0;
    float advanceX = 0;
    float advanceY = 0;
};

/// The ink of a glyph: a byte for each pixel, top row first.
struct GlyphImage
{
    Point size;
    Point corner; ///< of the upper left pixel from the pen, y upwards
    int advance = 0;
    std::vector<std::uint8_t> coverage;
};

/// The closed contours of a glyph in units of the em square, filled by the non-zero winding rule.
struct GlyphOutline
{
    std::vector<std::vector<std::array<double, 2>>> contours;
    GlyphMetrics metrics;
};

/// The installed font that comes nearest to a face. What it lacks comes from the next nearest that has the character;
/// what none has is blank.
class Font
{
public:
    static constexpr int normal = 400;
    static constexpr int bold = 700;

    enum class Edges
    {
        Sharp,
        Smooth
    };

    /// The height is that of a line in pixels, 0 for a usual one. Throws ServiceError without the
    /// font libraries.
    Font(std::wstring_view face, int height, int weight);
    ~Font();
    Font(const Font&) = delete;
    Font& operator=(const Font&) = delete;

    int GetHeight() const;
    int GetAscent() const;
    /// The room for accents within the height, and that between lines.
    int GetInternalLeading() const;
    int GetExternalLeading() const;
    /// Width and height of one line.
    Point Measure(std::wstring_view text) const;

    const GlyphImage& GetImage(char32_t character, Edges edges) const;
    GlyphOutline GetOutline(char32_t character) const;

private:
    struct Face;
    std::unique_ptr<Face> m_face;
};

/// What a text is written with, glyph by glyph. A surrogate without its partner stands for itself.
std::u32string GetCharacters(std::wstring_view text);

/// Compiles a display list that draws the glyph at the raster position and advances that.
void BuildBitmapList(const Font& font, char32_t character, unsigned list);
/// Compiles a display list that fills the glyph in the plane z = 0 and translates by its advance.
GlyphMetrics BuildOutlineList(const Font& font, char32_t character, unsigned list);

} // namespace platform
