#pragma once

#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cc/primitives/kxPrimitiveVector.h"

#include <optional>

/// Distance approximations tell cheaply whether the primitives of a tool may reach into a ball. They never say no where
/// one does, and seldom yes where none comes close. They take the primitives' sizes when they are set, and keep no
/// pointers.
namespace cc
{

/// Simple solids about the tool's axis, each of which holds a primitive.
struct PrimitiveBound
{
    /// A cone without its tip, by heights along the axis. It may be as flat as a disc.
    struct Frustum
    {
        double bottom;
        double top;
        double bottomRadius;
        double slope; ///< of the radius over the height

        double GetRadiusAt(double height) const { return bottomRadius + slope * (height - bottom); }
    };
    /// All points within a distance of a disc: a torus without a hole, or a ball.
    struct RoundedDisc
    {
        double height;
        double discRadius;
        double rounding;
    };

    std::optional<Frustum> frustum; ///< none where the round solid is the primitive itself
    std::optional<RoundedDisc> round;
};

class CollDistApproxIf
{
public:
    using Point = kxFrame::Point;

    virtual ~CollDistApproxIf() = default;

    virtual bool IsNear(const Point& center, double radius) const = 0;

    /// Both throw misc::kxException for a kind of primitive without a slot in the visitors.
    void SetPrimitives(const kxCollPrimitiveGeo& primitive);
    void SetPrimitives(const kxPrimitiveVector& primitives);

protected:
    /// The text is that of the refusal.
    explicit CollDistApproxIf(const wchar_t* unknownKind);

    std::vector<PrimitiveBound> m_bounds;

private:
    void Add(const kxCollPrimitiveGeo& primitive);

    const wchar_t* m_unknownKind;
};

/// For primitives at rest.
class CollDistAppStatPos final : public CollDistApproxIf
{
public:
    CollDistAppStatPos() : CollDistApproxIf(L"coll dist appr stat pos exception 1") {}

    void SetFrame(const kxFrame& frame) { m_frame = frame; }
    bool IsNear(const Point& center, double radius) const override;

private:
    kxFrame m_frame;
};

/// For primitives anywhere along a move. It lets the tool travel with the axis that it has halfway, and widens it by
/// what the true axis can lean away from that one.
class CollDistAppDynPos final : public CollDistApproxIf
{
public:
    CollDistAppDynPos() : CollDistApproxIf(L"CollDistAppDynPos exception 1") {}

    void PrepareMotion(const kxFrameMove& move);
    /// From now on the move ends at this parameter.
    void ShortenMotion(double end) { m_end = end; }
    bool IsNear(const Point& center, double radius) const override;

private:
    /// A place as the travelling origin sees it at the start.
    struct Place
    {
        double height; ///< along the middle axis
        Point across;  ///< from that axis
    };

    /// The heights from low to high at which the passing tool sees a place, and the parameters between which it does.
    struct Passage
    {
        double low;
        double high;
        double from;
        double to;
    };

    std::optional<Passage> FindPassage(const Place& place, double lowest, double highest) const;
    double GetLeastDistanceFromAxis(const Place& place, const Passage& passage) const;
    bool SweepsNear(const PrimitiveBound::Frustum& frustum, const Place& place, double reach) const;
    bool SweepsNear(const PrimitiveBound::RoundedDisc& round, const Point& center, const Place& place,
                    double reach) const;

    kxFrameMove m_move;
    double m_end = 1.0;
    Point m_middleAxis;
    double m_sine = 0.0; ///< of half the turn
    double m_cosine = 1.0;
    double m_rise = 0.0; ///< the origin's travel along the middle axis
    Point m_drift;       ///< and across it
    /// Reciprocals, as IsNear is the inner loop of a move. 0 where there is nothing to divide by.
    double m_perRise = 0.0;
    double m_perSquaredDrift = 0.0;
    double m_perCosine = 1.0;
};

/// Boxes that hold primitives at a frame or along a move; empty for no primitives.
cadcam::kx3dBoundingBox<double> GetStaticBox(const kxCollPrimitiveGeo& primitive, const kxFrame& frame);
cadcam::kx3dBoundingBox<double> GetStaticBox(const kxPrimitiveVector& primitives, const kxFrame& frame);
cadcam::kx3dBoundingBox<double> GetMovingBox(const kxCollPrimitiveGeo& primitive, const kxFrameMove& move);
cadcam::kx3dBoundingBox<double> GetMovingBox(const kxPrimitiveVector& primitives, const kxFrameMove& move);

} // namespace cc
