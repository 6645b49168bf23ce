#pragma once

#include "cadcam/geometry/space/kx3dLine.h"
#include "mmedia/scene/objects/kx3dGraphicObject.h"

#include <map>
#include <vector>

/// What a scene keeps of its objects, and what its clients plug into it.
namespace mmedia
{

class kxOpenGLScene;

struct kxSceneDrawEntry
{
    kx3dGraphicObject* Object = nullptr;
    std::uint32_t DisplayList = noGLName;
};

struct kxDrawnObject
{
    kx3dGraphicObject* Object = nullptr;
    std::uint32_t DisplayList = noGLName;
    /// In the draw list, from 1: the object's name in a selection.
    std::uint32_t Index = 0;
    /// Of a transparent object: of the centre of its box, along the line of sight, and a trace of its size.
    float Depth = 0;
};

struct kxGraphicObjectGroup
{
    /// By their identifiers.
    std::map<kxstring, kxAutoPointer<kx3dGraphicObject>> Objects;
    /// Of all that was ever put in, without transformations. For clients; the scene's own boxes don't use it.
    BoundingBox Box;
    /// Both are free for clients.
    bool Flag = true;
    std::uint32_t Count = 1;
};

struct kxSceneGroupFrame
{
    /// The axes of the members stand at the first one's placement times the transformation below.
    bool AxesAtGroupFrame = false;
    bool Flag1 = false;
    bool CanShowLabels = false;
    bool ShouldSmoothAngle = false;
    DoubleMatrix Transformation;
};

struct kxSceneGroupEntry
{
    kxGraphicObjectGroup Members;
    kxSceneGroupFrame Frame;
};

/// Asks the next drawing which object is nearest within a square of pixels.
struct kxScenePickRequest
{
    /// The centre, y from the top.
    std::int32_t X = 0;
    std::int32_t Y = 0;
    std::int32_t Size = 1;
    bool Enabled = false;
    /// Unless it is empty, only this group takes part.
    kxstring Filter;
    float BestDepth = 1;
    /// A kxDrawnObject::Index, or -1.
    std::int32_t HitIndex = -1;
};

struct kxScenePickRay
{
    /// From the near plane to the surface, or to the far plane.
    cadcam::kx3dLine<float> Line;
    /// Empty when no surface is hit.
    kxstring Label;
};

class kxSceneVisitor
{
public:
    virtual ~kxSceneVisitor() = default;
    virtual bool Visit(kxOpenGLScene& scene) = 0;
    virtual bool Visit(const kxOpenGLScene& scene) = 0;
};

/// Is called at the start of every drawing: first to update itself, then to draw.
class kxSceneDrawHook
{
public:
    virtual ~kxSceneDrawHook() = default;
    virtual void Draw(kxOpenGLScene& scene) = 0;
    virtual void Update() = 0;
};

/// A small table of texts at the edge of the window.
struct kxOverlayTable
{
    enum class Kind
    {
        Plain = 0,
        WithIcon = 1, ///< that of its first cell
        Message = 2   ///< its first cell alone, broken into lines and always shown
    };
    struct Cell
    {
        kxstring Text;
        kxAutoPointer<kxTextureAppearance> Texture;
        /// A row takes that of its second cell, if it has one.
        RgbColor Color{};
    };

    std::int32_t ColumnCount = 0;
    std::vector<std::vector<Cell>> Rows;
    CrossPosition Position = CrossPosition::BottomLeft;
    bool IsFramed = false;
    Kind TableKind = Kind::Plain;
};

class kxSceneOverlayPanel
{
public:
    virtual ~kxSceneOverlayPanel() = default;
    virtual kxOverlayTable GetDescription() const = 0;
    virtual bool IsVisible() const = 0;
};

struct kxSceneOverlayPanelEntry
{
    kxAutoPointer<kxSceneOverlayPanel> Panel;
    /// The widths of its columns in characters, kept from frame to frame.
    std::vector<std::uint32_t> Codes;
};

} // namespace mmedia
