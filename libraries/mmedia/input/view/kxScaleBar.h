#pragma once

#include "mmedia/arena/overlays/BitmapFont.h"
#include "mmedia/arena/overlays/kxDiscShape.h"

namespace mmedia
{

class kxOpenGLInteractiveArena;

/// A ruler of a fixed length on the screen, with the length that it covers in the model. It also
/// says how far its arena may zoom out. Drawing and the font need the arena's context current.
class kxScaleBar
{
public:
    explicit kxScaleBar(const kxOpenGLInteractiveArena* arena) : m_arena(arena) {}

    void UpdateForDpi();
    void CreateFont();
    void ReleaseFont() { m_font.reset(); }

    /// In the model.
    float GetBarLength() const;
    /// The length in the model of a millimetre on the screen, or of an inch.
    float GetPhysicalScale() const;
    /// The value and the unit.
    std::pair<kxstring, kxstring> BuildText() const;

    /// The longest that the bar may become: three diagonals of the scene, within a bound that lets all of it be seen.
    float GetLengthLimit() const { return m_lengthLimit; }
    void UpdateLengthLimit();
    float LimitZoomFactor(float factor) const;

    void Draw() const;
    /// Both about the origin.
    void DrawDiscFill() const { m_disc.DrawBadgeDisc({}); }
    void DrawDiscRing() const { m_disc.DrawBadgeRing({}); }

private:
    struct Placement
    {
        Point2d position;
        bool isCentered;
        bool isAtRight;
        bool isAtTop;
    };

    Placement Place() const;
    void DrawBar(float start, bool isVertical) const;
    void DrawText(const Placement& placement) const;

    const kxOpenGLInteractiveArena* m_arena;
    int m_barLength = 170;
    /// The pixels whose length the text gives.
    float m_referenceLength = 170.67453f;
    float m_maxLength = 50000;
    float m_lengthLimit = m_maxLength;
    kxDiscShape m_disc{32};
    std::unique_ptr<BitmapFont> m_font;
};

} // namespace mmedia
