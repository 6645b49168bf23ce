/*
 * Reduces a primitive to a cone along its axis and a radius that rounds it, then takes the box
 * from the discs at the cone's ends. The reduction depends on the shape alone, so one serves
 * several places. A move joins the boxes at its start, middle and end and widens the result for
 * the turn.
 */
#include "cc/convert/describe/BoundingBoxFactory.h"

#include "cc/convert/describe/PrimitiveFamilyVisitor.h"
#include "cc/primitives/shapes/CollisionHollowGeometry.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollMesh.h"

#include <algorithm>
#include <cmath>

namespace cc
{

/// Puts a primitive into a cone that is rounded all over, whose box is known at any place.
class BoundingBoxFactory::CreatorStatic : public PrimitiveFamilyVisitor
{
public:
    using Point = kxFrame::Point;

    explicit CreatorStatic(const kxCollPrimitiveGeo& primitive) { primitive.Accept(*this); }

    // The axis must have unit length: a disc across it then reaches the root of 1 - x² along x,
    // which is that of y² + z². For the axis (0.6, 0, 0.8) unitDisc is (0.8, 1, 0.6).
    Box GetBox(const Point& origin, const Point& axis) const
    {
        const Point squares(axis.x * axis.x, axis.y * axis.y, axis.z * axis.z);
        const Point unitDisc(std::sqrt(squares.y + squares.z), std::sqrt(squares.x + squares.z),
                             std::sqrt(squares.x + squares.y));
        const auto boxOfDisc = [&](double height, double radius)
        {
            const Point center = origin + height * axis;
            const Point extent = radius * unitDisc + Point(m_rounding, m_rounding, m_rounding);
            return Box(center - extent, center + extent);
        };
        Box box = boxOfDisc(m_cone.bottom, m_cone.bottomRadius);
        box.Extend(boxOfDisc(m_cone.top, m_cone.topRadius));
        return box;
    }
    Box GetBox(const kxFrame& frame) const { return GetBox(frame.GetOrigin(), frame.GetAxis()); }

    using PrimitiveFamilyVisitor::Visit;
    void Visit(const kxCollLens& lens) override
    {
        SetCylinder(lens.GetBottomHeight(), lens.GetTopHeight(), lens.GetRadius());
    }
    void Visit(const CollisionHollowGeometry& hollow) override { VisitConic(hollow.GetOuter()); }
    void Visit(const kxCollMesh& mesh) override
    {
        const Box box = mesh.GetFrameBox();
        SetCylinder(box.min.z, box.max.z, mesh.GetRadius());
    }
    void Visit(const kxCollPrimitiveGeo&) override { throw misc::kxException(0, L"bounding box factory exception 1"); }

private:
    void VisitConic(const kxCollConicGeo& conic) override { m_cone = conic.GetSolid(); }
    void VisitRound(const RoundPiece& piece) override
    {
        // A rounded disc reaches arcRadius above and below its centre, past the cuts of a piece or
        // a barrel, so these get a cylinder of their widest radius.
        if (piece.isTruncated || piece.IsBarrel())
            return SetCylinder(piece.GetBottom(), piece.GetTop(), piece.GetRadiusAt(piece.GetWidestHeight()));
        // A whole ball or torus is a flat disc rounded by the arc. With major radius 10 and minor
        // radius 2, an upright torus reaches 12 sideways and 2 up and down.
        SetCylinder(piece.GetCenterHeight(), piece.GetCenterHeight(), piece.profile.centerRadius);
        m_rounding = piece.profile.arcRadius;
    }

    void SetCylinder(double bottom, double top, double radius) { m_cone = {bottom, top, radius, radius}; }

    StandingCone m_cone{};
    double m_rounding = 0.0;
};

auto BoundingBoxFactory::CreateStatic(const kxCollPrimitiveGeo& primitive, const kxFrame& frame) -> Box
{
    return CreatorStatic(primitive).GetBox(frame);
}

auto BoundingBoxFactory::CreateDynamic(const kxCollPrimitiveGeo& primitive, const kxFrameMove& move) -> Box
{
    const CreatorStatic creator(primitive);
    Box box = creator.GetBox(move.GetStart());
    box.Extend(creator.GetBox(move.GetEnd()));
    const double chord = move.GetAxisChord();
    if (chord == 0.0)
        return box;
    box.Extend(creator.GetBox(move.GetAxisPointAt(0.0, 0.5), move.GetAxisAt(0.5)));

    // In each half of the move a point strays from a straight and even path by the bulge of its arc, and by as much as
    // the uneven turn lags behind an even one.
    const double angle = std::asin(std::min(0.5 * chord, 1.0));
    // The angle is half the turn. For a turn of 90 degrees it is 0.785, the two terms are 0.077
    // and 0.215, and an enclosing radius of 10 gives a stray of 2.92. Near a turn of 180 degrees
    // the tangent grows without bound, so the angle itself limits the second term.
    const double stray =
        primitive.GetEnclosingRadius() * (0.125 * angle * angle + std::min(std::tan(angle) - angle, angle));
    return box.Inflate(stray, stray, stray);
}

} // namespace cc
