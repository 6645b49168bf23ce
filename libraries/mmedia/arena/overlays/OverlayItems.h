#pragma once

#include "mmedia/scene/SceneTypes.h"

#include <vector>

/// The texts that an arena draws over its objects.
namespace mmedia
{

/// Of the viewport's border and of badges.
inline constexpr RgbColor accentColor{94 / 255.f, 146 / 255.f, 176 / 255.f};

/// A line of text at a pixel, counted from the lower left corner of the viewport.
struct kxOverlayLineItem
{
    Point2d Position;
    RgbColor Color{};
    kxstring Text;
    /// Its first character stands on the pixel, not beside it.
    bool Centered = false;
    bool Large = false;
    /// On a disc.
    bool Highlighted = false;

    /// Without the flags.
    bool operator==(const kxOverlayLineItem& other) const
    {
        return Position == other.Position && AreAlike(Color, other.Color) && Text == other.Text;
    }
};

/// A line of text at a point of the scene.
struct kxOverlayLabelItem
{
    Point3d Position;
    RgbColor Color{};
    kxstring Text;
    /// In small letters, over all objects. Underscores that lead to a name take a third of their room, which leaves the
    /// name in the window.
    bool Small = false;

    /// Without the flag.
    bool operator==(const kxOverlayLabelItem& other) const
    {
        return Position == other.Position && AreAlike(Color, other.Color) && Text == other.Text;
    }
};

/// A box of text above one point, or above a bracket between two.
struct kxLabelItem
{
    std::vector<Point3d> Points;
    /// ";" separates its lines.
    kxstring Text;
    /// Free for clients.
    kxstring Tag;
};

struct kxObjectLabelRecord
{
    kxstring Key;
    /// Of the group.
    kxstring Name;
    std::vector<kxLabelItem> Labels;
    bool Visible = true;
};

/// Sizes are in pixels.
struct kxLabelStyle
{
    RgbaColor FillColor{1, 1, 1, 0.5f};
    /// Of the text and of brackets.
    RgbaColor InkColor{0, 0, 0, 0.2f};
    RgbaColor FrameColor{0, 0, 0, 0};
    bool ShadowShown = true;
    /// Then an alpha is a transparency; otherwise all is opaque.
    bool ReversedBlending = true;
    /// Both are only kept.
    kxstring FontName = L"Lucida Unicode";
    std::uint32_t FontSize = 8;
    float LabelOffset = 30;
    float PointSize = 5;
    float ShadowWidth = 8;
    float TextPadding = 8;
};

} // namespace mmedia
