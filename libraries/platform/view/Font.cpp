/*
 * Finds installed fonts through fontconfig and turns their characters into pixel images or
 * flattened outlines through FreeType. A Font asks its Face for a glyph; the Face searches the
 * font files it has opened and, for a character they lack, asks fontconfig for one more file,
 * which joins the list. The first file also supplies the line measures. Finished images are kept
 * in the Face, so const calls change shared state, and only the fontconfig lookup runs under a
 * lock.
 */
#include "platform/view/Font.h"

#include "platform/Import.h"
#include "platform/Text.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <map>
#include <mutex>
#include <string>

namespace platform
{

namespace
{

// clang-format off
#define KX_FT(name) KX_IMPORT("libfreetype.so.6", name)
KX_FT(FT_Done_FreeType) KX_FT(FT_Get_Char_Index) KX_FT(FT_Init_FreeType) KX_FT(FT_Load_Glyph) KX_FT(FT_New_Face)
KX_FT(FT_Outline_Decompose) KX_FT(FT_Request_Size)
#undef KX_FT
#define KX_FC(name) KX_IMPORT("libfontconfig.so.1", name)
KX_FC(FcCharSetAddChar) KX_FC(FcCharSetCreate) KX_FC(FcCharSetDestroy) KX_FC(FcConfigSubstitute)
KX_FC(FcDefaultSubstitute) KX_FC(FcFontMatch) KX_FC(FcInitLoadConfigAndFonts) KX_FC(FcPatternAddBool)
KX_FC(FcPatternAddCharSet) KX_FC(FcPatternAddInteger) KX_FC(FcPatternAddString) KX_FC(FcPatternCreate)
KX_FC(FcPatternDestroy) KX_FC(FcPatternGetInteger) KX_FC(FcPatternGetString) KX_FC(FcWeightFromOpenType)
#undef KX_FC
    // clang-format on

    constexpr int usualHeight = 16;
/// FreeType counts in 64ths of a pixel.
constexpr int subpixels = 64;

struct FontFile
{
    std::string path;
    int index = 0;

    bool operator==(const FontFile&) const = default;
};

/// To fontconfig, a font that has the character comes before one that looks right.
FontFile MatchFontFile(FcConfig* configuration, const std::string& face, int weight, char32_t character)
{
    using Pattern = std::unique_ptr<FcPattern, decltype([](FcPattern* pattern) { FcPatternDestroy(pattern); })>;
    using CharSet = std::unique_ptr<FcCharSet, decltype([](FcCharSet* set) { FcCharSetDestroy(set); })>;
    const Pattern wanted(FcPatternCreate());
    const CharSet characters(FcCharSetCreate());
    FcCharSetAddChar(characters.get(), character);
    FcPatternAddCharSet(wanted.get(), FC_CHARSET, characters.get());
    for (const char* family : {face.c_str(), face == "Fixedsys" ? "monospace" : "sans-serif"})
        FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(family));
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, FcWeightFromOpenType(weight));
    FcPatternAddBool(wanted.get(), FC_OUTLINE, FcTrue);
    // Both substitutions have to run before FcFontMatch: the first applies the rules of the
    // configuration, the second fills in what the pattern still leaves open.
    FcConfigSubstitute(configuration, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());

    FcResult result = FcResultNoMatch;
    const Pattern found(FcFontMatch(configuration, wanted.get(), &result));
    FcChar8* path = nullptr;
    if (!found || FcPatternGetString(found.get(), FC_FILE, 0, &path) != FcResultMatch)
        return {};
    // Copies the path, because the string belongs to the pattern found and goes with it at the
    // return.
    FontFile file{reinterpret_cast<const char*>(path)};
    FcPatternGetInteger(found.get(), FC_INDEX, 0, &file.index);
    return file;
}

/// With a configuration of our own, so that the host's stays as it is.
FontFile FindFontFile(const std::string& face, int weight, char32_t character)
{
    static std::mutex lock;
    const std::lock_guard guard(lock);
    // Created at the first call, under the lock, and shared by all Fonts. A failure is remembered
    // too: the pointer stays null and lookups give an empty FontFile.
    static FcConfig* const configuration = FcInitLoadConfigAndFonts();
    return configuration ? MatchFontFile(configuration, face, weight, character) : FontFile();
}

/// What no font has, so that none is looked for.
bool IsControl(char32_t character)
{
    return character < U' ' || (character >= 0x7F && character < 0xA0);
}

/// Takes the pieces of an outline and keeps them as chords.
struct Flattener
{
    using Vector = std::array<double, 2>;
    static constexpr int chordsPerCurve = 6;

    GlyphOutline& outline;
    double scale;

    Vector Convert(const FT_Vector* point) const { return {double(point->x) * scale, double(point->y) * scale}; }

