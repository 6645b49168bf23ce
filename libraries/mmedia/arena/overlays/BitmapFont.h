#pragma once

#include "platform/view/Font.h"

#include <map>

namespace mmedia
{

/// A font that writes in pixels, from one display list a glyph, each made at its first use. It
/// draws and dies with its context current.
class BitmapFont : public platform::Font
{
public:
    using Font::Font;
    ~BitmapFont();

    /// At the raster position.
    void Draw(std::wstring_view text);
    /// In the current colour, from the left end of the base line.
    void DrawAt(float x, float y, std::wstring_view text);

private:
    std::map<char32_t, unsigned> m_lists;
};

} // namespace mmedia
