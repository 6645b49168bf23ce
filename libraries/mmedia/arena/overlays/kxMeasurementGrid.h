#pragma once

#include "mmedia/arena/overlays/BitmapFont.h"
#include "mmedia/arena/overlays/LengthFormat.h"
#include "mmedia/arena/overlays/kxDiscShape.h"

namespace mmedia
{

class kxOpenGLInteractiveArena;

/// Translucent lines over the viewport, from its centre outwards, with their distances in the model
/// along the edges and the unit on a badge. Either five cells span a round length, or a cell is a
/// fraction of the viewport. It needs its arena's context current.
class kxMeasurementGrid
{
public:
    /// Where a text stands from its point.
    enum class Alignment
    {
        Below = 0,
        Above = 1,
        Right = 2,
        Left = 3,
        Centered = 4
    };

    explicit kxMeasurementGrid(const kxOpenGLInteractiveArena* arena) : m_arena(arena) {}

    void ScaleForDpi();
    void CreateLabelFont();
    void ReleaseFont() { m_font.reset(); }
    void Draw();

    float GetUnitsPerPixel() const;
    float PixelsToLength(float pixels) const;
    /// Of the viewport's shorter side, in the model.
    float QuarterLength() const;
    /// For the view as it is now.
    void ChooseUnitAndDecimals();
    kxstring FormatLength(float length) const { return m_format.Format(length); }
    /// In pixels.
    float ComputeAutoSpacing();
    /// Both keep one digit, and give the texts another decimal where that is the last that they have.
    float RoundLength(float length);
    std::int64_t RoundToOneDigit(std::int64_t number);
    void AlignLabel(Point2d& position, Alignment alignment, int width, int height) const;

private:
    Point2d GetSize() const;
    void DrawGridLines(float spacing) const;
    void DrawEdgeLabels(float spacing) const;
    void DrawLabel(const kxstring& text, Point2d position, Alignment alignment) const;
    void DrawUnitBadge() const;

    const kxOpenGLInteractiveArena* m_arena;
    std::unique_ptr<BitmapFont> m_font;
    LengthFormat m_format;
    kxDiscShape m_badge{20};
    float m_textGap = 7;
    float m_badgeMargin = 80;
};

} // namespace mmedia