    /// De Casteljau's construction, from the contour's last point through the control points.
    int AddCurve(std::initializer_list<const FT_Vector*> controls)
    {
        auto& contour = outline.contours.back();
        std::vector<Vector> polygon{contour.back()};
        for (const FT_Vector* control : controls)
            polygon.push_back(Convert(control));
        // A line has two points and skips the loop. A curve gets the points at t = 1/6 to 5/6, and
        // its end is then added as it stands, free of rounding.
        for (int chord = 1; polygon.size() > 2 && chord < chordsPerCurve; ++chord)
        {
            const double t = double(chord) / chordsPerCurve;
            std::vector<Vector> points = polygon;
            // Each pass moves every point towards its neighbour and drops the last. With (0, 0),
            // (1, 2), (2, 0) and t = 0.5 the first pass gives (0.5, 1) and (1.5, 1), the second
            // (1, 1), a point of the curve.
            for (; points.size() > 1; points.pop_back())
                for (std::size_t i = 0; i + 1 < points.size(); ++i)
                    for (const int axis : {0, 1})
                        points[i][axis] += t * (points[i + 1][axis] - points[i][axis]);
            contour.push_back(points.front());
        }
        contour.push_back(polygon.back());
        return 0;
    }

    void Run(FT_Outline& source)
    {
        using P = const FT_Vector*;
        // Callbacks for move, line, conic and cubic pieces, in the order of the structure's
        // fields. The move opens the contour that AddCurve extends, so it has to come first;
        // returning 0 lets the decomposition go on.
        const FT_Outline_Funcs pieces = {[](P to, void* self)
                                         {
                                             auto& flattener = *static_cast<Flattener*>(self);
                                             flattener.outline.contours.push_back({flattener.Convert(to)});
                                             return 0;
                                         },
                                         [](P to, void* self) { return static_cast<Flattener*>(self)->AddCurve({to}); },
                                         [](P a, P to, void* self) {
                                             return static_cast<Flattener*>(self)->AddCurve({a, to});
                                         },
                                         [](P a, P b, P to, void* self) {
                                             return static_cast<Flattener*>(self)->AddCurve({a, b, to});
                                         },
                                         0,
                                         0};
        FT_Outline_Decompose(&source, &pieces, this);
    }
};

// Copies the bitmap, since FreeType reuses the slot for the next glyph of that font. The result
// has one byte per pixel and no padding between rows. The advance is rounded to whole pixels: 608
// / 64 is 9.5, and (608 + 32) / 64 gives 10.
GlyphImage TakeImage(const FT_GlyphSlotRec& glyph)
{
    const FT_Bitmap& bitmap = glyph.bitmap;
    GlyphImage image{{int(bitmap.width), int(bitmap.rows)},
                     {glyph.bitmap_left, glyph.bitmap_top},
                     int((glyph.advance.x + subpixels / 2) / subpixels),
                     {}};
    for (int y = 0; y < image.size.y; ++y)
    {
        // Rows are a pitch apart, which may be more than their pixels need. With one bit per pixel
        // the leftmost is the highest: x = 10 reads byte 1 with the mask 0x20.
        const unsigned char* row = bitmap.buffer + y * bitmap.pitch;
        for (int x = 0; x < image.size.x; ++x)
            image.coverage.push_back(bitmap.pixel_mode != FT_PIXEL_MODE_MONO ? row[x]
                                     : row[x / 8] & (0x80 >> x % 8)          ? 255
                                                                             : 0);
    }
    return image;
}

} // namespace

struct Font::Face
{
    std::string name;
    int weight = normal;
    int height = usualHeight;
    FT_Library library = nullptr;
    /// Null where a file can't be used. The first one sets the lines.
    std::vector<std::pair<FontFile, FT_Face>> fonts;
    // A map leaves its entries in place as it grows, so the references that GetImage hands out
    // stay valid as long as the Font.
    std::map<std::pair<char32_t, Edges>, GlyphImage> images;

    ~Face()
    {
        // Closes the faces as well, including those that Open turned down after FT_New_Face had
        // succeeded.
        if (library)
            FT_Done_FreeType(library);
    }

    FT_Face Open(const FontFile& file) const
    {
        // Asks for ascender minus descender to equal the height, in 64ths of a pixel: 16 pixels
        // are 1024. The width of 0 follows the scale of the height.
        FT_Size_RequestRec size{FT_SIZE_REQUEST_TYPE_REAL_DIM, 0, height * subpixels, 0, 0};
        FT_Face font = nullptr;
        const bool isUsable = FT_New_Face(library, file.path.c_str(), file.index, &font) == 0 && FT_IS_SCALABLE(font) &&
                              FT_Request_Size(font, &size) == 0;
        return isUsable ? font : nullptr;
    }

    /// Null where no font has the character.
    FT_Face FindFont(char32_t character)
    {
        const auto find = [&]() -> FT_Face
        {
            for (const auto& [file, font] : fonts)
                if (font && FT_Get_Char_Index(font, character) != 0)
                    return font;
            return nullptr;
        };
        FT_Face found = find();
        if (found || IsControl(character))
            return found;
        const FontFile file = FindFontFile(name, weight, character);
        // A file already in the list has just been searched in vain, so there is no use in opening
        // it again.
        if (std::ranges::find(fonts, file, &decltype(fonts)::value_type::first) != fonts.end())
            return nullptr;
        // Recorded even when Open returns null, so that an unusable file isn't tried again. The
        // second search is needed because the nearest match may still lack the character.
        fonts.emplace_back(file, Open(file));
        return find();
    }

