#pragma once

#include "cc/primitives/kxCollPrimitiveGeo.h"
#include "cc/prof/motion/Bewegung.h"
#include "cc/prof/motion/ToolPlacement.h"
#include "cc/prof/shapes/Werkzeug.h"

namespace cc
{

/// The primitives that are one convex solid. All of them are checked by the exact kernel, so a new kind brings its
/// sizes and its kernel shape:
///
///     class kxCollTorus : public kxCollKind<kxCollTorus>
///     {
///     public:
///         static constexpr auto className = L"kxCollTorus";
///         kxCollTorus(double axialPosition, double outerRadius, double cornerRadius, const kxTolerance& tolerance);
///     };
///
/// At rest a closed form can be faster than the kernel; a kind that knows one overrides ContainsPoint and
/// TouchesTriangle. tests/support/PrimitiveOracle.h proves a kind.
class kxCollAnalyticGeo : public kxCollPrimitiveGeo
{
public:
    void SetMotion(const kxFrameMove& move) override;
    void SetPosition(const kxFrame& frame) override;
    const kxFrameMove& GetMotion() const override { return m_motion; }
    const kxFrame& GetPosition() const override { return m_position; }
    bool IsMoving() const override { return m_moving; }

    double GetEnclosingRadius() const override { return m_shape->GetBoundingRadius(); }
    double GetBottomHeight() const override { return m_bottom; }
    double GetTopHeight() const override { return m_top; }
    double GetBottomRadius() const override { return m_shape->RadiusAtHeight(m_shape->GetBottomHeight()); }
    double GetTopRadius() const override { return m_shape->RadiusAtHeight(m_shape->GetTopHeight()); }
    double GetLargestRadius() const { return m_largestRadius; }
    const kxTolerance& GetTolerance() const override { return m_tolerance; }

    bool NeedsSubdivision(int minimumPieces = 0) const override;
    kxDynamicPosVector GetDynamicPositions(int minimumPieces = 0) const override;

    kxCheckRes CheckPointImpl(const Point& point, double t0, double t1) const override;
    kxCheckRes CheckTriangleImpl(const collTri& triangle, double t0, double t1) const override;

    /// The kernel's shape, in the frame's coordinates.
    const prof::Werkzeug& GetShape() const { return *m_shape; }
    /// How the kernel sees the position and the move of the frame.
    const prof::ToolPlacement& GetShapePlacement() const { return m_placement; }
    const prof::Bewegung& GetShapeMotion() const { return m_shapeMotion; }

    /// A point that shows where the primitive, placed at a frame, meets a triangle: its point nearest to the triangle,
    /// or the triangle's point deepest in it. Its own position doesn't matter.
    Point FindContactPoint(const kxFrame& frame, const collTri& triangle) const;

    /// Whether a point stays below the plane of the bottom during the whole move, or in it.
    bool IsBelowMovingBase(const Point& point) const;

    /// Quick tests that rule out most triangles, at rest and along the move.
    bool IsOutOfReach(const collTri& triangle) const;
    bool IsOutOfSweep(const collTri& triangle) const;

    /// The plane of the bottom is free, so that a tool may stand on a face. That of the top collides, or a plate would
    /// fit into the seam between two primitives. A triangle that lies on the top at rest is checked as if it lay deeper
    /// by this much; 0 for all others.
    double GetSinking(const collTri& triangle) const;

protected:
    /// The shape fills the heights from the bottom to the top. Callers see a long turn of the axis in pieces when a
    /// height is given: in each piece the point of the axis at that height moves nearly straight.
    kxCollAnalyticGeo(double bottom, double top, const kxTolerance& tolerance,
                      std::shared_ptr<const prof::Werkzeug> shape, double subdivisionHeight = 0.0);

    /// At rest.
    virtual bool ContainsPoint(const Point& point) const;
    virtual bool TouchesTriangle(const collTri& triangle) const;

    /// From the world to the coordinates of the frame at rest.
    Point ToFrame(const Point& point) const
    {
        Point local;
        m_placement.PointToTool(point.GetCoordinates(), local.GetCoordinates());
        return local;
    }

private:
    /// What tells quickly that a triangle is out of the move's reach: the path of the middle of the axis, as a straight
    /// line, and the bottom plane.
    struct Sweep
    {
        Point start;
        Point travel;
        double perSquaredLength;
        double reach; ///< about that line
        Point axis;
        Point turn; ///< from the first axis to the last
        double rise[2];
        double touching;
    };

    bool CollidesAtRest(const collTri& triangle) const;

    double m_bottom;
    double m_top;
    double m_largestRadius;
    double m_subdivisionHeight;
    kxTolerance m_tolerance;
    std::shared_ptr<const prof::Werkzeug> m_shape; ///< never changes, so copies share it

    bool m_moving = false;
    kxFrame m_position;
    kxFrameMove m_motion;
    prof::ToolPlacement m_placement;
    prof::Bewegung m_shapeMotion;
    Sweep m_sweep{};
};

/// What every kind writes the same way. A kind derives from it with its own name, as above; a variant gives the kind
/// that it varies as its base.
template <class Kind, class Base = kxCollAnalyticGeo>
class kxCollKind : public Base
{
public:
    using typename Base::Point;

    void Accept(kxCollPrimitiveGeoConstVisitor& visitor) const override
    {
        visitor.Visit(static_cast<const Kind&>(*this));
    }
    void Accept(kxCollPrimitiveGeoVisitor& visitor) override { visitor.Visit(static_cast<Kind&>(*this)); }
    std::unique_ptr<kxCollPrimitiveGeo> Clone() const override
    {
        return std::make_unique<Kind>(static_cast<const Kind&>(*this));
    }
    kxCheckRes CheckLineImpl(const Point&, const Point&) const override
    {
        throw misc::kxException(0,
                                L"Check for " + misc::kxstring(Kind::className) + L" with a line not implemented yet");
    }

protected:
    using Base::Base;
    explicit kxCollKind(const Base& varied) : Base(varied) {}
};

} // namespace cc
