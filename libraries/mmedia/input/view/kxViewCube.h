#pragma once

#include "mmedia/input/view/StandardViews.h"
#include "mmedia/scene/view/Projection.h"
#include "platform/view/Font.h"

#include <map>
#include <vector>

namespace mmedia
{

class kxOpenGLInteractiveArena;

/// Of the cube from (0, 0, 0) to (1, 1, 1).
struct kxViewCubeCorner
{
    Point3d point;
    std::vector<int> faces;
};

/// What the mouse is over.
struct kxViewCubeHoverState
{
    /// Otherwise a pick changes nothing.
    bool tracking = true;
    bool active = false;
    bool onFace = false;
    int face = 0;
    int corner = 0;

    bool operator==(const kxViewCubeHoverState& other) const
    {
        return (!tracking && !other.tracking) || (active == other.active && onFace == other.onFace &&
                                                  (onFace ? face == other.face : corner == other.corner));
    }
};

/// The labelled cube in the coordinate cross. A click on a face or near a corner turns the view to
/// look from there. Its faces are Front, Back, Top, Bottom, Left and Right, in this order. Pixels
/// count from the lower left corner of the window, and go by the last drawing.
class kxViewCube
{
public:
    static constexpr int faceCount = 6;

    explicit kxViewCube(kxOpenGLInteractiveArena* arena);
    ~kxViewCube() { ReleaseLabelGlyphs(); }
    kxViewCube(const kxViewCube&) = delete;
    kxViewCube& operator=(const kxViewCube&) = delete;

    void UpdateForDpi();
    /// Puts the default labels back.
    void SetupFaces();
    void SetLabels(const std::array<kxstring, faceCount>& labels);
    void CreateLabelFont();
    void BuildLabelGlyphs();
    /// With the arena's context current, as for Draw.
    void ReleaseLabelGlyphs();
    /// All three are mirrored at first, as the frame of the cross is. Other axes are ignored.
    void SetMirrorAxis(int axis, bool isMirrored);
    /// In the frame of the cross.
    void Draw();

    kxOpenGLInteractiveArena& GetArena() const { return *m_arena; }
    /// Whether it answers the mouse.
    bool IsEnabled() const { return m_isEnabled; }
    void SetEnabled(bool isEnabled) { m_isEnabled = isEnabled; }
    /// A button went down on it and is still held.
    bool IsPressed() const { return m_isPressed; }
    void Release() { m_isPressed = false; }
    kxViewCubeHoverState& GetHover() { return m_hover; }

    bool HitTest(int x, int y);
    /// And a hit presses it.
    bool HitTestAndTrack(int x, int y) { return m_isPressed = HitTest(x, y); }
    void Click(int x, int y);
    /// Of the unit cube.
    Point2d ProjectPoint(const Point3d& point) const { return ProjectPointXY(point, m_matrices); }

    /// misc::kxException for another index than that of a face.
    static StandardView GetFaceView(int face);
    /// Stores the view before. A face that nearly looks at the viewer stays about as it is turned.
    void ApplyFaceView(int face);
    void ApplyCornerView(const kxViewCubeCorner& corner);
    void ApplyView(const Point3d& direction, const Point3d& up);

private:
    struct Glyph
    {
        std::uint32_t list;
        float advance;
    };

    void BuildCorners();
    /// In the coordinates of the eye, which looks along z here.
    Point3d GetSeenNormal(int face) const;
    bool IsHovered(int face) const { return m_hover.active && m_hover.onFace && m_hover.face == face; }
    void DrawBody();
    void DrawFace(int face) const;
    void DrawLabels(bool ofFacing) const;
    void DrawLabel(int face) const;
    float GetLabelWidth(int face) const;
    bool PickCorner(const Point2d& pixel);
    bool PickFace(const Point2d& pixel);

    kxOpenGLInteractiveArena* m_arena;
    bool m_isPressed = false;
    bool m_isEnabled = false;
    /// In pixels.
    float m_size = 50;
    Point3d m_mirror{-1, -1, -1};
    std::array<kxstring, faceCount> m_labels;
    std::array<bool, faceCount> m_isFacing{};
    std::vector<kxViewCubeCorner> m_corners;
    kxSceneGLMatrices m_matrices;
    kxViewCubeHoverState m_hover;
    std::unique_ptr<platform::Font> m_font;
    std::map<wchar_t, Glyph> m_glyphs;
};

} // namespace mmedia