    /// Null where there is no such glyph.
    FT_GlyphSlot Load(char32_t character, FT_Int32 flags)
    {
        // The slot returned belongs to the font and holds one glyph, so a caller must take what it
        // needs before the next Load.
        const FT_Face font = FindFont(character);
        const bool isLoaded =
            font && FT_Load_Glyph(font, FT_Get_Char_Index(font, character), flags | FT_LOAD_NO_BITMAP) == 0;
        return isLoaded ? font->glyph : nullptr;
    }

    // Needs an entry in fonts, and may still be null, so callers test it before they use ToPixels.
    FT_Face GetFirst() const { return fonts.front().second; }
    /// Of a length in the units of the design.
    int ToPixels(int length) const { return (length * height + GetDesignHeight() / 2) / GetDesignHeight(); }
    // At least 1, because ToPixels divides by it. An ascender of 1900 and a descender of -500 make
    // 2400; at a height of 16 the ascender is then (1900 * 16 + 1200) / 2400 = 13 pixels.
    int GetDesignHeight() const { return std::max(GetFirst()->ascender - GetFirst()->descender, 1); }
};

Font::Font(std::wstring_view face, int height, int weight) : m_face(std::make_unique<Face>())
{
    m_face->name = ToUtf8(face).value_or(std::string());
    m_face->weight = weight;
    if (height > 0)
        m_face->height = height;
    // The library and the fields above must be ready before the first lookup, which opens a file
    // at that height. It leaves an entry in fonts even on failure, and GetFirst relies on that.
    FT_Init_FreeType(&m_face->library);
    // Not one that has only another script.
    m_face->FindFont(U'A');
}

Font::~Font() = default;

int Font::GetHeight() const
{
    return m_face->height;
}

int Font::GetAscent() const
{
    return m_face->GetFirst() ? m_face->ToPixels(m_face->GetFirst()->ascender) : m_face->height;
}

int Font::GetInternalLeading() const
{
    // What the em square leaves of the line: with 2048 units per em, a design height of 2400 and
    // 16 pixels the em takes 14, so 2 remain.
    return m_face->GetFirst() ? std::max(m_face->height - m_face->ToPixels(m_face->GetFirst()->units_per_EM), 0) : 0;
}

int Font::GetExternalLeading() const
{
    return m_face->GetFirst() ? std::max(m_face->ToPixels(m_face->GetFirst()->height) - m_face->height, 0) : 0;
}

Point Font::Measure(std::wstring_view text) const
{
    Point size{0, m_face->height};
    for (const char32_t character : GetCharacters(text))
        size.x += GetImage(character, Edges::Sharp).advance;
    return size;
}

const GlyphImage& Font::GetImage(char32_t character, Edges edges) const
{
    // The entry is made before the glyph is known, so a character without one is looked up just
    // once too; it stays blank and half a line height wide.
    const auto [entry, isNew] = m_face->images.try_emplace({character, edges});
    if (!isNew)
        return entry->second;
    const FT_Int32 target = edges == Edges::Sharp ? FT_LOAD_TARGET_MONO : FT_LOAD_TARGET_NORMAL;
    if (const FT_GlyphSlot glyph = m_face->Load(character, FT_LOAD_RENDER | target))
        entry->second = TakeImage(*glyph);
    else
        entry->second.advance = m_face->height / 2;
    return entry->second;
}

GlyphOutline Font::GetOutline(char32_t character) const
{
    GlyphOutline outline;
    outline.metrics.advanceX = 0.5f;
    // Unscaled lengths come in design units, and dividing by the units per em makes them
    // independent of the Font's height: 1024 of 2048 becomes 0.5.
    const FT_GlyphSlot glyph = m_face->Load(character, FT_LOAD_NO_SCALE);
    if (!glyph)
        return outline;
    const double scale = 1.0 / glyph->face->units_per_EM;
    const FT_Glyph_Metrics& metrics = glyph->metrics;
    const auto scaled = [scale](FT_Pos length) { return static_cast<float>(double(length) * scale); };
    outline.metrics = {scaled(metrics.width),        scaled(metrics.height),      scaled(metrics.horiBearingX),
                       scaled(metrics.horiBearingY), scaled(metrics.horiAdvance), 0};
    Flattener{outline, scale}.Run(glyph->outline);
    return outline;
}

std::u32string GetCharacters(std::wstring_view text)
{
    std::u32string characters;
    while (!text.empty())
    {
        const Character next = DecodeUtf16(text);
        const bool isComplete = next.state == Character::State::Complete;
        // Anything incomplete counts as one character with the value of its first unit, and
        // decoding starts again at the next unit.
        characters += isComplete ? next.point : static_cast<char32_t>(text.front());
        text.remove_prefix(isComplete ? next.units : 1);
    }
    return characters;
}

} // namespace platform
